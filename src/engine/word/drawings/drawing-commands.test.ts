/*
 * Runs the drawing features of the word processor through their public commands and checks where
 * drawings end up, which text they are anchored to, what is selected and what undo restores. Apart
 * from two checks of the stacking-order functions, the tests build an editor with text, insert or
 * select drawings, act through commands, keys or pointer events, and then read the geometry from
 * the drawings manager and the document. Layout has to be finished before places and sizes are
 * compared, so many tests call finishLayout first. Lengths and page coordinates are in
 * millimetres, while the sizes of inserted image files are in pixels.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { controlsAround, controlsIn } from '../controls/form-list'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { Random } from '../../../../test/random'
import { loadCharts } from '../../common/binary/drawing/frame-records'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { millimetresPerPixel } from '../../common/base/constants/units'
import { pointerDown, pointerMove, pointerUp } from '../../common/drawing/control/controller'
import {
  type DrawingOrder,
  zyl_CImgProperty,
  zyl_CShapeProperty,
} from '../../common/drawing/control/commands/interface-records'
import { c_oZylFill, c_oZylStrokeType, TextAutofit, TextWrap } from '../../common/base/constants/drawing-codes'
import { CSolidFillSpec } from '../../common/drawing/format/fills'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { StaleAfter } from '../../common/drawing/objects/drawing-staleness'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeGroup, leavesOf } from '../../common/drawing/objects/shape/shape-group'
import { CTextAutofit, CTextBodyProps, CTextWarp } from '../../common/drawing/format/text-body-properties'
import { hitInBounds } from '../../common/drawing/objects/drawing-hit-tests'
import { drawingFields, transformFields } from '../../common/drawing/objects/drawing-props'
import { setBlipFill } from '../../common/drawing/objects/picture/picture-fill-changes'
import { CSignatureLine } from '../../common/drawing/format/signature-line'
import { selectDrawing, selectMember } from '../../common/drawing/control/selection/selection'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { addToParagraph } from '../blocks/container-typing'
import { paragraphsOf } from '../blocks/container-selection'
import { bytesOf, describe } from '../blocks/container.test-model'
import { addControl } from '../controls/control.test-model'
import '../editor/chart-commands'
import { WordEditor } from '../editor/word-editor'
import { editorWith } from '../editor/word-editor.test-model'
import { finishLayout } from '../layout/layout-slices'
import { drawDocumentPage } from '../layout/page-drawing'
import { TestViewPort } from '../layout/view-port.test-model'
import { moveCursorToElement } from '../document/commands/cursor-commands'
import { enterHeaderFooter } from '../document/commands/header-footer-commands'
import { runAction } from '../document/actions'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { rowFields } from '../tables/row-cell-changes'
import { Table } from '../tables/table'
import { tableFields } from '../tables/table-changes'
import { CDrawingExtent, CRelativeSize, DrawingType, WrapKind } from '../text/floating/paragraph-drawing'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getText } from '../text/paragraph/paragraph-text'
import { Jc } from '../text/props/paragraph-props'
import { CRunLanguage } from '../text/props/run-language'
import { TableLayout } from '../text/props/table-props'
import { trackChanges } from '../text/props/track-changes-state'
import { CTextPrItem } from '../text/run/text-pr-item'
import { allDrawings, graphicOf, holderOf } from './drawing-holders'
import { enterDrawings, selectOnly } from './drawing-selection'
import { heightsFor, reorder } from './drawing-order'
import { drawingsOf, type WordDrawingsManager } from './drawings-manager'
import { moveOnPage } from './drag-in-text'
import { insertDrawing, insertPictures, sizeForPage } from './insert-drawing'
import { deleteDrawingsById } from './remove-drawings'
import { insertOrReplaceImage } from './replace-drawings'
import { insertSignatureLine } from './signature-line'
import { findWatermarks } from './watermark'

// Some tests stop the clock or spy on scrolling. Without this, a stopped clock would carry over
// into the tests that follow.
afterEach(() => vi.restoreAllMocks())
// Several tests switch the shared trackChanges.isOn on and leave it on, so a fresh engine state is
// needed before each test, not just at the end of well-behaved ones. The test font has to be
// installed after the reset and before any text is measured.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Returns an editor with a page of text and selected shapes, each 105 mm wide. */
function editorWithShapes(...presets: readonly string[]): {
  readonly editor: WordEditor
  readonly manager: WordDrawingsManager
} {
  const editor = new WordEditor()
  // Gives the drawings a page of lines to be anchored to and to flow around. The typing is an undo
  // step of its own, which tests that undo further than their own steps will reach.
  editor.zyl_enterText('Some words. '.repeat(200))
  for (const preset of presets) editor.AddShapeOnCurrentPage(preset)
  const manager = drawingsOf(editor.document)!
  // Inserting a shape selects that shape, so the earlier ones are added to the selection again
  // here. The last argument is the page on which the drawing is selected.
  for (const drawing of manager.owner.getDrawings()) selectDrawing(manager, drawing, 0)
  // Without presets the cursor stays at the end of the typed text, and whatever is inserted next
  // goes into the body.
  if (presets.length > 0) enterDrawings(manager)
  return { editor, manager }
}

/** Inserts a picture at the cursor, as one undo step. Its size is in pixels. */
function addPicture(manager: WordDrawingsManager, width = 90, height = 90): void {
  // insertPictures changes the document but is not an undo step by itself. Running it in an action
  // lets a test take the picture back with a single undo.
  runAction(manager.document, DocumentAction.Drawings, () =>
    insertPictures(manager, [{ src: 'a.png', Image: { width, height } }]),
  )
}

test('a picture of a whole phone screen is shown as a whole, except in a text box, which can grow', () => {
  // The size in pixels of a tall phone screen, with a ratio of 0.45. At its natural size it would
  // be far higher than a page.
  const natural = { width: 1080, height: 2400 }
  const { manager } = editorWithShapes()
  const { width, height } = sizeForPage(manager, natural)
  addPicture(manager, width, height)
  const [picture] = manager.owner.getDrawings()
  const { y, yLimit } = manager.document.getContentFrame(0)
  // The picture must use nearly all of the height between the margins and still be lower than it.
  // If it were as high as the frame or higher, its line would not fit on a page.
  expect(picture!.extY).toBeGreaterThan(0.95 * (yLimit - y))
  expect(picture!.extY).toBeLessThan(yLimit - y)
  expect(picture!.extX / picture!.extY).toBeCloseTo(1080 / 2400)

  // Typing puts the cursor into the text box. There is no page height to respect in it, because
  // the box grows, so sizeForPage returns the very object it was given, which toBe checks by
  // identity.
  const other = editorWithShapes('textRect')
  other.editor.zyl_enterText('x')
  expect(sizeForPage(other.manager, natural)).toBe(natural)
})

// The letters stand for drawings from back to front, and capitals are the selected ones. In
// "aBCdeF", "forward" moves the neighbours B and C together over d, while F is in front already
// and stays. "backward" moves B and C below a, and F below e. "front" and "back" keep the order
// among the selected and among the others.
test.each<[DrawingOrder, string]>([
  ['forward', 'adBCeF'],
  ['backward', 'BCadFe'],
  ['front', 'adeBCF'],
  ['back', 'BCFade'],
])('the command "%s" changes the stacking order of the selected drawings', (move, after) => {
  expect(reorder('aBCdeF'.split(''), name => name === name.toUpperCase(), move).join('')).toBe(after)
})

// The heights are those of drawings that are already in their new order, so they can repeat or
// descend. With eight values from 0 to 11 there is often no free number between two neighbours,
// and then drawings that were not moved need new heights too.
test('gives reordered drawings distinct, ascending stacking heights even if there is no room between them', () => {
  const random = new Random(1)
  for (let round = 0; round < 200; round++) {
    const heights = Array.from({ length: 8 }, () => random.below(12))
    const moved = heights.map(() => random.below(3) === 0)
    // The result maps an index to its new height and leaves out the drawings that keep theirs,
    // which is why the old height is the fallback below.
    const changes = heightsFor(heights, index => moved[index]!)
    const after = heights.map((height, index) => changes.get(index) ?? height)
    // Every height must be strictly greater than the one before it. Equal heights would leave the
    // order of two drawings undefined.
    expect(after.every((height, index) => index === 0 || height > after[index - 1]!)).toBe(true)
  }
})

