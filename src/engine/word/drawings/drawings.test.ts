/*
 * Tests how drawings are inserted, moved, selected and removed in a text document, and how text,
 * tables, notes and headers are laid out around them. The tests work through an editor as a user
 * would, with commands, key presses and pointer events, and then read places in mm from the
 * layout. Two checks recur: findCrowdedLines has to find nothing, and expectUpToDate compares the
 * layout that grew step by step with a complete new one. At the end, seeded random commands are
 * combined with both checks, with undo and redo, and with writing and reading a file. Many tests
 * rely on a picture or shape being selected after it is inserted, because setting properties
 * applies to the selection.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { pointerDown, pointerMove, pointerUp } from '../../common/drawing/control/controller'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import { zyl_CImgProperty, type DrawingOrder } from '../../common/drawing/control/commands/interface-records'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import type { LineAlignment } from '../../common/graphics/renderer-base'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { paragraphsOf } from '../blocks/container-selection'
import { runAction } from '../document/actions'
import type { Document } from '../document/document'
import { moveCursorToElement } from '../document/commands/cursor-commands'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import { DocumentAction } from '../document/document-dfh'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { moveCursorToPlace } from '../document/field-edits'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import type { TextPlace } from '../text/cursor/text-walk'
import type { CRunElement } from '../text/run/run-element'
import { elementsOf, runsOf } from '../text/paragraph/paragraph-content'
import { getText } from '../text/paragraph/paragraph-text'
import type { KeyPress } from '../blocks/text-keys'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { ParagraphPart } from '../text/layout/layout-records'
import { finishLayout } from '../layout/layout-slices'
import { Table } from '../tables/table'
import { cellFields } from '../tables/row-cell-changes'
import { tableInline, tablePositionV } from '../tables/table-changes'
import { CellTextDirection } from '../text/props/cell-props'
import { CompatibilityMode } from '../text/props/text-constants'
import { CParagraphDrawing, anchorFields, DrawingType, WrapKind } from '../text/floating/paragraph-drawing'
import { across, down } from '../text/floating/positions.test-model'
import { findCrowdedLines } from './crowded-lines.test-model'
import { allDrawings, graphicOf } from './drawing-holders'
import { moveOnPage } from './drag-in-text'
import { selectOnly } from './drawing-selection'
import { drawingsOf, type WordDrawingsManager } from './drawings-manager'
import { insertPictures } from './insert-drawing'

// The same fonts and a fixed time make line breaks and written files repeatable, which the
// comparisons of places and bytes below depend on.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_700_000_000_123
})

/**
 * The space at the end keeps the words apart when the sentence is repeated.
 */
const words = 'Some words, which take more than a line when they stand often enough on it. '

/** Returns an editor whose document has the given number of paragraphs, each several lines long. */
function editorWith(paragraphs: number): { readonly editor: WordEditor; readonly manager: WordDrawingsManager } {
  const editor = new WordEditor()
  editor.zyl_enterText(Array.from({ length: paragraphs }, () => words.repeat(5)).join('\n'))
  // The cursor is at the end after the text is entered. Ctrl+Home brings it to the start of the
  // document, where most tests insert their first drawing.
  pressKey(editor.document, { key: 'Home', ctrlKey: true, shiftKey: false, metaKey: false })
  return { editor, manager: drawingsOf(editor.document)! }
}

const look = (fields: Partial<zyl_CImgProperty>): zyl_CImgProperty => Object.assign(new zyl_CImgProperty(), fields)

function insertPicture({ document }: WordEditor, width: number, height: number): void {
  const manager = drawingsOf(document)!
  // insertPictures changes the document directly, so it has to run within an action; a single undo
  // then takes back the picture together with the removal of the selected text. The size is given
  // along with the source, so no image has to be loaded.
  runAction(document, DocumentAction.Drawings, () =>
    insertPictures(manager, [{ src: 'photo.png', Image: { width, height } }]),
  )
}

const write = (document: Document): Uint8Array => {
  // The document's core properties are emptied before writing, so that they can't make the bytes
  // of otherwise equal documents differ. This changes the document itself, not a copy.
  const { props } = document.coreProps
  document.coreProps.props = props.copy().clear().share()
  return writeDocyFile(document)
}

/** Returns the pages and the places of all lines and body drawings, in mm. */
function layoutOf(document: Document): readonly number[] {
  // Layout can be done in slices, so it is finished first; otherwise the places of paragraphs that
  // are still waiting would be old.
  finishLayout(document)
  // A part on page 0 at y = 20, with one line at top 0 that has ranges at x = 30 and x = 90, gives
  // 0, 20, 30, 90. If a line is split differently or a part is added, the length of the list
  // changes too.
  const lines = document.paragraphs.flatMap(({ parts, lines: all }) =>
    parts.flatMap(({ page, y, firstLine, lastLine }) => [
      page,
      ...all.slice(firstLine, lastLine + 1).flatMap(({ top, ranges }) => [y + top, ...ranges.map(({ x }) => x)]),
    ]),
  )
  // Drawings in headers are on many pages.
  const ofBody = allDrawings(document).filter(({ paragraph }) => !paragraph?.parent?.getHeaderFooterKind())
  return [...lines, ...ofBody.flatMap(({ x, y, page }) => [x, y, page])]
}

function isSameLayout(one: readonly number[], other: readonly number[]): boolean {
  // The lengths have to be compared, because every() alone would accept a longer second list. The
  // tolerance of 0.05 mm allows for rounding differences between two ways to the same layout.
  return one.length === other.length && one.every((coordinate, i) => Math.abs(coordinate - other[i]!) < 0.05)
}

const isDrawing = (element: object): element is CParagraphDrawing => element instanceof CParagraphDrawing

