/*
 * Checks that drawings follow the cells of their sheet when lines are inserted, deleted, resized
 * or hidden, when cells are sorted or moved, and when sheets are copied or removed. A fresh
 * workbook is built before each test, and its first sheet gets positions with lines of 10 mm.
 * Tests place shapes with known coordinates, make a change and compare the result with expected
 * numbers. The positions hold the line sizes from the time of `showPlaces`, so it is called again
 * after sizes have changed. Many tests also compare descriptions of the workbook to check undo and
 * redo.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../../common/base/reset-engine'
import { CConnectionProps } from '../../../common/drawing/format/non-visual-properties'
import { nonVisualFields, transformFields } from '../../../common/drawing/objects/drawing-props'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { addToGroup, CShapeGroup, removeFromGroup } from '../../../common/drawing/objects/shape/shape-group'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { ControlType } from '../controls/control-props'
import { addFormControl } from '../controls/form-controls.test-model'
import { setColumnsHidden, setRowHeight, setRowsHidden } from '../lines/sheet-sizes'
import { Range } from '../range/range'
import { sortRange } from '../range/range-sort'
import { insertColumns, insertRows, removeRows } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import type { Workbook } from '../workbook'
import { initAfterOpen } from '../book/workbook-opening'
import { copyWorksheet, createWorksheet, moveWorksheet, removeWorksheet } from '../book/workbook-sheets'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { followRowContents } from './anchor-followers'
import { mirroredCorner } from './cell-places'
import { DrawingAnchor } from './drawing-anchor'
import { showPlaces } from './places.test-model'
import { anchorOf, insertDrawingIntoSheet, removeDrawingFromSheet } from './sheet-drawings'

const { TwoCell, OneCell, Absolute } = AnchorKind
let workbook: Workbook
let sheet: Worksheet

beforeEach(() => {
  resetEngine()
  workbook = testWorkbook()
  sheet = workbook.sheets[0]!
  showPlaces(sheet)
})

/** Cells from the middle of row 2 to the middle of row 4, counted from 0. */
const coords = new CAnchorCoords({
  fromCol: 1,
  fromColOff: 0,
  fromRow: 2,
  fromRowOff: 5,
  toCol: 2,
  toColOff: 0,
  toRow: 4,
  toRowOff: 5,
  posX: 10,
  posY: 25,
  extX: 10,
  extY: 20,
}).share()

/**
 * A1 to B2. The arguments are the first column and row, then the last column and row.
 */
const firstCells = new CellRectangle(0, 0, 1, 1)

/**
 * Puts a shape of 10 by 20 mm on the sheet, at the position that `coords` describes: row 2 starts
 * at 20 mm, plus 5, and row 4 at 40 mm, plus 5. The insertion is an action of its own, so one undo
 * step removes the drawing again.
 */
function place(kind: AnchorKind, editAs: AnchorKind = kind) {
  const drawing = createShape('rect', { x: 10, y: 25, width: 10, height: 20 })
  drawing.drawingBase = new DrawingAnchor(drawing, { kind, editAs, coords })
  workbook.history.runAction(0, () => void insertDrawingIntoSheet(sheet, drawing))
  return drawing
}

