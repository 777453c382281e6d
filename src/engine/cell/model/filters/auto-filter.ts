import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { list, nested, record } from '../../../common/base/records/records'
import { CellRectangle } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import { registerRowFilter } from '../filtered-rows'
import { rectangle } from '../rectangle-kinds'
import { setRowsHidden } from '../sheet-sizes'
import type { Worksheet } from '../worksheet'
import { FilterColumn } from './filter-column'
import { numberOf } from './filtered-cell'
import { SortState } from './sort-state'

/** The filter of a sheet, or of one of its tables. */
export class AutoFilterModel extends record({
  /** The filtered cells; the first row has the headers. */
  ref: rectangle,
  /** In any order; most columns have none. */
  filterColumns: list(nested(FilterColumn)),
  sortState: nested(SortState),
}) {
  /** Some column has conditions. */
  isApplied(): boolean {
    return this.filterColumns?.some(column => !column.isFree) ?? false
  }
}

export interface FilterSummary {
  readonly shownRows: number
  readonly dataRows: number
  /** The first row that was hidden or shown; undefined when none was. */
  readonly firstChanged: number | undefined
}

/** The column's filter with the limits that follow from its cells as they are now. */
export function withCurrentLimits(
  sheet: Worksheet,
  { ref }: Readonly<AutoFilterModel>,
  column: Readonly<FilterColumn>,
): Readonly<FilterColumn> {
  const numbers: number[] = []
  visitColumn(sheet, ref, column, cell => {
    const number = numberOf(cell)
    if (number !== undefined) numbers.push(number)
  })
  return column.withLimitsOf(numbers)
}

/**
 * Hides and shows the rows of a filter: those that stay after the filters of the other columns are left to `applied`. Without it
 * all columns of the filter decide.
 */
export function applyFilter(
  sheet: Worksheet,
  filter: Readonly<AutoFilterModel>,
  applied?: Readonly<FilterColumn>,
): FilterSummary {
  const { ref } = filter
  if (!ref) return { shownRows: 0, dataRows: 0, firstChanged: undefined }
  const others = (filter.filterColumns ?? []).filter(({ colId }) => colId !== applied?.colId)
  const isHidden = new Uint8Array(ref.height - 1)
  for (const column of applied ? [...others, applied] : others) hideRows(sheet, ref, column, isHidden)
  const firstRow = ref.r1 + 1
  let firstChanged: number | undefined
  let run: { readonly first: number; readonly isHidden: boolean; hasChanged: boolean } | undefined
  const endRun = (end: number): void => {
    if (run?.hasChanged) setRowsHidden(sheet, run.isHidden, run.first, end - 1)
  }
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    isHidden.forEach((flag, i) => {
      const row = firstRow + i
      const hides = flag === 1
      if (run?.isHidden !== hides) {
        endRun(row)
        run = { first: row, isHidden: hides, hasChanged: false }
      }
      if (sheet.isRowHidden(row) === hides) return
      run.hasChanged = true
      firstChanged ??= row
    })
    endRun(ref.r2 + 1)
  })
  const shownRows = isHidden.reduce((count, flag) => count + 1 - flag, 0)
  return { shownRows, dataRows: isHidden.length, firstChanged }
}

/** Marks the data rows that the column hides. */
function hideRows(sheet: Worksheet, ref: CellRectangle, column: Readonly<FilterColumn>, isHidden: Uint8Array): void {
  if (column.isFree) return
  const test = column.createTest(sheet.workbook.theme)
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

/** The cells that there are below the header. */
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
  return hasInFiltered(sheet.autoFilter, row) || sheet.tables.some(({ autoFilter }) => hasInFiltered(autoFilter, row))
})
