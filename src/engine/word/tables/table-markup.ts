import type { Table } from './table'

/** What rulers and handles show of a table. Lengths are in mm; x and tops are places on the page. */
export interface TableMarkup {
  readonly table: Table
  /** Counted from the document's start. */
  readonly page: number
  /** The first row that stands on the page; `row` and `rows` are counted from it. */
  readonly firstRow: number
  /** The cell with the cursor. */
  readonly row: number
  readonly cell: number
  /** Where the first cell of its row begins. */
  readonly x: number
  /** The width of each cell of its row. */
  readonly columns: readonly number[]
  /** What lies between the edges of each of these cells and its text. */
  readonly margins: readonly { readonly left: number; readonly right: number }[]
  readonly rows: readonly { readonly top: number; readonly height: number }[]
}
