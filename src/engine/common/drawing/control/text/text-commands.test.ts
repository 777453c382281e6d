/*
 * Tests the commands for texts of drawings on a page with three shapes, two with text and one
 * without. A test either selects whole drawings, so that a command applies to their complete
 * texts, or starts editing one text, so that it applies at the cursor or selection there. Results
 * are read from the formatting of the runs, the sizes of the shapes and the steps in the undo
 * history, which `beforeEach` sets up anew for each test.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { moveCursorToEnd } from '../../../../word/blocks/container-cursor'
import { selectAll as selectAllText } from '../../../../word/blocks/container-selection'
import { cursorPoint } from '../../../../word/text/cursor/cursor-point'
import { compiledRunProps } from '../../../../word/text/paragraph/compiled-props'
import { runsOf } from '../../../../word/text/paragraph/paragraph-content'
import { Jc } from '../../../../word/text/props/paragraph-props'
import { CRunProps, VertAlign } from '../../../../word/text/props/run-props'
import { AutoNumberScheme, BulletType, TextAutofit, TextWrap } from '../../../base/constants/drawing-codes'
import { resetEngine } from '../../../base/reset-engine'
import { CBullet } from '../../format/bullets'
import { CTextAutofit, CTextBodyProps } from '../../format/text-body-properties'
import { getBodyProps } from '../../shape-text/body-props'
import type { Shape } from '../../objects/shape/shape'
import { shapeWith, textOf } from '../../objects/shape/shapes.test-model'
import { setBodyProps } from '../../shape-text/text-autofit'
import { applyDrawingProps } from '../commands/apply-properties'
import { applyBulletPreset, describeBullet } from '../commands/bullet-presets'
import { pressDrawingKey } from '../gestures/drawing-keys'
import { DrawingAction } from '../commands/drawing-actions'
import { buildGroup } from '../commands/grouping'
import {
  addHyperlink,
  canAddHyperlink,
  getHyperlinkAt,
  getHyperlinkAtCursor,
  modifyHyperlink,
} from '../commands/hyperlink-commands'
import { CParagraphPropsInfo, zyl_CImgProperty, type CSelectedObjectInfo } from '../commands/interface-records'
import { Hand, PlainPage } from '../plain-page.test-model'
import { enterTextCodes, getSelectionKind, insertTextWithProps } from './text-commands'
import { startTextEditOfSelection } from './text-editing'
import { DrawingInput } from './text-input'
import {
  applyParagraphPropsInfo,
  getParagraphPropsOfSelection,
  getTextPropsOfSelection,
  reportParagraphProps,
} from './text-properties'

let page: PlainPage
let first: Shape
let second: Shape
let empty: Shape

// A box is given as x, y, width and height. The shapes span 10 to 40, 50 to 80 and 90 to 120 from
// top to bottom, so they don't overlap and a press can hit only one of them.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  first = shapeWith('One two', { box: [10, 10, 60, 30] }, page)
  second = shapeWith('Three', { box: [10, 50, 60, 30] }, page)
  empty = shapeWith('', { box: [10, 90, 60, 30] }, page)
  page.fill([first, second, empty])
})

/**
 * Starting to edit in this way selects the whole text. Tests that type right afterwards therefore
 * replace 'One two' completely, and those that need a plain cursor have to move it first.
 */
const edit = (shape: Shape): void => {
  page.select(shape)
  startTextEditOfSelection(page.controller)
}
const info = (fields: Partial<CParagraphPropsInfo>): CParagraphPropsInfo =>
  Object.assign(new CParagraphPropsInfo(), fields)
/**
 * Returns the resolved formatting of the runs in text order. Empty runs are skipped, so the first
 * entry belongs to the first characters that can be seen.
 */
const looks = (shape: Shape): readonly CRunProps[] =>
  shape
    .getParagraphs()
    .flatMap(paragraph => [...runsOf(paragraph)].filter(run => !run.isEmpty()).map(run => compiledRunProps(run).copy()))