test('groups shapes in place without a tracked change, and one undo ungroups them', () => {
  const { editor, manager } = editorWithShapes('rect', 'ellipse')
  const { document } = editor
  editor.zyl_alignDrawings('left', 10)
  // The fills are remembered together with the shape objects, because grouping must keep both the
  // same objects and the fill that each one shows.
  const fills = manager.owner.getDrawings().map(drawing => ({ drawing, fill: drawing.brush }))
  trackChanges.isOn = true
  editor.zyl_groupDrawings()
  finishLayout(document)
  expect(
    fills.map(({ drawing, fill }) => fill?.type === c_oZylFill.FILL_TYPE_SOLID && drawing.brush?.isEqual(fill)),
  ).toEqual([true, true])
  // One remaining drawing shows that the holders of the two shapes are really gone. A tracked
  // change would have kept them in the text as deletions. Grouping must also leave the tracking
  // switch on.
  expect([trackChanges.isOn, allDrawings(document).length]).toEqual([true, 1])
  const group = allDrawings(document)[0]!
  // The group takes over the common left edge at 10. Its top is 96, as for a shape 105 mm high in
  // the middle of a page of 297 mm: (297 - 105) / 2 = 96.
  expect([group.x, group.y, manager.selectedDrawings[0]?.kind]).toEqual([
    expect.closeTo(10, 3),
    expect.closeTo(96, 3),
    'group',
  ])
  editor.zyl_undo()
  expect(allDrawings(document).map(drawing => [graphicOf(drawing)?.kind, Math.round(drawing.x)])).toEqual([
    ['shape', 10],
    ['shape', 10],
  ])
})

test('merges shapes in place without a tracked change, and undo and redo restore the file exactly', async () => {
  // With the clock stopped, nothing that depends on the time can make the bytes of two equal
  // states differ.
  vi.spyOn(platform, 'now').mockReturnValue(0)
  const { editor, manager } = editorWithShapes('rect', 'ellipse')
  const { document } = editor
  editor.zyl_alignDrawings('top', 40)
  editor.zyl_alignDrawings('left', 40)
  // Only the second shape, the ellipse, goes to 10. The rectangle stays at 40, so the two overlap
  // by 75 mm. Then the rectangle is added to the selection again, because merging needs both.
  selectOnly(manager, manager.owner.getDrawings()[1]!)
  editor.zyl_alignDrawings('left', 10)
  selectDrawing(manager, manager.owner.getDrawings()[0]!, 0)
  // Layout is finished before the file is written, so that values which are settled during layout
  // are the same in each state that is compared.
  const bytes = () => (finishLayout(document), writeDocyFile(document))
  const before = bytes()
  trackChanges.isOn = true
  expect(await editor.zyl_mergeShapes('divide')).toBe(true)
  const spans = manager.owner.getDrawings().map(({ bounds }) => [bounds.left, bounds.right].map(Math.round))
  // The ellipse spans 10 to 115 and the rectangle 40 to 145, with equal tops. Dividing them gives
  // the overlap from 40 to 115, the rest of the ellipse from 10 to 40, and the rest of the
  // rectangle, which still has its corners and so spans 40 to 145.
  expect(spans).toEqual([
    [40, 115],
    [10, 40],
    [40, 145],
  ])
  expect(manager.selectedDrawings).toHaveLength(3)
  const merged = bytes()
  editor.zyl_undo()
  expect(bytes()).toEqual(before)
  editor.zyl_redo()
  expect(bytes()).toEqual(merged)
})

test('keeps a rotated shape in place when another shape is subtracted from it', async () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  for (const preset of ['rect', 'ellipse']) {
    editor.AddShapeOnCurrentPage(preset)
    // The new shape is selected after it is inserted, so the properties apply to it. Both shapes
    // get the same rotation, in radians, and a narrow box, which makes a wrong centre of rotation
    // show up clearly in the bounds.
    editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 60, Height: 20, Rotation: 1.4 }))
  }
  const [first, second] = manager.owner.getDrawings()
  selectOnly(manager, second!)
  // The second shape is moved well below the first. As they don't overlap, subtracting it must
  // leave the outline of the first unchanged, and any difference in the bounds is a displacement.
  editor.zyl_alignDrawings('bottom', 280)
  finishLayout(document)
  selectOnly(manager, first!)
  const { left, top, right, bottom } = first!.bounds
  // The order of selection matters here: the first shape is selected first and is the one that is
  // kept, the second is the one that is subtracted.
  selectDrawing(manager, second!, 0)
  expect(await editor.zyl_mergeShapes('subtract')).toBe(true)
  finishLayout(document)
  const [merged] = manager.owner.getDrawings()
  expect(merged!.rot).toBeCloseTo(1.4)
  const after = { left, top, right, bottom }
  for (const side of ['left', 'top', 'right', 'bottom'] as const)
    expect(merged!.bounds[side]).toBeCloseTo(after[side], 1)
})

// The three cases differ in the text that is below the drawings and in whether the group is
// floating or inline when it is ungrouped.
test.each(['over text', 'over a table', 'in the line'])(
  'keeps drawings in place when they are grouped and ungrouped %s',
  kind => {
    const { editor, manager } = editorWithShapes()
    if (kind === 'over a table') {
      editor.zyl_addTable(3, 4)
      editor.zyl_enterText('abc\n'.repeat(20))
    }
    for (const preset of ['rect', 'ellipse', 'star5']) {
      editor.AddShapeOnCurrentPage(preset)
      editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 30, Height: 20 }))
    }
    const [first, second] = manager.owner.getDrawings()
    selectOnly(manager, first!)
    editor.zyl_alignDrawings('left', 80)
    // Adds the second shape to the selection, so that both tops move to 100. The second shape is
    // further left than 80, which makes its upper left corner that of the later group.
    selectDrawing(manager, second!, 0)
    editor.zyl_alignDrawings('top', 100)
    /** Returns the ids and places of all drawings from back to front, to a tenth of a millimetre. */
    const drawingPlaces = () =>
      manager.owner.getDrawings().map(({ id, bounds }) => `${id} ${bounds.left.toFixed(1)} ${bounds.top.toFixed(1)}`)
    const before = drawingPlaces()
    editor.zyl_groupDrawings()
    const group = manager.selectedDrawings[0]!
    // The group has the place of the second shape and comes to the front: the star, which was the
    // frontmost drawing, is now behind it. The place is compared as a string, so only the id has
    // to be exchanged.
    expect(drawingPlaces()).toEqual([before[2], before[1]!.replace(second!.id, group.id)])
    if (kind === 'in the line')
      editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { IsInline: true }))
    // Read after the group may have moved into the line, because then the shapes must appear where
    // the group is now and not where they were before grouping.
    const { left, top } = group.bounds
    editor.zyl_ungroupDrawings()
    expect(manager.selectedDrawings).toEqual([first, second])
    expect([second!.bounds.left, second!.bounds.top]).toEqual([expect.closeTo(left, 2), expect.closeTo(top, 2)])
    // The floating shapes are back at their old places, but still in front of the star. An inline
    // group has moved in the meantime, so its shapes can't be compared with the places from
    // before.
    if (kind !== 'in the line') expect(drawingPlaces()).toEqual([before[2], before[0], before[1]])
    const end = drawingPlaces()
    // The first undo must bring back the same group object. The second takes back the step before
    // that, which is the grouping or, for the inline case, the change to inline. Two redos then
    // lead to the end state again.
    editor.zyl_undo()
    expect(manager.owner.getDrawings()).toContain(group)
    editor.zyl_undo()
    for (let i = 0; i < 2; i++) editor.zyl_redo()
    expect(drawingPlaces()).toEqual(end)
    // Undo and redo detach and attach the shapes several times. The holder and its graphic must
    // refer to each other afterwards, or later changes would reach the wrong object.
    expect(holderOf(first)?.graphic).toBe(first)
  },
)

test('distributes two drawings over the width of the text', () => {
  const { editor } = editorWithShapes('rect', 'rect')
  const { document } = editor
  editor.zyl_distributeDrawings('x', 'selected')
  const { x, xLimit } = document.getContentFrame(0)
  const leftEdges = allDrawings(document).map(drawing => drawing.x)
  // The outermost drawings go to the edges of the text area: one starts at its left edge, the
  // other ends at its right edge and so starts 105 mm before it. The edges are sorted because it
  // doesn't matter which shape goes to which side.
  expect(leftEdges.toSorted((a, b) => a - b)).toEqual([expect.closeTo(x, 3), expect.closeTo(xLimit - 105, 3)])
})

