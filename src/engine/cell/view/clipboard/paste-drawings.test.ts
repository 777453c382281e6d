/*
 * Checks where drawings land when they are pasted into a sheet: at the active cell, with their
 * sizes and distances kept, and beside earlier copies. Each test prepares a user's sheet and calls
 * `pasteEllipses`, which builds a new source sheet in the same workbook, pastes its drawings and
 * returns those of the user's sheet. Expected positions follow from the box around all pasted
 * drawings together, not from the frame of a single one.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { transformFields } from '../../../common/drawing/objects/drawing-props'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { createWorksheet } from '../../model/book/workbook-sheets'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { TestUser } from '../book/book-view.test-model'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { pasteDrawings } from './paste-drawings'

beforeEach(resetEngine)

const circle = { x: 5, y: 5, width: 30, height: 30 }

/**
 * Pastes ellipses from a sheet on which they cover the cells B2:D5, whose sizes are unknown. Returns the drawings of the
 * user's sheet.
 */
function pasteEllipses(
  { view }: TestUser,
  ...ellipses: readonly (typeof circle & { rot?: number; kind?: AnchorKind })[]
) {
  const { workbook } = view
  const source = createWorksheet(workbook)
  const coords = new CAnchorCoords({ fromCol: 1, fromRow: 1, toCol: 3, toRow: 4 }).share()
  // The source drawings are inserted without recording, so that undoing in a test concerns the
  // paste and not this preparation.
  workbook.history.withoutRecording(() => {
    for (const { kind, rot, ...frame } of ellipses) {
      const shape = createShape('ellipse', frame)
      if (rot) transformFields.rot.set(shape, rot)
      shape.drawingBase = new DrawingAnchor(shape, { kind, coords })
      insertDrawingIntoSheet(source, shape)
    }
  })
  // `pasteDrawings` reads only the sheet, so this range doesn't limit which drawings are pasted.
  pasteDrawings(view, { sheet: source, range: new CellRectangle(0, 0) })
  return drawingObjectsOf(view).getDrawings()
}

test('no drawings can be pasted into a protected sheet', () => {
  const user = new TestUser()
  user.sheet.protection = new SheetProtectionInfo({ sheet: true, objects: true }).share()
  expect(pasteEllipses(user, circle)).toEqual([])
})

test.each([
  ['a cell', { row: 20, column: 4 }],
  ['the last cell', { row: lastSheetRow, column: lastSheetColumn }],
])('drawings that are pasted at %s keep their sizes and distances', (_name, cell) => {
  const user = new TestUser()
  user.sheet.selection.reset(new CellRectangle(cell.column, cell.row), cell)
  const [first, second] = pasteEllipses(user, circle, { ...circle, x: 15, y: 50, kind: AnchorKind.Absolute })
  const objects = drawingObjectsOf(user.view)
  // The drawings are placed again from their cells.
  objects.linesMoved()
  objects.layOutAll()
  expect([second!.x - first!.x, second!.y - first!.y]).toEqual([expect.closeTo(10), expect.closeTo(45)])
  expect([first, second].flatMap(copy => [copy!.extX, copy!.extY])).toEqual([1, 2, 3, 4].map(() => expect.closeTo(30)))
  const { rows, columns } = objects.places!
  // Together the circles reach from 5, 5 to 45, 80, which is a box of 40 by 75. Normally this box
  // begins where the active cell begins. At the last cell it has to end where the cell ends, so it
  // begins 40 and 75 before that.
  const isLast = cell.row === lastSheetRow
  expect([first!.x, first!.y]).toEqual([
    expect.closeTo(columns.start(cell.column) + (isLast ? columns.size(cell.column) - 40 : 0)),
    expect.closeTo(rows.start(cell.row) + (isLast ? rows.size(cell.row) - 75 : 0)),
  ])
})

test('a drawing that is turned on its side begins at the active cell, and keeps its distance to others', () => {
  const user = new TestUser()
  // A quarter turn about the centre 70, 55 makes this shape cover 65 to 75 across and 25 to 85
  // down. The box around both drawings thus begins at 65, 25, which moves to 0, 0. The unturned
  // frame lands at 40 - 65 = -25 and 50 - 25 = 25, the circle at 80 - 65 = 15 and 40 - 25 = 15.
  const turned = { x: 40, y: 50, width: 60, height: 10, rot: Math.PI / 2 }
  const copies = pasteEllipses(user, turned, { ...circle, x: 80, y: 40 })
  expect(copies.flatMap(({ x, y }) => [x, y])).toEqual([-25, 25, 15, 15].map(value => expect.closeTo(value)))
})

test('the view follows drawings that are pasted at its lower edge', () => {
  const user = new TestUser()
  const { activeSheetView } = user.view
  // The circle begins in the last visible row and continues below it, so the view has to scroll to
  // show it.
  const row = activeSheetView.visibleCellRange.r2
  user.sheet.selection.reset(new CellRectangle(0, row), { row, column: 0 })
  pasteEllipses(user, circle)
  expect(activeSheetView.visibleCellRange.r2).toBeGreaterThan(row + 2)
})

test.each([false, true])(
  'drawings that are pasted repeatedly do not cover earlier copies, right-to-left: %s',
  rightToLeft => {
    const user = new TestUser()
    user.sheet.view = Object.assign(user.sheet.view.copy(), { rightToLeft }).share()
    const { history } = user.workbook
    // The circle has the same place on each source sheet, so the three copies would coincide
    // without an offset.
    for (let i = 0; i < 3; i++) pasteEllipses(user, circle)
    const frames = () =>
      drawingObjectsOf(user.view)
        .getDrawings()
        .map(({ x, y, extX }) => [x, y, extX])
    const shown = frames()
    const [first = []] = shown
    // Factors for x and y. The third value of a frame, `extX`, has no factor and must stay the
    // same in all copies.
    const directions = [rightToLeft ? -1 : 1, 1]
    const aside = (distance: number) =>
      first.map((value, i) => expect.closeTo(value + distance * (directions[i] ?? 0), 3))
    expect(shown).toEqual([first, aside(4.233), aside(8.467)])
    history.undo()
    expect(frames()).toEqual(shown.slice(0, 2))
    history.redo()
    drawingObjectsOf(user.view).layOutAll()
    expect(frames()).toEqual(shown)
  },
)