test('inserts a picture instead of the selection, selects it and fits it to the column width with its proportions', () => {
  const { editor, manager } = editorWith(2)
  const { document } = editor
  const { x, xLimit } = document.getContentFrame(0)
  pressKey(document, { key: 'ArrowRight', ctrlKey: true, shiftKey: true, metaKey: false })
  insertPicture(editor, 1000, 5000)
  const [drawing] = allDrawings(document)
  // The picture is wider than the column, so its width becomes that of the column and its height
  // stays five times the width. The height isn't limited here.
  expect([drawing?.extent?.Width, drawing?.extent?.Height]).toEqual([xLimit - x, expect.closeTo((xLimit - x) * 5, 6)])
  expect(manager.selectedDrawings).toEqual([drawing?.graphic])
  // Ctrl+Shift+Right has selected "Some" without the space after it, so the remaining text begins
  // with that space.
  expect(editor.zyl_getDocumentHead(12)).toBe(' words, whic')
  editor.zyl_undo()
  expect(editor.zyl_getDocumentHead(12)).toBe('Some words, ')
  // The indent takes 30 mm from the room of the paragraph, so the same kind of picture now becomes
  // 30 mm narrower than the column.
  editor.zyl_setParagraphProperty('leftIndent', 30)
  insertPicture(editor, 1000, 500)
  expect(allDrawings(document)[0]?.extent?.Width).toBeCloseTo(xLimit - x - 30)
})

test('gives a rotated picture its room in the line, also after undo', () => {
  const { editor } = editorWith(2)
  insertPicture(editor, 400, 40)
  const { graphic } = allDrawings(editor.document)[0]!
  const before = graphic!.bounds
  const { left, top, right, bottom } = before
  editor.zyl_setGraphicObjectProps(look({ Rotation: Math.PI / 2 }))
  // After a quarter turn, the bounds swap width and height but keep their left top corner: a box
  // from (20, 30) to (60, 34) becomes one from (20, 30) to (24, 70). A turn around the centre
  // alone would move it out of its place in the line.
  expect(graphic!.bounds).toMatchObject({
    left: expect.closeTo(left),
    top: expect.closeTo(top),
    right: expect.closeTo(left + bottom - top),
    bottom: expect.closeTo(top + right - left),
  })
  editor.zyl_undo()
  expect(graphic!.bounds).toEqual(before)
})

/** Returns the place before the first such letter in the text. */
function placeOf({ paragraphs }: Document, letter: string): TextPlace {
  // The letter has to occur in a body paragraph; otherwise no run is found and reading its
  // elements throws an error.
  const isLetter = ({ codePoint }: CRunElement) => codePoint === letter.codePointAt(0)
  const run = paragraphs.flatMap(paragraph => [...runsOf(paragraph)]).find(({ elements }) => elements.some(isLetter))!
  return { run, position: run.elements.findIndex(isLetter) }
}

/** Inserts a picture at the place, around which text flows. */
function floatPicture(editor: WordEditor, place: TextPlace): void {
  // The order matters: inserting selects the picture, the settings then apply to this selection,
  // and leave() finally puts the cursor back into the text so that the tests can go on typing.
  moveCursorToPlace(editor.document, place)
  insertPicture(editor, 100, 50)
  editor.zyl_setGraphicObjectProps(look({ IsInline: false, WrapKind: WrapKind.Square }))
  editor.document.drawings?.leave()
}

/** Returns the text of each paragraph, with "D" for drawings. */
const linesOf = ({ paragraphs }: Document): readonly string[] =>
  paragraphs.map(paragraph =>
    elementsOf(paragraph)
      .map(element => (isDrawing(element) ? 'D' : String.fromCodePoint(element.codePoint ?? 0)))
      .join('')
      .replace('\0', ''),
  )

const key = (name: string, modifiers: Partial<KeyPress> = {}): KeyPress => ({
  key: name,
  ctrlKey: false,
  shiftKey: false,
  metaKey: false,
  ...modifiers,
})

// In the examples, "|" is the cursor, "D" the drawing and "/" the new paragraph break. The drawing
// goes to the new paragraph if it stands at the start with text after it, even if the cursor is
// behind it. It stays in the upper paragraph if there is text before it or none after it.
test.each([
  // before    after Enter
  ['|Done', '/Done'],
  ['D|one', '/Done'],
  ['D|', 'D/'],
  ['|D', 'D/'],
  ['one|D', 'oneD/'],
  ['on|De', 'onD/e'],
])('with a floating drawing anchored at D, Enter changes %j to %j', (before, after) => {
  const editor = new WordEditor()
  const { document } = editor
  // Removes both marks, so "on|De" is entered as "one".
  editor.zyl_enterText(before.replace(/\W|D/g, ''))
  const placeIn = (position: number) => ({ run: [...runsOf(document.paragraphs[0]!)][0]!, position })
  // Without the cursor mark, "on|De" is "onDe", where D has index 2. The picture is therefore
  // inserted into "one" at position 2, and the index of "|" in the full example, also 2, is then
  // the position just before it.
  floatPicture(editor, placeIn(before.replace('|', '').indexOf('D')))
  moveCursorToPlace(document, placeIn(before.indexOf('|')))
  pressKey(document, key('Enter'))
  expect(linesOf(document).join('/')).toBe(after)
})

test.each<[string, (editor: WordEditor) => unknown]>([
  ['content control', editor => editor.zyl_addContentControl({ kind: 'plain' })],
  ['link', editor => editor.zyl_addHyperlink({ address: 'https://a.example/' })],
])('Enter before a %s that begins with a floating drawing moves all of it', async (_, wrap) => {
  const editor = new WordEditor()
  const { document } = editor
  // Here "|" is a real letter of the text. It keeps a place outside the control or link that can
  // be found again after the wrapping, and Delete removes it just before Enter is pressed.
  editor.zyl_enterText('ab|cd')
  editor.zyl_findText({ text: 'cd' })
  await wrap(editor)
  // The picture goes before "c", which makes it the first element within the control or link.
  floatPicture(editor, placeOf(document, 'c'))
  moveCursorToPlace(document, placeOf(document, '|'))
  pressKey(document, key('Delete'))
  pressKey(document, key('Enter'))
  expect(linesOf(document)).toEqual(['ab', 'Dcd'])
})

test('comparing shows a floating drawing only once if its line was joined with the one before', async () => {
  // Frames are replaced by microtasks, so that waiting for the comparison doesn't depend on a
  // screen that draws.
  platform.requestFrame = callback => {
    queueMicrotask(() => callback(0))
    return 0
  }
  const editorOf = (text: string) => {
    const editor = new WordEditor()
    editor.zyl_enterText(text)
    floatPicture(editor, placeOf(editor.document, 'd'))
    return editor
  }
  const { document } = editorOf('a b c d e f')
  const editor = editorOf('a b c\nd e f')
  await editor.zyl_compareDocument(write(document))
  // The space after "c" comes from the document in which the lines are joined. The picture is in
  // both documents, at a different distance from the start of its paragraph, and still has to
  // appear once.
  expect(linesOf(editor.document)).toEqual(['a b c ', 'Dd e f'])
})

