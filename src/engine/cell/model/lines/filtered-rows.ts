import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

type RowFilter = (sheet: Worksheet, row: number) => boolean

let hidesRow: RowFilter = () => false

/** Whoever keeps the filters of sheets answers for them. Gives back who answered before. */
export function registerRowFilter(filter: RowFilter): RowFilter {
  const before = hidesRow
  hidesRow = filter
  return before
}

/** Whether a filter hides the row: sorting, filling and subtotals pass over it, but not over rows that the user hid. */
export function isRowFiltered(sheet: Worksheet, row: number): boolean {
  return hidesRow(sheet, row)
}

/** The range without the rows that a filter hides: in pieces, from top to bottom. */
export function shownParts(
  sheet: Worksheet,
  { c1, r1, c2, r2 }: CellRectangle,
  isLeftOut: RowFilter = isRowFiltered,
): readonly CellRectangle[] {
  const parts: CellRectangle[] = []
  let start = r1
  // Behind the last record no row is hidden by a filter.
  for (let row = r1; row <= Math.min(r2, sheet.rows.lastRow); row++) {
    if (!isLeftOut(sheet, row)) continue
    if (start < row) parts.push(new CellRectangle(c1, start, c2, row - 1))
    start = row + 1
  }
  if (start <= r2) parts.push(new CellRectangle(c1, start, c2, r2))
  return parts
}

/**
 * Runs a change of the range that the user wants for the cells that he sees: where a filter hides rows, hidden ones stay as they
 * are. A single cell is always meant itself.
 */
export function changeShownCells(sheet: Worksheet, range: CellRectangle, change: () => void): void {
  const [first, ...others] = range.isOneCell() ? [range] : shownParts(sheet, range)
  const { skipsHiddenRows } = sheet
  sheet.skipsHiddenRows ||= others.length > 0 || !first?.isEqual(range)
  try {
    change()
  } finally {
    sheet.skipsHiddenRows = skipsHiddenRows
  }
}

/** Where a change of the range takes place, which may leave out hidden rows. */
export function changedParts(sheet: Worksheet, range: CellRectangle): readonly CellRectangle[] {
  return sheet.skipsHiddenRows ? shownParts(sheet, range, (_sheet, row) => sheet.isRowHidden(row)) : [range]
}
