/*
 * Checks how the text of a form behaves in a box of fixed size, using a real editor, layout and
 * undo history. Each test opens a text box with one control holding "x", then types, removes text
 * or changes settings as a user would. The tests cover the two ways of handling text that is too
 * long, which are a smaller font with autofit and scrolling without it, and the color that fills
 * the box on screen and on paper.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { resetEngine } from '../../common/base/reset-engine'
import { CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { drawTextBody } from '../../common/drawing/shape-text/shape-text-drawing'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import type { DrawingPurpose } from '../../common/graphics/renderer-base'
import { CContentControlList, CFormProps, CTextFormProps } from '../controls/control-kinds'
import { type CContentControlSettings, controlFields } from '../controls/control-settings'
import { addControl } from '../controls/control.test-model'
import { setSettingsColor } from '../document/document-settings'
import { textOfControl } from '../controls/control-value'
import { moveCursorToPlace } from '../document/field-edits'
import { editorWith, type } from '../editor/word-editor.test-model'
import { finishLayout } from '../layout/layout-slices'
import { compiledRunProps } from '../text/paragraph/compiled-props'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CDocColor } from '../text/props/doc-color'
import { CShading, ShadingKind } from '../text/props/shading-border-measure'
import { allDrawings } from './drawing-holders'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Builds a document with one form box and leaves the cursor behind the "x" in its control, so that
 * typing goes straight into the form. The given settings are merged over a plain form with the key
 * "a".
 */
function openForm(settings: ConstructorParameters<typeof CContentControlSettings>[0]) {
  const editor = editorWith('a|')
  const { document } = editor
  finishLayout(document)
  editor.AddShapeOnCurrentPage('textRect')
  const [holder] = allDrawings(document)
  const shape = holder?.graphic
  if (!holder || !(shape instanceof Shape)) throw new Error('There is no box')
  // Font fitting and scrolling skip shapes that aren't fixed forms, so the box has to be marked as
  // a form.
  holder.docPr = new CNvCommonProps({ form: true }).share()
  // Without autofit settings, the box keeps its size.
  drawingFields.bodyPr.set(shape, new CTextBodyProps({ lIns: 0, tIns: 0, rIns: 0, bIns: 0 }))
  const [paragraph] = shape.getParagraphs()
  const control = addControl(document, { form: new CFormProps({ key: 'a' }), ...settings }, 'x', paragraph)
  finishLayout(document)
  const [run] = runsOf(control)
  moveCursorToPlace(document, { run: run!, position: 1 })
  // Looks up the first run again on each call, so the result stays right if an edit replaces the
  // runs.
  const size = () => compiledRunProps([...runsOf(control)][0]!).FontSize ?? 0
  return { editor, shape, control, size }
}

test.each([false, true])(
  'shrinks the text of a form to fit its box and enlarges it again (several lines: %s)',
  isMultiLine => {
    const textForm = new CTextFormProps({ autoFit: true, multiLine: isMultiLine })
    const { editor, shape, control, size } = openForm({ textForm })
    // Taken before any typing, so it is the size that undoing everything has to restore. The size
    // after the first typed letter is the one that removing the long text has to restore.
    const before = size()
    type(editor, 'a')
    const short = size()
    const { extX, extY } = shape
    // A single line only has to exceed the width, for which 132 characters are enough. Wrapped
    // lines have to exceed the height, which takes 440.
    const words = ' many words'.repeat(isMultiLine ? 40 : 12)
    type(editor, words)
    expect(size()).toBeLessThan(short)
    shape.recalculate()
    expect([shape.extX, shape.extY]).toEqual([extX, extY])
    // The insets are zero, so the full height of the box is available to the text.
    expect(shape.shownText!.measured.height).toBeLessThanOrEqual(extY)
    editor.input.replaceAroundCaret(words.length, 0, '', 0)
    // Compared exactly, so shrinking and enlarging must not leave a small drift in the font size.
    expect([textOfControl(control), size()]).toEqual(['xa', short])
    while (editor.history.canUndo()) editor.zyl_undo()
    expect(size()).toBe(before)
  },
)

test.each([
  ['one line', false, { textForm: new CTextFormProps({}) }],
  ['several lines', true, { textForm: new CTextFormProps({ multiLine: true }) }],
  ['a combo box', false, { comboBox: new CContentControlList({}) }],
])('scrolls a text that is too long for its form so that the cursor is visible: %s', (_, isMultiLine, settings) => {
  const { editor, shape } = openForm(settings)
  // The cursor is refreshed before the visible area is read, so both belong to the same state. If
  // there is no cursor, x is -1 and lies left of an area that begins at 0. The 0.001 allows for
  // rounding.
  const isSeen = () => {
    const { x = -1, y = -1, height = 0 } = editor.document.drawings?.refreshCursorPosition() ?? {}
    const { left = 0, top = 0, right = 0, bottom = 0 } = shape.shownText?.seen ?? {}
    return left <= x && x <= right + 0.001 && top <= y + 0.001 && y + height <= bottom + 0.001
  }
  const atStart = shape.shownText?.seen
  // These settings don't ask for autofit, so the 660 characters keep their font size and have to
  // scroll.
  const words = ' many words'.repeat(60)
  type(editor, words)
  // The number of lines decides the direction: one line scrolls horizontally, several lines
  // vertically.
  expect([isSeen(), shape.getParagraphs()[0]!.lines.length > 1]).toEqual([true, isMultiLine])
  expect(shape.shownText?.seen).not.toEqual(atStart)
  editor.document.drawings?.moveCursorToStart()
  expect(isSeen()).toBe(true)
  // The removal below deletes backwards from the caret, so the caret has to return to the end
  // first.
  editor.document.drawings?.moveCursorToEnd()
  editor.input.replaceAroundCaret(words.length, 0, '', 0)
  editor.document.drawings?.refreshCursorPosition()
  expect(shape.shownText?.seen).toEqual(atStart)
})

test('highlights the whole box of a form, but prints only its own background', () => {
  const { editor, shape, control } = openForm({ textForm: new CTextFormProps({}) })
  // Returns the brush color in use when a rectangle of exactly the size of the box is filled, or
  // undefined if there is none. If several such fills occur, the last one counts, as it covers the
  // others.
  const boxColor = (purpose: DrawingPurpose) => {
    let [color, found]: unknown[] = []
    const renderer = silentRenderer({
      purpose,
      setBrushColor: (...channels: unknown[]) => (color = channels),
      fillRect(_x: number, _y: number, width: number, height: number) {
        if (width === shape.extX && height === shape.extY) found = color
      },
    })
    drawTextBody(shape, renderer)
    return found
  }
  const paper = { isThumbnail: true }
  // The default highlight appears on screen only, so the thumbnail has no fill of the size of the
  // box.
  expect([boxColor({}), boxColor(paper)]).toEqual([[233, 233, 233, 255], undefined])
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  expect(boxColor({})).toEqual([255, 254, 213, 255])
  // The restriction is still active here, so the color from the document settings takes precedence
  // over the one for filling in forms.
  setSettingsColor(editor.document, [7, 8, 9])
  expect(boxColor({})).toEqual([7, 8, 9, 255])
  const shading = new CShading({ Value: ShadingKind.clear, Fill: new CDocColor({ r: 1, g: 2, b: 3 }) })
  // The key stays the same and only the shading is added. It replaces the highlight on screen and,
  // unlike the highlight, also appears on paper.
  controlFields.form.set(control, new CFormProps({ key: 'a', shading }))
  expect([boxColor({}), boxColor(paper)]).toEqual([
    [1, 2, 3, 255],
    [1, 2, 3, 255],
  ])
})