test('drops a star on another page, where text flows around it and it accepts text', () => {
  const { editor, manager } = editorWith(40)
  const { document } = editor
  editor.AddShapeOnCurrentPage('star5')
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Tight }))
  const star = allDrawings(document)[0]!
  const { x, y } = star
  // True if some line on the page has more than one range, which means that text stands on both
  // sides of an obstacle.
  const lines = (page: number): boolean =>
    document.paragraphs.some(paragraph => paragraph.parts.some(part => part.page === page && isParted(paragraph, part)))
  expect([star.page, lines(0), lines(1)]).toEqual([0, true, false])
  const finger = {
    ...({ button: 'left', clickCount: 1, ctrl: false, shift: false } as const),
    isFinger: true,
    isPressed: true,
  }
  // A point inside the star, 50 mm from its left and top edges. Pointer positions are relative to
  // the page that is passed with them.
  const middle = { x: x + 50, y: y + 50 }
  pointerDown(manager, finger, middle.x, middle.y, 0)
  pointerMove(manager, finger, middle.x + 10, middle.y + 20, 1)
  pointerUp(manager, { ...finger, isPressed: false }, middle.x + 10, middle.y + 20, 1)
  // The pointer went 10 mm right and 20 mm down from the pressed point, but on page 1, so the star
  // has these differences in x and y and a new page number.
  expect([star.page, star.x - x, star.y - y]).toEqual([1, expect.closeTo(10, 3), expect.closeTo(20, 3)])
  expect([lines(0), lines(1)]).toEqual([false, true])
  // The star is still selected without a cursor in its text. Typing therefore starts editing there
  // instead of adding to the document.
  editor.zyl_enterText('In the star')
  pressKey(document, key('Escape'))
  expect(star.getParagraphs().map(paragraph => getText(paragraph).trim())).toEqual(['In the star'])
  expect(findCrowdedLines(document)).toEqual([])
})

test('a shape that new lines push below the page stays at its end, and returns without them', () => {
  const { editor, manager } = editorWith(1)
  const { document } = editor
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_setGraphicObjectProps(look({ Width: 30, Height: 20 }))
  const drawing = allDrawings(document)[0]!
  moveOnPage(manager, drawing, { x: 60, y: 200, page: 0 })
  pressKey(document, key('Escape'))
  const { yLimit } = document.getPageFrame(0)
  for (let lines = 0; lines < 25; lines++) pressKey(document, key('Enter'))
  // One paragraph and 25 presses of Enter give 26. The anchor has moved down so far that the shape
  // would be below the page, so its bottom edge stays at the end of the page: with a height of 20,
  // y is yLimit - 20.
  expect([document.paragraphs.length, drawing.page, drawing.y]).toEqual([26, 0, expect.closeTo(yLimit - 20, 3)])
  for (let lines = 0; lines < 25; lines++) editor.zyl_undo()
  // The place at the edge of the page has not replaced the position setting: without the new
  // lines, the shape is at y = 200 again.
  expect(drawing.y).toBeCloseTo(200, 3)
})

test('a shape far above its paragraph stays on the page if the paragraph moves to the next one', () => {
  const { editor, manager } = editorWith(10)
  const { document } = editor
  editor.AddShapeOnCurrentPage('rect')
  const drawing = allDrawings(document)[0]!
  moveOnPage(manager, drawing, { x: 60, y: 150, page: 0 })
  // A negative distance puts the shape 80 mm above the top of its paragraph.
  editor.zyl_setGraphicObjectProps(look({ Width: 30, Height: 20, PositionV: down(-80, 'paragraph') }))
  const { page, y } = drawing
  pressKey(document, key('Escape'))
  moveCursorToElement(document, document.content.indexOf(drawing.paragraph!))
  editor.zyl_setParagraphProperty('pageBreakBefore', true)
  // At the top of page 1, there are less than 80 mm above the paragraph, so the shape would begin
  // above the page. It is kept at the upper edge, y = 0.
  expect([drawing.page, drawing.y]).toEqual([1, 0])
  editor.zyl_undo()
  expect([drawing.page, drawing.y]).toEqual([page, y])
})

test('moves a drawing to another page of the same paragraph', () => {
  const { editor, manager } = editorWith(1)
  const { document } = editor
  // Makes the single paragraph long enough to continue on a second page, so that its anchor can
  // stay in the same paragraph for both pages.
  editor.zyl_enterText(words.repeat(120))
  pressKey(document, key('Home', { ctrlKey: true }))
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_setGraphicObjectProps(look({ Width: 30, Height: 20 }))
  const [drawing] = allDrawings(document)
  for (const page of [0, 1, 0]) {
    // The height differs by page, 100 on page 0 and 101 on page 1, so a place that was left over
    // from the page before would be noticed.
    moveOnPage(manager, drawing!, { x: 60, y: 100 + page, page })
    expect([drawing!.page, drawing!.x, drawing!.y]).toEqual([
      page,
      expect.closeTo(60, 3),
      expect.closeTo(100 + page, 3),
    ])
  }
})

test('a picture in the second column keeps its distance from the column when its paragraph begins there', () => {
  const { editor, manager } = editorWith(1)
  const { document } = editor
  // The low page makes the paragraph continue in the second column.
  editor.zyl_setPageSetup({ width: 210, height: 150 })
  editor.zyl_setColumns({ num: 2, equalWidth: true, space: 10 })
  editor.zyl_enterText(words.repeat(30))
  pressKey(document, key('Home', { ctrlKey: true }))
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_setGraphicObjectProps(look({ Width: 30, Height: 20, WrapKind: WrapKind.Square }))
  pressKey(document, key('Escape'))
  const [drawing] = allDrawings(document)
  // A function, because the parts must be read again after each change of the layout.
  const parts = () => drawing!.paragraph!.parts
  const { x, y } = parts()[1]!
  runAction(document, DocumentAction.Drawings, () => moveOnPage(manager, drawing!, { x: x + 20, y: y + 30, page: 0 }))
  // Measured from the column that the drawing is anchored in, not from the page. It should stay 20
  // mm when the anchor gets into another column.
  const distance = () => drawing!.x - manager.layout.getAnchorLayout(drawing!)!.column.left
  expect([drawing!.x, distance()]).toEqual([x + 20, 20].map(coordinate => expect.closeTo(coordinate, 3)))
  pressKey(document, key('Home', { ctrlKey: true }))
  // Pushes the paragraph down until its first part is in the second column. The limit of 50 lines
  // ends the loop if this doesn't happen, and the next check then fails.
  for (let line = 0; line < 50 && parts()[0]!.column === 0; line++) pressKey(document, key('Enter'))
  expect([parts()[0]!.column, distance()]).toEqual([1, expect.closeTo(20, 3)])
})