test('formats all texts of the selected shapes in one undo step, but not protected ones', () => {
  page.select(first, second, empty)
  applyParagraphPropsInfo(page.controller, info({ Jc: Jc.Right, Strikeout: true, Superscript: true }))
  for (const shape of [first, second]) {
    expect(looks(shape)[0]).toMatchObject({ Strikeout: true, VertAlign: VertAlign.SuperScript })
    expect(shape.getParagraphs()[0]!.pr.Jc).toBe(Jc.Right)
  }
  // One undo step covers both texts, and formatting alone doesn't give the empty shape a text.
  expect([page.history.points.length, empty.textContent]).toEqual([1, undefined])
  page.canEdit = false
  applyParagraphPropsInfo(page.controller, info({ Jc: Jc.Left }))
  expect(first.getParagraphs()[0]!.pr.Jc).toBe(Jc.Right)
})

// Each row has the requested settings and what the run has afterwards. Of settings that exclude
// each other, double strikeout wins over single, all capitals over small capitals and subscript
// over superscript. The request calls capitals `AllCaps`, the run calls them `Caps`.
test.each([
  [
    { Strikeout: true, DStrikeout: true },
    { Strikeout: false, DStrikeout: true },
  ],
  [
    { SmallCaps: true, AllCaps: true },
    { SmallCaps: false, Caps: true },
  ],
  [{ Subscript: true, Superscript: true }, { VertAlign: VertAlign.SubScript }],
  [{ Superscript: false }, { VertAlign: VertAlign.Baseline }],
] as const)('setting %j results in %j', (changes, expected) => {
  edit(first)
  applyParagraphPropsInfo(page.controller, info(changes))
  const [look] = looks(first)
  for (const [name, value] of Object.entries(expected)) expect(Reflect.get(look!, name)).toBe(value)
})

describe('resizing a shape', () => {
  const long = 'One two three four five six seven eight nine ten'
  // Drags the lower right corner to x = 130 and y = 10 + `height`. As the shape starts at x = 100,
  // its new width is 30 in each test, and only the dragged height differs.
  const resized = (textFit: TextAutofit, { isWordShape = false, height = 12 } = {}): Shape => {
    const shape = shapeWith(long, { box: [100, 10, 60, 12], context: { ...page.colorContext, isWordShape } }, page)
    setBodyProps(shape, new CTextBodyProps({ wrap: TextWrap.none, textFit: new CTextAutofit({ type: textFit }) }))
    page.fill([shape])
    page.select(shape)
    // Must come before the drag, because the automatic fit can already change the size here, and
    // the corner is then no longer where the box put it.
    page.recalculate()
    new Hand(page).drag([100 + shape.extX, 10 + shape.extY], [130, 10 + height])
    page.recalculate()
    return shape
  }

  test('on sheets and slides still adapts the height to the text, which wraps at its sides', () => {
    const shape = resized(TextAutofit.spAutoFit)
    expect([shape.extX, shape.extY > 20, shape.shownText?.measured.fits]).toEqual([expect.closeTo(30), true, true])
  })

  test('in text documents keeps a new height and turns off automatic sizing', () => {
    const shape = resized(TextAutofit.spAutoFit, { isWordShape: true, height: 40 })
    expect([shape.extX, shape.extY, getBodyProps(shape).textFit?.type]).toEqual([
      expect.closeTo(30),
      expect.closeTo(40),
      TextAutofit.noAutofit,
    ])
  })

  test('in text documents still adapts the height to the text if mainly the width changes', () => {
    // 12 is the height that the shape was created with, so the drag hardly asks for another one.
    // The height then comes from the wrapped text and ends above 20.
    const shape = resized(TextAutofit.spAutoFit, { isWordShape: true, height: 12 })
    expect([shape.extX, shape.extY > 20, shape.shownText?.measured.fits]).toEqual([expect.closeTo(30), true, true])
  })

  test('shrinks the text again if it is set to shrink', () => {
    const shape = resized(TextAutofit.normAutofit)
    // The scale is in thousandths of a percent, so 100,000 is the full size of the letters.
    expect(getBodyProps(shape).textFit?.fontScale).toBeLessThan(100_000)
    expect(shape.shownText?.measured.fits).toBe(true)
  })

  test.each(['dragged', 'set'])('shrinks the texts in a group whose size is %s', method => {
    // Together the two boxes reach from 10 to 70 across and from 0 to 90 down. Dragging the corner
    // from (70, 90) to (25, 20) thus leaves 15 by 20, the same size that the other case sets
    // directly.
    const [shape, other] = [0, 50].map(y => shapeWith(long, { box: [10, y, 60, 40] }, page))
    setBodyProps(shape!, new CTextBodyProps({ textFit: new CTextAutofit({ type: TextAutofit.normAutofit }) }))
    page.fill([shape!, other!])
    const group = buildGroup([shape!, other!])!
    // The shapes now belong to the group, so they are taken off the page before the group is put
    // there. Otherwise they would be listed twice.
    page.drawings.length = 0
    page.fill([group])
    page.select(group)
    if (method === 'dragged') new Hand(page).drag([70, 90], [25, 20])
    else applyDrawingProps(page.controller, Object.assign(new zyl_CImgProperty(), { Width: 15, Height: 20 }))
    page.recalculate()
    expect([group.extX, group.extY]).toEqual([15, 20].map(length => expect.closeTo(length)))
    expect(getBodyProps(shape!).textFit?.fontScale).toBeLessThan(100_000)
  })
})