describe('A drawing that is tied to two cells', () => {
  test.each<[string, () => unknown, (string | undefined)[]]>([
    // Step, and the resulting extent in mm of a drawing that is tied to two cells, to one cell, or to none
    ['moves when a row is inserted above', () => insertRows(sheet, 1), ['35-55', '35-55', '25-45']],
    ['grows when a row is inserted within it', () => insertRows(sheet, 3), ['25-55', '25-45', '25-45']],
    ['stays when a row is inserted below', () => insertRows(sheet, 5), ['25-45', '25-45', '25-45']],
    ['moves when a row above is deleted', () => removeRows(sheet, 0), ['15-35', '15-35', '25-45']],
    ['shrinks when a row within it is deleted', () => removeRows(sheet, 3), ['25-35', '25-45', '25-45']],
    ['is deleted with all of its rows', () => removeRows(sheet, 2, 4), [undefined, '20-40', '25-45']],
    ['moves when a row above becomes higher', () => setRowHeight(sheet, 30, 0), ['45-65', '45-65', '25-45']],
    ['grows when a row within it becomes higher', () => setRowHeight(sheet, 30, 3), ['25-65', '25-45', '25-45']],
    ['shrinks when its first row becomes lower', () => setRowHeight(sheet, 2, 2), ['22-37', '22-42', '25-45']],
    ['shrinks when a row within it is hidden', () => setRowsHidden(sheet, true, 3), ['25-35', '25-45', '25-45']],
  ])('%s', (_name, change, expected) => {
    // The three expected values belong to the entries of this list in turn. For example, when row
    // 2 becomes 2 mm high, the offset of 5 mm is cut to 2, so the drawings tied to cells begin at
    // 22. The one tied to two cells ends at 32 + 5 = 37, the one tied to one cell keeps its 20 mm
    // and ends at 42, and the third stays at 25 to 45.
    for (const [i, editAs] of [TwoCell, OneCell, Absolute].entries()) {
      // A drawing can be tied by its `kind`, or by `editAs` alone. Both have the same effect.
      for (const kind of new Set([TwoCell, editAs])) {
        const drawing = place(kind, editAs)
        const before = describeWorkbook(workbook)
        change()
        showPlaces(sheet)
        const { y, height } = anchorOf(drawing).boundsFromCells()
        // Deleting rows 2 to 4 takes the drawing that is tied to two cells off the sheet. The one
        // tied to one cell stays, loses its offset in the deleted row and begins at the new row 2,
        // so it lies at 20 to 40.
        const isThere = sheet.drawings.list.includes(drawing)
        expect([editAs, isThere ? `${y}-${y + height}` : undefined]).toEqual([editAs, expected[i]])
        const after = describeWorkbook(workbook)
        workbook.history.undo()
        expect(describeWorkbook(workbook)).toBe(before)
        workbook.history.redo()
        expect(describeWorkbook(workbook)).toBe(after)
        // After the redo, the first step reverts the change and the second the insertion by
        // `place`, so the next round begins without this drawing. The positions are then rebuilt
        // for the old row sizes.
        workbook.history.undo()
        workbook.history.undo()
        showPlaces(sheet)
      }
    }
  })
})

test('A drawing is hidden while all its cells are hidden, and then has the same frame as before', () => {
  const drawing = place(TwoCell)
  const { offX, offY, extX, extY } = drawing.getFrame()
  setRowsHidden(sheet, true, 2, 4)
  showPlaces(sheet)
  anchorOf(drawing).place()
  // Rows 2 to 4 now have no height, so a height calculated from them would be 0. The frame must
  // keep the old one while the drawing is hidden.
  expect([sheet.drawings.isDrawingHidden(drawing), drawing.getFrame().extY]).toEqual([true, extY])
  setRowsHidden(sheet, false, 2, 4)
  showPlaces(sheet)
  anchorOf(drawing).place()
  expect(sheet.drawings.isDrawingHidden(drawing)).toBe(false)
  expect(drawing.getFrame()).toMatchObject({ offX, offY, extX, extY })
})

