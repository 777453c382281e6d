import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import type { CellFormat } from '../format/cell-format'
import { CellRectangle, lastSheetColumn } from './cell-rectangle'
import type { Cell } from './cells/cell'
import type { CellWalk, Visit, VisitExisting } from './cells/cell-access'
import { CellColumnStore } from './cells/cell-column-store'
import {
  changeCell,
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

/** One sheet of a workbook. The work on it stands in the modules beside this one, as functions that take the sheet first. */
export class Worksheet implements RegisteredObject, FormattedSheet {
  readonly workbook: Workbook
  /** It stays when the sheet is renamed or moved. */
  readonly id: string
  /** The sheet's place in the workbook. */
  index: number
  name: string
  isHidden = false
  readonly selection = new SheetSelection()

  readonly rows = new RowStore()
  /** Holds for rows without a record. */
  readonly allRows = new SheetRow(-1)
  /** By column; most have none. */
  readonly columns: (SheetColumn | undefined)[] = []
  /** Holds for columns without a record. */
  readonly allColumns = new SheetColumn(-1)
  readonly format = new SheetFormat(this)
  /** While true, rows and columns that get a size leave the marks of closed groups as they are. */
  keepsCollapsedMarks = false
  properties: Readonly<SheetProperties> = new SheetProperties()
  /** How the sheet is shown; files can hold several, of which the first one counts. */
  views: readonly Readonly<SheetViewRecord>[] = [new SheetViewRecord()]

  /** They never overlap. */
  readonly merges = new SheetRangeSet()
  /** The first of several that have a cell counts. */
  readonly hyperlinks = new SheetRangeSet<Readonly<SheetHyperlink>>()
  /** Those on the workbook, too, stand on a sheet. The first of several that have a cell counts. */
  comments: readonly Readonly<CommentData>[] = []
  /** They never overlap. */
  tables: readonly Readonly<TablePart>[] = []
  /** What has not been looked at closely holds little: `findPivotTable` answers whole ones. They never overlap. */
  pivotTables: readonly Readonly<PivotTable>[] = []
  slicers: readonly Readonly<SlicerInfo>[] = []
  /** The filter that belongs to no table. */
  autoFilter: Readonly<AutoFilterModel> | undefined
  readonly autoFilters = new AutoFilterManager(this)
  /** How cells outside of filters and tables were sorted last. */
  sortState: Readonly<SortState> | undefined
  sparklineGroups: readonly Readonly<SparklineGroup>[] = []
  pageOptions: Readonly<PageOptions> = defaultPageOptions
  headerFooter: Readonly<HeaderFooterRecord> = new HeaderFooterRecord()
  headerFooterPictures: readonly Readonly<HeaderFooterPicture>[] = []
  /** Each has an id and a priority; they are changed by the functions of `cond-format-list`. */
  conditionalFormats: readonly Readonly<CondFormatRule>[] = []
  /** Their cells don't overlap. They are changed by the functions of `validation-list`. */
  validations: readonly Readonly<ValidationRule>[] = []
  namedViews: readonly Readonly<NamedSheetView>[] = []
  /** Of the named view that is in force. */
  activeNamedViewId: string | undefined
  protection: Readonly<SheetProtectionInfo> | undefined
  passwordRanges: readonly Readonly<UserProtectedRange>[] = []
  /** Hashes of the passwords that were given since the workbook was opened. */
  readonly unlockedPasswords = new Set<string>()
  userAccessRanges: readonly Readonly<UserAccessRange>[] = []
  /** A watch each. */
  watchedCells: readonly CellRectangle[] = []
  dataTables: readonly DataTable[] = []
  readonly rowBreaks = new PageBreakList()
  readonly columnBreaks = new PageBreakList()
  timelines: readonly Readonly<Timeline>[] = []
  readonly drawings: SheetDrawings

  /** What table styles and rules make of the cells; `resolveCellFormat` answers how a cell looks. */
  readonly formattingLayers = new SheetFormattingLayers()
  private areFormatsOutdated = true

  /** By column; those without cells may have none. */
  readonly cellColumns: (CellColumnStore | undefined)[] = []
  /** While true, no traversal visits hidden rows. */
  skipsHiddenRows = false
  private hiddenColumns: HiddenLineList | undefined
  /** Undefined after rows or columns with cells were won or lost. */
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

  /** Undefined when the text is no address in A1 style. */
  getRangeByAddress(address: string): Range | undefined {
    const rectangle = CellRectangle.fromA1(address)
    return rectangle && new Range(this, rectangle)
  }

  /** Whether the sheet's protection forbids this; without a kind, whether the sheet is protected. */
  isForbidden(kind?: ProtectionKind): boolean {
    return isForbidden(this, kind)
  }

  /** Whether some of these cells, or any of the sheet, may be edited by others only. */
  touchesDeniedUserRange(ranges?: CellRectangle | readonly CellRectangle[]): boolean {
    return touchesDeniedUserRange(this, ranges)
  }

  /** See the function of this name. */
  editProtectedRange(
    from: Readonly<UserAccessRange> | undefined,
    to: Readonly<UserAccessRange> | undefined,
  ): Readonly<UserAccessRange> | boolean {
    return editProtectedRange(this, from, to)
  }

  /** The pivot table that has the cell, also as one of its page fields. Its own cells are `location.ref`. */
  getPivotTableAt(row: number, column: number): Readonly<PivotTable> | undefined {
    return sheetSeams.getPivotTableAt(this, row, column)
  }

  /** The merged area that has the cell. */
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

  /** The column's record, which it has from now on, to be changed; a new one is like all columns. */
  getColumn(column: number): SheetColumn {
    const record = this.columns[column] ?? this.allColumns.copyFor(column)
    this.putColumn(column, record)
    return record
  }

  /** Without a record, the column is like all columns. */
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

  /** A table, its style or a rule has changed. */
  formatsOutdated(): void {
    this.areFormatsOutdated = true
  }

  prepareFormatting(): void {
    if (!this.areFormatsOutdated) return
    this.areFormatsOutdated = false
    fillFormattingLayers(this)
  }

  // Cells. A callback may ask for any cell again, and gets the same accessor for one that is open.

  /** One past the last row with a cell. */
  get cellRowCount(): number {
    return this.getCellExtent().rows
  }

  /** One past the last column with a cell. */
  get cellColumnCount(): number {
    return this.getCellExtent().columns
  }

  private getCellExtent(): { readonly rows: number; readonly columns: number } {
    return (this.cellExtent ??= {
      rows: this.cellColumns.reduce((count, store) => Math.max(count, (store?.lastRow ?? -1) + 1), 0),
      columns: this.cellColumns.findLastIndex(store => store !== undefined && store.lastRow >= 0) + 1,
    })
  }

  /** The column's cells, which it has from now on even if it is empty. */
  getCellColumn(column: number): CellColumnStore {
    while (this.cellColumns.length < column) this.cellColumns.push(undefined)
    return (this.cellColumns[column] ??= new CellColumnStore(() => {
      this.cellExtent = undefined
    }))
  }

  /** Columns come in front of this one, without cells and records. Those that leave the sheet are lost. */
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

  /** Calls back with undefined when there is no cell. */
  visitCell<Result>(row: number, column: number, visit: (cell: Cell | undefined) => Result): Result {
    return visitCell(this, row, column, visit)
  }

  /** Calls back with the cell, a blank one where there is none, which is kept when something changes in it. */
  changeCell<Result>(row: number, column: number, change: (cell: Cell) => Result): Result {
    return changeCell(this, row, column, change)
  }

  /** Every position, row by row; a missing cell comes as a blank one, which is kept when the callback changes it. */
  visitEveryCell<Result>(range: CellRectangle, visit: Visit<Cell, Result>): Result | undefined {
    return visitEveryCell(this, range, visit)
  }

  /** Every position up to the end of the sheet's data, row by row. */
  visitPositions<Result>(range: CellRectangle, visit: Visit<Cell | undefined, Result>): Result | undefined {
    return visitPositions(this, range, visit)
  }

  /** The cells that there are, row by row and from left to right. Without `visit`, the rows alone. */
  visitExistingCells<Result>(
    range: CellRectangle,
    visit: VisitExisting<Cell, Result> | undefined,
    walk?: CellWalk<Result>,
  ): Result | undefined {
    return visitExistingCells(this, range, visit, walk)
  }

  /** The cells that there are, column by column and downwards: the quicker way when the order does not matter. */
  visitExistingByColumn<Result>(
    range: CellRectangle,
    visit: VisitExisting<Cell, Result>,
    walk?: Pick<CellWalk<Result>, 'skipHiddenRows'>,
  ): Result | undefined {
    return visitExistingByColumn(this, range, visit, walk)
  }
}
