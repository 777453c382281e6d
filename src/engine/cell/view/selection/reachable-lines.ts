/** Finds the columns and rows that the selection can move to, which are those that aren't hidden. */
import { type CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'

export type Direction = 1 | -1

/** Returns the nearest visible column in a direction, beginning with `column` itself. Undefined if there is none. */
export function shownColumn(sheet: Worksheet, column: number, direction: Direction): number | undefined {
  for (let at = column; at >= 0 && at <= lastSheetColumn; at += direction) if (!sheet.isColumnHidden(at)) return at
  return undefined
}

export function shownRow(sheet: Worksheet, row: number, direction: Direction): number | undefined {
  for (let at = row; at >= 0 && at <= lastSheetRow; at += direction) {
    if (!sheet.isRowHidden(at)) return at
    // All rows after the last record are alike.
    if (direction > 0 && at > sheet.rows.lastRow) return undefined
  }
  return undefined
}

/** Whether at least one row and one column of the cells aren't hidden. */
export function hasVisiblePart(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): boolean {
  const [column, row] = [shownColumn(sheet, c1, 1), shownRow(sheet, r1, 1)]
  return column !== undefined && column <= c2 && row !== undefined && row <= r2
}

/**
 * Returns the column that is `step` columns away, or the next visible one after it. If the sheet ends before, it
 * returns the last visible column in that direction, or undefined if there is none.
 */
export function columnAway(sheet: Worksheet, column: number, step: number): number | undefined {
  if (step === 0) return column
  const target = Math.max(0, Math.min(column + step, lastSheetColumn))
  const direction = step > 0 ? 1 : -1
  return shownColumn(sheet, target, direction) ?? nearer(column, direction, shownColumn(sheet, target, back(direction)))
}

export function rowAway(sheet: Worksheet, row: number, step: number): number | undefined {
  if (step === 0) return row
  const target = Math.max(0, Math.min(row + step, lastSheetRow))
  const direction = step > 0 ? 1 : -1
  return shownRow(sheet, target, direction) ?? nearer(row, direction, shownRow(sheet, target, back(direction)))
}

const back = (direction: Direction): Direction => (direction > 0 ? -1 : 1)

/**
 * Returns a column or row that was found in the opposite direction, or undefined if it isn't beyond `from`. A step must
 * never go back.
 */
function nearer(from: number, direction: Direction, found: number | undefined): number | undefined {
  return found !== undefined && (found - from) * direction > 0 ? found : undefined
}