test.each(['zyl_addFootnote', 'zyl_addEndnote'] as const)(
  'selects and moves a picture in a note that was added by %s',
  add => {
    const { editor, manager } = editorWith(2)
    const { document } = editor
    editor[add]()
    editor.zyl_enterText('A note with a picture')
    insertPicture(editor, 100, 60)
    const framed = manager.selectedDrawings[0]?.bounds
    finishLayout(document)
    pressKey(document, key('Escape'))
    const [picture] = allDrawings(document)
    const { left, top, right, bottom } = manager.owner.getDrawings(0)[0]!.bounds
    // The bounds were read before the layout was finished. The frame around a new picture in a
    // note must already be where the picture finally is.
    expect(framed).toMatchObject({ left, top })
    const [x, y] = [(left + right) / 2, (top + bottom) / 2]
    const finger = {
      button: 'left',
      clickCount: 1,
      ctrl: false,
      shift: false,
      isFinger: true,
      isPressed: true,
    } as const
    // Moving the cursor into the body has to deselect the picture, so that the next press really
    // selects it from nothing.
    moveCursorToElement(document, 0)
    expect(manager.selectedDrawings).toEqual([])
    const press = (toX: number): void => {
      // A dragged inline drawing is inserted at the pointer place, which has to be set before the
      // pointer events. If toX equals x, the pointer isn't moved and the press is a plain click.
      manager.pointerPlace = { x: toX, y, page: 0 }
      pointerDown(manager, finger, x, y, 0)
      if (toX !== x) pointerMove(manager, finger, toX, y, 0)
      pointerUp(manager, { ...finger, isPressed: false }, toX, y, 0)
    }
    press(x)
    expect(manager.selectedDrawings).toEqual([picture?.graphic])
    const { paragraph } = picture!
    // Drops the picture 20 mm to the left of its former edge, which is still within the text of
    // the note.
    press(left - 20)
    expect([picture?.paragraph, getText(paragraph!)]).toEqual([
      paragraph,
      expect.stringMatching(/A note with a picture/),
    ])
    // The text of the note has 21 characters and the picture was inserted after them. An index
    // below 15 shows that it has moved towards the start.
    expect(picture!.run!.elements.indexOf(picture!)).toBeLessThan(15)
    pressKey(document, key('Backspace'))
    expect(allDrawings(document)).toEqual([])
  },
)

/**
 * lastLine is the last line of the part itself, so the slice has to end one later. A line that is
 * split around a drawing has more than one range.
 */
function isParted({ lines }: CParagraph, { firstLine, lastLine }: ParagraphPart): boolean {
  return lines.slice(firstLine, lastLine + 1).some(({ ranges }) => ranges.length > 1)
}

const orders: readonly DrawingOrder[] = ['front', 'back', 'forward', 'backward']

type Step = (editor: WordEditor, random: Random) => unknown

/**
 * Commands for the random runs. Their arguments come from the seeded generator, so a seed always
 * repeats the same run. Adding, removing or reordering steps, or taking another number within one,
 * changes what the existing seeds do.
 */
const steps: readonly Step[] = [
  (editor, random) => insertPicture(editor, random.below(900), random.below(900)),
  (editor, random) => editor.AddShapeOnCurrentPage(random.pick('star5', 'rect', 'textRect', 'ellipse')),
  (editor, random) =>
    editor.zyl_setGraphicObjectProps(look({ WrapKind: random.pick(...Object.values(WrapKind)), IsInline: false })),
  (editor, random) => editor.zyl_setGraphicObjectProps(look({ IsInline: random.below(2) === 0 })),
  (editor, random) => editor.zyl_setGraphicObjectProps(look({ MoveWithText: random.below(2) === 0 })),
  (editor, random) => editor.zyl_setGraphicObjectProps(look({ Order: random.pick(...orders) })),
  (editor, random) => editor.zyl_setGraphicObjectProps(look({ Width: 5 + random.below(160) })),
  (editor, random) => editor.zyl_setGraphicObjectProps(look({ Height: 5 + random.below(260) })),
  ({ document }, random) => moveSelectionBy(drawingsOf(document)!, random.below(100) - 50, random.below(200) - 100),
  ({ document }, random) => {
    // The additional undefined gives pick() something to choose from when there are no drawings,
    // and now and then leaves the selection as it is.
    const graphic = random.pick(...allDrawings(document), undefined)?.graphic
    const manager = drawingsOf(document)!
    const found = manager.owner.getDrawings().find(drawing => drawing === graphic)
    // A graphic that the manager doesn't list or that is deleted can't be selected, so the step
    // then does nothing.
    if (found && !found.deleted) selectOnly(manager, found)
  },
  (editor, random) => editor.zyl_enterText(random.pick('x', words, `${words}\n${words}`)),
  ({ document }, random) =>
    pressKey(document, {
      key: random.pick('Escape', 'Backspace', 'Enter', 'ArrowDown', 'ArrowLeft'),
      ctrlKey: false,
      shiftKey: false,
      metaKey: false,
    }),
  ({ document }, random) => settingFields.trackRevisions.set(document, random.below(3) === 0),
  editor => editor.zyl_addTable(2, 2),
  (editor, random) => editor.zyl_setColumns({ num: random.pick(1, 2, 3), equalWidth: true, space: 10 }),
  (editor, random) => editor.zyl_addSectionBreak(random.pick('continuous', 'nextPage')),
  (editor, random) => editor.zyl_setWatermark(random.pick({ text: 'Draft' }, undefined)),
  (editor, random) => {
    editor.zyl_addFootnote()
    editor.zyl_enterText(words.repeat(random.below(5)))
    // Returns from the note to the body, so that the next commands don't all end up in notes.
    goTo(editor, random)
  },
  (editor, random) => {
    const { document } = editor
    const side = random.pick('header', 'footer')
    runAction(document, DocumentAction.HeaderFooter, () => enterHeaderFooter(document, 0, side))
    insertPicture(editor, random.below(700), random.below(500))
    editor.zyl_setGraphicObjectProps(look({ WrapKind: random.pick(WrapKind.Square, WrapKind.TopAndBottom) }))
    // The picture can be moved out of the header into the area of the body, where its text has to
    // make room on every page that shows the header.
    moveSelectionBy(drawingsOf(document)!, random.below(100) - 50, random.below(200) - 50)
    goTo(editor, random)
  },
]

