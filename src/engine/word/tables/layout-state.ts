import type { CDocTableCell } from './table-cell'
import type { TableFormatting } from './table-formatting'

/** What a page shows of a table. Places are in mm on the page, rows are counted from the table's first one. */
export interface TablePage {
  /** `last` is one less than `first` when no row stands on the page. */
  readonly first: number
  readonly last: number
  /** The last row goes on on the next page. */
  readonly isSplit: boolean
  readonly x: number
  /** Of the first row; repeated headings stand above it. */
  readonly top: number
  readonly bottom: number
  readonly xLimit: number
  readonly yLimit: number
  /** Counted from the document's start. */
  readonly page: number
  /** Where the repeated headings begin; undefined where there are none. */
  readonly headingTop: number | undefined
  /** The last row on which the end of the page depends. */
  readonly lastSeen: number
}

/** What layout has made of a table, and which of it is out of date. */
export class TableLayoutState {
  /** What is computed of styles and direct formatting; undefined while that is out of date. */
  formatting: TableFormatting | undefined = undefined
  /** Where cells stand in the grid and which are merged is known. */
  isStructureKnown = false
  /** The computed column widths, in mm, and their sums: entry i is the left edge of column i. */
  grid: readonly number[] = []
  edges: readonly number[] = [0]
  pages: TablePage[] = []
  /** Cells whose text has changed since the last layout. */
  readonly changedCells = new Set<CDocTableCell>()
  /** All rows have to be looked at. */
  isStale = true

  forget(): void {
    this.formatting = undefined
    this.isStructureKnown = false
    this.isStale = true
  }
}
