/*
 * Edits drawings and annotations through the editor, then checks the model, the written file or
 * both. The tests build a small PDF in memory and open it, so that nothing depends on stored
 * files. A written file is read back in two ways: `openInEditor` shows what this editor recovers,
 * and `readByOtherLibrary` shows what another program finds. Drawings are measured in millimetres,
 * but pages and annotations in points. Annotation fields in a file count y from the bottom of the
 * page and the model counts it from the top, so on the usual page of 300 by 400 points, 275 in a
 * file becomes 125.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { pressDrawingKey } from '../../common/drawing/control/gestures/drawing-keys'
import { zyl_CShapeProperty } from '../../common/drawing/control/commands/interface-records'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import { c_oZylStrokeType } from '../../common/base/constants/drawing-codes'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import type { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import { isVisible } from '../../common/graphics/shape-painter'
import type { CPdfAnnotation } from '../annotations/annotation'
import { allAnnotations, annotate, openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { activateObject, pressObjects, releaseObjects, setMouseDownObject } from '../document/active-object'
import '../editor/chart-commands'
import type { PdfEditor } from '../editor/pdf-editor'
import { pdfOf } from '../module/pdf-files.test-model'

// The engine keeps shared state, such as the registry of objects, so each test starts from a
// reset. The canvas comes from a library because the tests run without a browser.
beforeEach(() => {
  resetEngine()
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
})

/**
 * Millimetres in a point, about 0.353. Multiply points by it to get the unit of drawings, and
 * divide millimetres by it to get points.
 */
const mm = 25.4 / 72

test('a shape is saved as a stamp for other programs, and is a shape again when the file is reopened', async () => {
  const bytes = new Uint8Array(await (await pdfOf({ lines: ['Text'] })).save())
  const editor = await openInEditor(bytes)
  editor.AddShapeOnCurrentPage('ellipse')
  const [shape] = editor.document.pages[0]!.objects.drawings
  const saved = await editor.writeFile()
  const [stamp] = await readByOtherLibrary(saved)
  expect([stamp!.subtype, stamp!.hasAppearance]).toEqual(['Stamp', true])
  // The bounds of a page object are already in points and include the outline, so they can be
  // compared directly with the rectangle of the stamp.
  expect(stamp!.rect[0]).toBeCloseTo(shape!.bounds.left, 1)

  const again = await openInEditor(saved)
  // The stamp must come back as a drawing only. If it were also listed as an annotation, the page
  // would have the same shape twice.
  expect(allAnnotations(again)).toEqual([])
  const [read] = again.document.pages[0]!.objects.drawings
  expect(read!.drawing!.props.spPr.geometry!.preset).toBe('ellipse')
  // Writing without an edit must give the same bytes, although the stamp has been read as a shape.
  expect(await again.writeFile()).toEqual(saved)
  const { controller } = again.document.pageDrawings
  selectDrawing(controller, read!.drawing!, 0)
  moveSelectionBy(controller, 10, 0)
  const [moved] = await readByOtherLibrary(await again.writeFile())
  // The move was 10 mm, which is 28.35 points in the file.
  expect(moved!.rect[0]! - stamp!.rect[0]!).toBeCloseTo(10 / mm, 1)
  again.zyl_removeSelectedDrawings()
  expect(await readByOtherLibrary(await again.writeFile())).toEqual([])
  // The first undo brings back the removed shape and the second one reverts the move. After both,
  // the file must be the same as before, byte for byte.
  again.zyl_undo()
  again.zyl_undo()
  expect(await again.writeFile()).toEqual(saved)
})