function goTo({ document }: WordEditor, random: Random): void {
  // Escape first leaves a selected drawing or the text of one; then the cursor goes to a random
  // element of the body, which can also be a table.
  pressKey(document, key('Escape'))
  moveCursorToElement(document, random.below(document.content.length))
}

/** Whether each line of the text is on exactly one page. */
function hasEachLineOnce({ paragraphs }: Document): boolean {
  return paragraphs.every(({ parts, lines }) => {
    const counts = parts.map(({ firstLine, lastLine }) => lastLine - firstLine + 1)
    const isWhole = parts.every(({ firstLine }, i) => i === 0 || firstLine === parts[i - 1]!.lastLine + 1)
    return isWhole && counts.reduce((sum, count) => sum + count, 0) === lines.length
  })
}

test("in older compatibility modes, a floating picture in a cell doesn't push its table aside", () => {
  const editor = new WordEditor()
  const { document } = editor
  settingFields.compatibilityMode.set(document, CompatibilityMode.LastOlder)
  editor.zyl_enterText('above')
  editor.zyl_addTable(2, 2)
  finishLayout(document)
  const table = document.content[1]!
  const { left } = table.getPartBounds(0)
  insertPicture(editor, 100, 100)
  const [drawing] = allDrawings(document)
  // The fields are set directly, so the positions are exactly those given here and aren't adapted
  // by the command for picture settings.
  anchorFields.DrawingType.set(drawing!, DrawingType.Anchor)
  anchorFields.WrapKind.set(drawing!, WrapKind.Square)
  anchorFields.PositionV.set(drawing!, down(-6, 'paragraph'))
  // The second round begins with the picture and the table already in place, so a table that gives
  // way to its own picture a little more each time would be noticed as well.
  for (let i = 0; i < 2; i++) {
    document.markAllChanged()
    finishLayout(document)
  }
  expect(table.getPartBounds(0).left).toBe(left)
})

test('rotated text in a cell flows around its picture, which can be dragged within the cell', () => {
  const { editor, manager } = editorWith(2)
  const { document } = editor
  editor.zyl_addTable(2, 2)
  editor.zyl_enterText(words.repeat(3))
  finishLayout(document)
  const table = document.content.find(element => element instanceof Table) as Table
  const [cell] = table.rows[0]!.cells
  // The text now runs from bottom to top, so the directions of the cell's lines and of the page
  // differ.
  runAction(document, DocumentAction.Drawings, () => cellFields.TextDirection.set(cell!, CellTextDirection.btlr))
  insertPicture(editor, 60, 40)
  finishLayout(document)
  const [picture] = allDrawings(document)
  const { x: before } = picture!
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square }))
  expect(picture!.x).toBeCloseTo(before, 3)
  editor.zyl_setGraphicObjectProps(look({ PositionH: across(30), PositionV: down(0, 'line') }))
  const { paragraph, x } = picture!
  expect(isParted(paragraph!, paragraph!.parts[0]!)).toBe(true)
  expectUpToDate(document)
  // The lines of the cell run upwards.
  moveSelectionBy(manager, 0, -20)
  // Up on the page is forwards in these lines. A move by -20 in y on the page therefore adds 20 to
  // the x of the picture, which is measured along the line.
  expect([picture!.paragraph, picture!.x - x]).toEqual([paragraph, expect.closeTo(20, 3)])
})

test('makes a row high enough for a floating table in it', () => {
  const { editor } = editorWith(2)
  const { document } = editor
  editor.zyl_addTable(2, 2)
  // The cursor is in the first cell of the new table, so the second table is created inside it.
  editor.zyl_addTable(1, 3)
  finishLayout(document)
  const outer = document.content.find(element => element instanceof Table) as Table
  const [cell] = outer.rows[0]!.cells
  const inner = cell!.content.content.find(element => element instanceof Table) as Table
  runAction(document, DocumentAction.Drawings, () => {
    tableInline.set(inner, false)
    tablePositionV.set(inner, down(20, 'paragraph'))
  })
  // The inner table floats 20 mm below its paragraph. If the row ignored floating content, its
  // height would be that of an empty line; it has to include the distance and the table.
  expect(outer.rows[0]!.parts[0]!.height).toBeGreaterThan(20)
  expectUpToDate(document)
})

/** Expects the incremental layout to equal a complete new layout. */
function expectUpToDate(document: Document): void {
  // The layout so far must be read before everything is marked as changed. Afterwards, the
  // document has the complete new layout, so the commands that follow start from that one.
  const updated = layoutOf(document)
  document.markAllChanged()
  expect(isSameLayout(layoutOf(document), updated)).toBe(true)
}

test('drawings move with their text when it flows into fewer columns', () => {
  const { editor } = editorWith(12)
  const { document } = editor
  editor.AddShapeOnCurrentPage('ellipse')
  pressKey(document, key('Escape'))
  insertPicture(editor, 10, 1900)
  // Text moves to other pages with three columns and back again with one. Places that remain from
  // the narrow columns would differ from a new layout.
  editor.zyl_setColumns({ num: 3, equalWidth: true, space: 10 })
  editor.zyl_setColumns({ num: 1, equalWidth: true, space: 10 })
  expectUpToDate(document)
})

