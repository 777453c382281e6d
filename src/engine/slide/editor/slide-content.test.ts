/*
 * Runs the slide editor from its commands down to the page model, as a user would: a presentation
 * is made from short lists of texts, drawings are selected, a command is run, and the texts,
 * frames or formats of the drawings are compared. Drawings are found by their index on the current
 * page, with the title first and the contents after it, so a change in their order breaks many
 * tests. Frames that depend on a layout are read after the slide has been laid out again. Many
 * tests end with an undo, since a command has to be one history step that also takes back its
 * effects on other drawings.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { AutoNumberScheme, PlaceholderType, TextAnchor, TextAutofit } from '../../common/base/constants/drawing-codes'
import { resetEngine } from '../../common/base/reset-engine'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { fillPictureShape } from '../../common/drawing/control/commands/drawing-builders'
import {
  clearSelection,
  getSelectedDrawings,
  selectDrawing,
  selectMember,
} from '../../common/drawing/control/selection/selection'
import { removeSelectedDrawings } from '../../common/drawing/control/commands/remove-drawings'
import { ensureOwnFrame, writeFrame } from '../../common/drawing/control/commands/written-frame'
import { startTextEditOfSelection } from '../../common/drawing/control/text/text-editing'
import { textOf } from '../../common/drawing/control/text/text-target'
import { copyFrame } from '../../common/drawing/control/tracks/box-track'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import { CEmbeddedObjectShape } from '../../common/drawing/objects/embedded-object'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import { themePalette, zyl_CColor } from '../../common/drawing/format/interface-colors'
import type { FillBox } from '../../common/graphics/renderer-base'
import { imageLoader } from '../../common/images/image-loader'
import { CTextAutofit, CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import type { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { setBodyProps } from '../../common/drawing/shape-text/text-autofit'
import { textArtStyles } from '../../common/drawing/shape-text/text-art-styles'
import { moveCursorRight, moveCursorToElement, moveCursorToStart } from '../../word/blocks/container-cursor'
import { getSelectedText } from '../../word/blocks/text-queries'
import { CHyperlinkContainer } from '../../word/text/containers/hyperlink-container'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { compiledProps, compiledRunProps } from '../../word/text/paragraph/compiled-props'
import { paragraphFields } from '../../word/text/paragraph/paragraph-changes'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { getText } from '../../word/text/paragraph/paragraph-text'
import { registerSpelling } from '../../word/text/paragraph/spelling-pass'
import { Jc } from '../../word/text/props/paragraph-props'
import { Hand } from '../../common/drawing/control/plain-page.test-model'
import { createTextArt } from '../model/commands/new-shapes'
import { selectAll } from '../../word/blocks/container-selection'
import { insertComment } from '../model/comments/comment-commands'
import { CSlideCommentData } from '../model/comments/slide-comment'
import { replaceOleObject } from '../model/commands/embedded-objects'
import { insertPictures, replaceWithPicture } from '../model/commands/place-objects'
import { createTableFrame } from '../model/commands/slide-tables'
import { findMoved, followLayout } from '../model/layout-choice'
import { drawingsOn } from '../model/slide-drawings'
import { addDrawing, detachDrawing } from '../model/slide-page'
import { layOutNotes, prepareNotesBody } from '../model/notes-body'
import { areApart, areOverlapping, boxOf } from '../model/drawing-boxes'
import { placeholderOf } from '../model/placeholders'
import { SlideAction } from '../model/slide-dfh'
import { offersOn } from '../view/placeholder-offers'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { editorWithSlides, layoutOf, silentView, textsOf, write } from './slides.test-model'

beforeEach(() => {
  // The engine is reset before the fonts are installed, so each test begins with a fresh engine
  // that measures text with the test fonts.
  resetEngine()
  installTestFonts()
})

afterEach(() => {
  // Several tests replace the natural size of pictures. Without this, the last mocked size would
  // also apply to later tests that insert pictures without setting a size.
  vi.restoreAllMocks()
})

/** Selects all text of a drawing, as two taps on it do. */
function editText({ drawings, presentation }: PresentationEditor, index: number): GraphicObjectBase {
  // The drawing has to exist on the current page and hold text; otherwise the assertions below
  // fail. Clearing the selection first makes this drawing the only selected one. Setting it as the
  // active text is what sends later typing and formatting to the text and not to the drawing as a
  // whole. As everything in it is selected, the next typed letter replaces the old text.
  const drawing = presentation.currentPage!.drawings[index]!
  clearSelection(drawings!)
  selectDrawing(drawings!, drawing, 0)
  drawings!.activeText = drawing
  selectAll(textOf(drawing)!)
  return drawing
}

/** Gives the current slide another layout. With `keepsMoved`, placeholders that the user has moved stay there. */
function changeLayout(
  { presentation }: PresentationEditor,
  type: Parameters<typeof layoutOf>[1],
  { keepsMoved = false } = {},
): void {
  // The layout is applied in an action, so the whole change is undone in one step. The moved
  // placeholders are found before the layout is applied, while their frames can still be compared
  // with those of the old one. The final layout pass brings the frames up to date, because callers
  // read them right afterwards.
  const slide = presentation.currentSlide!
  presentation.runAction(0, () =>
    followLayout(slide, layoutOf(presentation, type), keepsMoved ? { moved: findMoved(slide) } : {}),
  )
  slide.layOut()
}

/**
 * Paragraphs of one drawing are joined by "¶", so two paragraphs with "a" and "b" read as "a¶b".
 */
const texts = ({ presentation }: PresentationEditor): readonly string[] => textsOf(presentation.currentPage!)
/**
 * Sides are rounded to tenths so that frames can be compared with toEqual in spite of tiny
 * differences from calculation: 42.34 becomes 423.4, then 423, and at last 42.3.
 */
const frameOf = ({ x, y, extX, extY }: GraphicObjectBase) => [x, y, extX, extY].map(side => Math.round(side * 10) / 10)

test.each(['slide', 'thumbnails'] as const)(
  'typing with nothing selected writes the title, as long as that is empty (%s)',
  async focus => {
    const editor = await editorWithSlides(['', ''])
    editor.presentation.focus = focus
    // The "i" still arrives although the title holds "H" by then: the condition that the title is
    // empty counts for the first letter, and the next ones continue that text.
    for (const letter of 'Hi') editor.input.replaceAroundCaret(0, 0, letter, 0)
    expect(texts(editor)).toEqual(['Hi', ''])
    // Without a selection and with a filled title, typed text goes nowhere. It must not fall
    // through to the second placeholder either, although that one is empty. The command for
    // entering text tells this by returning false.
    clearSelection(editor.drawings!)
    editor.input.replaceAroundCaret(0, 0, 'lost', 0)
    expect([editor.zyl_enterText('lost'), texts(editor)]).toEqual([false, ['Hi', '']])
  },
)

test('a word composed into a selected drawing is one undo step and is corrected at its end', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const compose = (): void => {
    // The drawing is selected without its text being edited, so the letters are added after "One"
    // instead of replacing it.
    clearSelection(editor.drawings!)
    selectDrawing(editor.drawings!, editor.presentation.currentPage!.drawings[0]!, 0)
    for (const letter of "n't") editor.input.replaceAroundCaret(0, 0, letter, 3)
  }
  compose()
  editor.zyl_undo()
  // That nothing is left to undo proves that the three letters made one step. With a step for each
  // letter, the text would be "Onen'" here.
  expect([texts(editor), editor.history.canUndo()]).toEqual([['One', 'text'], false])
  compose()
  editor.input.endComposition()
  // The straight apostrophe becomes a typographic one when the composition ends, not while letters
  // are still being composed.
  expect(texts(editor)).toEqual(['Onen’t', 'text'])
})

