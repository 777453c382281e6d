import type { ColumnBounds, TableRoom } from './column-widths'
import type { HeadingCopies } from './heading-copies'
import type { CDocTableCell } from './table-cell'
import type { TableFormatting } from './table-formatting'

/**
 * The part of a table that is in one column of the text. Positions are in mm on the page, and rows are counted from the
 * table's first one.
 */
export interface TablePart {
  readonly first: number
  /** Last row of the part. It is one less than `first` if there is none. */
  readonly last: number
  /** Whether the first row began in the previous part. */
  readonly isContinued: boolean
  /** Whether the last row continues in the next part. */
  readonly isSplit: boolean
  readonly x: number
  /** Top of the area that was available for the table. */
  readonly boxTop: number
  /** Top of the first row. Repeated headings are above it. */
  readonly top: number
  readonly bottom: number
  readonly xLimit: number
  readonly yLimit: number
  /** Index of the page, counted from the document's start. */
  readonly page: number
  /** Top of the repeated headings, or undefined if there are none. */
  readonly headingTop: number | undefined
  /** First of the rows on which the end of the part depends. */
  readonly firstSeen: number
  /** Last of the rows on which the end of the part depends. */
  readonly lastSeen: number
  /** Whether lines in these rows refer to footnotes, which are placed again with every layout of the part. */
  readonly holdsNotes: boolean
}

/** The results of a table's layout, and which of them are out of date. */
export class TableLayoutState {
  /** Increases with every change of formatting or structure. */
  version = 0
  /** Whether the cells' grid columns and merged cells are up to date. */
  isStructureKnown = false
  columnCount = 0
  /** Computed column widths, in mm. */
  grid: readonly number[] = []
  /** Left edges of the columns and the right edge of the last one, in mm from the table's left edge. */
  edges: readonly number[] = [0]
  /** Bounds from which the column widths are computed. Undefined if they are out of date. */
  bounds: ColumnBounds | undefined = undefined
  /** Columns in which a cell states its width. */
  stated: ReadonlySet<number> = new Set()
  parts: TablePart[] = []
  /** Copies of headings for other parts. Undefined if none are shown, or if their contents are out of date. */
  headingCopies: HeadingCopies | undefined = undefined
  /** Cells whose text has changed since the last layout. */
  readonly changedCells = new Set<CDocTableCell>()
  /** Cells whose text has changed since the column widths were last computed. */
  readonly unmeasured = new Set<CDocTableCell>()
  /** Styles for which the table was laid out. */
  formatting: TableFormatting | undefined = undefined
  /** Version of the fonts for which the table was laid out. */
  fontsVersion = -1
  /** Whether all rows have to be checked. */
  isStale = true
  /**
   * Whether the previous part was laid out again up to its end, which can have changed the layout of the rows after it.
   */
  isSpoiled = false
  /** Room for which the grid was computed. */
  room: TableRoom | undefined = undefined
  /** Column bounds from which the grid was computed. */
  gridBounds: ColumnBounds | undefined = undefined
  /** Value of `version` for which the grid was computed. */
  gridVersion = -1

  forget(): void {
    this.version++
    this.isStructureKnown = false
    this.bounds = undefined
    this.isStale = true
  }
}