// The third value lists the fields that must have an exact new value. The line moves by 10 mm, or
// 28.3 points, so its x coordinates 60 and 90 become 88.3 and 118.3, while 290 and 300 stay.
test.each([
  ['Square', { C: [1, 0, 0] }, {}],
  ['Line', { L: [60, 290, 90, 300], LE: ['None', 'OpenArrow'] }, { lineCoordinates: [88.3, 290, 118.3, 300] }],
  ['PolyLine', { Vertices: [60, 290, 90, 300, 95, 285] }, {}],
  ['Ink', { InkList: [[60, 290, 70, 300, 80, 285]] }, {}],
])('a dragged %s is saved at its new place, and undo restores the original file', async (type, fields, expected) => {
  const file = await pdfOf({})
  annotate(file, type, fields)
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const [annotation] = allAnnotations(editor)
  const { controller } = editor.document.pageDrawings
  selectDrawing(controller, annotation!.drawing!, 0)
  moveSelectionBy(controller, 10, 0)
  const [before] = await readByOtherLibrary(bytes)
  const [after] = await readByOtherLibrary(await editor.writeFile())
  // The middle of the rectangle doesn't change if a new appearance makes it wider by the same
  // amount on both sides, so it shows the move alone.
  const middle = ({ rect }: { readonly rect: readonly number[] }) => (rect[0]! + rect[2]!) / 2
  if (type === 'Square') expect(middle(after!) - middle(before!)).toBeCloseTo(10 / mm, 1)
  expect(after!.hasAppearance).toBe(true)
  // The other library may return a list that isn't a plain array, so the values are copied into
  // one, and rounded to one decimal.
  for (const [name, value] of Object.entries(expected)) {
    expect(Array.from(Reflect.get(after!, name) as Iterable<number>, length => Math.round(length * 10) / 10)).toEqual(
      value,
    )
  }
  clearSelection(controller)
  editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

// Moving an annotation makes the editor write it anew. These cases have borders and outlines that
// could get lost on the way: none at all, dashes, and the arcs of a cloud.
test.each([
  ['a square without a line', 'Square', { BS: { W: 0, S: 'S' }, IC: [1, 1, 0] }],
  ['a dashed square', 'Square', { C: [1, 0, 0], Border: [0, 0, 3, [6, 2]] }],
  [
    'a free text without a border',
    'FreeText',
    { Contents: '(Here)', BS: { W: 0, S: 'S' }, DA: '(1 0 0 rg /Helv 12 Tf)' },
  ],
  ['a cloud', 'Polygon', { C: [0], Vertices: [50, 280, 80, 310, 100, 280], BE: { S: 'C', I: 1 } }],
])('%s looks the same after it was moved', async (_name, type, fields) => {
  const file = await pdfOf({})
  annotate(file, type, fields)
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [annotation] = allAnnotations(editor)
  const { border, strokeColor, points } = annotation!.props
  selectDrawing(editor.drawings, annotation!.drawing!, 0)
  // Here the distance is 10 points, converted to millimetres, so that the corners move by a whole
  // number in the file's unit.
  moveSelectionBy(editor.drawings, 10 * mm, 0)
  const [{ props }] = allAnnotations(await openInEditor(await editor.writeFile())) as [CPdfAnnotation]
  // The list alternates between x and y, so only the even positions grow by 10. Annotations
  // without corners have no list, and then both sides of the comparison are undefined.
  const moved = points?.map((length, index) => (index % 2 === 0 ? Math.round(length + 10) : length))
  const corners = props.points?.map(length => Math.round(length))
  expect([props.border, props.strokeColor, corners]).toEqual([border, strokeColor, moved])
})

// The last value is the expected colour after reopening, where undefined stands for a border that
// isn't visible.
test.each([
  ['another colour', { type: c_oZylStrokeType.STROKE_COLOR, color: new zyl_CColor(255, 0, 0) }, [255, 0, 0]],
  ['no colour', { type: c_oZylStrokeType.STROKE_NONE }, undefined],
])('the border of a free text has %s when the file is reopened', async (_name, chosen, expected) => {
  const file = await pdfOf({})
  annotate(file, 'FreeText', { Contents: '(Here)', DA: '(0 0 1 rg /Helv 12 Tf)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  // A pen can still have a fill when nothing is drawn with it, so the colour counts only if the
  // fill is visible.
  const borderOf = ({ drawing }: CPdfAnnotation) => {
    const { R, G, B } = drawing!.pen!.fill!.getRGBAColor()
    return isVisible(drawing!.pen!.fill) ? [R, G, B] : undefined
  }
  const [annotation] = allAnnotations(editor)
  // Without a colour of its own, the border takes the blue of the text from `DA`. This makes sure
  // that the later result comes from the chosen stroke.
  expect(borderOf(annotation!)).toEqual([0, 0, 255])
  selectDrawing(editor.drawings, annotation!.drawing!, 0)
  const stroke = Object.assign(new zyl_CStroke(), chosen)
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CShapeProperty(), { stroke }))
  const [read] = allAnnotations(await openInEditor(await editor.writeFile()))
  expect(borderOf(read!)).toEqual(expected)
})

test('a pen stroke becomes an ink annotation, and can be removed as such', async () => {
  const bytes = new Uint8Array(await (await pdfOf({ lines: ['Text'] })).save())
  const editor = await openInEditor(bytes)
  const { pageDrawings: drawings, pages } = editor.document
  const page = pages[0]!
  const stroke = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, width: 1 })
  stroke.color = new zyl_CColor(200, 30, 30)
  // Imitates one stroke of a finger: the first point is the press, the others are drags, and the
  // release is at the last one. The points are in points of the page.
  const drag = (...points: readonly (readonly [number, number])[]) => {
    const [[x, y], ...others] = points as [readonly [number, number]]
    drawings.press(page, { x, y, presses: 1, extend: false, isFinger: true })
    for (const [left, top] of others as typeof points) drawings.drag(page, { x: left, y: top })
    const [right, bottom] = points.at(-1)!
    drawings.release(page, { x: right, y: bottom })
  }
  editor.zyl_StartDrawInk(stroke)
  drag([100, 100], [130, 120], [160, 100], [190, 130])
  editor.zyl_StopInkDrawer()
  // While it is drawn, the stroke goes through the drawings of the page, but it must end up among
  // the annotations and leave no drawing behind.
  expect(editor.document.pages[0]!.objects.drawings).toEqual([])
  const saved = await editor.writeFile()
  const [ink] = await readByOtherLibrary(saved)
  expect([ink!.subtype, ink!.hasAppearance, [...ink!.color]]).toEqual(['Ink', true, [200, 30, 30]])
  // The stroke runs from x = 100 to x = 190 and is thin, so 5 points on either side are enough for
  // its width.
  expect(ink!.rect[0]).toBeGreaterThan(95)
  expect(ink!.rect[2]).toBeLessThan(195)

  const again = await openInEditor(saved)
  expect(again.zyl_HaveInks()).toBe(true)
  again.zyl_RemoveAllInks()
  expect(await readByOtherLibrary(await again.writeFile())).toEqual([])
  again.zyl_undo()
  expect(await again.writeFile()).toEqual(saved)
  // The first editor is still open with its own history. Undo must lead back to the original
  // bytes, and redo to the same rectangle as before.
  editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
  editor.zyl_redo()
  expect((await readByOtherLibrary(await editor.writeFile()))[0]!.rect).toEqual(ink!.rect)
})

