import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

type RowFilter = (sheet: Worksheet, row: number) => boolean

let hidesRow: RowFilter = () => false

/** Registers the function that determines whether a filter hides a row. Returns the previous function. */
export function registerRowFilter(filter: RowFilter): RowFilter {
  const before = hidesRow
  hidesRow = filter
  return before
}

/**
 * Whether the row is hidden and belongs to a filtered list. Sorting, filling and `SUBTOTAL` skip such rows, even if the
 * user has hidden them. Sorting and filling don't skip other hidden rows. `filterTest` is slower, but also finds out
 * whether the filter is the reason.
 */
export function isRowFiltered(sheet: Worksheet, row: number): boolean {
  return hidesRow(sheet, row)
}

/** Whether a filter hides the whole cell. A merged cell is visible as long as one of its rows is. */
export function isCellFiltered(sheet: Worksheet, row: number, column: number): boolean {
  if (!isRowFiltered(sheet, row)) return false
  const area = sheet.getMergedArea(row, column)
  return !area || !hasShownRows(sheet, area)
}

/** Returns the parts of a range without the rows that a filter hides, from top to bottom. */
export function shownParts(
  sheet: Worksheet,
  { c1, r1, c2, r2 }: CellRectangle,
  isLeftOut: RowFilter = isRowFiltered,
): readonly CellRectangle[] {
  const parts: CellRectangle[] = []
  let start = r1
  // After the last row record, no row is hidden by a filter.
  for (let row = r1; row <= Math.min(r2, sheet.rows.lastRow); row++) {
    if (!isLeftOut(sheet, row)) continue
    if (start < row) parts.push(new CellRectangle(c1, start, c2, row - 1))
    start = row + 1
  }
  if (start <= r2) parts.push(new CellRectangle(c1, start, c2, r2))
  return parts
}

/** Whether the range has a row that no filter hides. */
export function hasShownRows(sheet: Worksheet, { r1, r2 }: CellRectangle): boolean {
  for (let row = r1; row <= r2; row++) if (!isRowFiltered(sheet, row)) return true
  return false
}

/** Whether a filter hides rows of the range, so that a change of the whole range would also change cells unseen. */
export function hasFilteredRows(sheet: Worksheet, range: CellRectangle): boolean {
  return shownParts(sheet, range)[0]?.isEqual(range) !== true
}

/**
 * Runs a change of a range. If a filter hides rows in the range, the change skips all hidden rows, including those that
 * the user has hidden. A single cell is always changed, even if it is hidden.
 */
export function changeShownCells(sheet: Worksheet, range: CellRectangle, change: () => void): void {
  const { skipsHiddenRows } = sheet
  sheet.skipsHiddenRows ||= leavesOutRows(sheet, range)
  try {
    change()
  } finally {
    sheet.skipsHiddenRows = skipsHiddenRows
  }
}

const leavesOutRows = (sheet: Worksheet, range: CellRectangle): boolean =>
  !range.isOneCell() && hasFilteredRows(sheet, range)

/** Returns the parts of a range that `changeShownCells` would change. */
export function partsToChange(sheet: Worksheet, range: CellRectangle): readonly CellRectangle[] {
  return leavesOutRows(sheet, range) ? unhiddenParts(sheet, range) : [range]
}

const unhiddenParts = (sheet: Worksheet, range: CellRectangle): readonly CellRectangle[] =>
  shownParts(sheet, range, (_sheet, row) => sheet.isRowHidden(row))

/** Returns the parts of a range that a change applies to. During `changeShownCells`, hidden rows can be left out. */
export function changedParts(sheet: Worksheet, range: CellRectangle): readonly CellRectangle[] {
  return sheet.skipsHiddenRows ? unhiddenParts(sheet, range) : [range]
}
