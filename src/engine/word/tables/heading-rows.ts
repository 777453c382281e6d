import type { Table } from './table'
import { getRowProps } from './table-formatting'
import type { CDocTableRow } from './table-row'

/** The rows that are repeated on the pages behind the one on which they stand. */
export function headingRows({ rows }: Table): readonly CDocTableRow[] {
  const count = rows.findIndex(row => !getRowProps(row).TableHeader)
  // Where all rows are headings, none is repeated.
  return count > 0 ? rows.slice(0, count) : []
}

/** Those for a page of the table; none when they do not stand on one page above it. */
export function headingsFor(table: Table, page: number): readonly CDocTableRow[] {
  if (page === 0) return []
  const headings = headingRows(table)
  const home = headings[0]?.firstPage ?? page
  const isOnOne = headings.every(row => row.parts.length === 1 && row.firstPage === home)
  return isOnOne && home < page ? headings : []
}

export function heightOf(rows: readonly CDocTableRow[]): number {
  return rows.reduce((sum, { parts }) => sum + (parts[0]?.height ?? 0), 0)
}
