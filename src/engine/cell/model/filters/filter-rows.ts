/** Finds, hides and shows the rows that don't match the filters of a sheet. */
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import { registerRowFilter } from '../lines/filtered-rows'
import type { Worksheet } from '../worksheet'
import type { AutoFilterModel } from './auto-filter'
import { activeView } from './auto-filter-manager'
import { withCurrentTexts } from './current-values'
import { type FilterStep, recordFilterChange } from './filter-change'
import type { FilterColumn } from './filter-column'
import { numberOf } from './filtered-cell'
import type { RowSet } from './row-set'

export interface FilterSummary {
  readonly shownRows: number
  readonly dataRows: number
  /** First row that was hidden or shown, or undefined if no row has changed. */
  readonly firstChanged: number | undefined
}

/** Returns the column's filter with limits that are recalculated from the current cells. */
export function withCurrentLimits(
  sheet: Worksheet,
  { ref }: Readonly<AutoFilterModel>,
  column: Readonly<FilterColumn>,
): Readonly<FilterColumn> {
  if (!column.top10 && !column.dynamicFilter) return column
  const numbers: number[] = []
  visitColumn(sheet, ref, column, cell => {
    const number = numberOf(cell)
    if (number !== undefined) numbers.push(number)
  })
  return column.withLimitsOf(numbers)
}

/**
 * Hides and shows the rows of a filter. `applied` replaces the filter's settings for one column. If `step` is given,
 * the change of the stored filter is recorded as well.
 */
export function applyFilter(
  sheet: Worksheet,
  filter: Readonly<AutoFilterModel>,
  applied?: Readonly<FilterColumn>,
  step?: FilterStep,
): FilterSummary {
  const { ref } = filter
  if (!ref) return { shownRows: 0, dataRows: 0, firstChanged: undefined }
  const others = (filter.filterColumns ?? []).filter(({ colId }) => colId !== applied?.colId)
  const isHidden = new Uint8Array(Math.max(0, lastFilteredRow(sheet, ref) - ref.r1))
  for (const column of applied ? [...others, applied] : others) hideRows(sheet, ref, column, isHidden)
  keepHiddenByOthers(sheet, ref.r1 + 1, isHidden, ref)
  const firstChanged = recordFilterChange(sheet, ref, ref.r1 + 1, isHidden, step)
  const shownRows = isHidden.reduce((count, flag) => count + 1 - flag, 0)
  return { shownRows, dataRows: isHidden.length, firstChanged }
}

/** Hides and shows the rows of a filter whose range has changed. Its numbers can have got another format meanwhile. */
export function reapplyFilter(sheet: Worksheet, filter: Readonly<AutoFilterModel>): void {
  applyFilter(sheet, withCurrentTexts(sheet, filter))
}

/**
 * Returns the last row that a filter can hide. If the filter covers all rows of the sheet, the unused rows at the end
 * are never hidden.
 */
function lastFilteredRow(sheet: Worksheet, { r1, r2 }: CellRectangle): number {
  return r2 < lastSheetRow ? r2 : Math.max(r1, sheet.cellRowCount - 1, sheet.rows.lastRow)
}

/**
 * Also marks the rows in `isHidden` that another filter hides. This is necessary because two tables can be side by side
 * in the same rows.
 */
function keepHiddenByOthers(sheet: Worksheet, first: number, isHidden: Uint8Array, ownRange?: CellRectangle): void {
  const end = first + isHidden.length
  for (const { filter } of sheet.autoFilters.owners) {
    const other = filter?.ref
    if (
      !other ||
      (ownRange && other.isEqual(ownRange)) ||
      !filter.isApplied() ||
      other.r2 < first ||
      other.r1 + 1 >= end
    )
      continue
    const hides = new Uint8Array(Math.max(0, lastFilteredRow(sheet, other) - other.r1))
    for (const column of withCurrentTexts(sheet, filter).filterColumns ?? []) hideRows(sheet, other, column, hides)
    const offset = first - other.r1 - 1
    isHidden.forEach((flag, i) => {
      if (flag === 0 && hides[i + offset] === 1 && sheet.isRowHidden(first + i)) isHidden[i] = 1
    })
  }
}