test('puts watermarks into a content control, which is removed with the last watermark', () => {
  vi.spyOn(platform, 'now').mockReturnValue(0)
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  const atStart = writeDocyFile(document)
  // Looks through the headers and footers, where the watermarks are, and not through the body.
  const controls = () => [...controlsIn(document.sections.parts.map(({ content }) => content))]
  // Lists for each control its gallery and then, for each watermark, whether this control is the
  // first one around its run. One correct control with one watermark gives a single row with
  // "Watermarks" and true.
  const describeControls = () =>
    controls().map(control => [
      control.docPartGallery,
      ...findWatermarks(manager).map(({ run }) => controlsAround(run)[0] === control),
    ])
  editor.zyl_setWatermark({ text: 'Draft' })
  const [first] = controls()
  // Setting another text must reuse the control. A second control around or beside the first would
  // add a row.
  editor.zyl_setWatermark({ text: 'Secret' })
  expect([controls(), describeControls()]).toEqual([[first], [['Watermarks', true]]])
  // A page number replaces the empty paragraph with the watermark.
  editor.zyl_addPageNumber('header', Jc.Center)
  expect(describeControls()).toEqual([['Watermarks', true]])
  editor.zyl_setWatermark(undefined)
  expect([findWatermarks(manager), controls()]).toEqual([[], []])
  editor.zyl_undo()
  expect(describeControls()).toEqual([['Watermarks', true]])
  // One undo has brought the last watermark back. The other three take back the page number, the
  // second text and the first text, after which the file must be the same as at the start, without
  // an empty header or control left over.
  for (let i = 0; i < 3; i++) editor.zyl_undo()
  expect(writeDocyFile(document)).toEqual(atStart)
})

test.each([false, true])(
  'shows one watermark behind the text of all pages and removes it again (tracked changes: %s)',
  isTracked => {
    const { editor, manager } = editorWithShapes()
    const { document } = editor
    // Watermarks are replaced and removed for good even if changes are tracked. Otherwise the old
    // one would stay in the document as a tracked deletion, and allDrawings would return two.
    settingFields.trackRevisions.set(document, isTracked)
    editor.zyl_setWatermark({ text: 'Draft' })
    // The second watermark is horizontal, so its bounds are those of the line of text and its
    // width can be compared with the width of the text area.
    editor.zyl_setWatermark({ text: 'Secret', isDiagonal: false })
    finishLayout(document)
    const watermark = findWatermarks(manager)[0]!
    expect(allDrawings(document)).toEqual([watermark])
    expect(watermark.getParagraphs().map(paragraph => getText(paragraph).trim())).toEqual(['Secret'])
    const { left, right, top, bottom } = watermark.graphic!.bounds
    const { x, xLimit, y, yLimit } = document.getContentFrame(0)
    expect([(left + right) / 2, (top + bottom) / 2]).toEqual([
      expect.closeTo((x + xLimit) / 2, 1),
      expect.closeTo((y + yLimit) / 2, 1),
    ])
    expect(right - left).toBeGreaterThan((xLimit - x) * 0.8)
    // The header's drawing is in the list behind the text of the first page, and it is the same
    // object that allDrawings returns.
    expect(manager.layout.pages[0]?.headerFooter.behindText.map(({ drawing }) => drawing)).toEqual([watermark])
    editor.zyl_setWatermark(undefined)
    expect(allDrawings(document)).toEqual([])
    // Removing the watermark takes the drawing out but must leave a paragraph in the headers and
    // footers, because text can be typed there later.
    expect(document.sections.parts.flatMap(({ content }) => paragraphsOf(content)).length).toBeGreaterThan(0)
  },
)

/**
 * The standard language identifier of French as it is stored in files. It differs from the
 * language of the text around it, so a test can tell that it was taken from the cursor.
 */
const french = 0x040c

test('inserts drawings at the cursor with the requested wrapping and deletes them by id', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  const run = (step: () => unknown): void => void runAction(document, DocumentAction.Drawings, () => void step())
  const kinds = () => allDrawings(document).map(({ placement, isInline }) => (isInline ? 'inline' : placement.WrapKind))
  run(() => insertDrawing(manager, { width: 20, height: 10, pictureUrl: 'a.png', isFloating: true }))
  // Leaves the inserted drawing and returns to the text. Otherwise the next command would apply to
  // the selected drawing.
  pressKey(document, { key: 'Escape', ctrlKey: false, shiftKey: false, metaKey: false })
  // Sets the language at the cursor without selecting text. The paragraphs of the signature line
  // must take it over, including the marks at their ends, which are checked below.
  run(() => addToParagraph(document, new CTextPrItem({ Lang: new CRunLanguage({ Val: french }) })))
  run(() => insertSignatureLine(manager, new CSignatureLine({ signer: 'Joan Reed' })))
  const signed = graphicOf(allDrawings(document).find(({ placement }) => placement.WrapKind === WrapKind.None)!)
  expect(signed!.getParagraphs!().map(({ markPr }) => markPr.Lang.Val)).toEqual([french])
  pressKey(document, { key: 'Escape', ctrlKey: false, shiftKey: false, metaKey: false })
  run(() => insertOrReplaceImage(manager, { src: 'b.png', Image: { width: 100, height: 50 } }))
  // The picture from the line before is still selected, so this one replaces it instead of being
  // added. That is why there are three drawings and not four.
  run(() => insertOrReplaceImage(manager, { src: 'c.png', Image: { width: 32, height: 4 } }))
  expect(new Set(kinds())).toEqual(new Set([WrapKind.None, WrapKind.Square, 'inline']))
  const replaced = allDrawings(document).find(({ isInline }) => isInline)!
  const size = () => [replaced.extent?.Width, replaced.extent?.Height]
  // A replacement keeps the area and takes the proportions of the new image. The old area is 100 *
  // 50 = 5000 pixels and the new ratio is 32 / 4 = 8, so the height is the root of 5000 / 8, which
  // is 25, and the width is 8 * 25 = 200.
  expect(size()).toEqual([200, 25].map(length => expect.closeTo(length * millimetresPerPixel, 3)))
  run(() => insertOrReplaceImage(manager, { src: 'd.png', Image: { width: 4000, height: 40 } }))
  const { x, xLimit } = document.getContentFrame(0)
  // With the same area and a ratio of 100 the picture would be about 707 pixels wide, which is
  // more than the text. Its width is limited to that of the text, and the height follows from the
  // ratio.
  expect(size()).toEqual([xLimit - x, (xLimit - x) / 100].map(length => expect.closeTo(length, 3)))
  // One id that isn't found is enough to leave the document as it is: the existing picture in the
  // same list isn't deleted either, and there are still three drawings.
  deleteDrawingsById(manager, ['nothing', replaced.graphic!.id])
  expect(kinds()).toHaveLength(3)
  const unsigned: unknown[] = []
  editor.zyl_registerCallback('zyl_onRemoveSignature', id => void unsigned.push(id))
  deleteDrawingsById(
    manager,
    allDrawings(document).map(({ graphic }) => graphic!.id),
  )
  // The listener hears about the signature line alone, although two other drawings are deleted in
  // the same call.
  expect([kinds(), unsigned]).toEqual([[], [signed!.props.signatureLine!.id]])
  editor.zyl_undo()
  expect(kinds()).toHaveLength(3)
})

test('shows handles on the wrap polygon, and a dragged point stays where it is dropped', () => {
  const { editor, manager } = editorWithShapes('rect')
  const { document } = editor
  editor.zyl_editWrapPolygon()
  const [drawing] = allDrawings(document)
  // Editing the polygon needs a wrapping that follows an outline, so the command itself changes
  // the wrapping to Tight.
  expect(drawing?.placement.WrapKind).toBe(WrapKind.Tight)
  const { left, top } = drawing!.graphic!.bounds
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  // The press is at the upper left corner, where the polygon of a rectangle has a point. The
  // release has to say that the button is no longer pressed, hence the changed copy of the event
  // below.
  pointerDown(manager, finger, left, top, 0)
  pointerMove(manager, finger, left + 20, top + 30, 0)
  pointerUp(manager, { ...finger, isPressed: false }, left + 20, top + 30, 0)
  expect(drawing?.wrapPolygon?.edited).toBe(true)
  // The points are in page coordinates, so the dropped point is compared with the place of the
  // finger directly. A point that jumped after the drop would be somewhere else.
  expect(drawing?.wrapPolygon?.calculatedPoints).toContainEqual({
    x: expect.closeTo(left + 20, 1),
    y: expect.closeTo(top + 30, 1),
  })
})