// What counts is the last row under the picture, without an overhang of up to 2 mm. From 11 to
// 21.5 mm, the picture reaches 1.5 mm into row 2, so it belongs to row 1 alone and is hidden with
// it. From 10 to 25 mm, it reaches 5 mm into row 2 and stays visible if only row 1 is hidden. With
// rows twice as high, 19 mm from the top of row 1 fit into its 20 mm, but from its middle they end
// 9 mm into row 2.
test.each([
  // First and last hidden row, how much higher rows are on the screen than on paper, top and height of the picture, and
  // whether it is hidden
  [1, 1, 1, 10, 10, true],
  [1, 1, 1, 11, 10.5, true],
  [1, 1, 1, 9, 10, true],
  [0, 0, 1, 9, 10, false],
  [1, 1, 1, 10, 15, false],
  [2, 2, 1, 10, 15, false],
  [1, 2, 1, 10, 15, true],
  [1, 1, 2, 10, 19, true],
  [1, 1, 2, 15, 19, false],
])(
  'With rows %i to %i hidden and %i times higher rows, a picture at %d mm that is %d mm high is hidden: %s',
  (first, last, rowScale, top, height, isHidden) => {
    showPlaces(sheet, rowScale)
    // Rows are 10 mm high on paper, so a top of 11 mm is row 1 with an offset of 1, and an end of
    // 21.5 mm is row 2 with an offset of 1.5.
    const [fromRow, toRow] = [top, top + height].map(y => Math.floor(y / 10)) as [number, number]
    const offsets = { fromRowOff: top - 10 * fromRow, toRowOff: top + height - 10 * toRow }
    const own = new CAnchorCoords({ fromRow, toRow, toCol: 1, extX: 10, extY: height, ...offsets }).share()
    const anchors = [TwoCell, OneCell].map(kind => {
      const picture = createShape('rect', { x: 0, y: top, width: 10, height })
      picture.drawingBase = new DrawingAnchor(picture, { kind, editAs: OneCell, coords: own })
      insertDrawingIntoSheet(sheet, picture)
      return anchorOf(picture)
    })
    setRowsHidden(sheet, true, first, last)
    showPlaces(sheet, rowScale)
    // A saved file has only the coordinates, and possibly those of both ends.
    const saved = anchors.flatMap(anchor => [anchor, anchor.heldByCells()])
    const reopened = saved.map(({ kind, coords: savedCoords }) => {
      const picture = createShape('rect', { x: 0, y: 0, width: 1, height: 1 })
      picture.drawingBase = new DrawingAnchor(picture, { kind, editAs: OneCell, coords: savedCoords })
      insertDrawingIntoSheet(sheet, picture)
      return anchorOf(picture)
    })
    // These are six anchors: the two made above and, for each of them, two reopened ones. The
    // reopened pictures are created with a size of 1 by 1 mm, so the expected height can't come
    // from their shapes.
    const all = [...anchors, ...reopened]
    expect(all.map(anchor => anchor.isHidden)).toEqual(all.map(() => isHidden))
    setRowsHidden(sheet, false, first, last)
    showPlaces(sheet, rowScale)
    for (const anchor of all) {
      expect([anchor.isHidden, anchor.height]).toEqual([false, expect.closeTo(height)])
      expect(anchor.coords).toMatchObject({ fromRow, fromRowOff: offsets.fromRowOff })
      // Only an anchor with two cells has an end to check. It must be back at the row and offset
      // from before the rows were hidden.
      if (anchor.kind === TwoCell)
        expect(anchor.coords).toMatchObject({ toRow, toRowOff: expect.closeTo(offsets.toRowOff) })
    }
  },
)

// With row 1 and column 1 hidden, the lines after them start at 10 mm. A drop at 9 mm is within 2
// mm of that, so the picture begins at 10 mm in row 2 and column 2, instead of 1 mm before the end
// of row 0 and column 0.
test.each([false, true])(
  'A picture dropped just before hidden cells begins after them, right-to-left: %s',
  rightToLeft => {
    const picture = place(TwoCell, OneCell)
    sheet.view = Object.assign(sheet.view.copy(), { rightToLeft }).share()
    setRowsHidden(sheet, true, 1)
    setColumnsHidden(sheet, true, 1)
    showPlaces(sheet)
    const anchor = anchorOf(picture)
    anchor.place()
    workbook.history.runAction(0, () => {
      // On a right-to-left sheet, columns run to the left from the mirrored corner, while `offX`
      // is still the left edge. A picture that begins 9 mm from the corner and is 10 mm wide
      // therefore has its left edge 19 mm before it.
      transformFields.offX.set(picture, rightToLeft ? mirroredCorner - 19 : 9)
      transformFields.offY.set(picture, 9)
      transformFields.extX.set(picture, 10)
      transformFields.extY.set(picture, 10)
      anchor.cellsFromBounds()
    })
    expect(anchor.coords).toMatchObject({ fromRow: 2, fromRowOff: 0, fromCol: 2, fromColOff: 0 })
    expect([anchor.isHidden, anchor.frame]).toEqual([
      false,
      { x: rightToLeft ? mirroredCorner - 20 : 10, y: 10, width: 10, height: 10 },
    ])
  },
)

test('On a right-to-left sheet, drawings are on the other side of the origin', () => {
  const drawing = place(TwoCell)
  sheet.view = Object.assign(sheet.view.copy(), { rightToLeft: true }).share()
  showPlaces(sheet)
  // The left edge lies 20 mm before the mirrored corner: 10 mm for column 0 and 10 mm for the
  // width of the drawing. Rows aren't mirrored, so `y` is still 25.
  expect(anchorOf(drawing).boundsFromCells()).toEqual({ x: mirroredCorner - 20, y: 25, width: 10, height: 20 })
  const before = anchorOf(drawing).coords
  anchorOf(drawing).place()
  anchorOf(drawing).cellsFromBounds()
  // Placing a drawing and reading its cells back must not count as a change. `toBe` asks for the
  // very same object, not just for equal coordinates.
  expect(anchorOf(drawing).coords).toBe(before)
})

