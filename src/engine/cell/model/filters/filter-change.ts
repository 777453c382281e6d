/**
 * A filter gets other conditions, and rows hide and show. This is one change, and its replay looks at no cell: tomorrow, the filter
 * "yesterday" would leave other rows.
 */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { nested, record } from '../../../common/base/records/records'
import type { CellRectangle } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { moveRange } from '../history/data-transforms'
import { AutoFilterChangeData, FilterButtonData } from '../history/undo-data'
import { tellOfLines } from '../lines/line-changes'
import { clearCollapsedMarks } from '../lines/sheet-outline'
import { applySheetFilter, withMovedFilter } from '../tables/table-changes'
import { keyOf } from '../tables/table-column-names'
import type { Worksheet } from '../worksheet'
import { AutoFilterModel } from './auto-filter'
import { RowSet, rowSet } from './row-set'

export class FilterChangeData extends record({
  /** The filtered cells, the table, and the button of the column that was filtered. */
  place: nested(AutoFilterChangeData),
  /** Neither is there when only rows change. */
  from: nested(AutoFilterModel),
  to: nested(AutoFilterModel),
  hidden: rowSet,
  shown: rowSet,
  /** Of all these rows, those that had no record before. */
  created: rowSet,
}) {
  transform(sheetId: string, places: PlaceMap): FilterChangeData {
    const { place, from, to, hidden, shown, created } = this
    const move = (range: CellRectangle): CellRectangle => moveRange(range, sheetId, places)
    const moveRows = (rows: RowSet | undefined) => rows?.map(row => places.row(sheetId, row))
    const moved = new FilterChangeData({
      place: place?.transform(sheetId, places),
      from: from && withMovedFilter(from, move),
      to: to && withMovedFilter(to, move),
      hidden: moveRows(hidden),
      shown: moveRows(shown),
      created: moveRows(created),
    })
    return moved.isEqual(this) ? this : moved
  }
}

/** Other conditions for a filter. */
export interface FilterStep {
  readonly kind: ChangeKind<FilterChangeData>
  /** Undefined for the filter that belongs to no table. */
  readonly tableName: string | undefined
  /** Of the button, when one column was filtered. */
  readonly cellId?: string
  readonly from: Readonly<AutoFilterModel> | undefined
  readonly to: Readonly<AutoFilterModel>
}

/**
 * Hides the rows for which `isHidden` has a 1 and shows the others, from the row `first` on. Answers the first row that changed.
 * Without a step only rows change.
 */
export function recordFilterChange(
  sheet: Worksheet,
  range: CellRectangle,
  first: number,
  isHidden: Uint8Array,
  step?: FilterStep,
): number | undefined {
  const { history } = sheet.workbook
  const last = first + isHidden.length - 1
  const changes = (row: number, hides: number): boolean =>
    isHidden[row - first] === hides && sheet.isRowHidden(row) !== (hides === 1)
  const hidden = RowSet.collect(first, last, row => changes(row, 1))
  const shown = RowSet.collect(first, last, row => changes(row, 0))
  const firstChanged = Math.min(hidden?.first ?? Infinity, shown?.first ?? Infinity)
  const hasChanged = firstChanged < Infinity
  if (!hasChanged && (!step || step.from?.isEqual(step.to))) return undefined
  const { kind = ZylCH.AutoFilter.RowsFiltered, tableName, cellId, from, to } = step ?? {}
  const isNew = (row: number): boolean => (hidden?.has(row) || shown?.has(row)) === true && !sheet.rows.load(row)
  const button = new FilterButtonData({ cellId, tableName })
  const data = new FilterChangeData({
    place: new AutoFilterChangeData({ range, button }),
    ...{ from, to, hidden, shown },
    created: hasChanged ? RowSet.collect(firstChanged, last, isNew) : undefined,
  })
  history.runAction(ActionDescription.Unnamed, () => {
    applyFilterChange(sheet, data, false)
    history.addChange(kind, sheet.id, range, data)
    if (shown) clearCollapsedMarks(sheet, { areRows: true, first: shown.first, last: shown.last })
  })
  return hasChanged ? firstChanged : undefined
}

/** For undo, redo and others' changes too. */
export function applyFilterChange(sheet: Worksheet, data: FilterChangeData, isUndo: boolean): void {
  const { place, from, to, hidden, shown, created } = data
  const filter = isUndo ? from : to
  const { autoFilters, workbook } = sheet
  if (from || to) putFilter(sheet, place?.button?.tableName, filter)
  if (place?.range && (from?.isApplied() ?? false) !== (to?.isApplied() ?? false)) {
    // Other rows that are hidden there count as filtered from now on, or no more: subtotals change.
    workbook.changedLines.add(sheet, { areRows: true, first: place.range.r1 }, { isHiding: true })
  }
  if (autoFilters.baseRows && workbook.isReplaying) {
    // The sheet shows a named view: the change was made without it.
    const [added, removed] = isUndo ? [shown, hidden] : [hidden, shown]
    const { first, last } = autoFilters.baseRows
    const [start, end] = [added?.first ?? first, added?.last ?? last]
    autoFilters.baseRows =
      RowSet.collect(Math.min(first, start), Math.max(last, end), row => {
        return added?.has(row) || (autoFilters.baseRows!.has(row) && !removed?.has(row))
      }) ?? new RowSet(0, new Uint8Array())
    return
  }
  setHidden(sheet, hidden, !isUndo)
  setHidden(sheet, shown, isUndo)
  if (isUndo) created?.forEachRun((first, last) => sheet.rows.records.clearRows(first, last + 1))
  const changed = [hidden, shown].filter(rows => rows !== undefined)
  if (changed.length === 0) return
  const first = Math.min(...changed.map(rows => rows.first))
  const last = Math.max(...changed.map(rows => rows.last))
  tellOfLines(sheet, { areRows: true, first, last }, true)
}

function setHidden({ rows, allRows }: Worksheet, changed: RowSet | undefined, isHidden: boolean): void {
  const row = allRows.newRow(-1)
  row.hidden = isHidden
  changed?.forEach(index => {
    if (rows.setHidden(index, isHidden)) return
    row.index = index
    rows.store(row)
  })
}

function putFilter(
  sheet: Worksheet,
  tableName: string | undefined,
  autoFilter: Readonly<AutoFilterModel> | undefined,
): void {
  if (tableName === undefined) return applySheetFilter(sheet, autoFilter)
  const key = keyOf(tableName)
  sheet.tables = sheet.tables.map(table =>
    keyOf(table.name) === key ? Object.assign(table.copy(), { autoFilter }).share() : table,
  )
  sheet.workbook.tableCallbacks.onFilterInfo()
}