test.each([false, true])('keeps a shape in place when its outline gets another point (inline: %s)', IsInline => {
  const { editor, manager } = editorWithShapes('rect')
  const { document } = editor
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { IsInline, Width: 50, Height: 40 }))
  const [drawing] = allDrawings(document)
  // Returns matchers and not numbers, so that the box can be passed as the expected value later
  // and small rounding differences are accepted.
  const box = () => {
    const { left, top, right, bottom } = drawing!.graphic!.bounds
    return [left, top, right, bottom].map(coordinate => expect.closeTo(coordinate, 2))
  }
  const [before, { left, top, right }] = [box(), drawing!.graphic!.bounds]
  editor.zyl_editPoints()
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  // The press is in the middle of the right side, 20 mm down a height of 40, where there is no
  // corner. It adds a point, which is then dragged 30 mm to the right.
  pointerDown(manager, finger, right, top + 20, 0)
  pointerMove(manager, finger, right + 30, top + 20, 0)
  pointerUp(manager, { ...finger, isPressed: false }, right + 30, top + 20, 0)
  const { bounds } = drawing!.graphic!
  // The left edge stays, the right one follows the point, and the stored width grows from 50 to 50
  // + 30 = 80. For an inline drawing this also means that its line has made room.
  expect([bounds.left, bounds.right, drawing!.extent!.Width]).toEqual(
    [left, right + 30, 80].map(x => expect.closeTo(x, 2)),
  )
  // The dragged point is still selected, so Delete removes that point and not the whole shape. The
  // outline is a rectangle again and must have its first box.
  pressKey(document, { key: 'Delete', ctrlKey: false, shiftKey: false, metaKey: false })
  const { bounds: after } = drawing!.graphic!
  expect([after.left, after.top, after.right, after.bottom]).toEqual(before)
})

test('shows a header logo on all pages with the body text flowing around it', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  // Adds enough text for several pages, because a logo in the header has to push text aside on
  // more than the first one.
  editor.zyl_enterText('Some words. '.repeat(600))
  expect(enterHeaderFooter(document, 0, 'header')).toBe(true)
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { WrapKind: WrapKind.Square }))
  const logo = allDrawings(document)[0]!
  expect([logo.paragraph?.parent?.getHeaderFooterKind(), manager.selectedDrawings]).toEqual(['header', [logo.graphic]])
  expect(editor.zyl_getSelectionFormat().isOfDrawings).toBe(true)
  // Finds the pages on which the logo parts the text. A line that flows around something consists
  // of more than one range, and each part of a paragraph tells which of its lines are on which
  // page.
  const partedPages = (): readonly number[] => {
    finishLayout(document)
    const pages = document.paragraphs.flatMap(({ parts, lines }) =>
      parts.flatMap(({ page, firstLine, lastLine }) =>
        lines.slice(firstLine, lastLine + 1).some(({ ranges }) => ranges.length > 1) ? [page] : [],
      ),
    )
    return [...new Set(pages)]
  }
  // The pages must follow each other without a gap from the first one. The expected list is as
  // long as the result, so this alone would also accept an empty result, and the next check
  // excludes that.
  expect(partedPages()).toEqual([...document.pages.keys()].slice(0, partedPages().length))
  expect(partedPages().length).toBeGreaterThan(1)
  expect(manager.selectedDrawings[0]!.selectionPage).toBe(0)
  // A press on the header's text deselects the logo.
  document.editor!.pointer.down({ x: 40, y: 14, page: 0 })
  document.editor!.pointer.up()
  expect(manager.selectedDrawings).toEqual([])
  // The two undos take back the wrapping and the shape. No line may stay parted after that on any
  // page.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(partedPages()).toEqual([])
})

test('anchors ink to the paragraph where the stroke begins, and a figure of several strokes to one paragraph', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  editor.zyl_enterText('\nOne\nTwo\nThree\nFour')
  // Takes a height 2 mm below the top of each of the last four paragraphs, which is inside its
  // line.
  const [one, two, three, four] = document.paragraphs.slice(-4).map(({ parts }) => parts[0]!.y + 2)
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  const draw = (width: number, from: readonly [number, number], to: readonly [number, number]): string => {
    // Every stroke becomes a drawing of its own. The new one is recognised by its absence from
    // this set, because the order of the drawings says nothing about their age.
    const before = new Set(allDrawings(document))
    editor.zyl_StartDrawInk(Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, width }))
    pointerDown(manager, finger, ...from, 0)
    pointerMove(manager, finger, ...to, 0)
    pointerUp(manager, { ...finger, isPressed: false }, ...to, 0)
    finishLayout(document)
    return getText(allDrawings(document).find(drawing => !before.has(drawing))!.paragraph!).trim()
  }
  // The first stroke begins at "Two" and ends at "One", and its beginning decides. The next two
  // begin at "One" but touch or nearly touch the first stroke and have its width, so they are
  // anchored where the figure is.
  expect(draw(1, [60, two!], [90, one!])).toBe('Two')
  expect(draw(1, [70, one!], [80, two!])).toBe('Two')
  expect(draw(1, [95, one!], [95, two!])).toBe('Two')
  // Strokes of another width, further away, or on other lines aren't parts of the figure.
  expect(draw(3, [70, one!], [80, one!])).toBe('One')
  expect(draw(1, [120, one!], [130, one!])).toBe('One')
  // These two strokes end next to the earlier figure but begin on other lines, so they start
  // figures of their own.
  expect(draw(1, [90, three!], [95, two! - 1])).toBe('Three')
  expect(draw(1, [90, four!], [95, three! - 1])).toBe('Four')
})

test('removes all ink, also from groups, without a tracked change', () => {
  const { editor, manager } = editorWithShapes('rect')
  const { document } = editor
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  const pen = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, width: 1 })
  editor.zyl_StartDrawInk(pen)
  // Draws three strokes from 30 to 60, further left than the rectangle, which starts at 52.5. Two
  // of them are grouped with the rectangle and the third stays alone.
  for (const y of [20, 30, 40]) {
    pointerDown(manager, finger, 30, y, 0)
    pointerMove(manager, finger, 60, y + 5, 0)
    pointerUp(manager, { ...finger, isPressed: false }, 60, y + 5, 0)
  }
  editor.zyl_StopInkDrawer()
  const [shape, first, second] = manager.owner.getDrawings()
  for (const drawing of [shape!, first!, second!]) selectDrawing(manager, drawing, 0)
  enterDrawings(manager)
  editor.zyl_groupDrawings()
  expect([allDrawings(document).length, editor.zyl_HaveInks()]).toEqual([2, true])
  trackChanges.isOn = true
  editor.zyl_RemoveAllInks()
  const group = allDrawings(document).find(({ graphic }) => graphic instanceof CShapeGroup)!
  // Only the rectangle is left in the group, and the group has to shrink to its 105 mm. Its left
  // edge moves from that of the strokes to (210 - 105) / 2 = 52.5, where the rectangle has been
  // all along.
  expect(graphicOf(group)).toMatchObject({ allDrawings: [shape], extX: expect.closeTo(105, 3) })
  expect([group.extent?.Width, group.x]).toEqual([expect.closeTo(105, 3), expect.closeTo(52.5, 3)])
  expect([allDrawings(document).length, editor.zyl_HaveInks()]).toEqual([1, false])
  editor.zyl_undo()
  // The group and the single stroke are back. Together they have four leaves: the rectangle, its
  // two strokes and the third one.
  expect([allDrawings(document).length, manager.owner.getDrawings().flatMap(leavesOf).length]).toEqual([2, 4])
})