// The new frame reaches from 33 to 53 mm across and from 4 to 24 mm down, so it ends 3 mm into
// column 5 and 4 mm into row 2. It is a square, which has the same bounds after a turn by 90
// degrees, so both cases share the expected numbers.
test.each([0, 90])('A drawing moved by a command is tied to the cells under it (rotated by %d degrees)', degrees => {
  const rot = (degrees * Math.PI) / 180
  const drawing = place(TwoCell)
  anchorOf(drawing).place()
  workbook.history.runAction(0, () => {
    const xfrm = drawing.getFrame().copy()
    drawing.props = Object.assign(drawing.props.copy(), {
      spPr: Object.assign(drawing.props.spPr.copy(), {
        xfrm: Object.assign(xfrm, { offX: 33, offY: 4, extX: 20, extY: 20, rot }),
      }),
    }).share()
    anchorOf(drawing).cellsFromBounds()
  })
  expect(anchorOf(drawing).coords).toMatchObject({
    fromCol: 3,
    fromRow: 0,
    toCol: 5,
    toRow: 2,
    posX: 33,
    posY: 4,
    extX: 20,
    extY: 20,
  })
  expect(anchorOf(drawing).coords.toColOff).toBeCloseTo(3)
  workbook.history.undo()
  expect(anchorOf(drawing).coords.isEqual(coords)).toBe(true)
})

// The drawing ends 25 mm into row 4, at 65 mm. The inserted row is 10 mm high and pushes the high
// row down to row 5, which starts at 50 mm, so the same end is now 15 mm into row 5. With the old
// offset of 25, the drawing would become 10 mm higher.
test('A drawing that ends in a high row keeps its size when a low row is inserted there', () => {
  setRowHeight(sheet, 30, 4)
  showPlaces(sheet)
  const drawing = createShape('rect', { x: 10, y: 25, width: 10, height: 40 })
  const toRowOff = 25
  drawing.drawingBase = new DrawingAnchor(drawing, {
    kind: TwoCell,
    editAs: OneCell,
    coords: Object.assign(coords.copy(), { toRowOff }).share(),
  })
  workbook.history.runAction(0, () => void insertDrawingIntoSheet(sheet, drawing))
  insertRows(sheet, 4)
  showPlaces(sheet)
  expect(anchorOf(drawing).coords).toMatchObject({ fromRow: 2, toRow: 5, toRowOff: 15 })
  expect(anchorOf(drawing).boundsFromCells()).toMatchObject({ y: 25, height: 40 })
  workbook.history.undo()
  expect(anchorOf(drawing).coords).toMatchObject({ toRow: 4, toRowOff })
})