// The file has two pages, and both shapes are on the first one. They are selected together, so the
// shape that is closest to an edge decides how far the whole selection can move.
test('dragged or nudged drawings stop at the edges of their page, unless they are already beyond them', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({}, {})).save()))
  for (const preset of ['textRect', 'ellipse']) editor.AddShapeOnCurrentPage(preset)
  const { pageDrawings, pages } = editor.document
  const { controller } = pageDrawings
  const [page] = pages
  const drawings = page!.objects.drawings.map(({ drawing }) => drawing!)
  clearSelection(controller)
  for (const drawing of drawings) selectDrawing(controller, drawing, 0)
  // Gives the farthest edge of the two shapes in points, to compare it with the page size of 300
  // by 400.
  const farthest = (side: 'right' | 'bottom') => Math.max(...drawings.map(({ bounds }) => bounds[side])) / mm
  const { left, right, top, bottom } = page!.objects.drawings[1]!.bounds
  const [x, y] = [(left + right) / 2, (top + bottom) / 2]
  pageDrawings.press(page!, { x, y, presses: 1, extend: false, isFinger: true })
  // A drag of 380 points down would take the shapes off the page, so it must end exactly at the
  // lower edge, at 400.
  pageDrawings.drag(page!, { x: x + 20, y: y + 380 })
  pageDrawings.release(page!, { x: x + 20, y: y + 380 })
  expect(farthest('bottom')).toBeCloseTo(400, 3)
  moveSelectionBy(controller, 500, 1)
  expect([farthest('right'), farthest('bottom')].map(Math.round)).toEqual([300, 400])
  const [shape] = drawings
  const frame = { x: 0, y: 150, extX: shape!.extX, extY: shape!.extY, rot: 0, flipH: false, flipV: false }
  // Puts the shape beyond the edge without the limits of a drag: 150 mm are about 425 points, and
  // the page ends at 400. The next move must neither push it further down nor pull it back onto
  // the page.
  pageDrawings.runStep(0, () => writeFrame(shape!, frame))
  moveSelectionBy(controller, 0, 1)
  expect(shape!.y).toBeCloseTo(150, 3)
})