test('a picture at the top of a column stays there when it is wrapped', () => {
  const { editor } = editorWith(1)
  const { document } = editor
  editor.zyl_setColumns({ num: 2, equalWidth: true, space: 10 })
  // Enough lines to fill the first column, so that the picture is inserted in the second one.
  editor.zyl_enterText('line\n'.repeat(45))
  insertPicture(editor, 200, 300)
  const [picture] = allDrawings(document)
  const { x, y } = document.columns[1]!
  // The first round changes nothing and checks the inline picture. The later ones switch between
  // kinds of wrapping, and the place must stay the top left corner of the column each time.
  for (const wrap of [undefined, WrapKind.Square, WrapKind.None, WrapKind.TopAndBottom]) {
    if (wrap !== undefined) editor.zyl_setGraphicObjectProps(look({ WrapKind: wrap, IsInline: false }))
    expect([picture!.x, picture!.y]).toEqual([expect.closeTo(x), expect.closeTo(y)])
  }
})

test('pictures beside each other keep their places when text starts to flow around both', () => {
  const { editor, manager } = editorWith(1)
  for (const height of [100, 150]) {
    insertPicture(editor, 100, height)
    // Escape puts the cursor after the inline picture, so the second one is inserted right beside
    // the first.
    pressKey(editor.document, key('Escape'))
  }
  const pictures = allDrawings(editor.document)
  const before = pictures.map(({ x, y }) => [expect.closeTo(x), expect.closeTo(y)])
  // selectDrawing adds to the selection, so both pictures are changed by one command. If the place
  // of the second were taken after the first had left the line, it would move to the left.
  for (const picture of pictures) selectDrawing(manager, graphicOf(picture)!, 0)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.None, IsInline: false }))
  expect(pictures.map(({ x, y }) => [x, y])).toEqual(before)
})

test('a centred picture that reaches beyond the page stays centred when text starts to flow around it', () => {
  const { editor } = editorWith(14)
  const { document } = editor
  moveCursorToElement(document, 11)
  insertPicture(editor, 300, 300)
  const [picture] = allDrawings(document)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.None }))
  editor.zyl_setGraphicObjectProps(look({ PositionH: across('center'), PositionV: down(20, 'paragraph') }))
  const { y } = picture!
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square }))
  // When text flows around it, the picture has to fit on the page, so it moves up. Horizontally it
  // must keep the alignment as its setting, not a distance that happens to be the same now.
  expect(picture!.y).toBeLessThan(y)
  expect(picture!.placement.PositionH?.Align).toBe(true)
})

test('a high picture that moves to the next page, because text starts to flow around it, does not cover the header', () => {
  const { editor } = editorWith(14)
  const { document } = editor
  moveCursorToElement(document, 9)
  insertPicture(editor, 900, 900)
  const [picture] = allDrawings(document)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.None }))
  editor.zyl_setGraphicObjectProps(look({ PositionV: down(20, 'paragraph') }))
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square }))
  finishLayout(document)
  // The paragraph now begins at the top of the text area of the second page, and the picture keeps
  // its distance of 20 mm from it.
  const { y } = document.getContentFrame(1)
  expect([picture!.page, picture!.y]).toEqual([1, expect.closeTo(y + 20)])
  // On the page before, there was only room for it above its anchor.
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.None }))
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square }))
  finishLayout(document)
  // A distance that leads upwards from the anchor would put the picture over the header here, so
  // it begins at the top of the text area instead.
  expect([picture!.page, picture!.y]).toEqual([1, expect.closeTo(y)])
})

test('a picture that returns to the page before, because text no longer flows around it, is seen there as a whole', () => {
  const { editor } = editorWith(1)
  const { document } = editor
  editor.zyl_enterText('line\n'.repeat(45))
  insertPicture(editor, 200, 600)
  const [picture] = allDrawings(document)
  // The lines leave too little room for the inline picture on the first page, so it begins on the
  // second.
  expect(picture!.page).toBe(1)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.None, IsInline: false }))
  const { yLimit } = document.getPageFrame(0)
  // As a floating picture without wrapping, it needs no room in the line, and its anchor fits on
  // the first page again. Placed from the anchor, it would reach below the page, so it is moved up
  // until its bottom edge is at the page end.
  expect([picture!.page, picture!.y + picture!.height]).toEqual([0, expect.closeTo(yLimit)])
})

test('a line without room beside its own drawing moves to the next page, also from the top of a column', () => {
  const { editor } = editorWith(12)
  const { document } = editor
  editor.zyl_setColumns({ num: 3, equalWidth: true, space: 10 })
  finishLayout(document)
  const [, second] = document.columns
  // The element after the one that the second column starts with, so the cursor is below the top
  // of that column.
  const index = second!.start.index + 1
  moveCursorToElement(document, index)
  insertPicture(editor, 100, 700)
  const size = { Width: 60, Height: 260 }
  // From y = 30 with a height of 260, the drawing covers the page down to 290, and TopAndBottom
  // allows no text beside it. This leaves its own line no room in the column.
  editor.zyl_setGraphicObjectProps(
    look({ WrapKind: WrapKind.TopAndBottom, PositionH: across(30), PositionV: down(30, 'page'), ...size }),
  )
  const [drawing] = allDrawings(document)
  expect([drawing!.y, drawing!.graphic!.extY]).toEqual([30, 260])
  expect(findCrowdedLines(document)).toEqual([])
  // The line goes to the first column of the next page together with its drawing.
  expect(document.content[index]!.placement).toMatchObject({ page: 1, column: 0 })
  expectUpToDate(document)
})

test('a table row without room below its own drawing stays on the next page', () => {
  const { editor } = editorWith(12)
  const { document } = editor
  // Above a long footnote, the table is laid out again, because its room differs by a rounding error.
  editor.zyl_addFootnote()
  editor.zyl_enterText(words.repeat(3))
  pressKey(document, key('Escape'))
  moveCursorToElement(document, 8)
  editor.zyl_addTable(2, 2)
  // The cursor is in the new table, so the picture is anchored in one of its cells and its
  // wrapping affects the row that holds it.
  insertPicture(editor, 260, 612)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.TopAndBottom, IsInline: false }))
  expect(findCrowdedLines(document)).toEqual([])
  // The row and its picture are on the second page. The complete new layout that follows has to
  // put them there as well, instead of moving them back to the page before.
  expect(allDrawings(document)[0]!.page).toBe(1)
  expectUpToDate(document)
})

