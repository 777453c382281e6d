import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import type { CellFormat } from '../format/cell-format'
import { CellRectangle, lastSheetColumn } from './cell-rectangle'
import type { Cell } from './cells/cell'
import type { CellWalk, Visit, VisitExisting } from './cells/cell-access'
import { CellColumnStore } from './cells/cell-column-store'
import {
  changeCell,
  hasContents,
  visitCell,
  visitEveryCell,
  visitExistingByColumn,
  visitExistingCells,
  visitPositions,
} from './cells/cell-traversals'
import type { CommentData } from './comments/comment-data'
import type { DataTable } from './data-tables'
import type { AutoFilterModel } from './filters/auto-filter'
import { AutoFilterManager } from './filters/auto-filter-manager'
import type { SortState } from './filters/sort-state'
import { fillFormattingLayers } from './formatting-layers/format-sources'
import { SheetFormattingLayers, type FormattedSheet } from './formatting-layers/layers'
import { SheetDrawings } from './drawings/sheet-drawings'
import type { CondFormatRule } from './conditional/cond-format-rule'
import type { HeaderFooterPicture } from './page/header-footer-pictures'
import { HeaderFooterRecord } from './page/header-footer-record'
import { PageBreakList } from './page/page-break-list'
import { defaultPageOptions, type PageOptions } from './page/page-options'
import type { ProtectionKind, SheetProtectionInfo } from './protection/sheet-protection-info'
import type { UserAccessRange } from './protection/user-access-range'
import type { UserProtectedRange } from './protection/user-protected-range'
import type { SlicerInfo } from '../pivot/slicer/slicer-records'
import type { PivotTable } from '../pivot/table/pivot-table'
import { Range } from './range/range'
import { HiddenLineList } from './lines/hidden-line-list'
import { RowStore } from './lines/row-store'
import { SheetColumn, SheetRow } from './lines/rows-columns'
import { SheetFormat } from './sheet-format'
import type { SheetHyperlink } from './sheet-hyperlink'
import { editProtectedRange, isForbidden, touchesDeniedUserRange } from './protection/sheet-protection'
import { sheetSeams } from './sheet-seams'
import { SheetProperties } from './sheet-properties'
import { SheetRangeSet } from './sheet-range-set'
import { SheetSelection } from './sheet-selection'
import { SheetViewRecord } from './sheet-view-record'
import type { NamedSheetView } from './sheet-views/named-sheet-view'
import type { SparklineGroup } from './sparklines/sparkline-group'
import type { TablePart } from './tables/table-part'
import type { Timeline } from './timelines'
import type { ValidationRule } from './validation/validation-rule'
import type { Workbook } from './workbook'

/**
 * One sheet of a workbook. Most operations on it are functions in other modules of this folder, with the sheet as their
 * first parameter.
 */
export class Worksheet implements RegisteredObject, FormattedSheet {
  readonly workbook: Workbook
  /** Id that stays the same when the sheet is renamed or moved. */
  readonly id: string
  /** Position of the sheet in the workbook, from 0. */
  index: number
  name: string
  isHidden = false
  /** Whether the menus of other programs don't offer to show the hidden sheet. */
  isKeptOffMenus = false
  readonly selection = new SheetSelection()

  readonly rows = new RowStore()
  /** Properties of rows without a record. */
  readonly allRows = new SheetRow(-1)
  /** Column records by column index. Most columns have none. */
  readonly columns: (SheetColumn | undefined)[] = []
  /** Properties of columns without a record. */
  readonly allColumns = new SheetColumn(-1)
  readonly format = new SheetFormat(this)
  /** Whether the "collapsed" marks of groups stay unchanged when rows and columns are resized. */
  keepsCollapsedMarks = false
  properties: Readonly<SheetProperties> = new SheetProperties()
  /** Views of the sheet as its file stores them. Only the first one is used. */
  views: readonly Readonly<SheetViewRecord>[] = [new SheetViewRecord()]