/** Shows rows whose filter was removed, unless another filter hides them. */
export function showFilteredRows(sheet: Worksheet, rows: CellRectangle): void {
  const isHidden = new Uint8Array(Math.max(0, Math.min(rows.r2, sheet.rows.lastRow) - rows.r1 + 1))
  keepHiddenByOthers(sheet, rows.r1, isHidden)
  recordFilterChange(sheet, rows, rows.r1, isHidden)
}

/**
 * Hides the rows of a filter that has moved with its cells from `before`. Rows hidden by the filter stay hidden at
 * their new positions. Rows that are new in the range are shown, whatever they contain.
 */
export function hideMovedRows(
  sheet: Worksheet,
  filter: Readonly<AutoFilterModel>,
  before: CellRectangle,
  hidden: RowSet | undefined,
): void {
  const { ref, filterColumns = [] } = filter
  if (!ref) return
  const hiddenByFilter = new Uint8Array(Math.max(0, lastFilteredRow(sheet, ref) - ref.r1))
  for (const column of filterColumns) hideRows(sheet, ref, column, hiddenByFilter)
  const first = Math.min(before.r1, ref.r1) + 1
  const last = Math.max(lastFilteredRow(sheet, before), ref.r1 + hiddenByFilter.length)
  const isHidden = new Uint8Array(Math.max(0, last - first + 1))
  hidden?.forEach(row => (isHidden[row - first] = hiddenByFilter[row - ref.r1 - 1] ?? 0))
  keepHiddenByOthers(sheet, first, isHidden, ref)
  recordFilterChange(sheet, ref, first, isHidden)
}

/**
 * Returns a function that tells whether the conditions of a filter hide a row between `first` and `last`. It returns
 * false for rows in a filtered range that are hidden for another reason.
 */
export function filterTest(sheet: Worksheet, first: number, last: number): (row: number) => boolean {
  const isHidden = new Uint8Array(Math.max(0, Math.min(last, sheet.rows.lastRow) - first + 1))
  keepHiddenByOthers(sheet, first, isHidden)
  return row => isHidden[row - first] === 1
}

/** Marks the data rows that the filter of a column hides with 1 in `isHidden`. */
export function hideRows(
  sheet: Worksheet,
  ref: CellRectangle,
  column: Readonly<FilterColumn>,
  isHidden: Uint8Array,
  test = column.createTest(sheet.workbook.theme),
): void {
  const { colId = 0 } = column
  if (column.isFree || colId < 0 || colId >= ref.width) return
  const areEmptyHidden = !test(undefined)
  let next = 0
  const passEmpty = (end: number): void => {
    if (areEmptyHidden) isHidden.fill(1, next, end)
    next = end + 1
  }
  visitColumn(sheet, ref, column, cell => {
    const i = cell.row - ref.r1 - 1
    passEmpty(i)
    if (!test(cell)) isHidden[i] = 1
  })
  passEmpty(isHidden.length)
}

/** Visits the existing cells of a column below its header. */
function visitColumn(
  sheet: Worksheet,
  ref: CellRectangle | undefined,
  { colId = 0 }: Readonly<FilterColumn>,
  visit: (cell: CellAccess) => void,
): void {
  if (!ref || colId < 0 || colId >= ref.width) return
  const column = ref.c1 + colId
  sheet.visitExistingByColumn(new CellRectangle(column, ref.r1 + 1, column, ref.r2), cell => {
    visit(cell)
  })
}

function hasInFiltered(filter: Readonly<AutoFilterModel> | undefined, row: number): boolean {
  const ref = filter?.ref
  return ref !== undefined && ref.r1 < row && row <= ref.r2 && filter!.isApplied()
}

registerRowFilter((sheet, row) => {
  if (!sheet.isRowHidden(row)) return false
  if (activeView(sheet)) return sheet.autoFilters.owners.some(({ filter }) => hasInFiltered(filter, row))
  return hasInFiltered(sheet.autoFilter, row) || sheet.tables.some(({ autoFilter }) => hasInFiltered(autoFilter, row))
})