test.each(['slide', 'notes'] as const)('Enter corrects the last word before it (%s)', async focus => {
  const editor = await editorWithSlides(['', ''])
  const { presentation } = editor
  // The focus is set before the text is prepared, because it decides whether the typed letters go
  // to the slide or to its notes.
  presentation.focus = focus
  const text = focus === 'slide' ? editText(editor, 1) : prepareNotesBody(presentation.currentSlide!)!
  for (const letter of 'www.example.com') editor.input.replaceAroundCaret(0, 0, letter, 0)
  editor.input.keyDown({ key: 'Enter' } as KeyboardEvent)
  const links = () =>
    text.getParagraphs!().map(({ content }) => content.some(item => item instanceof CHyperlinkContainer))
  // Enter makes the second paragraph, and the address before it becomes a link in the first.
  expect(links()).toEqual([true, false])
  editor.zyl_undo()
  // There are still two entries, so the undo took back the link but left the paragraph break. The
  // correction is thus a step of its own, after that of Enter.
  expect(links()).toEqual([false, false])
})

test('empty notes show no prompt of the printed page after they have got room in the view', async () => {
  const { presentation } = await editorWithSlides(['One'])
  const notes = presentation.slides[0]!.notes!
  // The same notes are laid out twice, first without any width in the view and then with 120. The
  // second pass has to drop the prompt that the first one has set; notes created anew for each
  // width would not show that.
  const prompts = [0, 120].map(notesWidth => {
    presentation.view = { ...silentView, notesWidth }
    return (layOutNotes(notes) as Shape).shownPrompt !== undefined
  })
  expect(prompts).toEqual([true, false])
})

test('a typed number begins a list, except in a title or in a numbered list', async () => {
  const editor = await editorWithSlides(['', ''])
  const typeAndDescribe = (index: number, text: string) => {
    // Selecting the text again before typing makes the typed text replace whatever the placeholder
    // held. The line break in the text is passed on like any other letter.
    const drawing = editText(editor, index)
    for (const letter of text) editor.input.replaceAroundCaret(0, 0, letter, 0)
    const numbers = drawing.getParagraphs!().map(
      paragraph => compiledProps(paragraph).ParaPr.Bullet?.bulletType.autoNum,
    )
    return [texts(editor)[index], ...numbers]
  }
  const { arabicPeriod } = AutoNumberScheme
  // In a title the typed number stays plain text, and the paragraph has no numbering.
  expect(typeAndDescribe(0, '1. Start')).toEqual(['1. Start', undefined])
  // The first "1. " is taken out of the text and turned into numbering, which the next paragraph
  // inherits. There the typed "1. " stays, since that paragraph is in a numbered list already.
  expect(typeAndDescribe(1, '1. a\n1. b')).toEqual(['a¶1. b', arabicPeriod, arabicPeriod])
})

test('a text box grows with an inserted date and with replaced text', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const slide = editor.presentation.currentSlide!
  // The box is only 25 wide, so a longer text has to wrap onto more lines, which is what makes the
  // box higher.
  const box = createShape('rect', { x: 10, y: 10, width: 25, height: 8 }, { theme: slide.theme })
  editor.presentation.runAction(SlideAction.Unnamed, () => {
    addDrawing(slide, box)
    write(box, 'On')
    setBodyProps(box, new CTextBodyProps({ textFit: new CTextAutofit({ type: TextAutofit.spAutoFit }) }))
  })
  // The height is read after the short text and the autofit are set, so that later growth can come
  // only from the longer texts.
  const before = box.extY
  editor.zyl_replaceText({ text: 'On' }, 'On one of the next days', true)
  expect(box.extY).toBeGreaterThan(before)
  // Brings back the short text and its height; otherwise the next comparison would succeed even if
  // the date made no difference.
  editor.zyl_undo()
  // The box was added after the title and the body, so its index is 2.
  editText(editor, 2)
  editor.zyl_insertDateTime({ type: 'datetime2' })
  expect(box.extY).toBeGreaterThan(before)
  clearSelection(editor.drawings!)
  // This time the box is selected as a drawing, without editing its text. The date must then go
  // into its one paragraph and not begin another.
  selectDrawing(editor.drawings!, box, 0)
  editor.zyl_insertDateTime({ type: 'datetime2' })
  expect(box.getParagraphs()).toHaveLength(1)
})

test('a line runs from the right if it begins with Hebrew, or continues such text', async () => {
  const editor = await editorWithSlides(['', ''])
  const drawing = editText(editor, 1)
  const sides = () =>
    drawing.getParagraphs!().map(paragraph => {
      // A paragraph without its own setting for the direction counts as running from the left,
      // hence the default.
      const { Bidi = false, Jc: side } = compiledProps(paragraph).ParaPr
      return [Bidi, side]
    })
  editor.zyl_enterText('one\nשלום')
  // The third paragraph begins with a Latin letter, yet it continues a Hebrew one and keeps its
  // direction. Only text that replaces everything, as further below, is judged anew by its first
  // letters.
  editor.zyl_enterText('\ntwo')
  const [fromRight, fromLeft] = [
    [true, Jc.Right],
    [false, Jc.Left],
  ]
  expect(sides()).toEqual([fromLeft, fromRight, fromRight])
  editor.zyl_selectAll()
  editor.zyl_enterText('two')
  expect(sides()).toEqual([fromLeft])
  // Going back through all steps also has to take back the direction, which was set as a
  // consequence of typing.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(sides()).toEqual([fromLeft])
})

test('text in a theme colour changes with the colour scheme, and text in another colour does not', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  editText(editor, 1)
  // The fifth entry of the palette is a colour of the theme, which refers to a place in the colour
  // scheme rather than to fixed values.
  const [, , , , accent] = themePalette({ theme: editor.presentation.currentSlide!.theme })
  const colors = [accent!, new zyl_CColor(1, 2, 3)].map(color => {
    editor.zyl_setTextProperty('color', color)
    const before = editor.zyl_getSelectionFormat()!.color
    editor.zyl_setColorScheme(2)
    const after = editor.zyl_getSelectionFormat()!.color
    // Undoes just the new scheme, so the second colour is set and read under the same scheme as
    // the first.
    editor.zyl_undo()
    return [before, after]
  })
  const { r, g, b } = accent!
  expect(colors).toEqual([
    [
      [r, g, b],
      [31, 111, 159],
    ],
    [
      [1, 2, 3],
      [1, 2, 3],
    ],
  ])
})

test('text is formatted as in documents, and its format can be read', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  editText(editor, 1)
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_setTextProperty('color', [10, 20, 30])
  editor.zyl_setParagraphProperty('keepNext', true)
  editor.zyl_toggleAlignment(2)
  editor.zyl_setList('a)')
  const format = editor.zyl_getSelectionFormat()!
  expect([format.text.Bold, format.color, format.paragraph.Jc, format.list]).toEqual([true, [10, 20, 30], 2, 'a)'])
  // The paragraph property "keep with next" was set above along with the others, but text on
  // slides does not take it.
  expect(format.paragraph.KeepNext).not.toBe(true)
  editor.zyl_setList('')
  expect(editor.zyl_getSelectionFormat()!.list).toBe('')
  // Selected drawings are formatted with all of their text.
  editor.zyl_selectAll()
  // The first command selected the text that was being edited. With the selection cleared, the
  // next one selects the drawings instead.
  clearSelection(editor.drawings!)
  editor.zyl_selectAll()
  editor.zyl_setTextProperty('italic', true)
  // Bold was set for the body alone, so the title and the body differ in it, and a property
  // without a common value is read as undefined. Italic was set for both.
  expect(editor.zyl_getSelectionFormat()).toMatchObject({ isOfDrawings: true, text: { Italic: true, Bold: undefined } })
})

