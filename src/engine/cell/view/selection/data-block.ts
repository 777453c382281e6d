/** Finds blocks of data next to a cell, and ranges that contain only a part of a table. */
import { CellRectangle } from '../../model/cell-rectangle'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'

/**
 * Returns the block of filled rows directly below the cell (direction 1) or above it (-1), with at most `maximumRows`
 * rows. It contains the cell's column and all columns that are connected with it without a gap. Null if the next row is
 * empty.
 */
export function dataBlockNextTo(
  sheet: Worksheet,
  { row, column }: CellPosition,
  direction: 1 | -1,
  maximumRows = Infinity,
): CellRectangle | null {
  const isFilled = (atRow: number, atColumn: number): boolean =>
    sheet.visitCell(atRow, atColumn, cell => cell !== undefined && !cell.isEmpty())
  const lastRow = direction > 0 ? sheet.cellRowCount - 1 : 0
  const lastColumn = sheet.cellColumnCount - 1
  let [first, last] = [column, column]
  let next = row + direction
  for (let count = 0; count < maximumRows && (lastRow - next) * direction >= 0; count++) {
    let isEmpty = true
    for (let at = first; at <= last && isEmpty; at++) isEmpty = !isFilled(next, at)
    const [firstBefore, lastBefore] = [first, last]
    while (first > 0 && isFilled(next, first - 1)) first--
    while (last < lastColumn && isFilled(next, last + 1)) last++
    if (isEmpty && first === firstBefore && last === lastBefore) break
    next += direction
  }
  const end = next - direction
  if (end === row) return null
  return new CellRectangle(first, Math.min(row + direction, end), last, Math.max(row + direction, end))
}

/**
 * Whether a range contains only a part of a table and extends beyond it. The range can be a text in A1 style; if it is
 * missing, the active range is used.
 */
export function rangeCutsTableEdge(
  { tables, selection }: Worksheet,
  rangeOrText?: CellRectangle | string,
  skipWholeLines = false,
): boolean {
  const range =
    typeof rangeOrText === 'string' ? CellRectangle.fromA1(rangeOrText) : (rangeOrText ?? selection.activeRange)
  if (!range || (skipWholeLines && range.getType() !== c_oZylSelectionType.RangeCells)) return false
  return tables.some(({ ref }) => ref && ref.intersects(range) && !ref.contains(range) && !range.contains(ref))
}

/**
 * Returns the part of a range that other users know, without rows and columns at its edges that were inserted here but
 * not sent yet. Undefined if nothing is left.
 */
export function trimOwnInsertions({ autoFilters }: Worksheet, range: CellRectangle): CellRectangle | undefined {
  const { rowShifts, columnShifts } = autoFilters
  const isOwnRow = (row: number): boolean =>
    rowShifts.some(({ range: inserted, offset }) => offset > 0 && inserted.r1 <= row && row <= inserted.r2)
  const isOwnColumn = (column: number): boolean =>
    columnShifts.some(({ range: inserted, offset }) => offset > 0 && inserted.c1 <= column && column <= inserted.c2)
  let { c1, r1, c2, r2 } = range
  while (c1 <= c2 && isOwnColumn(c1)) c1++
  while (r1 <= r2 && isOwnRow(r1)) r1++
  while (c1 <= c2 && isOwnColumn(c2)) c2--
  while (r1 <= r2 && isOwnRow(r2)) r2--
  return c1 <= c2 && r1 <= r2 ? new CellRectangle(c1, r1, c2, r2) : undefined
}
