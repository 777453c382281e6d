/** The columns and rows that the selection can go to: those that are not hidden. */
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'

export type Direction = 1 | -1

/** The nearest shown column from this one on, itself included; undefined when there is none in the direction. */
export function shownColumn(sheet: Worksheet, column: number, direction: Direction): number | undefined {
  for (let at = column; at >= 0 && at <= lastSheetColumn; at += direction) if (!sheet.isColumnHidden(at)) return at
  return undefined
}

export function shownRow(sheet: Worksheet, row: number, direction: Direction): number | undefined {
  for (let at = row; at >= 0 && at <= lastSheetRow; at += direction) {
    if (!sheet.isRowHidden(at)) return at
    // Behind the last record all rows are alike.
    if (direction > 0 && at > sheet.rows.lastRow) return undefined
  }
  return undefined
}

/** So many columns away, or the next shown one behind; the last one that can be reached when the sheet ends before. */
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

/** A step never leads the other way. */
function nearer(from: number, direction: Direction, found: number | undefined): number | undefined {
  return found !== undefined && (found - from) * direction > 0 ? found : undefined
}
