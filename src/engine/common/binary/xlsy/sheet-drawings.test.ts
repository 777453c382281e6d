/*
 * Saves workbooks that hold drawings and opens the result again, to check what survives: kinds,
 * anchors, pictures, fills and connections. Before each test the engine is reset and `workbook` is
 * replaced, so tests share no drawings. `put` places a drawing on the first sheet with a chosen
 * anchor, and `reopen` runs the writer and then the reader. With a selection in its options,
 * `reopen` takes the path of copy and paste instead of that of a whole document.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { DrawingAnchor } from '../../../cell/model/drawings/drawing-anchor'
import { showPlaces } from '../../../cell/model/drawings/places.test-model'
import { anchorOf, insertDrawingIntoSheet, removeDrawingFromSheet } from '../../../cell/model/drawings/sheet-drawings'
import { Workbook } from '../../../cell/model/workbook'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { useHistory } from '../../base/history/history'
import { resetEngine } from '../../base/reset-engine'
import { buildGroup } from '../../drawing/control/commands/grouping'
import { c_oZylFill } from '../../base/constants/drawing-codes'
import { CFillSpec, CGroupFillSpec, CPictureFillSpec, solidFillFromRgb } from '../../drawing/format/fills'
import { CConnectionProps } from '../../drawing/format/non-visual-properties'
import { CTransform2D } from '../../drawing/format/transform'
import { CConnectorShape } from '../../drawing/objects/shape/connector-shape'
import { CClientData, drawingFields, shapeFields, transformFields } from '../../drawing/objects/drawing-props'
import { placedPicture } from '../../drawing/objects/drawings.test-model'
import { CEmbeddedObjectShape } from '../../drawing/objects/embedded-object'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { setBlipFill } from '../../drawing/objects/picture/picture-fill-changes'
import type { CShapeGroup } from '../../drawing/objects/shape/shape-group'
import { shapeWith } from '../../drawing/objects/shape/shapes.test-model'
import { AnchorKind, CAnchorCoords } from '../../drawing/objects/sheet-anchor'
import { keepPictureData } from '../../images/user-pictures'
import { DrawingContentWriter } from '../drawing/content-writer'
import './registrations'
import { XlsyFileReader } from './xlsy-file-reader'
import { type WriteOptions, XlsyFileWriter } from './xlsy-file-writer'

const { TwoCell, OneCell, Absolute } = AnchorKind
/**
 * One set of coordinates serves all kinds of anchors: the cell fields are checked on a two-cell
 * anchor and the position and size on an absolute one. The fractions are multiples of a quarter,
 * which floating-point numbers hold exactly.
 */
const coords = new CAnchorCoords({
  fromCol: 1,
  fromColOff: 2.5,
  fromRow: 3,
  fromRowOff: 0,
  toCol: 4,
  toColOff: 0,
  toRow: 9,
  toRowOff: 1.25,
  posX: 12.5,
  posY: 30,
  extX: 27.5,
  extY: 61.25,
}).share()
let workbook: Workbook

beforeEach(() => {
  resetEngine()
  // Every file has cell styles, which a new workbook lacks.
  workbook = reopen(testWorkbook())[1]
  // Must follow the assignment above, because the history belongs to the reopened workbook and not
  // to the one it was made from.
  useHistory(workbook.history)
})

/**
 * Sets the anchor before the drawing is inserted. Without `editAs` the anchor behaves as its own
 * kind, so `put(picture, TwoCell)` uses `TwoCell` for both.
 */
function put(drawing: GraphicObjectBase, kind: AnchorKind, editAs = kind): void {
  drawing.drawingBase = new DrawingAnchor(drawing, { kind, editAs, coords })
  insertDrawingIntoSheet(workbook.sheets[0]!, drawing)
}

/**
 * Returns the written bytes together with the workbook read from them, so that a test can compare
 * either. The purpose of the reader has to match the options of the writer: a payload with a
 * selection is read as pasted cells.
 */
function reopen(from: Workbook, options?: WriteOptions): [Uint8Array, Workbook] {
  const payload = new XlsyFileWriter(from).write(options)
  const opened = new Workbook()
  new XlsyFileReader(options?.selection ? 'paste' : 'document').read(payload, opened)
  return [payload, opened]
}