test('Ctrl+B makes all selected texts bold, or none if they all are', () => {
  const press = (): void => {
    const key = { key: 'b', ctrlKey: true, shiftKey: false, metaKey: false }
    pressDrawingKey(page.controller, key)
  }
  const areBold = (): readonly unknown[] => [first, second].map(shape => looks(shape)[0]!.Bold)
  // Only the first text becomes bold here, so the next press meets a mixed selection and makes
  // both bold. The last press finds both bold and turns it off.
  page.select(first)
  press()
  page.select(first, second)
  press()
  expect(areBold()).toEqual([true, true])
  press()
  expect(areBold()).toEqual([false, false])
})

test('reports the common properties of all selected texts', () => {
  edit(first)
  // Sets an alignment and capitals that the second text doesn't have. Both are then reported as
  // undefined for the common selection, while `Strikeout`, which is the same in both texts, is
  // reported as false.
  applyParagraphPropsInfo(page.controller, info({ Jc: Jc.Left, AllCaps: true }))
  page.select(first, second)
  const events: unknown[][] = []
  Object.assign(page, { events: { raise: (...event: unknown[]) => events.push(event) } })
  const found: CSelectedObjectInfo[] = []
  const props = getParagraphPropsOfSelection(page.controller)!
  reportParagraphProps(page.controller, props, getTextPropsOfSelection(page.controller)!, found)
  // The event for the alignment is raised even though the texts have no alignment in common.
  expect(events.map(([name]) => name)).toEqual(['zyl_onParaSpacingLine', 'zyl_onPrAlign'])
  expect(found[0]).toMatchObject({ kind: 'paragraph', value: { Jc: undefined, AllCaps: undefined, Strikeout: false } })
})

// Some bullets are an ordinary letter in a symbol font, such as 'ü' in Wingdings, so character and
// font only make sense together. Subtype 4096 takes both from `custom`.
test.each([
  [{ type: 0, subtype: 0 }, '•', 'Arial'],
  [{ type: 0, subtype: 6 }, 'ü', 'Wingdings'],
  [{ type: 0, subtype: 8 }, '–', 'Arial'],
  [{ type: 0, subtype: 9 }, '', 'Arial'],
  [{ type: 0, subtype: 4096, custom: { character: '★', font: 'Segoe' } }, '★', 'Segoe'],
])('the bullet %j is "%s" in the font %s', (choice, character, font) => {
  const bullet = new CBullet()
  applyBulletPreset(choice, bullet)
  expect([bullet.bulletType.char, bullet.bulletFont?.typeface]).toEqual([character, font])
})

test('numbers and pictures can be bullets, and bullets from the gallery are recognised again', () => {
  const bullet = new CBullet()
  applyBulletPreset({ type: 1, subtype: 7 }, bullet)
  expect(bullet.bulletType.autoNum).toBe(AutoNumberScheme.romanLcPeriod)
  applyBulletPreset({ type: 0, subtype: 4096, custom: { imageId: 'a.png' } }, bullet)
  expect([bullet.bulletType.type, bullet.pictureId]).toEqual([BulletType.picture, 'a.png'])
  for (const type of [0, 1]) {
    for (const subtype of [1, 2, 3, 4, 5, 6, 7]) {
      // Needs a new bullet for each pair, so that nothing set by the preset before can influence
      // what is recognised.
      const bullet = new CBullet()
      applyBulletPreset({ type, subtype }, bullet)
      expect(describeBullet(bullet)).toEqual({ type, subtype })
    }
  }
  // Subtype -1 removes the picture set above. A missing bullet is described by -1 for both fields,
  // although it was requested with type 0.
  applyBulletPreset({ type: 0, subtype: -1 }, bullet)
  expect([bullet.hasBullet, describeBullet(bullet)]).toEqual([false, { type: -1, subtype: -1 }])
})