test('if even the first line of a page has no room, it overlaps the drawing and the others flow around it', () => {
  const { editor } = editorWith(4)
  const { document } = editor
  insertPicture(editor, 400, 100)
  // Left moves from the selected inline picture to the position before it, so the next picture is
  // inserted in front of the first.
  pressKey(document, key('ArrowLeft'))
  insertPicture(editor, 300, 1000)
  editor.zyl_setGraphicObjectProps(
    look({ WrapKind: WrapKind.Square, PositionH: across('left'), Width: 120, Height: 240 }),
  )
  const [{ lines }] = document.paragraphs as [CParagraph]
  // The drawing takes up the left 120 mm. The first line begins within this area, because the wide
  // inline picture in it doesn't fit beside the drawing; the second and third begin to the right
  // of it.
  expect(lines.slice(0, 3).map(({ ranges }) => ranges[0]!.x > 120)).toEqual([false, true, true])
  expect(findCrowdedLines(document)).toEqual([])
  expectUpToDate(document)
})

test('closes the gap on all pages when a header loses its drawing, even if another section gets a new header', () => {
  const { editor, manager } = editorWith(12)
  const { document } = editor
  editor.zyl_addSectionBreak('nextPage')
  editor.zyl_setWatermark({ text: 'Draft' })
  selectOnly(manager, manager.owner.getDrawings()[0]!)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square }))
  moveCursorToElement(document, 0)
  // A precondition of the test: the section break has left the first page without a header, so the
  // next watermark has to create one there.
  expect(document.headersFooters.pages.get(0)?.header).toBeUndefined()
  editor.zyl_setWatermark({ text: 'Final' })
  expectUpToDate(document)
})

test('a drawing in a header is no longer selected when the header is left', () => {
  const { editor, manager } = editorWith(1)
  finishLayout(editor.document)
  enterHeaderFooter(editor.document, 0, 'header')
  insertPicture(editor, 20, 10)
  expect(manager.selectedDrawings).toHaveLength(1)
  leaveToBody(editor.document)
  editor.zyl_enterText('In the body: ')
  // The text has to go into the body. If the picture in the header were still the target of
  // commands, typing would go there or beside it.
  expect([manager.selectedDrawings, editor.zyl_getDocumentHead(12)]).toEqual([[], 'In the body:'])
})

test('a text box is left when a header is entered, and that of a header when its footer is entered', () => {
  const { editor, manager } = editorWith(1)
  // In the first round, the box is in the body and is left for the header. The second round starts
  // in the header, so its box is created there and is left for the footer.
  for (const kind of ['header', 'footer'] as const) {
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText('In the box')
    finishLayout(editor.document)
    enterHeaderFooter(editor.document, 0, kind)
    expect(manager.selectedDrawings).toEqual([])
  }
})

test('the text of a header flows around its logo on each page', () => {
  const { editor } = editorWith(30)
  const { document } = editor
  runAction(document, DocumentAction.HeaderFooter, () => enterHeaderFooter(document, 0, 'header'))
  editor.zyl_enterText(words.repeat(3))
  pressKey(document, key('Home', { ctrlKey: true }))
  insertPicture(editor, 150, 60)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square, PositionH: across('left') }))
  finishLayout(document)
  // Looks at the second page, because header text that flows around the logo on the first page
  // doesn't show that it does so on the others.
  const { header } = document.headersFooters.pages.get(1)!
  const [paragraph] = paragraphsOf(header!.content)
  const logo = allDrawings(document)[0]!
  const { right, bottom } = logo.graphic!.bounds
  // Lines that begin above the lower edge of the logo, and thus have to start to the right of it.
  const besides = paragraph!.lines.filter(({ top }) => paragraph!.parts[0]!.y + top < bottom)
  expect(besides.length).toBeGreaterThan(1)
  expect(besides.every(({ ranges }) => ranges[0]!.x > right)).toBe(true)
  expectUpToDate(document)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.None }))
  expect(paragraph!.lines.every(({ ranges }) => ranges[0]!.x < right)).toBe(true)
})

test('footnotes flow around a body drawing that reaches into them', () => {
  const { editor } = editorWith(3)
  const { document } = editor
  for (const index of [0, 1]) {
    moveCursorToElement(document, index)
    editor.zyl_addFootnote()
    editor.zyl_enterText(words.repeat(12))
    pressKey(document, key('Escape'))
  }
  moveCursorToElement(document, 2)
  editor.AddShapeOnCurrentPage('ellipse')
  const { yLimit } = document.getContentFrame(0)
  // With a height of 40, the ellipse reaches from 45 to 5 mm above the end of the text area, which
  // is where the notes are.
  editor.zyl_setGraphicObjectProps(
    look({ WrapKind: WrapKind.Tight, Width: 50, Height: 40, PositionV: down(yLimit - 45, 'page') }),
  )
  document.footnotes.settle()
  const notes = document.footnotes.notes.flatMap(paragraphsOf)
  expect(notes.some(note => isParted(note, note.parts[0]!))).toBe(true)
  expect(findCrowdedLines(document, notes)).toEqual([])
  const last = notes.at(-1)!.getPartBounds(0).bottom
  // The notes have to end within the last 5 mm of the text area: not below it, although the
  // ellipse takes room from them, and not with a larger gap under them.
  expect([last <= yLimit, last > yLimit - 5]).toEqual([true, true])
})

test('places the line above footnotes beside a drawing and shortens it if necessary', () => {
  const { editor } = editorWith(1)
  const { document } = editor
  editor.zyl_addFootnote()
  editor.zyl_enterText('A note')
  pressKey(document, key('Escape'))
  const drawn: (readonly number[])[] = []
  const record = (_: LineAlignment, y: number, left: number, right: number) => drawn.push([left, right, y])
  const renderer = silentRenderer({ drawHorizontalLine: record })
  // Draws the notes into a renderer that records horizontal lines, and returns the last one as
  // left, right and y.
  const lineOnPage = () => {
    finishLayout(document)
    document.footnotes.drawPage(0, renderer)
    return drawn.pop()!
  }
  const [left, right, y] = lineOnPage() as [number, number, number]
  editor.AddShapeOnCurrentPage('rect')
  // The box is 20 mm high and begins 10 mm above the line, so the line would pass through its
  // middle.
  const placement = { Width: 20, Height: 20, PositionV: down(y - 10, 'page') }
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square, PositionH: across(0), ...placement }))
  const [box] = allDrawings(document)
  const { DistR = 0, DistL = 0 } = box!.placement
  // The box is at the left edge, so the whole line moves to its right, by the width of 20 and the
  // distance to text. Its length doesn't change.
  expect(lineOnPage()).toEqual(
    [left + 20 + DistR, right + 20 + DistR, y].map(coordinate => expect.closeTo(coordinate, 3)),
  )
  editor.zyl_setGraphicObjectProps(look({ PositionH: across(30) }))
  // With the box 30 mm from the edge, the line stays at the left and ends before the box, at 30
  // less the distance to text.
  expect(lineOnPage()).toEqual([left, left + 30 - DistL, y].map(coordinate => expect.closeTo(coordinate, 3)))
  editor.zyl_setGraphicObjectProps(look({ PositionH: across(12) }))
  // The room of less than 12 mm on the left is now too short for the line, so it begins after the
  // box again.
  expect(lineOnPage()[0]).toBeCloseTo(left + 12 + 20 + DistR, 3)
})