test('drawings on several pages are dragged together, each on its own page', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({}, {})).save()))
  editor.AddShapeOnCurrentPage('ellipse')
  // Swaps the two pages, so that the second ellipse is added to the page that is still empty and
  // each page has one.
  editor.zyl_movePages([0], 1)
  editor.AddShapeOnCurrentPage('ellipse')
  const { pageDrawings, pages } = editor.document
  const shapes = pages.map(({ objects }) => objects.drawings[0]!.drawing!)
  clearSelection(pageDrawings.controller)
  shapes.forEach((shape, index) => selectDrawing(pageDrawings.controller, shape, index))
  const [page] = pages
  const { left, right, top, bottom } = page!.objects.drawings[0]!.bounds
  const [x, y] = [(left + right) / 2, (top + bottom) / 2]
  // Only the ellipse on the first page is pressed. The other one must follow because it is
  // selected too.
  pageDrawings.press(page!, { x, y, presses: 1, extend: false, isFinger: true })
  pageDrawings.drag(page!, { x, y: y + 50 })
  pageDrawings.release(page!, { x, y: y + 50 })
  // Both ellipses are compared with the old upper edge of the first one. The drag was 50 points,
  // and 5 of them are left as a tolerance. The page numbers show that neither ellipse has changed
  // its page.
  expect(shapes.map(({ selectionPage, y: upper }) => [selectionPage, upper > (top + 45) * mm])).toEqual([
    [0, true],
    [1, true],
  ])
})

test('a text box at the lower edge of its page grows upwards, and undo moves it back', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.AddShapeOnCurrentPage('textRect')
  const [box] = editor.document.pages[0]!.objects.drawings.map(({ drawing }) => drawing!)
  // The distance of 500 mm is more than the height of the page, so the box stops at the lower edge
  // and has no room left below it.
  moveSelectionBy(editor.drawings, 0, 500)
  const { y } = box!
  for (const line of ['one', 'two', 'three']) editor.input.replaceAroundCaret(0, 0, `${line}\n`, 0)
  const { top, bottom } = box!.bounds
  // The lower edge stays at 400 points while the upper one rises by more than 5 mm. `top` and `y`
  // are both in millimetres.
  expect([bottom / mm, top < y - 5]).toEqual([expect.closeTo(400, 3), true])
  // Each line was typed as a step of its own, so three undos are needed. They must revert the
  // shift of the box as well as the text.
  for (let step = 0; step < 3; step++) editor.zyl_undo()
  expect(box!.y).toBeCloseTo(y, 3)
})

test.each([
  ['text', (editor: PdfEditor) => editor.input.replaceAroundCaret(0, 0, 'one\ntwo\nthree\n', 0)],
  ['rows', (editor: PdfEditor) => editor.zyl_addTableRows('after', 3)],
])('a table at the lower edge of its page grows upwards with new %s, and undo moves it back', async (_name, grow) => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn: 180 })).save()))
  editor.zyl_addTable(2, 2)
  const frame = editor.document.pages[0]!.objects.drawings[0]!.drawing!
  // The page is turned by 180°, so its lower edge on the screen is at y = 0 in the coordinates of
  // drawings. That is why the distance is negative.
  moveSelectionBy(editor.drawings, 0, -500)
  const { top, bottom } = frame.bounds
  grow(editor)
  // The upper edge of the unrotated page is shown below.
  expect([frame.bounds.top, frame.bounds.bottom > bottom + 5]).toEqual([expect.closeTo(top, 1), true])
  // A single undo must take back both the growth and the shift that came with it. The frame is
  // laid out again before its bounds are read.
  editor.zyl_undo()
  frame.recalculate()
  expect(frame.bounds.bottom).toBeCloseTo(bottom, 3)
})