  /** Merged areas. They never overlap. */
  readonly merges = new SheetRangeSet()
  /** Links on cells. If several contain a cell, the first one is used. */
  readonly hyperlinks = new SheetRangeSet<Readonly<SheetHyperlink>>()
  /**
   * Comments on cells and on the whole workbook, which are also stored on a sheet. If a cell has several, the first one
   * is used.
   */
  comments: readonly Readonly<CommentData>[] = []
  /** Tables of the sheet. They never overlap. */
  tables: readonly Readonly<TablePart>[] = []
  /**
   * Pivot tables of the sheet, which never overlap. They can be incomplete until they are needed: `findPivotTable`
   * returns a complete one.
   */
  pivotTables: readonly Readonly<PivotTable>[] = []
  slicers: readonly Readonly<SlicerInfo>[] = []
  /** Filter of the sheet that belongs to no table, or undefined. */
  autoFilter: Readonly<AutoFilterModel> | undefined
  readonly autoFilters = new AutoFilterManager(this)
  /** Last sorting of cells outside filters and tables, or undefined. */
  sortState: Readonly<SortState> | undefined
  sparklineGroups: readonly Readonly<SparklineGroup>[] = []
  pageOptions: Readonly<PageOptions> = defaultPageOptions
  headerFooter: Readonly<HeaderFooterRecord> = new HeaderFooterRecord()
  headerFooterPictures: readonly Readonly<HeaderFooterPicture>[] = []
  /**
   * Rules of conditional formatting, each with an id and a priority. Use the functions of `cond-format-list` to change
   * them.
   */
  conditionalFormats: readonly Readonly<CondFormatRule>[] = []
  /** Data validation rules, whose cells don't overlap. Use the functions of `validation-list` to change them. */
  validations: readonly Readonly<ValidationRule>[] = []
  /**
   * Whether selected cells don't show the messages of their validation rules. Undefined if the file doesn't specify
   * this.
   */
  hidesInputMessages: boolean | undefined
  namedViews: readonly Readonly<NamedSheetView>[] = []
  /** Id of the named view that is currently active, or undefined. */
  activeNamedViewId: string | undefined
  protection: Readonly<SheetProtectionInfo> | undefined
  passwordRanges: readonly Readonly<UserProtectedRange>[] = []
  /** Hashes of the passwords that the user has entered since the workbook was opened. */
  readonly unlockedPasswords = new Set<string>()
  userAccessRanges: readonly Readonly<UserAccessRange>[] = []
  /** Ranges whose values the user watches. Each range is one watch. */
  watchedCells: readonly CellRectangle[] = []
  dataTables: readonly DataTable[] = []
  readonly rowBreaks = new PageBreakList()
  readonly columnBreaks = new PageBreakList()
  timelines: readonly Readonly<Timeline>[] = []
  readonly drawings: SheetDrawings

  /**
   * Formats that come from table styles and conditional formatting. `resolveCellFormat` returns the resulting format of
   * a cell.
   */
  readonly formattingLayers = new SheetFormattingLayers()
  private areFormatsOutdated = true

  /** Cells by column index. Columns without cells may be undefined. */
  readonly cellColumns: (CellColumnStore | undefined)[] = []
  /** Whether every traversal of cells skips hidden rows. */
  skipsHiddenRows = false
  private hiddenColumns: HiddenLineList | undefined
  /** Cached number of rows and columns with cells, or undefined if it has to be counted again. */
  private cellExtent: { readonly rows: number; readonly columns: number } | undefined

  constructor(workbook: Workbook, index: number, id = objectRegistry.newId()) {
    this.workbook = workbook
    this.index = index
    this.id = id
    this.name = `Sheet${index + 1}`
    objectRegistry.register(this)
    this.drawings = new SheetDrawings(this)
  }

  get view(): Readonly<SheetViewRecord> {
    return this.views[0]!
  }

  set view(view: Readonly<SheetViewRecord>) {
    this.views = this.views.with(0, view)
  }

  getRangeByIndexes(r1: number, c1: number, r2 = r1, c2 = c1): Range {
    return new Range(this, new CellRectangle(c1, r1, c2, r2))
  }

  /** Returns the range with this address, or undefined if the text is not an address in A1 style. */
  getRangeByAddress(address: string): Range | undefined {
    const rectangle = CellRectangle.fromA1(address)
    return rectangle && new Range(this, rectangle)
  }

  /** Whether the sheet's protection forbids an operation. Without `kind`, whether the sheet is protected. */
  isForbidden(kind?: ProtectionKind): boolean {
    return isForbidden(this, kind)
  }

  /** Whether any of these cells can only be edited by other users. Without `ranges`, the whole sheet is checked. */
  touchesDeniedUserRange(ranges?: CellRectangle | readonly CellRectangle[]): boolean {
    return touchesDeniedUserRange(this, ranges)
  }

  /** Adds, changes or removes a protected range; see the function `editProtectedRange`. */
  editProtectedRange(
    from: Readonly<UserAccessRange> | undefined,
    to: Readonly<UserAccessRange> | undefined,
  ): Readonly<UserAccessRange> | boolean {
    return editProtectedRange(this, from, to)
  }

  /**
   * Returns the pivot table that contains the cell, even if the cell belongs to one of its page fields. `location.ref`
   * is the range without page fields.
   */
  getPivotTableAt(row: number, column: number): Readonly<PivotTable> | undefined {
    return sheetSeams.getPivotTableAt(this, row, column)
  }

  /** Returns the merged area that contains the cell, or undefined. */
  getMergedArea(row: number, column: number): CellRectangle | undefined {
    return this.merges.at(row, column)?.range
  }

  // Rows and columns

  isRowHidden(row: number): boolean {
    return this.rows.isHidden(row) ?? this.allRows.hidden
  }

  isColumnHidden(column: number): boolean {
    return (this.columns[column] ?? this.allColumns).hidden
  }

  /** Returns the column's record for changes. If there is none, creates it with the properties of all columns. */
  getColumn(column: number): SheetColumn {
    const record = this.columns[column] ?? this.allColumns.copyFor(column)
    this.putColumn(column, record)
    return record
  }

  /** Sets the column's record. If it is undefined, the column has the properties of all columns. */
  putColumn(column: number, record: SheetColumn | undefined): void {
    while (this.columns.length < column) this.columns.push(undefined)
    this.columns[column] = record
    this.hiddenColumns = undefined
  }