test('undoing and redoing ink does not scroll to the cursor', () => {
  const { editor, manager } = editorWithShapes()
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  editor.zyl_StartDrawInk(new zyl_CStroke())
  pointerDown(manager, finger, 30, 20, 0)
  pointerMove(manager, finger, 60, 25, 0)
  pointerUp(manager, { ...finger, isPressed: false }, 60, 25, 0)
  let scrollCount = 0
  // Stretches the vertical axis by 100, which puts the cursor far outside the visible area. An
  // attempt to show it would therefore call scrollTo and be counted.
  editor.viewPort = Object.assign(new TestViewPort(), {
    toScreen: ({ x, y }: { readonly x: number; readonly y: number }) => ({ x, y: 100 * y }),
    scrollTo: () => {
      scrollCount++
    },
  })
  // Attaching the view port may already scroll, and that doesn't count.
  scrollCount = 0
  editor.zyl_undo()
  editor.zyl_redo()
  editor.zyl_undo()
  expect(scrollCount).toBe(0)
  // The ink is gone by now, so this undo takes back the typed text. It has to scroll to the
  // cursor, which also shows that the zero above isn't due to a view port that is never asked.
  editor.zyl_undo()
  expect(scrollCount).toBe(1)
})

test('resizes a shape around its middle while text is typed, and undo restores its size', () => {
  const { editor } = editorWithShapes('rect')
  const [drawing] = allDrawings(editor.document)
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CShapeProperty(), { Autofit: TextAutofit.spAutoFit }))
  editor.zyl_enterText('Many letters.')
  // Reads the place and the height from the holder and not from the shape, because the text of the
  // document is laid out around the holder.
  const box = () => ({ middle: drawing!.y + drawing!.extent!.Height! / 2, height: drawing!.extent!.Height! })
  const ofOneLine = box()
  // The shape was 105 mm high and shrinks to its single line. The nine lines that are added next
  // need at least 3 mm each, so it must grow by more than 27 mm.
  expect(ofOneLine.height).toBeLessThan(15)
  editor.zyl_enterText('\nMore of them.'.repeat(9))
  expect(box().height).toBeGreaterThan(ofOneLine.height + 9 * 3)
  expect(box().middle).toBeCloseTo(ofOneLine.middle, 1)
  editor.zyl_undo()
  expect(box()).toEqual({ middle: expect.closeTo(ofOneLine.middle, 3), height: expect.closeTo(ofOneLine.height, 3) })
})

test.each(['textRect', 'rect'])('new shapes of the type "%s" do not hide each other', preset => {
  const { editor } = editorWithShapes()
  for (const text of ['one', 'two', 'three']) {
    editor.AddShapeOnCurrentPage(preset)
    editor.zyl_enterText(text)
  }
  const places = allDrawings(editor.document).map(({ y }) => Math.round(y))
  expect(new Set(places).size).toBe(3)
})

test('a new text box does not cover the line of text in an earlier one', () => {
  const { editor } = editorWithShapes()
  for (const text of ['one', 'two']) {
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText(text)
  }
  // The newer box comes first in this list. Its top has to be further down than the whole height
  // of the older one.
  const [second, first] = allDrawings(editor.document)
  expect(second!.y - first!.y).toBeGreaterThan(graphicOf(first!)!.extY)
})

test('a text box grows with the width of its frame, so that the frame covers no text', () => {
  const { editor } = editorWithShapes()
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('Welcome')
  const shape = graphicOf(allDrawings(editor.document)[0]!)!
  const before = shape.extY
  const widen = (width: number) =>
    editor.zyl_setGraphicObjectProps(
      Object.assign(new zyl_CShapeProperty(), { stroke: Object.assign(new zyl_CStroke(), { width }) }),
    )
  widen(1)
  const ofThinFrame = shape.extY
  widen(3)
  // The frame is 3 - 1 = 2 mm wider, and the box grows by the same 2 mm: half of a frame lies
  // inside the outline, once at the top and once at the bottom.
  expect(shape.extY - ofThinFrame).toBeCloseTo(2)
  editor.zyl_undo()
  editor.zyl_undo()
  expect(shape.extY).toBeCloseTo(before)
})

test('a heading that is wider than the stored size of its shape is shown as a whole, and grows with its text', () => {
  const { editor } = editorWithShapes('textRect')
  const { document } = editor
  editor.zyl_enterText('Welcome to all')
  const shape = graphicOf(allDrawings(document)[0]!)
  if (!(shape instanceof Shape)) throw new Error('There is no shape')
  const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })
  // The size of 10 by 10 and the unwrapped text are put into the fields directly, as if they came
  // from a file that was saved with a size too small for its text. The shape and the document then
  // have to be marked as changed, or the layout would keep the old measurements.
  drawingFields.bodyPr.put(shape, new CTextBodyProps({ textFit, wrap: TextWrap.none }))
  for (const side of ['extX', 'extY'] as const) transformFields[side].put(shape, 10)
  shape.markStale(StaleAfter.Everything)
  document.markAllChanged()
  const bytes = bytesOf(document)
  finishLayout(document)
  const { width, height } = shape.shownText!.measured
  const shown = [shape.extX, shape.extY]
  // The shown size is that of the text with its insets: 2.54 mm each on the left and right make
  // 5.08, and 1.27 mm each at the top and bottom make 2.54.
  expect(shown).toEqual([expect.closeTo(width + 5.08, 0), expect.closeTo(height + 2.54, 0)])
  // getFrame returns the stored size, while extX and extY are the shown one. Layout may not write
  // the larger size into the document, because opening a file is not a change.
  expect(shape.getFrame()).toMatchObject({ extX: 10, extY: 10 })
  expect(bytesOf(document)).toBe(bytes)
  editor.zyl_enterText('!')
  const { extX = 0 } = shape.getFrame()
  // Typing is a change, so the shown size is now stored as well. It must start from the shown
  // width and grow by one letter, not start from the stored 10 mm.
  expect([extX > shown[0]!, extX < shown[0]! + 5, shape.extX]).toEqual([true, true, expect.closeTo(extX)])
  editor.zyl_undo()
  expect(bytesOf(document)).toBe(bytes)
})

test.each([
  ['too low', {}],
  ['too low for its line', { DrawingType: DrawingType.Inline }],
  ['a part of the page', { SizeRelV: new CRelativeSize({ Percent: 5 }) }],
])('a text box that grows with its text shows its last line, even if its stored height is %s', (_, placement) => {
  const { editor } = editorWithShapes('textRect')
  const { document } = editor
  const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })
  const boxIn = (document: Document): Shape => graphicOf(allDrawings(document)[0]!) as Shape
  drawingFields.bodyPr.put(boxIn(document), new CTextBodyProps({ textFit }))
  // Lays the document out again from the beginning and checks two heights: the shape has to fit
  // its text with 2.54 mm of insets, and the holder has to reserve the same room in the document.
  // If they differed, the box would cover the text around it.
  const fitsText = (document: Document): boolean => {
    document.markAllChanged()
    finishLayout(document)
    const { extY, shownText } = boxIn(document)
    const { height: room } = allDrawings(document)[0]!
    return Math.abs(shownText!.measured.height + 2.54 - extY) < 0.5 && Math.abs(room - extY) < 0.5
  }
  editor.zyl_enterText('Some words that need several lines. '.repeat(9))
  const [drawing] = allDrawings(document)
  // The placement is replaced by a changed copy and not changed itself, because a shared value may
  // be in use elsewhere.
  drawing!.placement = Object.assign(drawing!.placement.copy(), placement).share()
  transformFields.extY.put(boxIn(document), 5)
  boxIn(document).markStale(StaleAfter.Everything)
  expect(fitsText(document)).toBe(true)
  editor.zyl_enterText('And more. '.repeat(9))
  expect(fitsText(document)).toBe(true)
  const { extY } = boxIn(document)
  // Writes the document to a file and reads it into a second one. The box must have the same
  // height there as in the document where it was typed.
  const opened = editor.createDocument()
  readDocyFile(writeDocyFile(document), opened)
  expect([fitsText(opened), boxIn(opened).extY]).toEqual([true, expect.closeTo(extY)])
})

