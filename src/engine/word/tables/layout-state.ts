import type { ColumnBounds, TableRoom } from './column-widths'
import type { HeadingCopies } from './heading-copies'
import type { CDocTableCell } from './table-cell'
import type { TableFormatting } from './table-formatting'

/** What a page shows of a table. Places are in mm on the page, rows are counted from the table's first one. */
export interface TablePage {
  /** `last` is one less than `first` when no row stands on the page. */
  readonly first: number
  readonly last: number
  /** The first row began on the page before; the last one goes on on the next page. */
  readonly isContinued: boolean
  readonly isSplit: boolean
  readonly x: number
  /** Where the table could begin. */
  readonly boxTop: number
  /** Of the first row; repeated headings stand above it. */
  readonly top: number
  readonly bottom: number
  readonly xLimit: number
  readonly yLimit: number
  /** Counted from the document's start. */
  readonly page: number
  /** Where the repeated headings begin; undefined where there are none. */
  readonly headingTop: number | undefined
  /** The rows on which the end of the page depends. */
  readonly firstSeen: number
  readonly lastSeen: number
  /** Lines in these rows refer to footnotes, which are placed anew with every layout of the page. */
  readonly holdsNotes: boolean
}

/** What layout has made of a table, and which of it is out of date. */
export class TableLayoutState {
  /** Rises with every change of formatting and structure. */
  version = 0
  /** Where cells stand in the grid and which are merged is known. */
  isStructureKnown = false
  columnCount = 0
  /** The computed column widths, in mm, and their sums: entry i is the left edge of column i. */
  grid: readonly number[] = []
  edges: readonly number[] = [0]
  /** What the widths were computed from, and the columns in which a cell states its width. */
  bounds: ColumnBounds | undefined = undefined
  stated: ReadonlySet<number> = new Set()
  pages: TablePage[] = []
  /** Of headings that are shown again; undefined while none are, or what they show is out of date. */
  headingCopies: HeadingCopies | undefined = undefined
  /** Cells whose text has changed since the last layout. */
  readonly changedCells = new Set<CDocTableCell>()
  /** Those whose widths the columns do not know yet. */
  readonly unmeasured = new Set<CDocTableCell>()
  /** For which styles and fonts the table was laid out. */
  formatting: TableFormatting | undefined = undefined
  fontsVersion = -1
  /** All rows have to be looked at. */
  isStale = true
  /** The page before was filled anew up to its end, which leaves traces in the rows behind it. */
  isSpoiled = false
  /** What the grid was computed for. */
  room: TableRoom | undefined = undefined
  gridBounds: ColumnBounds | undefined = undefined
  gridVersion = -1

  forget(): void {
    this.version++
    this.isStructureKnown = false
    this.bounds = undefined
    this.isStale = true
  }
}