test('a free text at the lower edge of its page grows upwards', async () => {
  const file = await pdfOf({})
  // In the file, the rectangle is 5 points above the lower edge. On the page it extends from 375
  // to 395, so the second line already needs more room than there is.
  annotate(file, 'FreeText', { Rect: [50, 5, 150, 25], Contents: '(Here)', DA: '(0 g /Helv 12 Tf)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [remark] = allAnnotations(editor)
  selectDrawing(editor.drawings, remark!.drawing!, 0)
  for (const line of ['one', 'two', 'three']) editor.input.replaceAroundCaret(0, 0, `${line}\n`, 0)
  const [, top = 0, , bottom = 0] = remark!.props.rect!
  // The box was 20 points high and must now exceed 50. Its lower edge may be 2 points beyond the
  // page height of 400.
  expect([bottom - top > 50, bottom < 402]).toEqual([true, true])
})

test('a new shape fits into the view of an enlarged page', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  const { viewer } = editor
  viewer.size = { width: 390, height: 300 }
  // Returns the size of the new shape on the screen at both zooms. If it grew with the zoom, 67
  // would become about 670, more than the view's height of 300. It is limited to 200 instead.
  const sizes = [50, 500].map(zoom => {
    viewer.places.zoom = zoom
    editor.AddShapeOnCurrentPage('rect')
    const { extX, extY } = editor.document.pages[0]!.objects.drawings.at(-1)!.drawing!
    return [extX, extY].map(length => Math.round(length * viewer.places.scale))
  })
  expect(sizes).toEqual([
    [67, 67],
    [200, 200],
  ])
})

test('a new text box has the cursor', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.AddShapeOnCurrentPage('textRect')
  // Nothing is pressed after the box was added, so adding it must itself start the editing of its
  // text.
  const { activeText } = editor.drawings
  expect(activeText).toBe(editor.document.pages[0]!.objects.drawings[0]!.drawing)
})

test('rows and columns can be added to a table, and removing the last row removes the table', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.zyl_addTable(2, 2)
  const sizeIn = ({ document }: typeof editor) => {
    const { extX = 0, extY = 0 } = document.pages[0]!.objects.drawings[0]!.drawing ?? {}
    return [extX, extY].map(length => Number(length.toFixed(2)))
  }
  // The width is two thirds of the page. The height includes the lines between the rows.
  expect(sizeIn(editor)).toEqual([70.56, 15.16])
  // The file is written before rows and columns are added, so that the reopened table can be
  // compared with the first size at the end.
  const saved = await editor.writeFile()
  const frames = () => editor.document.pages[0]!.objects.drawings.map(({ drawing }) => drawing as CTableFrame)
  const sizes = () => frames().map(({ table }) => [table!.rows.length, table!.rows[0]!.cells.length])
  editor.zyl_addTableRows('after')
  editor.zyl_addTableColumns('before')
  expect(sizes()).toEqual([[3, 3]])
  // The table has three rows by now. The third removal leaves none, so the whole frame must
  // disappear instead of staying empty.
  for (let row = 0; row < 3; row++) editor.zyl_removeTableRows()
  expect(sizes()).toEqual([])
  editor.zyl_undo()
  // One undo restores the frame together with its last row, which still has all three columns.
  expect(sizes()).toEqual([[1, 3]])
  expect(sizeIn(await openInEditor(saved))).toEqual([70.56, 15.16])
})

test.each<[name: string, turn: number, add: (editor: PdfEditor) => unknown]>([
  ['tables', 0, editor => editor.zyl_addTable(2, 2)],
  ['tables', 90, editor => editor.zyl_addTable(2, 2)],
  ['rectangles', 0, editor => editor.AddShapeOnCurrentPage('rect')],
  ['charts', 90, editor => editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)],
  ['diagrams', 0, editor => editor.zyl_addSmartArt(7)],
])('new %s on a page that is turned by %i° do not hide each other', async (_name, turn, add) => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn, size: [600, 800] })).save()))
  for (let count = 0; count < 3; count++) {
    // Clears the pressed object, as pasting does too, so that each drawing is added on its own and
    // not while the previous one is active.
    setMouseDownObject(editor.document, undefined)
    await add(editor)
  }
  // The left edges are rounded to whole millimetres, so three different values mean that each
  // drawing is visibly shifted from the others.
  const places = editor.document.pages[0]!.objects.drawings.map(({ drawing }) => Math.round(drawing!.bounds.x))
  expect(new Set(places).size).toBe(3)
})