// Four anchors with three drawings each give twelve drawings, in the order shape, picture, group.
// The checks below rely on this order.
test('shapes, pictures and groups are saved and opened with every kind of anchor', () => {
  for (const [kind, editAs] of [
    [TwoCell, TwoCell],
    [TwoCell, OneCell],
    [OneCell, OneCell],
    [Absolute, Absolute],
  ] as const) {
    const picture = placedPicture({ width: 30, height: 20 })
    setBlipFill(picture, new CPictureFillSpec({ rasterImageId: keepPictureData('data:image/png;base64,AAAA') }))
    // This group becomes a member of another group, so the nesting has to survive as well.
    const inner = buildGroup([shapeWith('one'), placedPicture({ x: 90 })])!
    // The text has a letter outside ASCII and a line break, and the shape in the outer group has
    // an empty text.
    for (const drawing of [shapeWith('Zoë\ntwo'), picture, buildGroup([inner, shapeWith('', { preset: 'star5' })])!]) {
      put(drawing, kind, editAs)
    }
  }
  // Only the first drawing gets this client data, which is checked after opening.
  const [locked] = workbook.sheets[0]!.drawings.list
  drawingFields.clientData.set(locked!, new CClientData({ fLocksWithSheet: false }))

  const [payload, opened] = reopen(workbook)
  const { list } = opened.sheets[0]!.drawings
  expect(list.map(({ kind }) => kind)).toEqual(Array(4).fill(['shape', 'picture', 'group']).flat())
  // The three drawings of a round share an anchor, so the indexes 0, 3, 6 and 9 are enough to see
  // all four combinations.
  expect(list.map(drawing => [anchorOf(drawing).kind, anchorOf(drawing).editAs]).filter((_, i) => i % 3 === 0)).toEqual(
    [
      [TwoCell, TwoCell],
      [TwoCell, OneCell],
      [OneCell, OneCell],
      [Absolute, Absolute],
    ],
  )
  expect(anchorOf(list[0]!).coords).toMatchObject({ fromCol: 1, fromColOff: 2.5, toRow: 9, toRowOff: 1.25 })
  // The last drawing is the group of the last round, whose anchor is absolute. Only position and
  // size are checked here, not cells.
  expect(anchorOf(list.at(-1)!).coords).toMatchObject({ posX: 12.5, extY: 61.25 })
  expect(list[0]!.props.clientData.fLocksWithSheet).toBe(false)
  // Saving the opened workbook must give the same bytes again. This also covers fields that no
  // check above names.
  expect(reopen(opened)[0]).toEqual(payload)
})

// The kind of the anchor is replaced by `TwoCell` on saving, while the original kind lives on in
// `editAs`. An `Absolute` anchor, for example, comes back as `[TwoCell, Absolute]`.
test('embedded objects are saved with an anchor of two cells, whatever anchor they have', () => {
  const [sheet] = workbook.sheets
  const kinds = [TwoCell, OneCell, Absolute]
  for (const kind of kinds) put(new CEmbeddedObjectShape(), kind)
  showPlaces(sheet!)
  // Taken before saving, while the anchors still have their own kinds. The last check compares
  // these boxes with those of the opened file, so changing the kind must not move or resize
  // anything.
  const boxes = sheet!.drawings.list.map(drawing => anchorOf(drawing).boundsFromCells())
  const [, opened] = reopen(workbook)
  const [read] = opened.sheets
  showPlaces(read!)
  const anchors = read!.drawings.list.map(anchorOf)
  expect(anchors.map(({ kind, editAs }) => [kind, editAs])).toEqual(kinds.map(editAs => [TwoCell, editAs]))
  expect(anchors.map(anchor => anchor.boundsFromCells())).toEqual(boxes)
})

// Both pictures use the same data. One becomes a drawing of unknown kind and the other is deleted
// after opening, so no drawing in the list refers to the data any more when the workbook is saved
// again.
test('a picture stays in the file if an unknown drawing may use it', () => {
  const data = 'data:image/png;base64,AAAA'
  const [deleted, unknown] = [placedPicture(), placedPicture()]
  for (const picture of [deleted, unknown]) {
    setBlipFill(picture, new CPictureFillSpec({ rasterImageId: keepPictureData(data) }))
    put(picture, TwoCell)
  }
  // The real method is taken before the spy replaces it. Calling it through the prototype inside
  // the mock would call the mock again without end.
  const { writeDrawing } = DrawingContentWriter.prototype
  const write = vi.spyOn(DrawingContentWriter.prototype, 'writeDrawing').mockImplementation(function (
    this: DrawingContentWriter,
    stream,
    drawing,
  ) {
    // The drawing has to be written first, since the byte to change doesn't exist before. The
    // index counts from the start of the stream, not from the start of the drawing.
    writeDrawing.call(this, stream, drawing)
    // The drawing's type follows the headers of the two records around it. 50 is not a known type.
    if (drawing === unknown) stream.data[10] = 50
  })
  const [, opened] = reopen(workbook)
  // Later saves, here and in other tests, must use the real method again.
  write.mockRestore()
  const { list } = opened.sheets[0]!.drawings
  // The unknown drawing is not in the list. The sheet only keeps its stored bytes.
  expect(list).toHaveLength(1)
  // The deletion belongs to the opened workbook, so its history has to replace the one chosen
  // before the test.
  useHistory(opened.history)
  removeDrawingFromSheet(list[0]!)
  const again = new XlsyFileWriter(opened).write({ form: 'raw' })
  // The raw form can be searched for the picture's data directly. Its text is looked up as UTF-16
  // with the low byte first.
  expect(Buffer.from(again).includes(Buffer.from(data, 'utf16le'))).toBe(true)
})