test('a list makes room for its numbers where the lines of a text have no hanging indent', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const indent = () => {
    const { Left, FirstLine } = editor.zyl_getSelectionFormat()!.paragraph.Ind
    return [Left, FirstLine]
  }
  editText(editor, 0)
  // A first line that begins further right than the others is the opposite of what a list needs,
  // so the command has to replace this indent and can't keep it.
  editor.zyl_setParagraphProperty('firstLineIndent', 5)
  editor.zyl_setList('1.')
  const [left = 0, firstLine] = indent()
  // A first line at minus the left indent puts the number at the edge of the text and the words at
  // the left indent. With a left indent of 10, the number would be at 0 and the words at 10.
  expect([left > 5, firstLine]).toEqual([true, -left])
  editor.zyl_setList('•')
  // Going from numbers to bullets keeps the wider indent. The other direction, tested below, has
  // to widen it.
  expect(indent()).toEqual([left, -left])
  editor.zyl_setList('')
  // Ending the list removes the indents completely; the first line indent of 5 from before does
  // not come back.
  expect(indent()).toEqual([0, 0])
  // Numbers such as "10." are wider than bullets.
  editor.zyl_setList('•')
  const [ofBullets = 0] = indent()
  editor.zyl_setList('1.')
  const [ofNumbers = 0] = indent()
  expect([ofNumbers > ofBullets, indent()[1]]).toEqual([true, -ofNumbers])
  editText(editor, 1)
  // The body has a hanging indent from its placeholder, which a list must keep as it is.
  const before = indent()
  editor.zyl_setList('1.')
  expect(indent()).toEqual(before)
})

test('formatting the text of a layout changes all of its slides, except for their own formatting', async () => {
  const editor = await editorWithSlides(['One', 'first\nsecond'], ['Two', 'third'])
  const { slides } = editor.presentation
  // Gives, for the drawing with this index, one entry per slide and in it one triple of size, bold
  // and alignment per paragraph. The values are compiled, so they include what a slide inherits
  // from its layout, and the first run stands for its paragraph.
  const looks = (index: number) =>
    slides.map(({ drawings }) =>
      drawings[index]!.getParagraphs!().map(paragraph => {
        const { FontSize, Bold } = compiledRunProps([...runsOf(paragraph)][0]!)
        return [FontSize, Bold, compiledProps(paragraph).ParaPr.Jc]
      }),
    )
  editText(editor, 0)
  // The first slide gets its own value for bold, which the layout must not override later. The
  // looks are stored after this, so they can also be used to check that clearing the format of the
  // layout leaves this value alone.
  editor.zyl_setTextProperty('bold', false)
  const atStart = looks(0)

  editor.zyl_setMasterView(true)
  const layout = slides[0]!.layout!
  // In the master view, layouts are pages too, and the command takes an index into the pages that
  // are shown there.
  editor.zyl_goToSlide(editor.presentation.pages.indexOf(layout))
  // The layout has no text of its own there.
  selectDrawing(editor.drawings!, layout.drawings[0]!, 0)
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_changeFontSize(true)
  editor.zyl_toggleAlignment(Jc.Right)
  const look = { text: { Bold: true, FontSize: 48 }, paragraph: { Jc: Jc.Right } }
  expect(editor.zyl_getSelectionFormat()).toMatchObject(look)
  // Both slides follow the layout in size and alignment. Bold reaches just the second slide,
  // because the first has its own value.
  expect(looks(0)).toEqual([[[48, false, Jc.Right]], [[48, true, Jc.Right]]])
  editor.zyl_clearFormatting()
  expect(looks(0)).toEqual(atStart)

  // Only the level of the selected paragraph changes.
  const before = looks(1)
  // The text is written into the layout so that it has a paragraph on each of two levels. The
  // second is moved to level 1, while the paragraphs of both slides are on level 0.
  const body = layout.drawings[1]!
  write(body, 'First\nSecond')
  const [, second] = body.getParagraphs!()
  paragraphFields.Lvl.set(second!, 1)
  editText(editor, 1)
  // A caret without any selected text is enough: on a layout, the format goes to the level of the
  // paragraph that holds the caret.
  moveCursorToElement(textOf(body)!, second!, 'start')
  editor.zyl_setTextProperty('fontSize', 9)
  // No slide has text on that level yet, so nothing changes there. The paragraph in the layout
  // still has properties of its own, among them the level that was set above.
  expect([looks(1), second!.pr.hasAny()]).toEqual([before, true])
  // Now the body of the second slide is on the changed level. It gets the size 9 but keeps its
  // bold and alignment, since just the size was changed for that level.
  paragraphFields.Lvl.set(slides[1]!.drawings[1]!.getParagraphs!()[0]!, 1)
  expect(looks(1)[1]).toEqual([[9, before[1]![0]![1], before[1]![0]![2]]])
})

test('a table fills an empty placeholder, which returns when the table is removed', async () => {
  const editor = await editorWithSlides(['One', ''])
  // The placeholder is kept before the table takes its position in the list, so that the frames of
  // both can be compared.
  const [, body] = editor.presentation.slides[0]!.drawings
  editor.zyl_addTable(3, 2)
  editor.zyl_enterText('first')
  const [, table] = editor.presentation.slides[0]!.drawings
  // The height is left out because that of a table comes from its rows, while position and width
  // come from the placeholder.
  expect([table!.kind, frameOf(table!).slice(0, 3)]).toEqual(['tableFrame', frameOf(body!).slice(0, 3)])
  // Three columns and two rows make six cells, whose texts are joined by five marks. The entered
  // text is in the first cell, so adding the table has put the caret there.
  expect(texts(editor)).toEqual(['One', 'first¶¶¶¶¶'])
  // The text of the table has the format of the table style, not that of the placeholder.
  const { text, color, list } = editor.zyl_getSelectionFormat()!
  expect([text.Bold, text.FontSize, color, list]).toEqual([true, 18, [255, 255, 255], ''])
  // The caret is in the first row, which is removed along with "first". The remaining three empty
  // cells read as two marks.
  editor.zyl_removeTableRows()
  expect(texts(editor)).toEqual(['One', '¶¶'])
  // Removes the last row and with it the table, so the empty placeholder has to come back at the
  // same position among the drawings.
  editor.zyl_removeTableRows()
  expect(texts(editor)).toEqual(['One', ''])
  expect(editor.presentation.slides[0]!.drawings[1]!.kind).toBe('shape')
})

test('editing a selected table selects the text of its first cell', async () => {
  const editor = await editorWithSlides(['One', ''])
  editor.zyl_addTable(3, 2)
  editor.zyl_enterText('first')
  const table = editor.presentation.slides[0]!.drawings[1]!
  // Adding the table left the caret in a cell. It has to be selected as a whole drawing first,
  // because that is the state from which the command starts editing.
  clearSelection(editor.drawings!)
  selectDrawing(editor.drawings!, table, 0)
  startTextEditOfSelection(editor.drawings!)
  expect(getSelectedText(textOf(table)!)?.trim()).toBe('first')
})