test('bent text has the stored size of its shape, even if its letters would need more room', () => {
  const { editor } = editorWithShapes('textRect')
  const shape = graphicOf(allDrawings(editor.document)[0]!)!
  editor.zyl_enterText('Some words that need several lines. '.repeat(9))
  const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })
  drawingFields.bodyPr.put(shape, new CTextBodyProps({ textFit, prstTxWarp: new CTextWarp({ prst: 'textWave1' }) }))
  transformFields.extY.put(shape, 12)
  shape.markStale(StaleAfter.Everything)
  shape.recalculate()
  // Bent text is stretched to its shape, so its shape doesn't grow, although the autofit setting
  // asks for it.
  expect(shape.extY).toBeCloseTo(12)
})

test('a text box that grows with its text stays in its line if it is turned on its side', () => {
  const { editor } = editorWithShapes('textRect')
  const { document } = editor
  const [drawing] = allDrawings(document)
  const shape = graphicOf(drawing!)!
  const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })
  drawingFields.bodyPr.put(shape, new CTextBodyProps({ textFit }))
  editor.zyl_enterText('Some words that need several lines. '.repeat(9))
  drawing!.placement = Object.assign(drawing!.placement.copy(), { DrawingType: DrawingType.Inline }).share()
  transformFields.rot.put(shape, Math.PI / 2)
  transformFields.extY.put(shape, 5)
  // The extent is that of the shape before it is turned: 105 wide and 5 high, just like its stored
  // size.
  drawing!.extent = new CDrawingExtent({ Width: 105, Height: 5 }).share()
  shape.markStale(StaleAfter.Everything)
  document.markAllChanged()
  finishLayout(document)
  const { left, top, right, bottom } = shape.bounds
  const { x, y } = document.getContentFrame(0)
  // After a quarter turn the width of 105 is the height on the page, and the height that grows
  // with the text is the width on the page. The turned box, and not the unturned one, has to start
  // at the upper left corner of the text.
  expect([left - x, top - y, right - left > 20, bottom - top]).toEqual([
    expect.closeTo(0),
    expect.closeTo(0),
    true,
    expect.closeTo(105),
  ])
})

test.each([
  ['', {}],
  [', even if its width is a part of the page', { SizeRelH: new CRelativeSize({ Percent: 50 }) }],
])('keeps the height from the file when a shape is only moved%s', (_, placement) => {
  const { editor } = editorWithShapes('rect')
  editor.zyl_enterText('Many letters.')
  const [drawing] = allDrawings(editor.document)
  const shape = graphicOf(drawing!)!
  const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })
  drawingFields.bodyPr.put(shape, new CTextBodyProps({ textFit }))
  drawing!.placement = Object.assign(drawing!.placement.copy(), placement).share()
  shape.recalculate()
  editor.zyl_alignDrawings('left', 10)
  // One line of text needs much less than 105 mm, and the autofit setting would allow the shape to
  // shrink. Moving it must not trigger that, because neither its text nor its size was changed.
  expect([drawing!.x, shape.extY]).toEqual([expect.closeTo(10, 3), expect.closeTo(105, 3)])
})

test('a text box that has grown with its text gets the size to which it is dragged', () => {
  const { editor, manager } = editorWithShapes('textRect')
  const { document } = editor
  editor.zyl_enterText('Some words that need several lines. '.repeat(9))
  const [drawing] = allDrawings(document)
  const shape = graphicOf(drawing!)!
  // A width that is a percentage of the page is a second source for the size. It must not bring
  // the old size back after the drag.
  drawing!.placement = Object.assign(drawing!.placement.copy(), {
    SizeRelH: new CRelativeSize({ Percent: 50 }),
  }).share()
  document.markAllChanged()
  finishLayout(document)
  const { top, right, bottom, left } = shape.bounds
  const middle = (left + right) / 2
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  // Drags the middle of the lower edge up to 10 mm below the top. The text needs more than this,
  // but the size chosen by hand wins, for the shape and for the room of its holder.
  pointerDown(manager, finger, middle, bottom, 0)
  pointerMove(manager, finger, middle, top + 10, 0)
  pointerUp(manager, { ...finger, isPressed: false }, middle, top + 10, 0)
  finishLayout(document)
  expect([shape.extY, drawing!.height]).toEqual([expect.closeTo(10), expect.closeTo(10)])
})

test('resizes a group when one of its pictures is replaced by a wider one', () => {
  const { editor, manager } = editorWithShapes('rect')
  const { document } = editor
  // Leaves the rectangle, so that the first picture goes into the body text and is not taken as a
  // replacement.
  pressKey(document, { key: 'Escape', ctrlKey: false, shiftKey: false, metaKey: false })
  const put = (src: string, width: number) =>
    runAction(document, DocumentAction.Drawings, () =>
      insertOrReplaceImage(manager, { src, Image: { width, height: 50 } }),
    )
  put('a.png', 400)
  // The picture is inserted inline and has to float before it can be grouped with the rectangle.
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { WrapKind: WrapKind.Square }))
  for (const drawing of manager.owner.getDrawings()) selectDrawing(manager, drawing, 0)
  editor.zyl_groupDrawings()
  const group = manager.selectedDrawings[0] as CShapeGroup
  selectMember(
    manager,
    group,
    group.allDrawings.find(({ kind }) => kind === 'picture')!,
    0,
  )
  put('b.png', 900)
  expect(allDrawings(document)).toHaveLength(1)
  // The area stays 400 * 50 = 20000 pixels and the new ratio is 900 / 50 = 18. The height is
  // therefore about 33.3 and the width 600, which is now the widest member and decides the width
  // of the group.
  expect(allDrawings(document)[0]!.extent!.Width).toBeCloseTo(600 * millimetresPerPixel, 1)
  // Repeats this in a group that enlarges its members, with a picture that also has a second format.
  transformFields.chExtX.set(group, group.extX / 2)
  const picture = group.allDrawings.find(({ kind }) => kind === 'picture')!
  // The extra bytes belong to the old image. If they survived the replacement, a program that
  // reads the second format would still show the old picture.
  setBlipFill(picture, Object.assign(picture.props.blipFill!.copy(), { unread: Uint8Array.of(1) }))
  const area = picture.extX * picture.extY
  put('c.png', 100)
  // The ratio is 100 / 50 = 2 and the area is unchanged, both measured in the coordinates of the
  // member. The scale of the group must not enter the calculation.
  expect([picture.extX / picture.extY, picture.extX * picture.extY]).toEqual([expect.closeTo(2), expect.closeTo(area)])
  expect(picture.props.blipFill?.unread).toBeUndefined()
})

test('commands change only the selected member of an inline group and leave the group in place', () => {
  const { editor, manager } = editorWithShapes('rect', 'line', 'ellipse')
  const { document } = editor
  editor.zyl_alignDrawings('left', 50)
  editor.zyl_groupDrawings()
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { IsInline: true }))
  const group = manager.selectedDrawings[0] as CShapeGroup
  const [box, line, circle] = group.spTree
  const holder = allDrawings(document)[0]!
  // The run and the height of the holder tell whether the group is still at the same place in the
  // text.
  const before = [holder.run, holder.y]
  // Selects the group first and then one of its members, which is the order in which a user gets
  // to a member too.
  const select = (member: GraphicObjectBase | undefined): void => {
    selectOnly(manager, group)
    selectMember(manager, group, member!, 0)
  }
  for (const member of [box, circle]) {
    select(member)
    editor.zyl_enterText('Text')
  }
  select(box)
  editor.zyl_setTextProperty('bold', true)
  const isBold = (shape: GraphicObjectBase) => [...runsOf(shape.getParagraphs!()[0]!)].some(({ pr }) => pr.Bold)
  expect([box!, circle!].map(isBold)).toEqual([true, false])

  pressKey(document, { key: 'ArrowRight', ctrlKey: false, shiftKey: false, metaKey: false })
  expect([holder.run, holder.y]).toEqual(before)
  // The arrow key moves the rectangle by 1 mm inside its group, so the group grows from 105 to
  // 106, while its holder stays where it is in the text.
  expect(holder.extent?.Width).toBeCloseTo(106, 3)

  select(line)
  editor.zyl_enterText('x')
  // A line can't hold text. The letter goes into the paragraph after the inline group, before
  // "Some", and the line isn't replaced: the group still has three members.
  expect([group.spTree.length, getText(document.paragraphs[0]!).slice(0, 5)]).toEqual([3, 'xSome'])
})

