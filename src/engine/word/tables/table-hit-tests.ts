import { getDropPlace as getDropPlaceIn } from '../blocks/container-hit-tests'
import type { DropPlace } from '../text/cursor/pointer-places'
import { getCellMetrics, getCellSpacing, getMargins, Side } from './cell-edges'
import { textPage } from './cell-layout'
import { partOf } from './row-layout'
import { cellAt, placeOf } from './selected-cells'
import type { CellPlace, Table } from './table'
import type { CDocTableCell } from './table-cell'
import { startOf, updateStructure } from './table-structure'

/** The cell at a point of a page, in mm; beside the table, the nearest one. */
export function getCellAtPoint(table: Table, x: number, y: number, pageIndex: number): CellPlace {
  updateStructure(table)
  const { layout, rows } = table
  const index = Math.max(0, Math.min(pageIndex, layout.pages.length - 1))
  const page = layout.pages[index]
  if (!page || page.last < page.first) return { row: 0, cell: 0 }
  let [low, high] = [page.first, page.last]
  if (pageIndex < 0) high = low
  else if (pageIndex > index) low = high
  // The rows stand one below the other.
  while (low < high) {
    const middle = (low + high) >> 1
    const part = partOf(rows[middle], index)
    if (part && part.y + part.height < y) low = middle + 1
    else high = middle
  }
  const cell = nearestCell(rows[low]?.cells ?? [], columnAt(table, x - page.x))
  return cell ? placeOf(startOf(cell)) : { row: 0, cell: 0 }
}

/** The column at x from the table's left edge. */
function columnAt({ layout: { edges } }: Table, x: number): number {
  const behind = edges.findIndex(edge => edge > x)
  return behind < 0 ? Math.max(edges.length - 2, 0) : Math.max(behind - 1, 0)
}

function nearestCell(cells: readonly CDocTableCell[], column: number): CDocTableCell | undefined {
  return cells.find(cell => column < cell.column + cell.span) ?? cells.at(-1)
}

interface BorderHit extends CellPlace {
  /** -1: no border is at the point. */
  readonly side: Side | -1
  /** The point selects rows, columns or the cell instead of text. */
  readonly isRowZone: boolean
  readonly isColumnZone: boolean
  readonly isCellZone: boolean
}

/** In pixels of the screen. */
const tolerance = 3

/** What a press at a point of a page would take hold of. */
export function getBorderAtPoint(table: Table, x: number, y: number, pageIndex: number): BorderHit {
  const place = getCellAtPoint(table, x, y, pageIndex)
  const cell = cellAt(table, place)
  const hit: BorderHit = { ...place, side: -1, isRowZone: false, isColumnZone: false, isCellZone: false }
  const page = table.layout.pages[pageIndex]
  const box = cell && page && boxOnPage(table, cell, pageIndex)
  if (!cell || !box) return hit
  const near = tolerance * (table.parent?.viewPort?.pixelSize ?? 0)
  const isNear = (a: number, b: number): boolean => Math.abs(a - b) <= near
  const { left, right, top, bottom, lastRow } = box
  if (cell.index === 0 && x <= left) return { ...hit, isRowZone: true }
  if (place.row === 0 && y <= top + near) return { ...hit, isColumnZone: true }
  const spacing = (cell.row && getCellSpacing(cell.row)) ?? 0
  if (x > left + near && x < right && x <= left + spacing / 2 + getMargins(cell, true).left) {
    return { ...hit, isCellZone: true }
  }
  if (isNear(y, top)) return { ...hit, side: Side.Top }
  // The end of a cell that goes on on the next page is no border.
  if (isNear(y, bottom)) return lastRow === cell.lastRow ? { ...hit, side: Side.Bottom, row: lastRow } : hit
  if (isNear(x, left)) return { ...hit, side: Side.Left }
  return isNear(x, right) ? { ...hit, side: Side.Right } : hit
}

export interface CellBox {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
  /** The last row on the page that the cell reaches. */
  readonly lastRow: number
}

/** What a cell takes of a page of the table, in mm on the page. Undefined where it shows nothing. */
export function boxOnPage(table: Table, cell: CDocTableCell, pageIndex: number): CellBox | undefined {
  updateStructure(table)
  const start = startOf(cell)
  const page = table.layout.pages[pageIndex]
  if (!page || !start.row) return undefined
  const first = Math.max(start.row.index, page.first)
  const lastRow = Math.min(start.lastRow, page.last)
  const [top, end] = [partOf(table.rows[first], pageIndex), partOf(table.rows[lastRow], pageIndex)]
  if (first > lastRow || !top || !end) return undefined
  const { gridLeft, gridRight } = getCellMetrics(start)
  return { left: page.x + gridLeft, right: page.x + gridRight, top: top.y, bottom: end.y + end.height, lastRow }
}

/** The last cell of the table on its last page. */
export function getLastCellBox(table: Table): CellBox | undefined {
  const cell = table.rows.at(-1)?.cells.at(-1)
  return cell && boxOnPage(table, cell, table.layout.pages.length - 1)
}

/** Where something would come into the text that is dropped at a point. */
export function getDropPlace(
  table: Table,
  pageIndex: number,
  x: number,
  y: number,
  options?: { readonly isDrawing?: boolean },
): DropPlace | undefined {
  const cell = cellAt(table, getCellAtPoint(table, x, y, pageIndex))
  return cell && getDropPlaceIn(cell.content, textPage(cell, pageIndex), x, y, options)
}
