import type { Worksheet } from './worksheet'

type RowFilter = (sheet: Worksheet, row: number) => boolean

let hidesRow: RowFilter = () => false

/** Whoever keeps the filters of sheets answers for them. */
export function registerRowFilter(filter: RowFilter): void {
  hidesRow = filter
}

/** Whether a filter hides the row: sorting, filling and subtotals pass over it, but not over rows that the user hid. */
export function isRowFiltered(sheet: Worksheet, row: number): boolean {
  return hidesRow(sheet, row)
}