test('the handles of a selected table resize its columns and rows, and the opposite edges stay in place', async () => {
  const editor = await editorWithSlides(['One', ''])
  editor.zyl_addTable(3, 2)
  const frame = editor.presentation.slides[0]!.drawings[1]!
  const sides = () => {
    // The size of the table follows from its rows and columns, so it is calculated again before
    // the edges are read. Edges are compared, not sizes, to show which of them stay in place.
    frame.recalculate()
    return [frame.x, frame.y, frame.x + frame.extX, frame.y + frame.extY].map(Math.round)
  }
  const drag = (from: readonly [number, number], x: number, y: number) => {
    // The handles belong to a selected drawing, so the table is selected as a whole before each
    // drag. The pointer is moved by the given distance from a point on its frame.
    clearSelection(editor.drawings!)
    selectDrawing(editor.drawings!, frame, 0)
    new Hand({ controller: editor.drawings! }).drag(from, [from[0] + x, from[1] + y])
    return sides()
  }
  const [left, top, right, bottom] = sides() as [number, number, number, number]
  // The upper left corner moves, while the right and lower edges must not. A frame that kept its
  // size would shift them by 9 and 8.
  expect(drag([frame.x, frame.y], -9, -8)).toEqual([left - 9, top - 8, right, bottom])
  expect(drag([right, bottom], 0, 20)).toEqual([left - 9, top - 8, right, bottom + 20])
  // The rows can't become lower than their text.
  const [, lowest, , last] = drag([frame.x + frame.extX / 2, top - 8], 0, bottom - top + 20)
  expect([last, last! - lowest!]).toEqual([bottom + 20, bottom - top])
  // One undo for each of the three drags leads back to the first frame.
  for (let steps = 0; steps < 3; steps++) editor.zyl_undo()
  expect(sides()).toEqual([left, top, right, bottom])
  // However often a table is made narrower, its columns remain.
  for (let drags = 0; drags < 5; drags++) drag([frame.x + frame.extX, frame.y + frame.extY], -right, 0)
  expect(frame.extX).toBeCloseTo(15)
})

test('a table without a placeholder is in the upper part of the slide', () => {
  const frame = createTableFrame(4, 3, { width: 254, height: 190.5 })
  const { offX, offY, extX, extY } = frame.props.spPr.xfrm
  // The width is two thirds of the slide (254 × 2 / 3 = 169.33), which leaves a sixth on either
  // side, 42.33. The upper edge is at a fifth of the height (190.5 / 5 = 38.10). The height is
  // that of three rows.
  expect([offX, offY, extX, extY].map(side => side!.toFixed(2))).toEqual(['42.33', '38.10', '169.33', '22.43'])
})

// Each number stands for one insertion of that many pictures, so [1, 2] adds one and then two more
// to the same place.
test.each([
  ['obj', [1]],
  ['obj', [5]],
  ['obj', [1, 2]],
  ['titleOnly', [1]],
  ['blank', [5]],
] as const)('on the layout %s, new pictures (%j) are in place without overlaps', async (layout, counts) => {
  // The pictures are square, so equal width and height further below show that they were not
  // distorted to fill the place.
  vi.spyOn(imageLoader, 'getNaturalSize').mockReturnValue({ width: 300, height: 300 })
  const editor = await editorWithSlides(['One', ''])
  changeLayout(editor, layout)
  const page = editor.presentation.currentPage!
  // Without a place for content in the layout, the empty body disappears and only the title is
  // left, as its text keeps it there. The second drawing is then undefined and the pictures may
  // use the whole page.
  const [title, content] = page.drawings
  // The box is read before the insertion, because the pictures take the place of the placeholder.
  const place = content ? boxOf(content) : { x: 0, y: 0, ...page.size }
  if (content) selectDrawing(editor.drawings!, content, 0)
  for (const count of counts)
    insertPictures(editor.presentation, ['a.png', 'b.png', 'c.png', 'd.png', 'e.png'].slice(0, count))
  const pictures = page.drawings.filter(drawing => drawing !== title)
  const boxes = page.drawings.map(boxOf)
  expect(areApart(boxes)).toBe(true)
  for (const { x, y, width, height } of pictures.map(boxOf)) {
    expect(width).toBeCloseTo(height)
    // These are the gaps from a picture to the left, upper, right and lower edge of the place. In
    // a place 100 wide, a picture 20 from the left and 50 wide has 30 to the right. A negative gap
    // means that it sticks out, and 0.01 is allowed for rounding.
    const distances = [
      x - place.x,
      y - place.y,
      place.width - (x - place.x) - width,
      place.height - (y - place.y) - height,
    ]
    expect(Math.min(...distances)).toBeGreaterThan(-0.01)
  }
  // The pictures of the last insertion are selected afterwards, but not those of earlier ones.
  expect(editor.drawings!.selectedDrawings).toEqual(pictures.slice(-counts.at(-1)!))
  // One undo per insertion, however many pictures it added, has to bring back the placeholder too.
  for (const _ of counts) editor.zyl_undo()
  expect(page.drawings).toEqual(content ? [title, content] : [title])
})

test('pictures that share a place go along to other layouts, and leave it empty only when the last is removed', async () => {
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  const page = presentation.currentPage!
  insertPictures(presentation, ['a.png', 'b.png'])
  const [, left, right] = page.drawings
  changeLayout(editor, 'twoObj')
  // The first drawing of the layout is its title, and the next two are the places for content.
  // Each picture now gets one of these for itself.
  const places = layoutOf(presentation, 'twoObj').drawings.slice(1, 3).map(boxOf)
  expect([left!, right!].map(({ extX }) => extX)).toEqual(places.map(({ width }) => width))
  changeLayout(editor, 'obj')
  // Both pictures share the single place again. A fourth drawing would be an empty placeholder
  // that was left behind.
  expect(page.drawings.length).toBe(3)
  expect(left!.x + left!.extX).toBeLessThanOrEqual(right!.x)
  // Each pair holds the picture to remove and what is then left after the title. While the right
  // picture remains, the place is in use and no placeholder returns. Once it is gone too, exactly
  // one new drawing appears, the empty placeholder.
  for (const [picture, rest] of [
    [left!, [right]],
    [right!, [expect.anything()]],
  ] as const) {
    clearSelection(editor.drawings!)
    selectDrawing(editor.drawings!, picture, 0)
    removeSelectedDrawings(editor.drawings!)
    expect(page.drawings.slice(1)).toEqual(rest)
  }
  expect(texts(editor)).toEqual(['One', ''])
})

test('pictures that are added to a slide with a text one after another do not hide each other', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const sizes = [
    [300, 400],
    [400, 300],
    [400, 300],
    [1600, 900],
  ] as const
  for (const [width, height] of sizes) {
    vi.spyOn(imageLoader, 'getNaturalSize').mockReturnValue({ width, height })
    insertPictures(editor.presentation, ['a.png'])
  }
  // Skips the title and the text, since covering those is not the subject here.
  const pictures = editor.presentation.currentPage!.drawings.slice(2).map(boxOf)
  // Drawings later in the list are in front, so a picture can be hidden just by those after it.
  // The four values tell how far the front picture reaches beyond each side of this one. If the
  // smallest is above -1, it covers this one except for a strip less than 1 wide. Reaching out 2
  // on three sides and falling 0.5 short on the fourth thus still counts as hidden.
  const isHidden = (one: FillBox, index: number): boolean =>
    pictures.slice(index + 1).some(({ x, y, width, height }) => {
      const [right, bottom] = [x + width - one.x - one.width, y + height - one.y - one.height]
      return Math.min(one.x - x, one.y - y, right, bottom) > -1
    })
  expect(pictures.filter(isHidden)).toEqual([])
})

test('a picture that replaces another one fills its place, also beside others', async () => {
  // The first picture is wide and its replacement is tall, so keeping the old frame would distort
  // the new picture.
  const getSize = vi.spyOn(imageLoader, 'getNaturalSize').mockReturnValue({ width: 400, height: 300 })
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  const boxes = () => presentation.currentPage!.drawings.map(boxOf)
  const place = boxes()[1]!
  for (const count of [1, 2]) {
    getSize.mockReturnValue({ width: 400, height: 300 })
    insertPictures(presentation, ['a.png'])
    const before = boxes()
    getSize.mockReturnValue({ width: 300, height: 400 })
    // Replaces the picture that was just inserted, because an insertion leaves it selected.
    replaceWithPicture(presentation, 'b.png')
    const [title, ...pictures] = boxes()
    // In the second round, the picture from the first round is still there, so both are tall after
    // the replacement.
    expect(pictures.map(({ width, height }) => width < height)).toEqual(count === 1 ? [true] : [true, true])
    expect(pictures.at(-1)!.height).toBeCloseTo(place.height)
    expect(pictures.every(box => !areOverlapping(box, title!))).toBe(true)
    editor.zyl_undo()
    // The boxes of all drawings are compared, because a picture of another shape may also move its
    // neighbour.
    expect(boxes()).toEqual(before)
    // Brings back the replaced picture, so the next round inserts beside a tall one.
    editor.zyl_redo()
  }
})