test.each([0, 90, 270])('a table on a page that is turned by %i° keeps its first corner when it grows', async turn => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn })).save()))
  editor.viewer.size = { width: 1000, height: 1000 }
  editor.zyl_addTable(2, 2)
  // Follows the table's own origin through its transform. On a turned page this corner isn't the
  // upper left one of the bounds, so the bounds wouldn't show whether it stays in place.
  const corner = ({ document }: typeof editor) => {
    const { transform } = document.pages[0]!.objects.drawings[0]!.drawing!
    return [transform.mapX(0, 0).toFixed(2), transform.mapY(0, 0).toFixed(2)]
  }
  const before = corner(editor)
  editor.zyl_addTableRows('after', 3)
  expect(corner(editor)).toEqual(before)
  // The corner must also survive saving, where the place of the turned table is written to the
  // file and read again.
  expect(corner(await openInEditor(await editor.writeFile()))).toEqual(before)
})

test("an annotation that the file hides can't be selected", async () => {
  const file = await pdfOf({})
  annotate(file, 'Square', { F: 2, IC: [1, 0, 0] })
  annotate(file, 'Square', { Rect: [150, 280, 200, 310], IC: [1, 0, 0] })
  const { document } = await openInEditor(new Uint8Array(await file.save()))
  // The hidden square is still an object of the page, in front of the shown one in the list, but
  // it must be missing from the drawings that can be selected.
  const [, shown] = document.pages[0]!.objects.annotations
  expect(document.pageDrawings.getDrawings(0)).toEqual([shown!.drawing])
})

test('a callout never points into its own box, and the line from the box to its knee stays horizontal', async () => {
  const file = await pdfOf({})
  // On the page, the text box extends from (150, 100) to (250, 150).
  const callout = { RD: [100, 0, 0, 50], CL: [50, 200, 100, 275, 150, 275] }
  annotate(file, 'FreeText', { Rect: [50, 200, 250, 300], Contents: '(Here)', DA: '(0 g /Helv 12 Tf)', ...callout })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [remark] = allAnnotations(editor)
  const group = remark!.drawing as CShapeGroup
  const [, pointer] = group.spTree
  // Writes a new frame for the pointer, given in points of the page. Members of a group are placed
  // relative to it, so its position is subtracted. Without flips, the knee is at the upper left
  // corner of the frame and the tip at the lower right.
  const dragTo = (x: number, y: number, right: number, bottom: number) => {
    const frame = { x: x * mm - group.x, y: y * mm - group.y, extX: (right - x) * mm, extY: (bottom - y) * mm }
    const write = () => writeFrame(pointer!, { ...frame, rot: 0, flipH: false, flipV: false })
    editor.document.pageDrawings.runStep(0, write)
    return remark!.props.callout!.map(Math.round)
  }
  // The tip would be at (200, 130), inside the text box, so it is moved down to 178, below the
  // box's edge at 150. The knee is already level with the end of the line at y = 125.
  expect(dragTo(100, 125, 200, 130)).toEqual([200, 178, 100, 125, 150, 125])
  // Now the tip is outside and stays, but the knee was dragged to y = 110. It is put back to 125,
  // while its new x of 120 is kept.
  expect(dragTo(120, 110, 200, 178)).toEqual([200, 178, 120, 125, 150, 125])
  expect([pointer!.bounds.left / mm, pointer!.bounds.top / mm].map(Math.round)).toEqual([120, 125])
  editor.zyl_undo()
  editor.zyl_undo()
  // Each drag was one step. After two undos the tip is at (50, 200) again, as in the file.
  expect(remark!.props.callout!.map(Math.round)).toEqual([50, 200, 100, 125, 150, 125])
})

