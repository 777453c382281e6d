import type { Worksheet } from './worksheet'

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