test('pictures are as large as before after another layout, or without the one that was added last', async () => {
  vi.spyOn(imageLoader, 'getNaturalSize').mockReturnValue({ width: 400, height: 225 })
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  const frames = () => presentation.currentPage!.drawings.slice(1).map(frameOf)
  insertPictures(presentation, ['a.png', 'b.png', 'c.png'])
  const three = frames()
  insertPictures(presentation, ['d.png'])
  const four = frames()
  // None of these layouts arranges four pictures like the first one. Going back after each has to
  // give the exact earlier frames, so sizes must not be derived from the smaller ones in between.
  for (const layout of ['title', 'picTx', 'twoObj', 'twoTxTwoObj'] as const) {
    changeLayout(editor, layout)
    expect(areApart(presentation.currentPage!.drawings.map(boxOf))).toBe(true)
    changeLayout(editor, 'obj')
    expect(frames()).toEqual(four)
  }
  // The last picture is still selected since its insertion, also after the changes of layout.
  // Without it, the other three return to the larger arrangement from before.
  removeSelectedDrawings(editor.drawings!)
  expect(frames()).toEqual(three)
  editor.zyl_undo()
  expect(frames()).toEqual(four)

  // Pictures that the user has resized stay as they are.
  const [, first, , , last] = presentation.currentPage!.drawings
  const { extX, extY } = last!
  // Halving one of the pictures makes it a frame chosen by the user. After that, removing another
  // picture must not rearrange those that remain, unlike in the case above.
  presentation.runAction(0, () => writeFrame(last!, { ...copyFrame(last!), extX: extX / 2, extY: extY / 2 }))
  const [, ...rest] = frames()
  clearSelection(editor.drawings!)
  selectDrawing(editor.drawings!, first!, 0)
  removeSelectedDrawings(editor.drawings!)
  expect(frames()).toEqual(rest)
})

test('pictures that share a place beside a text stay there with a new theme', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  // The text takes one of the two places, and both pictures go into the other, empty one.
  changeLayout(editor, 'twoObj')
  insertPictures(editor.presentation, ['a.png', 'b.png'])
  const frames = () => editor.presentation.currentPage!.drawings.map(frameOf)
  const before = frames()
  // The frames have to survive the way through a layout with differently sized places, under the
  // option that leaves moved drawings where they are.
  for (const layout of ['picTx', 'twoObj'] as const) changeLayout(editor, layout, { keepsMoved: true })
  expect(frames()).toEqual(before)
})

test('pictures that share a place leave an empty caption where the new layout has it', async () => {
  const editor = await editorWithSlides(['One', ''])
  insertPictures(editor.presentation, ['a.png', 'b.png'])
  const framesIn = (layout: 'picTx' | 'objTx') => {
    changeLayout(editor, layout)
    return editor.presentation.currentPage!.drawings.map(frameOf)
  }
  // The frames include that of the empty caption. Passing through a layout with the caption beside
  // another kind of place must not leave it or the pictures elsewhere.
  const before = framesIn('picTx')
  framesIn('objTx')
  expect(framesIn('picTx')).toEqual(before)
})

test('pictures are spread over the two places for content of a layout, and leave its headings free', async () => {
  // The slide has just a title, so the pictures are first arranged freely and get their places
  // with the new layout.
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  insertPictures(presentation, ['a.png', 'b.png', 'c.png', 'd.png'])
  changeLayout(editor, 'twoTxTwoObj')
  const { drawings } = presentation.currentPage!
  expect(areApart(drawings.map(boxOf))).toBe(true)
  const pictures = drawings.filter(({ kind }) => kind === 'picture')
  // The index of its placeholder tells which place a picture belongs to. The pictures are dealt
  // out in turn: the first and third go to one place, the second and fourth to the other.
  const [first, second, ...others] = pictures.map(picture => placeholderOf(picture)!.idx)
  expect(first).not.toBe(second)
  expect(others).toEqual([first, second])
})

test('an embedded workbook is replaced at its position, also in a group', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const page = presentation.currentPage!
  const object = new CEmbeddedObjectShape()
  fillPictureShape(object, 'old.png', { x: 10, y: 20, width: 30, height: 40 })
  presentation.runAction(0, () => addDrawing(page, object))
  // The new star is the selected drawing afterwards, so there is no embedded object to replace,
  // and the command has to return false.
  editor.AddShapeOnCurrentPage('star5')
  const content = { workbookBinary: new Uint8Array([1, 2]), imageUrl: 'new.png', pixelWidth: 5, pixelHeight: 6 }
  expect(replaceOleObject(presentation, content)).toBe(false)
  selectDrawing(editor.drawings!, object, 0)
  const look = () => [object.props.binaryData?.length, object.props.blipFill?.rasterImageId, ...frameOf(object)]
  // The given size of 50 by 20 replaces 30 by 40, while the position of 10 and 20 stays.
  expect(replaceOleObject(presentation, { ...content, width: 50, height: 20 })).toBe(true)
  expect([look(), editor.drawings!.selectedDrawings]).toEqual([[2, 'new.png', 10, 20, 50, 20], [object]])
  editor.zyl_undo()
  // The undo restores the picture, the size and the missing binary data together, so the
  // replacement is one step.
  expect(look()).toEqual([undefined, 'old.png', 10, 20, 30, 40])

  clearSelection(editor.drawings!)
  // The star is the last drawing of the page, because it was added after the object.
  for (const drawing of [object, page.drawings.at(-1)!]) selectDrawing(editor.drawings!, drawing, 0)
  editor.zyl_groupDrawings()
  const [group] = editor.drawings!.selectedDrawings
  // The group becomes the active one and the object is selected inside it, which is the state
  // after choosing a member of a group.
  editor.drawings!.activeGroup = group as CShapeGroup
  selectMember(editor.drawings!, group as CShapeGroup, object, 0)
  expect(replaceOleObject(presentation, { ...content, width: 300, height: 20 })).toBe(true)
  // The group has to grow with its member: its width becomes the 300 of the new object. The object
  // also stays selected within the group.
  expect([Math.round(group!.extX), getSelectedDrawings(editor.drawings!)]).toEqual([300, [object]])
})

test('pictures and tables move with their placeholders when the layout changes', async () => {
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  const [slide] = presentation.slides
  insertPictures(presentation, ['a.png'])
  const middle = ({ x, extX }: GraphicObjectBase): number => Math.round(x + extX / 2)
  const before = middle(slide!.drawings[1]!)
  // This layout has two places side by side, so the picture moves from the middle to the left one
  // and an empty placeholder appears at its right.
  editor.zyl_setSlideLayout(3)
  const [, picture, empty] = slide!.drawings
  expect(middle(picture!)).toBeLessThan(before)
  expect(picture!.x + picture!.extX).toBeLessThanOrEqual(empty!.x)
  expect(Math.round(picture!.extX / picture!.extY)).toBe(1)
  clearSelection(editor.drawings!)
  editor.zyl_addTable(2, 2)
  // The table has taken the empty place, and with it the third position in the list.
  const [, , table] = slide!.drawings
  editor.zyl_setSlideLayout(1)
  // The new layout has only one placeholder, so both share its place.
  expect([picture!, table!].map(drawing => slide!.drawings.includes(drawing))).toEqual([true, true])
  expect(middle(picture!)).toBeLessThan(before)
  expect(picture!.x + picture!.extX).toBeLessThanOrEqual(table!.x)
})