test('text in a box flows around a picture that is anchored there, and the picture moves with the box', () => {
  const { editor, manager } = editorWith(2)
  const { document } = editor
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_enterText(words.repeat(4))
  insertPicture(editor, 100, 40)
  const [box] = allDrawings(document)
  const [paragraph] = box!.getParagraphs()
  // The picture is an element in the text of the box, not of the document, so it is looked up in
  // the runs there.
  const picture = [...runsOf(paragraph!)].flatMap(({ elements }) => elements).find(isDrawing)!
  runAction(document, DocumentAction.Drawings, () => {
    anchorFields.DrawingType.set(picture, DrawingType.Anchor)
    anchorFields.WrapKind.set(picture, WrapKind.Square)
    anchorFields.PositionH.set(picture, across(20))
    anchorFields.PositionV.set(picture, down(6, 'margin'))
  })
  finishLayout(document)
  const { lines } = paragraph!
  // Lines that overlap the picture vertically: it begins at 6 mm and is as high as its graphic.
  // They must have one range on each side of it, and all other lines a single one.
  const besides = lines.filter(({ top, bottom }) => bottom > 6 && top < 6 + picture.graphic!.extY)
  expect(besides.length).toBeGreaterThan(1)
  expect(besides.every(({ ranges }) => ranges.length === 2)).toBe(true)
  expect(lines.filter(line => !besides.includes(line)).every(({ ranges }) => ranges.length === 1)).toBe(true)
  const before = picture.graphic!.bounds
  selectOnly(manager, manager.owner.getDrawings()[0]!)
  moveSelectionBy(manager, 10, 20)
  const after = picture.graphic!.bounds
  // The move of the box is compared by the bounds on the page, because the picture's own x and y
  // are relative to the box and don't change with it.
  const shift = [after.left - before.left, after.top - before.top]
  expect(shift).toEqual([expect.closeTo(10, 3), expect.closeTo(20, 3)])
  // If the picture itself is dragged, it stays in the box.
  selectOnly(manager, manager.owner.getDrawings(0)[1]!)
  moveSelectionBy(manager, -5, 2)
  // The picture was at (20, 6) in the box, so the move by (-5, 2) gives (15, 8).
  expect([picture.paragraph, picture.x, picture.y]).toEqual([paragraph, expect.closeTo(15, 3), expect.closeTo(8, 3)])
})

test('footnotes keep the full column width beside a header logo, which is also shown on pages with only endnotes', () => {
  const { editor, manager } = editorWith(1)
  const { document } = editor
  runAction(document, DocumentAction.HeaderFooter, () => enterHeaderFooter(document, 0, 'header'))
  insertPicture(editor, 150, 60)
  editor.zyl_setGraphicObjectProps(look({ WrapKind: WrapKind.Square, IsInline: false }))
  const [logo] = allDrawings(document)
  moveCursorToElement(document, 0)
  editor.zyl_addFootnote()
  editor.zyl_enterText(words.repeat(20))
  moveCursorToElement(document, 0)
  editor.zyl_addEndnote()
  // 150 paragraphs of endnotes fill pages after the end of the body text.
  editor.zyl_enterText(`${words}\n`.repeat(150))
  finishLayout(document)
  const [footnote] = paragraphsOf(document.footnotes.notes[0]!)
  // Each line begins at the left edge of its part. The logo is in the area of the header and must
  // not push footnotes aside.
  expect(footnote!.lines.every(({ ranges }) => ranges[0]!.x === footnote!.parts[0]!.x)).toBe(true)
  const last = document.pages.length - 1
  // Makes sure that the last page has no column of the body, so it really shows nothing but
  // endnotes between its header and footer.
  expect(document.columns.at(-1)!.page).toBeLessThan(last)
  expect(manager.layout.pages[last]?.headerFooter.all.map(({ drawing }) => drawing)).toEqual([logo])
})

describe('random commands on drawings keep the layout up to date, and can be undone, redone and saved', () => {
  // The last run makes columns without room in the middle of a paragraph that needs other page breaks.
  const runs = Array.from({ length: 30 }, (_, seed) => [seed, 40] as const)
  test.each([...runs, [2180, 32] as const])('seed %i with %i commands', (seed, length) => {
    // What undoing everything has to lead back to. Entering the first text is part of the history,
    // so the comparison is with a document without any text.
    const empty = write(new WordEditor().document)
    const { editor } = editorWith(12)
    const { document } = editor
    const random = new Random(seed)
    for (let count = 0; count < length; count++) {
      // The layout is checked after every command and not just at the end, so a failing run stops
      // at the command that caused it.
      random.pick(...steps)(editor, random)
      expect(findCrowdedLines(document)).toEqual([])
      expect(hasEachLineOnce(document)).toBe(true)
      expectUpToDate(document)
    }
    const updated = layoutOf(document)
    const end = write(document)
    // Undoing all must give the bytes of the empty document, and redoing all those written before.
    // Comparing the files also covers settings that the layout doesn't show.
    while (editor.history.canUndo()) editor.zyl_undo()
    expect(Buffer.from(write(document)).equals(empty)).toBe(true)
    while (editor.history.canRedo()) editor.zyl_redo()
    expect(Buffer.from(write(document)).equals(end)).toBe(true)

    // The written file is read into a new document, which has never seen the commands. Its layout
    // must match the one that they led to, within the tolerance of isSameLayout.
    const reopened = editor.createDocument()
    readDocyFile(end, reopened)
    expect(isSameLayout(layoutOf(reopened), updated)).toBe(true)
  })
})
