/** Queries of the app about a sheet: the texts of its cells, and positions on the page. */
import { millimetresPerInch } from '../../../common/base/constants/units'
import type { Point } from '../../../common/graphics/matrix-2d'
import { wholeSheet } from '../../model/cell-rectangle'
import { displayedText } from '../../model/cells/displayed-text'
import type { Worksheet } from '../../model/worksheet'
import type { CellBox } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/**
 * Approximate limit for the number of texts that `getData()` returns. A single cell in the last corner of a sheet would
 * otherwise result in billions of texts.
 */
const mostTexts = 10_000_000

/**
 * Returns the texts of the cells, row by row, up to the last row and the last column with a text. For a huge sheet,
 * only the first rows are returned.
 */
export function getData(sheet: Worksheet): string[][] {
  const texts: { row: number; column: number; text: string }[] = []
  let [lastRow, lastColumn] = [-1, -1]
  sheet.visitExistingCells<never>(wholeSheet, cell => {
    const text = displayedText(cell)
    if (text === '') return undefined
    texts.push({ row: cell.row, column: cell.column, text })
    lastRow = Math.max(lastRow, cell.row)
    lastColumn = Math.max(lastColumn, cell.column)
    return undefined
  })
  const width = lastColumn + 1
  const height = Math.min(lastRow + 1, Math.max(1, Math.floor(mostTexts / Math.max(width, 1))))
  const data = Array.from({ length: lastRow < 0 ? 0 : height }, () => new Array<string>(width).fill(''))
  for (const { row, column, text } of texts) {
    const line = data[row]
    if (line) line[column] = text
  }
  return data
}

/**
 * Converts a point from millimetres on the sheet, which drawings use, to pixels of the canvas. Frozen parts are not
 * scrolled.
 */
export function drawingPointToCanvas(view: SheetGridView, { x, y }: Point): Point {
  const { cellCanvas, zoom, visibleCellRange, scrolledX, scrolledY, cellsLeft, cellsTop } = view
  const { offsetX: frozenWidth, offsetY: frozenHeight } = view.frozenOffsets()
  const left = (x * cellCanvas.resolutionX * zoom) / millimetresPerInch
  const top = (y * cellCanvas.resolutionY * zoom) / millimetresPerInch
  const scrolled = (position: number, frozen: number, first: number, part: number): number =>
    position < frozen ? position : position - first - part + frozen
  return {
    x: cellsLeft + scrolled(left, frozenWidth, view.columnRecords.left(visibleCellRange.c1), scrolledX),
    y: cellsTop + scrolled(top, frozenHeight, view.rowRecords.top(visibleCellRange.r1), scrolledY),
  }
}

/**
 * Returns the boxes, on the page, of the first selected cell and of the last selected cell that is visible, for popups
 * beside them. If no selected cell is visible, the visible cells are used instead. `origin` is the position of the
 * element with the sheet.
 */
export function selectionScreenRect(view: SheetGridView, origin: Point): readonly [CellBox, CellBox] {
  const { visibleCellRange, model } = view
  const { activeRange } = model.selection
  const parts = view.panes().map(({ range }) => range.intersection(activeRange))
  const shown = parts.find(part => part !== undefined)
  const from = shown ? activeRange : visibleCellRange
  const to = shown ?? visibleCellRange
  const onPage = (column: number, row: number): CellBox => {
    const { x, y, width, height } = view.cellRect(column, row)
    return { x: x + Math.min(width, 0) + origin.x, y: y + origin.y, width: Math.abs(width), height }
  }
  return [onPage(from.c1, from.r1), onPage(to.c2, to.r2)]
}