test.each(['secHead', 'title'] as const)('a table and a text keep their sides after the layout %s', async layout => {
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  const [slide] = presentation.slides
  // The text is written into the right place, which leaves the left one as the only empty one for
  // the table.
  changeLayout(editor, 'twoObj')
  write(slide!.drawings[2], 'text')
  editor.zyl_addTable(2, 2)
  const [, table, text] = slide!.drawings
  // The detour through a layout with other places is made twice, once to each kind of layout with
  // two columns. The sides must not be swapped on either way back.
  for (const type of ['twoTxTwoObj', 'twoObj'] as const) {
    changeLayout(editor, layout)
    changeLayout(editor, type)
    expect(table!.x + table!.extX).toBeLessThanOrEqual(text!.x)
  }
})

test.each(['picTx', 'objTx'] as const)(
  'a picture gets the large place of the layout %s, not its caption',
  async type => {
    const editor = await editorWithSlides([''])
    const { presentation } = editor
    const [slide] = presentation.slides
    changeLayout(editor, 'twoObj')
    // The text is on the left and the picture on the right. Handing out the places simply by order
    // or side could give the picture the small caption.
    write(slide!.drawings[1], 'text')
    insertPictures(presentation, ['a.png'])
    const [, text, picture] = slide!.drawings
    changeLayout(editor, type)
    expect(picture!.extX).toBeGreaterThan(text!.extX)
    // On the way back, each has to return to its own side, although their sizes were exchanged in
    // between.
    changeLayout(editor, 'twoObj')
    expect(text!.x + text!.extX).toBeLessThanOrEqual(picture!.x)
  },
)

test.each([true, false])('a table leaves a title below it free (with a text beside it: %s)', async hasText => {
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  const [slide] = presentation.slides
  const [heading, body] = layoutOf(presentation, 'secHead').drawings
  // The layout itself is changed before any slide uses it, and without a history step. Its text
  // reaches from 90 to 120 and is aligned to the bottom, and its title begins right there at 120.
  runWithoutHistory(() => {
    const place = { x: 20, extX: 200, extY: 30, rot: 0, flipH: false, flipV: false }
    writeFrame(heading!, { ...place, y: 120 })
    writeFrame(body!, { ...place, y: 90 })
    setBodyProps(body as Shape, new CTextBodyProps({ anchor: TextAnchor.b }))
  })
  changeLayout(editor, hasText ? 'twoObj' : 'obj')
  if (hasText) write(slide!.drawings[2], 'text')
  // Eight rows are higher than the 30 that the layout has for its text. Growing downwards from 90
  // would cover the title, so the table has to keep its lower edge at 120 and grow upwards.
  editor.zyl_addTable(3, 8)
  const [title, table] = slide!.drawings
  changeLayout(editor, 'secHead')
  expect(table!.extY).toBeGreaterThan(30)
  // The table may reach the upper edge of the title, with 0.1 allowed for rounding.
  expect(table!.y + table!.extY).toBeLessThan(title!.y + 0.1)
})

/** Opens a slide with a picture on the left and a text on the right. */
async function editorWithPictureAndText() {
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  const [slide] = presentation.slides
  changeLayout(editor, 'twoObj')
  insertPictures(presentation, ['a.png'])
  // The picture has taken the position of the first content placeholder, so the right one still
  // has the index 2.
  write(slide!.drawings[2], 'text')
  const [, picture, text] = slide!.drawings
  return { editor, picture, text }
}

test('contents without a place in a new layout stay where they are, and have their own places after the old one', async () => {
  const { editor } = await editorWithPictureAndText()
  const slide = editor.presentation.currentSlide!
  const before = slide.drawings.map(frameOf)
  // The first layout has a title only, so neither content may move. The second has two places
  // again, and each content must find the one that it had.
  for (const layout of ['titleOnly', 'twoObj'] as const) {
    changeLayout(editor, layout)
    expect(slide.drawings.map(frameOf)).toEqual(before)
  }
})

test('a picture beside a text stays as large after several layouts with a single place', async () => {
  const { editor, picture, text } = await editorWithPictureAndText()
  const width = picture!.extX
  for (const type of ['title', 'obj', 'title', 'obj'] as const) changeLayout(editor, type)
  // All four layouts have a single place, which the picture shares with the text. If each change
  // took its size from the result of the last one, small losses would add up, so a tenth is the
  // most that may be missing at the end.
  expect(picture!.extX).toBeGreaterThan(width * 0.9)
  expect(picture!.x + picture!.extX).toBeLessThan(text!.x)
})

test.each([
  ['title', 'secHead'],
  ['picTx', 'twoObj'],
] as const)('headings stay above their pictures after the layouts %s and %s', async (first, second) => {
  const editor = await editorWithSlides([''])
  const slide = editor.presentation.currentSlide!
  for (const layout of ['titleOnly', 'twoTxTwoObj'] as const) changeLayout(editor, layout)
  // Besides the two contents, the layout has two headings above them, which are the placeholders
  // of the type for body text.
  const headings = slide.drawings.filter(drawing => placeholderOf(drawing)?.type === PlaceholderType.body)
  headings.forEach((heading, index) => write(heading, `Heading ${index}`))
  for (const name of ['a.png', 'b.png']) {
    // With nothing selected, a picture goes to the next empty place. The one inserted before is
    // still selected and is therefore deselected first.
    clearSelection(editor.drawings!)
    insertPictures(editor.presentation, [name])
  }
  const before = slide.drawings.map(frameOf)
  // The first two layouts arrange headings and pictures differently, and the last is the one from
  // the start. Equal frames there mean that no heading has been paired with the picture of the
  // other column.
  for (const layout of [first, second, 'twoTxTwoObj'] as const) changeLayout(editor, layout)
  expect(slide.drawings.map(frameOf)).toEqual(before)
})

test('empty placeholders of a new layout are behind the other drawings', async () => {
  const editor = await editorWithSlides(['One'])
  editor.zyl_setSlideLayout(5)
  editor.AddShapeOnCurrentPage('rect')
  const [, shape] = editor.presentation.currentPage!.drawings
  editor.zyl_setSlideLayout(3)
  // The title has the index 0 and the two new placeholders have 1 and 2. The shape follows as the
  // last and so stays in front of them.
  expect(editor.presentation.currentPage!.drawings.indexOf(shape!)).toBe(3)
})

test('an empty placeholder for a picture takes text when the new layout has one for text there', async () => {
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  const [slide] = presentation.slides
  // The second layout has a place for a picture, which can't hold text. In the third one the same
  // place is for general content, so the placeholder has to become a shape with text.
  for (const type of ['titleOnly', 'picTx', 'objTx'] as const) changeLayout(editor, type)
  expect(slide!.drawings.map(drawing => textOf(drawing) !== undefined)).toEqual([true, true, true])
})

test('an empty placeholder shows the prompt for its place in the new layout', async () => {
  const editor = await editorWithSlides([''])
  const slide = editor.presentation.currentSlide!
  const promptAfter = (type: 'title' | 'obj') => {
    changeLayout(editor, type)
    return getText((slide.drawings[1] as Shape).shownPrompt!.text.content[0] as CParagraph).trim()
  }
  // Both layouts are applied to the same slide in turn, so the second prompt has to replace the
  // first one on a placeholder that stays.
  expect((['title', 'obj'] as const).map(promptAfter)).toEqual(['Tap to add a subtitle', 'Tap to add text'])
})