  countHiddenRows(first: number, end: number): number {
    return this.rows.countHidden(first, end, this.allRows.hidden)
  }

  countHiddenColumns(first: number, end: number): number {
    const areAllHidden = this.allColumns.hidden
    if (this.hiddenColumns?.areOthersHidden !== areAllHidden) {
      const hidden = this.columns.flatMap(column => (column && column.hidden !== areAllHidden ? column.index : []))
      this.hiddenColumns = new HiddenLineList(hidden, areAllHidden)
    }
    return this.hiddenColumns.count(first, end)
  }

  getRowFormat(row: number): CellFormat | undefined {
    return this.rows.records.hasRecord(row) ? this.rows.getFormat(row) : this.allRows.format
  }

  getColumnFormat(column: number): CellFormat | undefined {
    return (this.columns[column] ?? this.allColumns).format
  }

  /** Must be called when a table, its style or a conditional format has changed. */
  outdateFormats(): void {
    this.areFormatsOutdated = true
  }

  prepareFormatting(): void {
    if (!this.areFormatsOutdated) return
    this.areFormatsOutdated = false
    fillFormattingLayers(this)
  }

  // Cells. If a callback visits a cell that is already open, it gets the same accessor.

  /** Number of rows up to the last one with a cell. */
  get cellRowCount(): number {
    return this.getCellExtent().rows
  }

  /** Number of columns up to the last one with a cell. */
  get cellColumnCount(): number {
    return this.getCellExtent().columns
  }

  private getCellExtent(): { readonly rows: number; readonly columns: number } {
    return (this.cellExtent ??= {
      rows: this.cellColumns.reduce((count, store) => Math.max(count, (store?.lastRow ?? -1) + 1), 0),
      columns: this.cellColumns.findLastIndex(store => store !== undefined && store.lastRow >= 0) + 1,
    })
  }

  /** Returns the store for the column's cells, and creates it if necessary. */
  getCellColumn(column: number): CellColumnStore {
    while (this.cellColumns.length < column) this.cellColumns.push(undefined)
    return (this.cellColumns[column] ??= new CellColumnStore(() => {
      this.cellExtent = undefined
    }))
  }

  /** Inserts `count` empty columns in front of column `at`. Columns that are pushed off the sheet are lost. */
  insertColumnRecords(at: number, count: number): void {
    this.replaceColumnRecords(at, 0, count)
  }

  removeColumnRecords(at: number, count: number): void {
    this.replaceColumnRecords(at, count, 0)
  }

  private replaceColumnRecords(at: number, removed: number, inserted: number): void {
    for (const records of [this.cellColumns, this.columns] as unknown[][]) {
      const empty = new Array<undefined>(at < records.length ? inserted : 0).fill(undefined)
      records.splice(at, removed, ...empty)
      records.length = Math.min(records.length, lastSheetColumn + 1)
    }
    this.columns.forEach((column, index) => column && (column.index = index))
    this.cellExtent = undefined
    this.hiddenColumns = undefined
  }

  /** Calls `visit` with the cell, or with undefined if it doesn't exist, and returns the result. */
  visitCell<Result>(row: number, column: number, visit: (cell: Cell | undefined) => Result): Result {
    return visitCell(this, row, column, visit)
  }

  /**
   * Calls `change` with the cell and returns the result. If the cell doesn't exist, `change` gets a blank one, which is
   * only kept if it is changed.
   */
  changeCell<Result>(row: number, column: number, change: (cell: Cell) => Result): Result {
    return changeCell(this, row, column, change)
  }

  /**
   * Visits every position of the range, row by row. For a missing cell, `visit` gets a blank one, which is only kept if
   * it is changed.
   */
  visitEveryCell<Result>(range: CellRectangle, visit: Visit<Cell, Result>): Result | undefined {
    return visitEveryCell(this, range, visit)
  }

  /** Visits every position of the range up to the last row and column with cells, row by row. */
  visitPositions<Result>(range: CellRectangle, visit: Visit<Cell | undefined, Result>): Result | undefined {
    return visitPositions(this, range, visit)
  }

  /**
   * Visits the existing cells of the range, row by row and from left to right. If `visit` is undefined, only rows are
   * visited.
   */
  visitExistingCells<Result>(
    range: CellRectangle,
    visit: VisitExisting<Cell, Result> | undefined,
    walk?: CellWalk<Result>,
  ): Result | undefined {
    return visitExistingCells(this, range, visit, walk)
  }

  /**
   * Visits the existing cells of the range, column by column and from top to bottom. Faster than `visitExistingCells`.
   */
  visitExistingByColumn<Result>(
    range: CellRectangle,
    visit: VisitExisting<Cell, Result>,
    walk?: Pick<CellWalk<Result>, 'skipHiddenRows'>,
  ): Result | undefined {
    return visitExistingByColumn(this, range, visit, walk)
  }

  /** Whether a cell of the range has a value or a formula. Much faster than visiting the cells. */
  hasContents(range: CellRectangle): boolean {
    return hasContents(this, range)
  }
}