// The picture starts in B1. Sorting 3, 1, 2 puts the row with the 3 last, so the picture goes to
// B3. Moving the cells by four rows and three columns takes it to E5. The check box goes along
// when cells are moved within the sheet, but stays when they are sorted or go to another sheet,
// because it has a reference to a cell.
test.each<[string, string, string, () => void]>([
  // Name, where the picture is afterwards, and where the check box
  [
    'sorted',
    'Sheet1!B3',
    'Sheet1!B1',
    () => void sortRange(new Range(sheet, CellRectangle.fromA1('A1:B3')!), [{ line: 0 }]),
  ],
  ['moved', 'Sheet1!E5', 'Sheet1!E5', () => void moveBlock(sheet, firstCells, { row: 4, column: 3 })],
  [
    'moved to another sheet',
    'Sheet2!B6',
    'Sheet1!B1',
    () => void moveBlock(sheet, firstCells, { row: 5, column: 0 }, { targetSheet: workbook.sheets[1]! }),
  ],
])('A picture in a cell goes with it when cells are %s', (_name, picturePlace, boxPlace, change) => {
  workbook = testWorkbook({ Sheet1: ['3', '1', '2'], Sheet2: [] })
  sheet = workbook.sheets[0]!
  for (const each of workbook.sheets) showPlaces(each)
  const addPicture = (height: number, editAs: AnchorKind): Shape => {
    const drawing = createShape('rect', { x: 10, y: 0, width: 10, height })
    // The end lies exactly at the start of column 2 and of the row below, which counts as the edge
    // of the cell before. A picture of 10 mm therefore belongs to B1 alone.
    const inB1 = new CAnchorCoords({ fromCol: 1, toCol: 2, toRow: height / 10 }).share()
    drawing.drawingBase = new DrawingAnchor(drawing, { editAs, coords: inB1 })
    insertDrawingIntoSheet(sheet, drawing)
    return drawing
  }
  const picture = addPicture(10, OneCell)
  // Neither of these may move: the first covers B1 to B5 and reaches beyond the changed cells, and
  // the second keeps its place on the sheet.
  const others = [addPicture(50, OneCell), addPicture(10, Absolute)]
  const checkBox = addFormControl(sheet, ControlType.CheckBox, 'B1')
  const placeOf = (drawing: Shape): string => {
    const { fromCol = 0, fromRow = 0 } = anchorOf(drawing).coords
    const on = workbook.sheets.find(({ drawings }) => drawings.list.includes(drawing))
    return `${on?.name}!${new CellRectangle(fromCol, fromRow).toA1()}`
  }
  // Undo shows the sheet on which the cells were pasted.
  const describeCells = (): string => describeWorkbook(workbook).replace(' active', '')
  const before = describeCells()
  change()
  const after = describeCells()
  expect([picture, checkBox].map(placeOf)).toEqual([picturePlace, boxPlace])
  expect(others.map(placeOf)).toEqual(['Sheet1!B1', 'Sheet1!B1'])
  expect(anchorOf(picture).boundsFromCells()).toMatchObject({ width: 10, height: 10 })
  workbook.history.undo()
  expect(describeCells()).toBe(before)
  workbook.history.redo()
  expect(describeCells()).toBe(after)
})

// The values 1, 3, 2 make rows 1 and 2 change places. From 10 to 21 mm, the picture exceeds row 1
// by just 1 mm and goes with it, but up to 24 mm it lies on both rows and stays. From 9 to 20 mm,
// it begins 1 mm before row 1, which doesn't count either, and after sorting it starts at the edge
// of row 2. If it begins at 6 mm, it belongs to row 0 too and stays.
test.each([
  // How much higher rows are on the screen than on paper, and a picture's top, height and top after sorting
  [1, 10, 11, 20],
  [1, 10, 14, 10],
  [1, 9, 11, 20],
  [1, 6, 11, 6],
  [2, 10, 20, 20],
  [2, 10, 26, 10],
])(
  'With %i times higher rows, a picture at %i mm that is %i mm high is sorted to %i mm',
  (rowScale, top, height, topAfter) => {
    workbook = testWorkbook({ Sheet1: ['1', '3', '2'] })
    sheet = workbook.sheets[0]!
    showPlaces(sheet, rowScale)
    const picture = createShape('rect', { x: 0, y: top, width: 10, height })
    const [fromRow, toRow] = [top, top + height].map(y => Math.floor(y / 10)) as [number, number]
    const offsets = { fromRowOff: top - 10 * fromRow, toRowOff: top + height - 10 * toRow }
    const inColumn = new CAnchorCoords({ fromRow, toRow, toCol: 1, ...offsets }).share()
    picture.drawingBase = new DrawingAnchor(picture, { editAs: OneCell, coords: inColumn })
    insertDrawingIntoSheet(sheet, picture)
    sortRange(new Range(sheet, new CellRectangle(0, 0, 0, 2)), [{ line: 0 }])
    // The tops in the table are in mm on paper, but the bounds are as on the screen. With rows
    // twice as high, a top of 20 is expected at 40, while the height isn't scaled.
    expect(anchorOf(picture).boundsFromCells()).toMatchObject({ y: topAfter * rowScale, height })
  },
)