test('a caption takes the place of the empty content beside it if the new layout has only one text', async () => {
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  const slide = presentation.currentSlide!
  changeLayout(editor, 'objTx')
  // The caption is the last of the three drawings. It has text while the content beside it is
  // empty, so the content is the one to disappear when a single place is left.
  write(slide.drawings.at(-1), 'Caption')
  changeLayout(editor, 'obj')
  expect(texts(editor)).toEqual(['', 'Caption'])
  const place = layoutOf(presentation, 'obj').findPlaceholder(placeholderOf(slide.drawings[1]!)!, false)!
  // The place of the layout is calculated before its frame is read for the comparison.
  place.recalculate()
  expect(frameOf(slide.drawings[1]!)).toEqual(frameOf(place))
  editor.zyl_undo()
  // The undo has to bring back the empty content and put the caption after it again.
  expect(texts(editor)).toEqual(['', '', 'Caption'])
})

test('a new theme leaves moved texts where they are, and the others follow its layout', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const slide = presentation.currentSlide!
  const [title, body] = slide.drawings
  const frames = () => {
    slide.layOut()
    return slide.drawings.map(frameOf)
  }
  const before = frames()
  presentation.runAction(0, () => {
    // The body gets a frame of its own without being moved, while the title is really moved. The
    // test thus tells a position that differs from the layout from a frame that is merely stored.
    ensureOwnFrame(body!)
    writeFrame(title!, { ...copyFrame(title!), y: 160 })
  })
  const moved = frames()
  expect(moved).toEqual([Object.assign([...before[0]!], { 1: 160 }), before[1]])
  editor.zyl_setTheme(4)
  expect(frames()).toEqual(moved)
  presentation.runAction(0, () => void detachDrawing(slide, body!))
  editor.zyl_setTheme(1)
  expect(frames()).toEqual(moved.slice(0, 1))
  // Takes back the second theme and then the removal of the body.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(frames()).toEqual(moved)
  // The moved title stays, but the body counts as not moved and follows the layout into a column,
  // which is less than half as wide.
  changeLayout(editor, 'twoObj', { keepsMoved: true })
  expect(frames()[0]).toEqual(moved[0])
  expect(frames()[1]![2]).toBeLessThan(before[1]![2]! / 2)
  // Without the option for moved drawings, the title returns to the place in the layout as well.
  // Just the first two frames are compared, those of the title and the body.
  changeLayout(editor, 'obj')
  expect(frames().slice(0, 2)).toEqual(before)
})

test.each(['twoObj', 'objTx'] as const)('texts without a place in %s cover no other text', async layout => {
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  const [slide] = presentation.slides
  changeLayout(editor, 'twoTxTwoObj')
  // All five placeholders are filled, because an empty one would be dropped with its place and
  // leave no text to arrange.
  slide!.drawings.forEach((drawing, index) => write(drawing, `Text ${index}`))
  slide!.layOut()
  changeLayout(editor, layout)
  const boxes = slide!.drawings.map(boxOf)
  // Both layouts have fewer places than there are texts. None may be lost, and those without a
  // place must find free room.
  expect([boxes.length, areApart(boxes)]).toEqual([5, true])
  // The texts also have to fit into their boxes, so making the boxes tiny is no way to keep them
  // apart.
  expect(slide!.drawings.map(drawing => (drawing as Shape).shownText!.measured.fits)).not.toContain(false)
})

test('a text keeps its place when the placeholders from which it has it are removed', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const slide = presentation.currentSlide!
  slide.layOut()
  const before = frameOf(slide.drawings[0]!)
  // The title has no frame of its own and takes it from the layout or, without that, from the
  // master. Both pages are collected before the view changes, and the placeholders are removed
  // from them in this order.
  const sources = [slide.layout!, slide.master!]
  editor.zyl_setMasterView(true)
  for (const page of sources) {
    editor.zyl_goToSlide(presentation.pages.indexOf(page))
    selectDrawing(editor.drawings!, page.drawings[0]!, 0)
    removeSelectedDrawings(editor.drawings!)
  }
  editor.zyl_setMasterView(false)
  slide.layOut()
  expect(frameOf(slide.drawings[0]!)).toEqual(before)
  editor.zyl_undo()
  editor.zyl_undo()
  // After both removals are undone, the title has no stored frame. The removal had thus written
  // the inherited one into it as part of the same steps.
  expect(slide.drawings[0]!.props.spPr.xfrm.hasAny()).toBe(false)
})

test('the text of a title stays as large when the title is merged with a shape', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const slide = editor.presentation.currentSlide!
  const sizeOf = (drawing: GraphicObjectBase) =>
    compiledRunProps([...runsOf(drawing.getParagraphs!()[0]!)][0]!).FontSize
  const before = sizeOf(slide.drawings[0]!)
  editor.AddShapeOnCurrentPage('rect')
  const [title, , shape] = slide.drawings
  clearSelection(editor.drawings!)
  for (const drawing of [title!, shape!]) selectDrawing(editor.drawings!, drawing, 0)
  // The title is selected first, and its text goes into the merged shape.
  await editor.zyl_mergeShapes('unite')
  // The merged drawing is no placeholder any more, so it no longer inherits a size from the
  // layout. The size has to be stored in its text for it to look the same.
  const merged = slide.drawings.find(drawing => !placeholderOf(drawing))
  expect([texts(editor).at(-1), sizeOf(merged!)]).toEqual(['One', before])
})

test('searching and showing a comment leave the master view', async () => {
  const editor = await editorWithSlides(['One', 'text'], ['Two', 'text'])
  const { presentation } = editor
  const comment = insertComment(presentation, new CSlideCommentData({ text: 'a' }).share())!
  editor.zyl_setMasterView(true)
  // The match is on the second slide, so the editor has to leave the master view and also change
  // the page. The comment below is on the first slide, where the view has to go back to.
  editor.zyl_findText({ text: 'Two' })
  expect(presentation.currentPage).toBe(presentation.slides[1])
  editor.zyl_setMasterView(true)
  editor.zyl_showComment(comment.id)
  expect(presentation.currentPage).toBe(presentation.slides[0])
})

test('an empty placeholder offers no content while a drawing covers its middle', async () => {
  const editor = await editorWithSlides(['One', ''])
  const offers = () => offersOn(editor.presentation.currentPage!.drawings).length
  // The title has text, so the empty body makes the only offer.
  expect(offers()).toBe(1)
  editor.AddShapeOnCurrentPage('rect')
  expect(offers()).toBe(0)
  editor.zyl_undo()
  expect(offers()).toBe(1)
})

test('a pen draws on the slide, even if the notes were edited before', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  // The notes have the focus here, but the pen has to begin on the controller of the slide and not
  // on theirs.
  presentation.focus = 'notes'
  editor.zyl_StartDrawInk(new zyl_CStroke())
  expect(drawingsOn(presentation.currentSlide!).controller.isIdle).toBe(false)
  editor.zyl_StopInkDrawer()
  expect(drawingsOn(presentation.currentSlide!).controller.isIdle).toBe(true)
})

test('hidden drawings offer no content, and their text is not found', async () => {
  const editor = await editorWithSlides(['Tree', ''])
  const { drawings } = editor.presentation.currentSlide!
  const found = () => [offersOn(drawings).length, editor.zyl_findText({ text: 'tree' })]
  expect(found()).toEqual([1, 1])
  // Ends the first search, so that the next one looks at the drawings again after they are hidden.
  editor.zyl_endFindText()
  for (const drawing of drawings) {
    // The common properties are changed in a copy and set as a whole inside an action, which
    // leaves the previous object as it was.
    const common = Object.assign(drawing.props.nonVisual.cNvPr.copy(), { hidden: true })
    editor.presentation.runAction(0, () => nonVisualFields.cNvPr.set(drawing, common))
  }
  expect(found()).toEqual([0, 0])
})