test.each([
  ['', {}],
  [' with a callout', { RD: [100, 0, 0, 50], CL: [50, 200, 100, 275, 150, 275] }],
])('the second tap edits the text of a free text%s', async (_kind, callout) => {
  const file = await pdfOf({})
  annotate(file, 'FreeText', { Rect: [50, 200, 250, 300], Contents: '(Here)', DA: '(0 g /Helv 12 Tf)', ...callout })
  const { document, drawings } = await openInEditor(new Uint8Array(await file.save()))
  // This point is inside the text box in both cases. With the callout, the box begins only at x =
  // 150.
  const point = { x: 170, y: 110 }
  const isWriting = [1, 2].map(() => {
    // Both taps count as single presses, so the second one must start the editing because the
    // first has selected the annotation, and not because it is a double click.
    pressObjects(document, document.pages[0]!, { ...point, presses: 1, extend: false, isFinger: true })
    releaseObjects(document, document.pages[0], point)
    return getEditedText(drawings) !== undefined
  })
  expect(isWriting).toEqual([false, true])
})

test('an annotation that the menu has deleted leaves no frame', async () => {
  const file = await pdfOf({})
  annotate(file, 'Square', { Rect: [50, 200, 250, 300], C: [0, 0, 1], IC: [1, 1, 0] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { document, drawings } = editor
  const [square] = allAnnotations(editor)
  // The annotation is both the active object and a selected drawing. Removing it must end both
  // states, or the frame of the selection would stay on the page.
  activateObject(document, square!)
  selectDrawing(drawings, square!.drawing!, 0)
  editor.zyl_removeSelected()
  expect(drawings.selectedDrawings).toEqual([])
})

test('the corners of a polygon can be dragged, but no new ones can be added', async () => {
  const file = await pdfOf({})
  annotate(file, 'Polygon', { Vertices: [50, 300, 150, 300, 100, 200], C: [0, 0, 1] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [polygon] = allAnnotations(editor)
  const { pageDrawings: drawings, pages } = editor.document
  selectDrawing(drawings.controller, polygon!.drawing!, 0)
  editor.zyl_editPoints()
  const drag = (x: number, y: number, toX: number, toY: number) => {
    // Asks first whether the drawings want the press, and returns undefined if they don't. The
    // corners are then left alone.
    const isTaken = drawings.takesPress(pages[0]!, { x, y, presses: 1, extend: false, isFinger: false })
    if (!isTaken) return undefined
    drawings.press(pages[0]!, { x, y, presses: 1, extend: false, isFinger: false })
    drawings.drag(pages[0]!, { x: toX, y: toY })
    drawings.release(pages[0]!, { x: toX, y: toY })
    return polygon!.props.points!.map(Math.round)
  }
  // The point (100, 100) is in the middle of the upper edge, between two corners, where a freeform
  // shape could get a new one.
  expect(drag(100, 100, 100, 50)).toBeUndefined()
  // The third corner is at (100, 200) on the page. Only its two numbers may change.
  expect(drag(100, 200, 120, 250)).toEqual([50, 100, 150, 100, 120, 250])
})

test('Ctrl+A selects only the drawings on the page of the selected drawing', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({}, {})).save()))
  editor.AddShapeOnCurrentPage('ellipse')
  // After the swap, the rectangle is added to the other page and becomes the selected drawing, so
  // the ellipse must stay unselected.
  editor.zyl_movePages([0], 1)
  editor.AddShapeOnCurrentPage('rect')
  const [shape] = editor.drawings.selectedDrawings
  const press = { key: 'a', ctrlKey: true, shiftKey: false, metaKey: false }
  expect(pressDrawingKey(editor.drawings, press)).toBe(true)
  expect(editor.drawings.selectedDrawings).toEqual([shape])
})

// The coordinates are missing or too few to make even one point. Moving such an annotation must
// not fail or write a rectangle that others can't read.
test.each([
  ['PolyLine', {}],
  ['Ink', { InkList: [[3]] }],
  ['Line', { L: [1] }],
])('a damaged %s that was moved can still be read by other programs', async (type, fields) => {
  const file = await pdfOf({})
  annotate(file, type, fields)
  const editor = await openInEditor(new Uint8Array(await file.save()))
  selectDrawing(editor.drawings, allAnnotations(editor)[0]!.drawing!, 0)
  moveSelectionBy(editor.drawings, 3, 3)
  const [moved] = await readByOtherLibrary(await editor.writeFile())
  // The left edge was at x = 50.
  expect(moved!.rect[0]).toBeGreaterThan(55)
})