test('notifies listeners whether a drawing, a paragraph in it or a paragraph of the document is selected', async () => {
  const { editor, manager } = editorWithShapes('rect')
  const escape = { key: 'Escape', ctrlKey: false, shiftKey: false, metaKey: false }
  const told: string[][] = []
  editor.zyl_registerCallback('zyl_onFocusObject', objects => told.push(objects.map(({ kind }) => kind)))
  // The listeners are told some time after the step, so this waits for a message. It then empties
  // the list, so that the next step can't be mistaken for this one, and returns the last message,
  // which describes the final selection.
  const heard = async (step: () => void) => {
    step()
    await expect.poll(() => told.length).toBeGreaterThan(0)
    return told.splice(0).at(-1)
  }
  expect(await heard(() => manager.owner.selectionChanged())).toEqual(['shape'])
  expect(await heard(() => editor.zyl_enterText('Star'))).toEqual(['shape', 'paragraph'])
  expect(await heard(() => void pressKey(editor.document, escape))).toEqual(['paragraph'])
})

test('inserts pictures and tables into the document text while a shape is selected', () => {
  const { editor, manager } = editorWithShapes('rect')
  const { document } = editor
  const [shape] = manager.owner.getDrawings()
  addPicture(manager)
  expect(new Set(allDrawings(document).map(drawing => graphicOf(drawing)?.kind))).toEqual(new Set(['picture', 'shape']))
  // The inserted picture is selected now. The shape has to be selected again to test the table
  // under the same condition.
  selectOnly(manager, shape!)
  editor.zyl_addTable(2, 2)
  expect(document.content.some(element => element instanceof Table)).toBe(true)
})

test('scrolls to a picture that moves to another page, also after resizing', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  document.viewPort = new TestViewPort()
  const scrollTo = vi.spyOn(document.viewPort, 'scrollTo')
  addPicture(manager, 400, 900)
  const [picture] = allDrawings(document)
  const isInSight = () => {
    const { x, y, page } = picture!
    expect(scrollTo).toHaveBeenLastCalledWith(expect.objectContaining({ x, y, page }))
    return page
  }
  // The picture is too high for the rest of the first page and moves to the second. When it is
  // made small, it fits behind the text again and returns to the first.
  expect(isInSight()).toBe(1)
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 20, Height: 20 }))
  expect(isInSight()).toBe(0)
})

const press = (document: Document, key: string): void =>
  void pressKey(document, { key, ctrlKey: false, shiftKey: false, metaKey: false })

test('keeps a picture in a table cell in place when it becomes floating, also in a header', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  for (const side of [undefined, 'header'] as const) {
    // The second round repeats everything in a header, where tables and pictures are laid out by
    // another part of the document.
    if (side) runAction(document, DocumentAction.HeaderFooter, () => enterHeaderFooter(document, 0, side))
    editor.zyl_addTable(2, 2)
    addPicture(manager)
    finishLayout(document)
    const picture = holderOf(manager.selectedDrawings[0])!
    const { x } = picture
    editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { WrapKind: WrapKind.Tight }))
    expect(picture.x).toBeCloseTo(x, 3)
    const [cell] = picture.paragraph!.parent!.getCellBounds!(0)
    // A floating picture no longer makes its line higher. The cell must still reach down to the
    // lower edge of the picture, with a small tolerance for rounding.
    expect(cell!.bottom).toBeGreaterThanOrEqual(picture.graphic!.bounds.bottom - 0.001)
    press(document, 'ArrowRight')
    expect(picture.x).toBeCloseTo(x + 1, 3)
  }
})

test('clips a picture to its table cell, also for presses', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  editor.zyl_addTable(3, 60)
  const table = document.content.find(element => element instanceof Table)!
  // With a fixed layout the column keeps its width. Otherwise it could grow with the picture, and
  // there would be nothing to clip.
  tableFields.TableLayout.set(table, TableLayout.Fixed)
  rowFields.TableHeader.set(table.rows[0]!, true)
  addPicture(manager)
  const picture = allDrawings(document)[0]!
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 100, Height: 20 }))
  finishLayout(document)
  const [cell] = picture.paragraph!.parent!.getCellBounds!(0)
  const shown = graphicOf(picture)!
  expect(shown.bounds.right).toBeGreaterThan(cell!.right + 10)
  // The picture is 100 mm wide and extends beyond the cell. A press 5 mm inside the edge of the
  // cell hits it, and one 5 mm outside doesn't, although the picture would be there without the
  // clipping.
  expect([cell!.right - 5, cell!.right + 5].map(x => hitInBounds(shown, x, picture.y + 5))).toEqual([true, false])
  const clips: number[][] = []
  const renderer = silentRenderer({
    addClipRect: (x: number, y: number, width: number, height: number) => clips.push([x, y, x + width, y + height]),
  })
  shown.draw(renderer)
  expect(clips).toEqual([[cell!.left, cell!.top, cell!.right, cell!.bottom]])
  // The heading row that is repeated on the next page clips the picture too.
  clips.length = 0
  drawDocumentPage(document, 1, renderer)
  const top = table.layout.parts[1]!.headingTop!
  const bottom = top + cell!.bottom - cell!.top
  // The repeated row has the same columns and the same height, but starts at the top of the
  // heading on the second page. The clip has to move with it, or the picture would be cut off at
  // the place it has on the first page.
  expect(clips).toEqual([[cell!.left, top, cell!.right, bottom].map(length => expect.closeTo(length))])
})

test('gives a new text box a fill and an outline, so that it is visible while empty', () => {
  const { editor } = editorWithShapes()
  editor.AddShapeOnCurrentPage('textRect')
  const { fill, ln } = graphicOf(allDrawings(editor.document)[0]!)!.props.spPr
  expect([fill, ln?.fill].map(each => each?.fill instanceof CSolidFillSpec)).toEqual([true, true])
})

test('grows a text box with an inserted picture, and text that is typed next follows the picture', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('abcd')
  // Puts the cursor before the "d", so that a picture or a letter at the end of the text would be
  // noticed.
  press(document, 'ArrowLeft')
  const [box] = allDrawings(document)
  const before = box!.extent!.Height!
  addPicture(manager)
  const after = box!.extent!.Height!
  expect(after).toBeGreaterThan(before + 15)
  editor.zyl_enterText('x')
  // In this description {6} is the picture and | the cursor. The letter must come right after the
  // picture, which is still selected when it is typed, and must not replace it.
  expect(describe(containerOf(box!.getParagraphs()[0]!.parent)!)).toBe('abc{6}x|d')
  expect(box!.extent!.Height).toBeCloseTo(after, 3)
})

test('keeps a new drawing when something is typed or inserted next, and undo takes that back step by step', async () => {
  vi.spyOn(platform, 'now').mockReturnValue(0)
  installTestPhone()
  await loadCharts()
  // The chart is copied from a second editor, so that pasting it has to work without the document
  // from which it comes.
  const source = new WordEditor()
  source.zyl_addChartDrawingObject!(source.zyl_getChartSettings!()!)
  await source.zyl_Copy()
  const editor = editorWith('Above|')
  const { document } = editor
  const picture = (): void => addPicture(drawingsOf(document)!)
  const bytes = () => (finishLayout(document), writeDocyFile(document))
  // Each step acts while the drawing of an earlier step may still be selected, and must add to it
  // instead of replacing it. In the expected text, ¶ ends a paragraph and < and > enclose a table
  // cell.
  const steps: readonly (readonly [step: () => unknown, after: string])[] = [
    [picture, 'Above{6}|'],
    [() => editor.input.replaceAroundCaret(0, 0, 'word', 4), 'Above{6}word|'],
    [picture, 'Above{6}word{6}|'],
    [() => editor.zyl_enterText('\n'), 'Above{6}word{6}¶|'],
    [picture, 'Above{6}word{6}¶{6}|'],
    [() => editor.zyl_addTable(1, 1), 'Above{6}word{6}¶{6}¶<|>¶'],
    [picture, 'Above{6}word{6}¶{6}¶<{6}|>¶'],
    [() => editor.zyl_Paste(), 'Above{6}word{6}¶{6}¶<{6}{6}|>¶'],
    [() => editor.zyl_enterText('end'), 'Above{6}word{6}¶{6}¶<{6}{6}end|>¶'],
  ]
  const states: Uint8Array[] = []
  for (const [step, after] of steps) {
    states.push(bytes())
    await step()
    expect(describe(document)).toBe(after)
  }
  expect(graphicOf(allDrawings(document).at(-1)!)?.kind).toBe('chart')
  // Each step has to be exactly one undo step. The states are therefore compared from the last to
  // the first, byte by byte.
  for (const before of states.toReversed()) {
    editor.zyl_undo()
    expect(bytes()).toEqual(before)
  }
})