test('a placeholder that was removed while it was selected takes no picture', async () => {
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  selectDrawing(editor.drawings!, presentation.currentPage!.drawings[1]!, 0)
  // This layout has no place for the empty body, which is dropped while it is selected. The
  // selection has to drop it as well; otherwise the picture would go into a placeholder that is no
  // longer on the slide.
  editor.zyl_setSlideLayout(6)
  expect(editor.drawings!.selectedDrawings).toEqual([])
  insertPictures(presentation, ['a.png'])
  expect(presentation.currentPage!.drawings.map(({ kind }) => kind)).toEqual(['shape', 'picture'])
})

test('after undoing "Replace", the same occurrence is replaced again', async () => {
  const editor = await editorWithSlides(['cat', 'cat'])
  const replace = () => editor.zyl_replaceText({ text: 'cat' }, 'dog', false)
  editor.zyl_findText({ text: 'cat' })
  expect(replace()).toBe(1)
  const [slide] = editor.presentation.slides
  // Stores which of the two equal words was replaced. The count of 1 alone would be the same for
  // either of them.
  const once = textsOf(slide!)
  editor.zyl_undo()
  expect(replace()).toBe(1)
  expect(textsOf(slide!)).toEqual(once)
})

test('text is found on all slides, continuing from the first one, and replaced in one undo step', async () => {
  const editor = await editorWithSlides(['A tree', 'no'], ['Two', 'trees and a tree'], ['Three', 'tree'])
  const { presentation } = editor
  const found = () => [presentation.currentIndex, editor.zyl_getSelectedText()]
  const steps = Array.from({ length: 5 }, () => [editor.zyl_findText({ text: 'TREE' }), ...found()])
  // The search ignores case and finds parts of words: one match on the first slide, two on the
  // second and one on the third, which makes 4. Five steps visit the slides 0, 1, 1 and 2 and then
  // begin again at 0.
  expect(steps).toEqual([0, 1, 1, 2, 0].map(slide => [4, slide, 'tree']))
  // Searching backwards from the first match continues with the last one.
  editor.zyl_findText({ text: 'TREE' }, false)
  expect(found()).toEqual([2, 'tree'])
  // Without a selection, the backward search begins from the slide that is shown, so it finds the
  // same match on it again.
  clearSelection(editor.drawings!)
  editor.zyl_findText({ text: 'TREE' }, false)
  expect(found()).toEqual([2, 'tree'])
  expect(editor.zyl_replaceText({ text: 'TREE' }, 'bush', false)).toBe(1)
  expect(textsOf(presentation.slides[2]!)).toEqual(['Three', 'bush'])
  // One of the four matches was replaced alone before, so three are left. "trees" becomes "oaks",
  // because just the matching part is replaced.
  expect(editor.zyl_replaceText({ text: 'TREE' }, 'oak', true)).toBe(3)
  expect(presentation.slides.map(slide => textsOf(slide).join())).toEqual([
    'A oak,no',
    'Two,oaks and a oak',
    'Three,bush',
  ])
  const counted = vi.fn()
  editor.zyl_registerCallback('zyl_onSearchCountChanged', counted)
  editor.zyl_undo()
  expect(textsOf(presentation.slides[1]!)).toEqual(['Two', 'trees and a tree'])
  // The single undo brings back all three matches. Their number is reported some time after it,
  // hence the waiting.
  await vi.waitFor(() => expect(counted).toHaveBeenLastCalledWith(3))
})

test('links can be added to text and drawings, and removed again', async () => {
  const editor = await editorWithSlides(['One', 'text'], ['Two', ''])
  const title = editText(editor, 0)
  expect(editor.zyl_addHyperlink({ address: 'https://example.org' })).toBe(true)
  // All of the text is selected again, so that the format is read for the linked text.
  editText(editor, 0)
  expect(editor.zyl_getSelectionFormat()!.link).toBeDefined()
  editor.zyl_removeHyperlink()
  expect([editor.zyl_getSelectionFormat()!.link, texts(editor)[0]]).toEqual([undefined, 'One'])
  // Ends the editing of the text while the title stays selected, so the link now belongs to the
  // drawing and is stored in its common properties.
  editor.drawings!.activeText = undefined
  editor.zyl_addHyperlink({ address: 'ppaction://hlinksldjumpslide1' })
  expect(title.props.nonVisual.cNvPr.hlinkClick?.id).toBe('ppaction://hlinksldjumpslide1')
  editor.zyl_removeHyperlink()
  expect(title.props.nonVisual.cNvPr.hlinkClick).toBeUndefined()
})

test('of several selected links, the one that is shown is changed and removed', async () => {
  const editor = await editorWithSlides(['A', 'aa bb'])
  const paragraph = textOf(editText(editor, 1))!.content[0]
  // Describes each link directly in the paragraph by its address and tooltip, in the order of the
  // text.
  const links = (): readonly string[] =>
    (isParagraph(paragraph) ? paragraph.content : []).flatMap(item =>
      item instanceof CHyperlinkContainer ? [`${item.address} ${item.tooltip}`] : [],
    )
  for (const word of ['aa', 'bb']) {
    // Finding a word selects it, so each of the two words gets a link of its own.
    editor.zyl_findText({ text: word })
    editor.zyl_addHyperlink({ address: `https://${word}.example`, tooltip: word })
  }
  editText(editor, 1)
  // Both links are in the selection, and the last one is shown. Changing and removing it by
  // reference must not touch the first.
  const { link, text } = editor.zyl_getLink()!
  expect(text).toBe('bb')
  editor.zyl_changeHyperlink({ link: link!, address: 'https://bb.example', tooltip: 'new' })
  expect(links()).toEqual(['https://aa.example aa', 'https://bb.example new'])
  editor.zyl_removeHyperlink({ link: link! })
  expect(links()).toEqual(['https://aa.example aa'])
  // Without a given link, the command takes the one that is still in the selection.
  editor.zyl_removeHyperlink()
  expect(links()).toEqual([])
})

test('text art is centred and as large as its text', async () => {
  const { presentation } = await editorWithSlides(['One', ''])
  const shape = createTextArt(presentation, textArtStyles()[0]!)!
  const { width, height } = presentation.size
  // A shape is centred when its left edge plus half its width is half the width of the slide. Both
  // sides are doubled here, which gives 2 × x + width, and the same goes for the height.
  expect([2 * shape.x + shape.extX, 2 * shape.y + shape.extY].map(Math.round)).toEqual([width, height].map(Math.round))
  expect(shape.extX).toBeGreaterThan(60)
  expect(shape.extX).toBeLessThan(width)
})

test('a misspelled word on a slide is replaced by a suggestion', async () => {
  const editor = await editorWithSlides(['A teh cup', ''])
  const title = editText(editor, 0)
  const [paragraph] = title.getParagraphs!()
  const [run] = [...runsOf(paragraph!)]
  // In "A teh cup" the letters of "teh" have the positions 2, 3 and 4, and the end is the position
  // after the last one, 5.
  const word = { text: 'teh', start: { run: run!, position: 2 }, end: { run: run!, position: 5 }, suggestions: ['the'] }
  // Stands in for a real spelling pass: it reports this one word for the paragraph of the title
  // and nothing for others.
  registerSpelling({ continue: () => true, wordsOf: other => (other === paragraph ? [word] : []) })
  const text = textOf(title)!
  moveCursorToStart(text)
  // Three steps from the start put the caret after the "t", inside the word. The command has to
  // find the word around the caret, without any selection.
  for (let step = 0; step < 3; step++) moveCursorRight(text)
  editor.zyl_replaceMisspelledWord('the')
  expect(texts(editor)[0]).toBe('A the cup')
  editor.zyl_undo()
  expect(texts(editor)[0]).toBe('A teh cup')
})