// A hidden row counts with its full height when the rows under a picture are determined. In the
// first case, the picture from 1 to 9 mm belongs to the hidden row 0 alone, so it stays when row 1
// is moved. In the second, it ends at 11 mm, 1 mm into the hidden row 1, so it belongs to row 0
// and goes with it to 50 + 2 = 52 mm.
test.each([
  // Hidden row, row whose cells are moved to row 5, and a picture's top, height and top after that
  [0, 1, 1, 8, 1],
  [1, 0, 2, 9, 52],
])(
  'With row %i hidden and row %i moved, a picture at %i mm that is %i mm high is at %i mm',
  (hiddenRow, movedRow, top, height, topAfter) => {
    const picture = createShape('rect', { x: 0, y: top, width: 10, height })
    const toRow = Math.floor((top + height) / 10)
    const inColumn = { fromRow: 0, fromRowOff: top, toRow, toRowOff: top + height - 10 * toRow, toCol: 1 }
    picture.drawingBase = new DrawingAnchor(picture, { editAs: OneCell, coords: new CAnchorCoords(inColumn).share() })
    insertDrawingIntoSheet(sheet, picture)
    setRowsHidden(sheet, true, hiddenRow)
    showPlaces(sheet)
    moveBlock(sheet, new CellRectangle(0, movedRow), { row: 5, column: 0 })
    setRowsHidden(sheet, false, hiddenRow)
    showPlaces(sheet)
    expect(anchorOf(picture).boundsFromCells()).toMatchObject({ y: topAfter, height })
  },
)

test('Pictures keep their heights when their cells are moved from hidden and high rows to another sheet', () => {
  workbook = testWorkbook({ Sheet1: [], Sheet2: [] })
  const [source, target] = workbook.sheets as [Worksheet, Worksheet]
  setRowHeight(source, 30, 0)
  setRowsHidden(source, true, 1, 1)
  for (const each of workbook.sheets) showPlaces(each)
  const pictures = [
    { row: 0, offset: 0, height: 28 },
    { row: 0, offset: 20, height: 8 },
    { row: 1, offset: 0, height: 8 },
  ].map(({ row, offset, height }) => {
    const drawing = createShape('rect', { x: 0, y: 0, width: 10, height })
    const inCell = { fromRow: row, fromRowOff: offset, toRow: row, toRowOff: offset + height, toCol: 1 }
    drawing.drawingBase = new DrawingAnchor(drawing, { editAs: OneCell, coords: new CAnchorCoords(inCell).share() })
    insertDrawingIntoSheet(source, drawing)
    return drawing
  })
  moveBlock(source, firstCells, { row: 5, column: 0 }, { targetSheet: target })
  followRowContents(target, 5, 6)
  // Rows 5 and 6 of the target are 10 mm high and start at 50 and 60 mm. The first picture starts
  // at the top of row 5 and extends beyond it with its 28 mm. The second had an offset of 20 mm,
  // for which the row is too low; 10 - 8 = 2 mm is the largest that keeps it inside. The third
  // comes from a hidden row and still has its 8 mm.
  const bounds = pictures.map(picture => anchorOf(picture).boundsFromCells())
  expect(bounds.map(({ y, height }) => [y, height])).toEqual([
    [50, 28],
    [52, 8],
    [60, 8],
  ])
})

test('An anchor with impossible values is moved to the nearest valid position', () => {
  const drawing = createShape('rect', { x: 0, y: 0, width: 1, height: 1 })
  // Column -3 becomes 0, and the offset of 99 mm is cut to the 10 mm of row 0. The end row lies
  // before the start, which gives a height of 0 instead of a negative one. The end column is far
  // beyond the sheet and only has to give a finite width.
  const broken = new CAnchorCoords({ fromCol: -3, fromRowOff: 99, toCol: 5e6, toRow: -1, extX: Number.NaN })
  const anchor = new DrawingAnchor(drawing, { coords: broken })
  drawing.drawingBase = anchor
  insertDrawingIntoSheet(sheet, drawing)
  const { x, y, width, height } = anchor.boundsFromCells()
  expect([x, y, height, Number.isFinite(width)]).toEqual([0, 10, 0, true])
})

test('Inserting rows moves a drawing no further than the last row of the sheet', () => {
  const drawing = createShape('rect', { x: 0, y: 0, width: 10, height: 10 })
  const atEnd = new CAnchorCoords({ fromRow: lastSheetRow - 1, toRow: lastSheetRow }).share()
  drawing.drawingBase = new DrawingAnchor(drawing, { coords: atEnd })
  insertDrawingIntoSheet(sheet, drawing)
  // Three new rows would push both ends beyond the sheet, so both stop at its last row.
  insertRows(sheet, 1, 3)
  expect(anchorOf(drawing).coords).toMatchObject({ fromRow: lastSheetRow, toRow: lastSheetRow })
})

