import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { createWorksheet } from '../../model/book/workbook-sheets'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { anchorOf, insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { TestUser } from '../book/book-view.test-model'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { pasteDrawings } from './paste-drawings'

beforeEach(resetEngine)

const cellsB2toD5 = { coords: new CAnchorCoords({ fromCol: 1, fromRow: 1, toCol: 3, toRow: 4 }).share() }

/** Pastes a shape for each anchor, and returns the anchor coordinates of all drawings on the sheet. */
function pasteShape({ view, sheet }: TestUser, ...anchors: ConstructorParameters<typeof DrawingAnchor>[1][]) {
  const { workbook } = view
  const source = createWorksheet(workbook)
  workbook.history.withoutRecording(() => {
    for (const anchor of anchors.length > 0 ? anchors : [cellsB2toD5]) {
      const shape = createShape('rect', { x: 0, y: 0, width: 30, height: 20 })
      shape.drawingBase = new DrawingAnchor(shape, anchor)
      insertDrawingIntoSheet(source, shape)
    }
  })
  pasteDrawings(view, { sheet: source, range: new CellRectangle(0, 0) })
  return sheet.drawings.list.map(drawing => anchorOf(drawing).coords.toObject())
}

test('no drawings can be pasted into a protected sheet', () => {
  const user = new TestUser()
  user.sheet.protection = new SheetProtectionInfo({ sheet: true, objects: true }).share()
  expect(pasteShape(user)).toEqual([])
})

test('drawings that are pasted at the last cell stay on the sheet and keep their size', () => {
  const user = new TestUser()
  const cell = { row: lastSheetRow, column: lastSheetColumn }
  user.sheet.selection.reset(new CellRectangle(cell.column, cell.row), cell)
  expect(pasteShape(user)).toEqual([
    { fromCol: lastSheetColumn - 2, fromRow: lastSheetRow - 3, toCol: lastSheetColumn, toRow: lastSheetRow },
  ])
})

test('a drawing with a fixed place keeps its distance to one that is tied to cells', () => {
  const user = new TestUser()
  const [row, column] = [20, 4]
  user.sheet.selection.reset(new CellRectangle(column, row))
  const coords = new CAnchorCoords({ posX: 10, posY: 50, extX: 30, extY: 20 }).share()
  pasteShape(user, cellsB2toD5, { kind: AnchorKind.Absolute, coords })
  const objects = drawingObjectsOf(user.view)
  const [tied, fixed] = objects.getDrawings()
  const { columns, rows } = objects.places!
  expect([fixed!.x, tied!.y]).toEqual([expect.closeTo(columns.start(column)), expect.closeTo(rows.start(row))])
  expect([tied!.x - fixed!.x, fixed!.y - tied!.y]).toEqual([
    expect.closeTo(columns.start(1) - 10),
    expect.closeTo(50 - rows.start(1)),
  ])
})

test('the view follows drawings that are pasted at its lower edge', () => {
  const user = new TestUser()
  const { activeSheetView } = user.view
  const row = activeSheetView.visibleCellRange.r2
  user.sheet.selection.reset(new CellRectangle(0, row), { row, column: 0 })
  pasteShape(user)
  expect(activeSheetView.visibleCellRange.r2).toBeGreaterThan(row + 2)
})

test.each([false, true])(
  'drawings that are pasted repeatedly do not cover earlier copies, right-to-left: %s',
  rightToLeft => {
    const user = new TestUser()
    user.sheet.view = Object.assign(user.sheet.view.copy(), { rightToLeft }).share()
    const { history } = user.workbook
    for (let i = 0; i < 3; i++) pasteShape(user)
    const frames = () =>
      drawingObjectsOf(user.view)
        .getDrawings()
        .map(({ x, y, extX }) => [x, y, extX])
    const shown = frames()
    const [first = []] = shown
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
