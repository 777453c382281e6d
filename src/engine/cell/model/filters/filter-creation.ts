/** Adds a filter to a range, or turns the range into a table. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { detectHeaderRow } from '../fill/header-detection'
import { Range } from '../range/range'
import { unmergeCells } from '../range/range-merge'
import { refuseContentsByFollowers } from '../range/refused-contents'
import { insertCells } from '../structure/insert-delete'
import { hasArrayFormula } from '../structure/structure-checks'
import { replaceSheetFilter, replaceTable } from '../tables/table-changes'
import { columnNamesFromHeader } from '../tables/table-column-names'
import { TablePart, TableStyleInfo } from '../tables/table-part'
import type { Worksheet } from '../worksheet'
import { AutoFilterModel } from './auto-filter'
import type { FilterOwner } from './auto-filter-manager'
import { currentRegion, listInColumns } from './current-region'
import { showFilteredRows } from './filter-rows'
import { FilterColumn } from './filter-column'
import { removeFiltersInRange } from './filter-removal'
import { readList } from './list-rows'
import { isFree } from './table-structure'
import { writeTableCells } from './totals-row'

/** Contents of the dialog that adds a filter or a table. */
export interface AddFilterOptions {
  /** Reference to the cells, or the name of an existing table. */
  readonly range: string
  readonly hasHeader: boolean
}

/**
 * Returns the suggested contents of the dialog that adds a filter or a table. `text` is a reference to the cells. If it
 * doesn't refer to a single range, `selected` is used. Returns false if a filter is to be added inside a table, because
 * tables have their own.
 */
export function rangeForAddDialog(
  sheet: Worksheet,
  selected: CellRectangle,
  text = '',
  asTable = false,
): AddFilterOptions | false {
  const named = text === '' ? [] : getRangesOfReference(text, sheet)
  const referredRange = named.length === 1 ? named[0]!.rectangle : undefined
  const range = referredRange ?? selected
  const owner = sheet.autoFilters.findByRange(range)
  const whole =
    !referredRange && (range.isOneCell() || isOneArea(sheet, range)) ? filledListAround(sheet, range) : range
  if (!asTable) {
    if (owner?.table) return false
    const filtered = owner?.ref ?? whole
    return { range: filtered.toA1(), hasHeader: detectHeaderRow(sheet, filtered) }
  }
  if (owner?.table) return { range: owner.table.name, hasHeader: false }
  return { range: ReferenceParser.sheetRangeText(sheet.name, headedRange(sheet, whole)), hasHeader: false }
}

/** Returns the connected block of filled cells around `cells`, from its names on and without totals below it. */
const filledListAround = (sheet: Worksheet, cells: CellRectangle): CellRectangle =>
  readList(sheet, currentRegion(sheet, cells), cells).range

function isOneArea({ merges }: Worksheet, range: CellRectangle): boolean {
  return merges.at(range.r1, range.c1)?.range.isEqual(range) === true
}

/**
 * Reduces a range to the columns with headers, if these are next to each other. A title above a full row of headers is
 * left out.
 */
function headedRange(sheet: Worksheet, range: CellRectangle): CellRectangle {
  const { r1, c1, c2, r2, width, height } = range
  const filledColumns = (row: number): readonly number[] => {
    const columns: number[] = []
    sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
      if (!cell.isEmpty()) columns.push(cell.column)
    })
    return columns
  }
  const headers = filledColumns(r1)
  const [first = c1, last = c2] = [headers[0], headers.at(-1)]
  const hasFullRowBelow = height > 2 && filledColumns(r1 + 1).length === width
  const isTitle = hasFullRowBelow && headers.length === 1 && width > 1
  if (headers.length === last - first + 1 && !isTitle) return new CellRectangle(first, r1, last, r2)
  return hasFullRowBelow ? new CellRectangle(c1, r1 + 1, c2, r2) : range
}

interface FilterTarget {
  readonly range: CellRectangle
  /** Whether a header row has to be inserted. `range` is one row longer than `before` in that case. */
  readonly addsHeaderRow: boolean
  readonly before: CellRectangle
  readonly existing: FilterOwner | undefined
}

/**
 * Returns the cells that get a filter or become a table. `header` is the result of the dialog, or whether the range has
 * a header row.
 */
export function rangeForAdd(
  sheet: Worksheet,
  selected: CellRectangle,
  header: boolean | AddFilterOptions = true,
  asTable = false,
): FilterTarget {
  const options = typeof header === 'boolean' ? undefined : header
  const chosenRange = options && getRangesOfReference(options.range, sheet)[0]?.rectangle
  const range = withinData(sheet, chosenRange ?? selected, asTable)
  const existing = sheet.autoFilters.findByRange(range)
  const isAlone = range.isOneCell() || (!asTable && isOneArea(sheet, range))
  const before = existing?.ref ?? (isAlone && !chosenRange ? filledListAround(sheet, range) : range)
  const addsHeaderRow = !(options?.hasHeader ?? header)
  const { c1, r1, c2, r2 } = before
  const withHeader = new CellRectangle(c1, r1, c2, Math.min(r2 + 1, lastSheetRow))
  return { range: addsHeaderRow ? withHeader : before, addsHeaderRow, before, existing }
}

/**
 * Cuts whole rows and columns to the data of the sheet. For a filter, any other range is cut as well, and whole columns
 * begin with the names of their list.
 */