test('text that is typed while the picture of a content control is selected follows the control', () => {
  const editor = editorWith('a|')
  const { document } = editor
  const control = addControl(document, { isPicture: true })
  const [picture] = allDrawings(document)
  selectOnly(drawingsOf(document)!, graphicOf(picture!)!)
  editor.zyl_enterText('x')
  expect([describe(document), controlsAround(picture!.run)]).toEqual(['a{6}x|', [control]])
})

test('keeps a drawing that was dropped on tracked text when the changes are rejected', () => {
  const { editor, manager } = editorWithShapes('rect')
  const { document } = editor
  press(document, 'Escape')
  moveCursorToElement(document, 0)
  press(document, 'Home')
  settingFields.trackRevisions.set(document, true)
  editor.zyl_enterText('New words\n')
  const [shape] = manager.owner.getDrawings()
  selectOnly(manager, shape!)
  // The top of the text area is inside the line that was just typed, so the shape gets its anchor
  // in a paragraph that is itself a tracked insertion.
  editor.zyl_alignDrawings('top', document.getContentFrame(0).y)
  expect(allDrawings(document)[0]!.paragraph).toBe(document.paragraphs[0])
  editor.AddShapeOnCurrentPage('ellipse')
  expect(allDrawings(document)).toHaveLength(2)
  editor.zyl_RejectAllChanges()
  // Rejecting removes the typed paragraph and the ellipse, which are both new. The rectangle
  // existed before tracking began and was only moved, so it has to survive the loss of its
  // paragraph.
  expect(allDrawings(document).map(({ graphic }) => graphic)).toEqual([shape])
})

test('finds and replaces text in shapes and headers, and "select all" in a shape selects only its text', () => {
  // Stops the clock, because on a slow machine the search counts the remaining results later.
  vi.spyOn(platform, 'elapsed').mockReturnValue(0)
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  editor.zyl_enterText(' A star.')
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_enterText('One star, another star')
  enterHeaderFooter(document, 0, 'header')
  editor.AddShapeOnCurrentPage('ellipse')
  editor.zyl_enterText('Star of the header')
  moveCursorToElement(document, 0)
  const [inBody, inHeader] = ['One', 'Star'].map(start =>
    manager.owner.getDrawings().find(drawing => getText(drawing.getParagraphs!()[0]!).startsWith(start)),
  )
  const found = Array.from({ length: 5 }, () => {
    // The four results are one in the body, two in the rectangle and one in the ellipse of the
    // header. The search ignores upper and lower case.
    expect(editor.zyl_findText({ text: 'star' })).toBe(4)
    expect(editor.zyl_getSelectedText().toLowerCase()).toBe('star')
    return manager.activeText
  })
  // No active text means that the result is in the body. The fifth search must start again at the
  // first result.
  expect(new Set(found.slice(0, 4))).toEqual(new Set([undefined, inBody, inHeader]))
  expect(found[4]).toBe(found[0])
  // Replaces one result after the other and continues at the start after the last one.
  const replaced = Array.from({ length: 4 }, () => editor.zyl_replaceText({ text: 'star' }, 'moon', false))
  expect(replaced).toEqual([1, 1, 1, 1])
  expect(editor.zyl_findText({ text: 'star' })).toBe(0)
  selectOnly(manager, inBody!)
  const { currentState } = editor.history
  expect(editor.zyl_findText({ text: 'moon' })).toBe(4)
  // Searching doesn't move the selected drawing.
  expect(editor.history.currentState).toBe(currentState)

  selectOnly(manager, inBody!)
  // Typing moves the cursor into the text of the selected shape. From there, "select all" has to
  // stop at the borders of the shape, which the untouched first paragraph of the document
  // confirms.
  editor.zyl_enterText('!')
  editor.zyl_selectAll()
  editor.zyl_enterText('Sun')
  expect(inBody!.getParagraphs!().map(paragraph => getText(paragraph).trim())).toEqual(['Sun'])
  expect(getText(document.paragraphs[0]!)).toMatch(/Some words.* A moon/)
})

test('selects a picture in the text of a shape by touch and drags it within that text', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_enterText('abcdef')
  const [shape] = manager.selectedDrawings
  addPicture(manager, 40, 40)
  const [picture] = manager.selectedDrawings
  press(document, 'Escape')
  // The bounds are needed before the document is drawn, so the picture has to be calculated here.
  picture!.recalculate()
  const { left, top } = picture!.bounds
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  pointerDown(manager, finger, left + 5, top + 5, 0)
  // Drags the picture to the left beyond the first letter. It lands at the start of the text,
  // which the letter typed after it shows: it comes before "abcdef".
  pointerMove(manager, finger, left - 30, top + 5, 0)
  pointerUp(manager, { ...finger, isPressed: false }, left - 30, top + 5, 0)
  expect(manager.selectedDrawings).toEqual([picture])
  // A picture in the text of a shape can only be inline.
  expect(editor.zyl_getSelectedDrawings()?.value).toMatchObject({ IsInline: true, CanFloat: false })
  editor.zyl_enterText('x')
  expect(shape!.getParagraphs!().map(paragraph => getText(paragraph).trim())).toEqual(['xabcdef'])
})

test('a replaced floating picture stays at the edge of the text, and elsewhere keeps its middle', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  const run = (step: () => unknown): void => void runAction(document, DocumentAction.Drawings, () => void step())
  run(() => insertDrawing(manager, { width: 40, height: 20, pictureUrl: 'a.png', isFloating: true }))
  const drawing = allDrawings(document)[0]!
  const { x: left, xLimit: right } = document.getContentFrame(0)
  // Each pair has the left edge of the narrow picture and the expected one of the wide picture: at
  // the left edge of the text, somewhere between, and flush with the right edge.
  for (const [x, wideX] of [
    [left, left],
    [left + 50, left + 30],
    [right - 40, right - 80],
  ] as const) {
    run(() => moveOnPage(manager, drawing, { x, y: 100, page: 0 }))
    const replaceWith = (width: number) => {
      run(() => insertOrReplaceImage(manager, { src: `${width}.png`, Image: { width, height: 50 } }))
      return [drawing.x, drawing.y, drawing.width]
    }
    // The picture measures 40 by 20, an area of 800. With a ratio of 400 / 50 = 8 it becomes 80 by
    // 10. In the second case the middle is at left + 50 + 20, so the new left edge is at left + 70
    // - 40 = left + 30. The top stays at 100.
    expect(replaceWith(400)).toEqual([wideX, 100, 80].map(length => expect.closeTo(length)))
    // A ratio of 2 gives 40 by 20 again, and the picture has to return to where it started.
    expect(replaceWith(100)).toEqual([x, 100, 40].map(length => expect.closeTo(length)))
  }
})

test('keeps the middle of a rotated floating picture when it is replaced', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  const run = (step: () => unknown): void => void runAction(document, DocumentAction.Drawings, () => void step())
  run(() => insertDrawing(manager, { width: 40, height: 20, pictureUrl: 'a.png', isFloating: true }))
  const picture = graphicOf(allDrawings(document)[0]!)!
  // Maps the middle of the unturned picture to the page. The bounds would not do, because x and y
  // of a turned drawing aren't its visible corner.
  const middle = () => {
    const { transform, extX, extY } = picture
    return [transform.mapX(extX / 2, extY / 2), transform.mapY(extX / 2, extY / 2)]
  }
  run(() => transformFields.rot.set(picture, 1))
  run(() => moveOnPage(manager, allDrawings(document)[0]!, { x: 80, y: 100, page: 0 }))
  const before = middle()
  run(() => insertOrReplaceImage(manager, { src: 'b.png', Image: { width: 300, height: 50 } }))
  // The area of 800 with a ratio of 300 / 50 = 6 gives a width of about 69 mm. This makes sure
  // that the picture has really changed its size before its middle is compared.
  expect(picture.extX).toBeGreaterThan(60)
  expect(middle()).toEqual(before.map(coordinate => expect.closeTo(coordinate, 1)))
})
