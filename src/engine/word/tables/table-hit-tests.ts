import { getDropPlace as getDropPlaceIn } from '../blocks/container-hit-tests'
import type { DropPlace } from '../text/cursor/pointer-places'
import { getCellMetrics, getCellSpacing, getMargins, Side } from './cell-edges'
import { textColumn } from './cell-layout'
import { partOf } from './row-layout'
import { cellAt, placeOf } from './selected-cells'
import type { CellPlace, Table } from './table'
import type { CDocTableCell } from './table-cell'
import { startOf, updateStructure } from './table-structure'

/** Returns the cell at a point, in mm on the page of a part, or the nearest one if the point is outside the table. */
export function getCellAtPoint(table: Table, x: number, y: number, partIndex: number): CellPlace {
  updateStructure(table)
  const { layout, rows } = table
  const index = Math.max(0, Math.min(partIndex, layout.parts.length - 1))
  const part = layout.parts[index]
  if (!part || part.last < part.first) return { row: 0, cell: 0 }
  let [low, high] = [part.first, part.last]
  if (partIndex < 0) high = low
  else if (partIndex > index) low = high
  // Rows are sorted from top to bottom.
  while (low < high) {
    const middle = (low + high) >> 1
    const rowPart = partOf(rows[middle], index)
    if (rowPart && rowPart.y + rowPart.height < y) low = middle + 1
    else high = middle
  }
  const cell = nearestCell(rows[low]?.cells ?? [], columnAt(table, x - part.x))
  return cell ? placeOf(startOf(cell)) : { row: 0, cell: 0 }
}

/** Returns the index of the grid column at `x`, in mm from the table's left edge. */
function columnAt({ layout: { edges } }: Table, x: number): number {
  const behind = edges.findIndex(edge => edge > x)
  return behind < 0 ? Math.max(edges.length - 2, 0) : Math.max(behind - 1, 0)
}

function nearestCell(cells: readonly CDocTableCell[], column: number): CDocTableCell | undefined {
  return cells.find(cell => column < cell.column + cell.span) ?? cells.at(-1)
}

interface BorderHit extends CellPlace {
  /** Side of the cell whose border is at the point, or -1 if there is none. */
  readonly side: Side | -1
  /** Whether a press at the point selects a row. */
  readonly isRowZone: boolean
  /** Whether a press at the point selects a column. */
  readonly isColumnZone: boolean
  /** Whether a press at the point selects the cell. */
  readonly isCellZone: boolean
}

/** Largest distance from a border, in screen pixels, at which a press still hits it. */
const tolerance = 3

/** Returns the border at a point of a page, in mm, or what a press there selects. */
export function getBorderAtPoint(table: Table, x: number, y: number, partIndex: number): BorderHit {
  const place = getCellAtPoint(table, x, y, partIndex)
  const cell = cellAt(table, place)
  const hit: BorderHit = { ...place, side: -1, isRowZone: false, isColumnZone: false, isCellZone: false }
  const part = table.layout.parts[partIndex]
  const box = cell && part && boxInPart(table, cell, partIndex)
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
  // The bottom of a cell that continues on the next page isn't a border.
  if (isNear(y, bottom)) return lastRow === cell.lastRow ? { ...hit, side: Side.Bottom, row: lastRow } : hit
  if (isNear(x, left)) return { ...hit, side: Side.Left }
  return isNear(x, right) ? { ...hit, side: Side.Right } : hit
}

export interface CellBox {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
  /** Index of the last row in the part that the cell covers. */
  readonly lastRow: number
}

/** Returns the box of a cell in a part of the table, in mm on the page. Undefined if the cell isn't in that part. */
export function boxInPart(table: Table, cell: CDocTableCell, partIndex: number): CellBox | undefined {
  updateStructure(table)
  const start = startOf(cell)
  const part = table.layout.parts[partIndex]
  if (!part || !start.row) return undefined
  const first = Math.max(start.row.index, part.first)
  const lastRow = Math.min(start.lastRow, part.last)
  const [top, end] = [partOf(table.rows[first], partIndex), partOf(table.rows[lastRow], partIndex)]
  if (first > lastRow || !top || !end) return undefined
  const { gridLeft, gridRight } = getCellMetrics(start)
  return { left: part.x + gridLeft, right: part.x + gridRight, top: top.y, bottom: end.y + end.height, lastRow }
}

/** Returns the box of the table's last cell on its last page. */
export function getLastCellBox(table: Table): CellBox | undefined {
  const cell = table.rows.at(-1)?.cells.at(-1)
  return cell && boxInPart(table, cell, table.layout.parts.length - 1)
}

/** Returns the place in the text at which content dropped on a point is inserted. */
export function getDropPlace(
  table: Table,
  partIndex: number,
  x: number,
  y: number,
  options?: { readonly isDrawing?: boolean },
): DropPlace | undefined {
  const cell = cellAt(table, getCellAtPoint(table, x, y, partIndex))
  return cell && getDropPlaceIn(cell.content, textColumn(cell, partIndex), x, y, options)
}