test('A drawing keeps its anchor and its z-order when its deletion is undone', () => {
  const [back, front] = [place(OneCell), place(TwoCell)]
  workbook.history.runAction(0, () => {
    expect(removeDrawingFromSheet(back)).toBe(0)
    // The drawing is no longer on the sheet, so there is no index to return. Callers can tell this
    // from index 0, which is a successful removal.
    expect(removeDrawingFromSheet(back)).toBeUndefined()
  })
  expect(sheet.drawings.list).toEqual([front])
  workbook.history.undo()
  expect(sheet.drawings.list).toEqual([back, front])
  removeDrawingFromSheet(back)
  // An index of -1 appends the drawing: with `front` in the list, it gets index 1. The kind passed
  // here has no effect, because the drawing still has the anchor from its first insertion.
  expect(insertDrawingIntoSheet(sheet, back, -1, Absolute)).toBe(1)
  expect([anchorOf(back).kind, anchorOf(back).coords]).toEqual([OneCell, coords])
})

test('A copied sheet has copies of its drawings, and their connectors are attached to the copies', () => {
  const line = createShape('straightConnector1', { x: 0, y: 0, width: 10, height: 10 })
  workbook.history.runAction(0, () => void insertDrawingIntoSheet(sheet, line))
  const drawing = place(TwoCell, OneCell)
  // A connection names its shape by id, so the copied line must name the copied shape, or it would
  // stay tied to the one on the old sheet. The line comes first in the list, so the shape that it
  // names is found only after it.
  nonVisualFields.cNvCxnSpPr.put(line, new CConnectionProps({ stCxnId: drawing.id, stCxnIdx: 2 }).share())
  const before = describeWorkbook(workbook)
  copyWorksheet(workbook, sheet)
  const [lineCopy, copy] = workbook.sheets.find(other => other !== sheet)!.drawings.list
  expect(lineCopy?.props.nonVisual.cNvCxnSpPr.toObject()).toEqual({ stCxnId: copy?.id, stCxnIdx: 2 })
  expect(copy).not.toBe(drawing)
  expect(anchorOf(copy!)).toMatchObject({ kind: TwoCell, editAs: OneCell, coords })
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

// The seed makes the random steps repeatable, so a failing case can be run again with the same
// changes.
test.each([1, 2, 3, 4, 5, 6])('Undo and redo reach every state of random row and drawing changes (seed %d)', seed => {
  const random = new Random(seed)
  for (const editAs of [TwoCell, OneCell, Absolute]) place(TwoCell, editAs)
  place(OneCell)
  const states = [describeWorkbook(workbook)]
  for (let step = 0; step < 40; step++) {
    const row = random.below(8)
    const drawing = random.pick(...sheet.drawings.list)
    random.pick(
      () => insertRows(sheet, row, row + random.below(3)),
      () => removeRows(sheet, row, row + random.below(3)),
      () => setRowHeight(sheet, 5 + random.below(30), row, row + random.below(3)),
      () => setRowsHidden(sheet, random.below(2) === 0, row, row + random.below(3)),
      () => insertColumns(sheet, row),
      () =>
        workbook.history.runAction(0, () => {
          if (!drawing) return
          // The frame is first brought up to date with the cells. Only its top and height are set
          // below, and `cellsFromBounds` needs a left edge and width that fit the current columns.
          anchorOf(drawing).place()
          transformFields.offY.set(drawing, random.below(90))
          transformFields.extY.set(drawing, random.below(40))
          anchorOf(drawing).cellsFromBounds()
        }),
    )()
    showPlaces(sheet)
    const state = describeWorkbook(workbook)
    // A step can change nothing, for example when it shows rows that aren't hidden. Such a state
    // is the same as the one before and isn't noted again.
    if (state !== states.at(-1)) states.push(state)
  }
  // The loop ends when `undo` finds nothing more to revert. `seen` may contain more states than
  // were noted, so the check below only asks that each noted state occurs in it.
  const seen = [describeWorkbook(workbook)]
  while (workbook.history.undo()) seen.push(describeWorkbook(workbook))
  // The first undo steps also contain the creation of the drawings.
  for (const state of states) expect(seen).toContain(state)
  // Redo goes back through the whole history, with positions rebuilt after each step as in the
  // first run, and must end in the last noted state.
  while (workbook.history.redo()) showPlaces(sheet)
  expect(describeWorkbook(workbook)).toBe(states.at(-1))
})

test('Inserting a column records a single change for all drawings that move', () => {
  for (let count = 0; count < 50; count++) place(TwoCell)
  insertColumns(sheet, 0)
  // Not all items of a step in the history are changes, so they are filtered. One change per
  // drawing would give 50 here. The last drawing stands for the others: its first column goes from
  // 1 to 2.
  const changes = workbook.history.points.at(-1)!.items.filter(item => 'change' in item)
  expect([changes.length, anchorOf(sheet.drawings.list[49]!).coords.fromCol]).toEqual([1, 2])
})

describe('A drawing is notified when it is added to a sheet or removed from it', () => {
  class Listener extends Shape {
    readonly heard: boolean[] = []

    override onPlaced(isThere: boolean): void {
      this.heard.push(isThere)
    }

    /**
     * Returns what the drawing heard during this step alone. The list is emptied first, and a copy
     * is returned because the next call empties the same list again.
     */
    hearsOf(step: () => void): readonly boolean[] {
      this.heard.length = 0
      step()
      return [...this.heard]
    }
  }

  test('also by undo and redo, alone or in a group', () => {
    const { history } = workbook
    const [drawing, group] = [new Listener(), new CShapeGroup()]
    // Wraps a step in a function that runs it as a single action, so that one undo reverts the
    // whole step.
    const act = (step: () => void) => () => history.runAction(0, step)
    expect(drawing.hearsOf(act(() => void insertDrawingIntoSheet(sheet, drawing)))).toEqual([true])
    expect(drawing.hearsOf(() => history.undo())).toEqual([false])
    expect(drawing.hearsOf(() => history.redo())).toEqual([true])
    // The drawing leaves the sheet and comes back inside the group, so it hears false and then
    // true. Undo goes backwards and gives the same pair: first the group is taken off the sheet,
    // then the drawing returns on its own.
    const putInGroup = act(() => {
      removeDrawingFromSheet(drawing)
      addToGroup(group, drawing)
      insertDrawingIntoSheet(sheet, group)
    })
    expect(drawing.hearsOf(putInGroup)).toEqual([false, true])
    expect(drawing.hearsOf(() => history.undo())).toEqual([false, true])
    expect(drawing.hearsOf(() => history.redo())).toEqual([false, true])
    // The group is on the sheet at this point, so a drawing that leaves the group leaves the sheet
    // as well. Undo puts it back into the group, and removing the group afterwards is passed on to
    // it.
    expect(drawing.hearsOf(act(() => removeFromGroup(group, drawing)))).toEqual([false])
    expect(drawing.hearsOf(() => history.undo())).toEqual([true])
    expect(drawing.hearsOf(act(() => void removeDrawingFromSheet(group)))).toEqual([false])
  })

  test('when the whole sheet is removed or restored', () => {
    const { history } = workbook
    const drawing = new Listener()
    insertDrawingIntoSheet(sheet, drawing)
    createWorksheet(workbook)
    // A move needs the second sheet created above. The drawing stays on its sheet, so it hears
    // nothing. The next step reads `sheet.index` anew, because the sheet is no longer at 0.
    expect(drawing.hearsOf(() => moveWorksheet(workbook, 0, 1))).toEqual([])
    expect(drawing.hearsOf(() => void removeWorksheet(workbook, sheet.index))).toEqual([false])
    expect(drawing.hearsOf(() => history.undo())).toEqual([true])
    expect(drawing.hearsOf(() => history.redo())).toEqual([false])
  })

  test('only after all sheets were read, if a workbook is being opened', () => {
    const drawing = new Listener()
    // While this flag is set, insertion stays silent. The drawing hears of its placement once,
    // when `initAfterOpen` finishes the workbook.
    sheet.drawings.isBeingRead = true
    expect(drawing.hearsOf(() => void insertDrawingIntoSheet(sheet, drawing))).toEqual([])
    expect(drawing.hearsOf(() => initAfterOpen(workbook))).toEqual([true])
  })
})