function withinData(sheet: Worksheet, range: CellRectangle, asTable: boolean): CellRectangle {
  const { c1, r1, c2, r2 } = range
  if (asTable && r2 < lastSheetRow && c2 < lastSheetColumn) return range
  const [lastRow, lastColumn] = [sheet.cellRowCount - 1, sheet.cellColumnCount - 1]
  const inside = range.intersection(new CellRectangle(0, 0, lastColumn, lastRow))
  if (inside && !asTable && r2 === lastSheetRow) {
    const list = readList(sheet, listInColumns(sheet, range) ?? inside, range).range
    return new CellRectangle(inside.c1, list.r1, inside.c2, list.r2)
  }
  if (inside) return inside
  // A table made from whole columns next to the data ends with the last row of the data.
  const rows = r2 < lastSheetRow ? r2 : Math.max(r1, lastRow)
  return new CellRectangle(c1, r1, c2 < lastSheetColumn ? c2 : Math.max(c1, lastColumn), rows)
}

interface TableOptions {
  readonly withoutFilter?: boolean
  readonly displayName?: string
  /** Table whose columns, header and totals rows, and style options are copied. */
  readonly source?: Readonly<TablePart>
}

/**
 * Turns the range into a table if `styleName` is given. Otherwise the range gets the filter of the sheet, unless the
 * sheet already has one.
 */
export function addFilterOrTable(
  sheet: Worksheet,
  range: CellRectangle,
  styleName?: string,
  { withoutFilter = false, displayName, source }: TableOptions = {},
): void {
  if (styleName === undefined) {
    if (!sheet.autoFilter)
      replaceSheetFilter(sheet, new AutoFilterModel({ ref: range, ...mergedHeaders(sheet, range) }))
    return
  }
  const { headerRowCount, totalsRowCount } = source ?? {}
  const style = source?.tableStyleInfo?.copy() ?? new TableStyleInfo({ showRowStripes: true })
  style.name = styleName
  const table = new TablePart({
    ref: range,
    displayName: displayName ?? sheet.workbook.dependencyGraph.nextTableName(),
    tableStyleInfo: style,
    headerRowCount,
    totalsRowCount,
    columns: source?.columns ?? columnNamesFromHeader(sheet, range),
  })
  if (!withoutFilter) table.autoFilter = new AutoFilterModel({ ref: table.filterRange })
  replaceTable(sheet, undefined, table)
}

/**
 * Adds filter buttons to the header row of a table, or removes them. Removing them shows all rows that the table had
 * filtered.
 */
export function setTableButtons(sheet: Worksheet, table: Readonly<TablePart>, isOn: boolean): void {
  const { autoFilter: before } = table
  if (isOn === (before !== undefined)) return
  const autoFilter = isOn ? new AutoFilterModel({ ref: table.filterRange }) : undefined
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    replaceTable(sheet, table, Object.assign(table.copy(), { autoFilter }))
    if (before?.ref && before.isApplied()) showFilteredRows(sheet, before.ref)
  })
}

/**
 * Returns column settings that hide the filter buttons of merged header cells. Each merged area keeps only its last
 * button, or none if it covers a whole row of the sheet.
 */
function mergedHeaders(sheet: Worksheet, { r1, c1, c2 }: CellRectangle): Pick<AutoFilterModel, 'filterColumns'> {
  const filterColumns: FilterColumn[] = []
  for (let column = c1; column <= c2; column++) {
    const area = sheet.getMergedArea(r1, column)
    const isCovered = area !== undefined && area.c2 !== column && column !== c2
    const isWholeRow = area?.c1 === 0 && area.c2 === lastSheetColumn && column !== c1
    if (isCovered || isWholeRow) filterColumns.push(new FilterColumn({ colId: column - c1, showButton: false }))
  }
  return { filterColumns: filterColumns.length > 0 ? filterColumns : undefined }
}

/**
 * Turns the target into a table. Its header cells become texts, so that they are the same as the column names, and
 * merged areas are split. Returns `No`, or an error if the table can't be created. The caller then has to revert the
 * action.
 */
export function makeTable(sheet: Worksheet, target: FilterTarget, styleName: string): ErrorId {
  const { addsHeaderRow, before } = target
  const { c1, r1, c2, r2, height } = target.range
  // A table has at least one data row.
  const range = height > 1 ? target.range : new CellRectangle(c1, r1, c2, r2 + 1)
  return sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    // Rows that are added below `before` don't need a check, because the cells there are moved down.
    const refusal = refuseTable(sheet, before)
    if (refusal !== undefined) return refusal
    unmergeCells(new Range(sheet, before))
    removeFiltersInRange(sheet, before)
    if (addsHeaderRow) {
      const error = insertCells(sheet, new CellRectangle(c1, r1, c2, r1), 'down')
      if (error) return error
    }
    if (height === 1 && !isFree(sheet, new CellRectangle(c1, r2 + 1, c2, r2 + 1))) {
      const error = insertCells(sheet, new CellRectangle(c1, r2 + 1, c2, r2 + 1), 'down')
      if (error) return error
    }
    addFilterOrTable(sheet, range, styleName)
    const table = sheet.tables.find(({ ref }) => ref?.isEqual(range))
    if (table) writeTableCells(sheet, table)
    return c_oZylError.ID.No
  })
}

function refuseTable(sheet: Worksheet, range: CellRectangle): ErrorId | undefined {
  const { ArrayFormulaCutError, DataRangeError, SheetFilterOverlapError } = c_oZylError.ID
  if (sheet.tables.some(({ ref }) => ref?.intersects(range))) return DataRangeError
  const filtered = sheet.autoFilter?.ref
  if (filtered?.intersects(range) && !range.contains(filtered)) return SheetFilterOverlapError
  return hasArrayFormula(sheet, range) ? ArrayFormulaCutError : refuseContentsByFollowers(sheet, range)
}
