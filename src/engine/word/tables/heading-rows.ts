import type { Table } from './table'
import { getRowProps } from './table-formatting'
import type { CDocTableRow } from './table-row'

/** Returns the rows that are repeated in the parts after the one that holds them. */
export function headingRows({ rows }: Table): readonly CDocTableRow[] {
  const count = rows.findIndex(row => !getRowProps(row).TableHeader)
  // If all rows are headings, none is repeated.
  return count > 0 ? rows.slice(0, count) : []
}

/**
 * Returns the headings to repeat in a part of the table. There are none unless all headings fit into one earlier part.
 */
export function headingsFor(table: Table, partIndex: number): readonly CDocTableRow[] {
  if (partIndex === 0) return []
  const headings = headingRows(table)
  const home = headings[0]?.firstPart ?? partIndex
  const isOnOne = headings.every(row => row.parts.length === 1 && row.firstPart === home)
  return isOnOne && home < partIndex ? headings : []
}

export function heightOf(rows: readonly CDocTableRow[]): number {
  return rows.reduce((sum, { parts }) => sum + (parts[0]?.height ?? 0), 0)
}