test('copying takes only the selected drawings, and of a group only its selected members, in their places', () => {
  const sheet = workbook.sheets[0]!
  const group = buildGroup([
    shapeWith('first', { box: [10, 10, 20, 20] }),
    shapeWith('second', { box: [50, 40, 10, 10] }),
  ])!
  put(shapeWith('other'), TwoCell)
  insertDrawingIntoSheet(sheet, group)
  showPlaces(sheet)
  anchorOf(group).cellsFromBounds()
  group.recalculate()
  // For drawings only the presence of a selection and their own `selected` flags matter. The range
  // has no influence on them.
  const selection = { sheet, range: new CellRectangle(0, 0) }
  // Nothing is selected yet, so neither the shape nor the group is copied.
  expect(reopen(workbook, { selection })[1].sheets[0]!.drawings.list).toEqual([])

  // Selecting a member takes two steps: the group itself is selected, and the member is listed in
  // the selection of the group. With the first step alone, the whole group would be copied.
  group.selected = true
  const [, second] = (group as CShapeGroup).spTree
  group.selection.selectedDrawings.push(second!)
  const [, pasted] = reopen(workbook, { selection })
  const { list } = pasted.sheets[0]!.drawings
  expect(list.map(({ kind }) => kind)).toEqual(['shape'])
  expect(list[0]!.getFrame()).toMatchObject({ offX: 50, offY: 40, extX: 10, extY: 10 })
  // The shape covers 50 to 60 mm across and 40 to 50 mm down. With cells of 10 by 10 mm this gives
  // the columns 5 to 6 and the rows 4 to 5.
  expect(anchorOf(list[0]!).coords).toMatchObject({ fromCol: 5, fromRow: 4, toCol: 6, toRow: 5 })
})

test('a shape copied from a mirrored group keeps its appearance and gets the fill of the group', () => {
  const sheet = workbook.sheets[0]!
  const group = buildGroup([
    shapeWith('first', { box: [10, 10, 20, 20] }),
    shapeWith('second', { box: [50, 40, 10, 10] }),
  ])! as CShapeGroup
  insertDrawingIntoSheet(sheet, group)
  showPlaces(sheet)
  anchorOf(group).cellsFromBounds()
  transformFields.flipH.set(group, true)
  shapeFields.fill.set(group, solidFillFromRgb(255, 0, 0))
  const [, second] = group.spTree
  // This fill only points to the fill of the group. A copy outside the group has nothing to point
  // to, so it must receive the red fill itself.
  shapeFields.fill.set(second!, new CFillSpec({ fill: new CGroupFillSpec() }))
  group.recalculate()
  group.selected = true
  group.selection.selectedDrawings.push(second!)
  const [, pasted] = reopen(workbook, { selection: { sheet, range: new CellRectangle(0, 0) } })
  const [copy] = pasted.sheets[0]!.drawings.list
  const { offX, rot = 0, flipH } = copy!.getFrame()
  // The group spans 10 to 60 mm, so its middle is at 35. Mirrored there, the shape at 50 to 60
  // lands at 10 to 20, which gives the offset 10. The flip moves from the group to the copy.
  expect([offX, rot, flipH, copy!.props.spPr.fill?.type]).toEqual([10, 0, true, c_oZylFill.FILL_TYPE_SOLID])
})

test('a connector copied from a group stays connected to the shapes that are copied with it', () => {
  const sheet = workbook.sheets[0]!
  const shapes = [shapeWith('first', { box: [10, 10, 20, 20] }), shapeWith('second', { box: [50, 40, 10, 10] })]
  const line = new CConnectorShape()
  shapeFields.xfrm.set(line, new CTransform2D({ offX: 30, offY: 20, extX: 20, extY: 25 }))
  // The connection refers to shapes by id, and the shapes need their ids before the connector is
  // set up.
  const [stCxnId, endCxnId] = shapes.map(({ id }) => id)
  line.setCNvCxnSpPr(new CConnectionProps({ stCxnId, stCxnIdx: 3, endCxnId, endCxnIdx: 1 }).share())
  const group = buildGroup([...shapes, line])!
  insertDrawingIntoSheet(sheet, group)
  showPlaces(sheet)
  group.recalculate()
  group.selected = true
  // All three members are selected, in the order of the group: the two shapes and then the
  // connector. The pasted list is unpacked in the same order.
  group.selection.selectedDrawings.push(...(group as CShapeGroup).spTree)
  const [, pasted] = reopen(workbook, { selection: { sheet, range: new CellRectangle(0, 0) } })
  const [first, second, joining] = pasted.sheets[0]!.drawings.list
  // The ids are compared with those of the pasted shapes, so a connection that still named other
  // shapes would fail here.
  expect(joining!.props.nonVisual.cNvCxnSpPr).toMatchObject({ stCxnId: first!.id, endCxnId: second!.id })
})