test('typing with a selected empty shape creates its text, which undo removes again', () => {
  page.select(empty)
  const input = new DrawingInput(page.controller)
  expect(input.inputKind()).toBe('keys')
  // The first character has to create the text and start editing it. The second one is then typed
  // behind it, and the input kind has changed from 'keys' to 'text'.
  input.replaceAroundCaret(0, 0, 'A', 0)
  input.replaceAroundCaret(0, 0, 'b', 0)
  expect([textOf(empty), input.inputKind()]).toEqual(['Ab', 'text'])
  // The codes are a space and 'c'. They are entered by one command, so a single undo below removes
  // both.
  expect(enterTextCodes(page.controller, [0x20, 0x63])).toBe(true)
  expect(textOf(empty)).toBe('Ab c')
  page.undo()
  expect(textOf(empty)).toBe('Ab')
  // Going back to the first step removes the text itself and not just its characters.
  while (page.history.canUndo()) page.undo()
  expect(empty.textContent).toBeUndefined()
  page.canEdit = false
  expect(enterTextCodes(page.controller, 0x63)).toBe(false)
})

test('a word composed with a soft keyboard is one undo step', () => {
  edit(first)
  const input = new DrawingInput(page.controller)
  // Each step replaces as many characters before the caret as the previous one typed: 'wo'
  // replaces the 1 character of 'w', and 'word' the 2 of 'wo'. The last argument is the length of
  // the text that is still being composed; tests of plain typing pass 0.
  for (const [before, text] of [
    [0, 'w'],
    [1, 'wo'],
    [2, 'word'],
  ] as const)
    input.replaceAroundCaret(before, 0, text, text.length)
  input.endComposition()
  expect(textOf(first)).toBe('word')
  // A single undo skips the steps in between and also brings back the text that the first letter
  // replaced.
  page.undo()
  expect(textOf(first)).toBe('One two')
})

test('scrolls to the cursor after each character and key', () => {
  edit(first)
  const shown: unknown[] = []
  Object.assign(page, { scrollToCursor: (text: unknown) => shown.push(text) })
  const input = new DrawingInput(page.controller)
  input.replaceAroundCaret(0, 0, 'a', 0)
  expect(shown).toEqual([first.textContent])
  // This key only moves the cursor and changes no text, but the page must still scroll once more.
  input.keyDown({ key: 'ArrowLeft', shiftKey: false, ctrlKey: false, metaKey: false })
  expect(shown).toHaveLength(2)
})

test('inserted text replaces the selection and gets the formatting of the text there', () => {
  edit(first)
  insertTextWithProps(page.controller, 'New', { runProps: new CRunProps({ Italic: true }) })
  // The call sets only `Italic`. The size of 12 is taken from the formatting at the cursor, into
  // which the given properties are merged.
  expect([textOf(first), looks(first)[0]!.Italic, looks(first)[0]!.FontSize]).toEqual(['New', true, 12])
  expect(getSelectionKind(page.controller)).toEqual({ kind: 'cursor' })
})

test('a link is found by pressing it anywhere, and by selecting its word', () => {
  const { controller } = page
  const shape = shapeWith('See ', { box: [10, 10, 60, 60], size: 20 }, page)
  page.fill([shape])
  edit(shape)
  moveCursorToEnd(shape.textContent!)
  const link = addHyperlink(controller, { value: 'https://a.example', Text: 'site' })!
  const [run] = runsOf(link)
  const start = cursorPoint(link.paragraph!, { run: run!, position: 0 })!
  const { transform } = shape.textContent!
  // The cursor point is in the coordinates of the text, while links are searched by a point on the
  // page, so it has to be mapped first.
  const [x, y] = [transform!.mapX(start.x, start.y), transform!.mapY(start.x, start.y)]
  // `right` is a distance on the page, but `down` counts line heights from the top of the line.
  // 0.5 is thus the middle of the line, and 1.9 is 0.9 lines below its end.
  const at = (right: number, down: number) => getHyperlinkAt(shape.textContent!, x + right, y + down * start.height)
  // A press up to about one line above or below still finds the link: -0.9 and 1.9 do, -1.1 and
  // 2.1 don't. To the left, 6 is too far, as the word before the link is there.
  expect([at(0.2, 0.5), at(3, 0.5), at(3, -0.9), at(3, 1.9)]).toEqual([link, link, link, link])
  expect([at(-6, 0.5), at(3, -1.1), at(3, 2.1)]).toEqual([undefined, undefined, undefined])
  // Selects the word by a double click, so that the link is found through the selection instead of
  // a point.
  new Hand(page).click([x + 3, y + start.height / 2], 2)
  expect(getHyperlinkAtCursor(controller)).toBe(link)
})

test('a link in large letters is found in the middle of each letter', () => {
  const shape = shapeWith('WW', { box: [10, 10, 120, 60], size: 60 }, page)
  page.fill([shape])
  edit(shape)
  selectAllText(shape.textContent!)
  const link = addHyperlink(page.controller, { value: 'https://a.example' })!
  const [run] = runsOf(link)
  const { transform } = shape.textContent!
  // The positions 0, 1 and 2 are the edges of the two letters, which gives two middles. At this
  // size a middle is far from both neighbouring cursor positions, so looking only close to these
  // would miss the link.
  const edges = [0, 1, 2].map(position => cursorPoint(link.paragraph!, { run: run!, position })!)
  const [first, second, third] = edges.map(({ x, y, height }) => [
    transform!.mapX(x, y),
    transform!.mapY(x, y + height / 2),
  ])
  const middles = [
    [first!, second!],
    [second!, third!],
  ].map(([left, right]) => [(left![0]! + right![0]!) / 2, left![1]!])
  expect(middles.map(([x, y]) => getHyperlinkAt(shape.textContent!, x!, y!))).toEqual([link, link])
})

test('adds, finds and changes a link in text, and on slides also links of whole drawings', () => {
  const { controller } = page
  page.select(first)
  // Without `hasDrawingLinks`, a shape that is selected as a whole can't have a link, and the
  // attempt returns null.
  expect([canAddHyperlink(controller), addHyperlink(controller, { value: 'https://a.example' })]).toEqual([false, null])
  edit(first)
  selectAllText(first.textContent!)
  expect(canAddHyperlink(controller)).toBe(true)
  const link = addHyperlink(controller, { value: 'https://a.example', tooltip: 'There' })!
  expect([link.address, textOf(first)]).toEqual(['https://a.example', 'One two'])
  selectAllText(first.textContent!)
  // With true as its second argument, `canAddHyperlink` also requires that there is no link yet.
  // The last call for the drawing below omits it and returns true despite the existing link.
  expect([canAddHyperlink(controller, true), getHyperlinkAtCursor(controller)]).toEqual([false, link])
  // Both points are inside the shape, which reaches from 10 to 70 across, but 14 is left of the
  // text.
  expect([getHyperlinkAt(first.textContent!, 40, 25), getHyperlinkAt(first.textContent!, 14, 25)]).toEqual([
    link,
    undefined,
  ])
  // The new values replace the old ones completely: no tooltip is given, so 'There' is gone.
  // Address and text change in one step, which a single undo takes back.
  modifyHyperlink(controller, { value: 'https://b.example', Text: 'Elsewhere' })
  expect([link.address, link.tooltip, textOf(first)]).toEqual(['https://b.example', undefined, 'Elsewhere'])
  page.undo()
  expect([link.address, textOf(first)]).toEqual(['https://a.example', 'One two'])

  Object.assign(page, { hasDrawingLinks: true })
  page.select(second)
  expect(canAddHyperlink(controller, true)).toBe(true)
  addHyperlink(controller, { value: 'ppaction://hlinkshowjump?jump=nextslide' })
  const { id, action } = second.props.nonVisual.cNvPr.hlinkClick!
  // For a jump to another slide, the link has the same value as its id and its action.
  expect([action, canAddHyperlink(controller, true), canAddHyperlink(controller)]).toEqual([id, false, true])
  modifyHyperlink(controller, { value: 'https://a.example' })
  // Adding and changing the link of a drawing are separate undo steps, each with its own
  // description.
  const steps = page.history.points.slice(-2).map(({ description }) => description)
  expect(steps).toEqual([DrawingAction.AddHyperlink, DrawingAction.ChangeHyperlink])
})
