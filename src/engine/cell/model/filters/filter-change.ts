/**
 * Records new conditions of a filter together with the rows that they hide and show. Repeating the change doesn't
 * evaluate cells, because a filter such as "yesterday" would match other rows tomorrow.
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
  /** Filtered cells, name of the table, and button of the filtered column. */
  target: nested(AutoFilterChangeData),
  /** Filter before the change. `from` and `to` are both undefined if only rows change. */
  from: nested(AutoFilterModel),
  to: nested(AutoFilterModel),
  hidden: rowSet,
  shown: rowSet,
  /** Rows among `hidden` and `shown` that had no row record before. */
  created: rowSet,
}) {
  transform(sheetId: string, places: PlaceMap): FilterChangeData {
    const { target, from, to, hidden, shown, created } = this
    const move = (range: CellRectangle): CellRectangle => moveRange(range, sheetId, places)
    const moveRows = (rows: RowSet | undefined) => rows?.map(row => places.row(sheetId, row))
    const moved = new FilterChangeData({
      target: target?.transform(sheetId, places),
      from: from && withMovedFilter(from, move),
      to: to && withMovedFilter(to, move),
      hidden: moveRows(hidden),
      shown: moveRows(shown),
      created: moveRows(created),
    })
    return moved.isEqual(this) ? this : moved
  }
}

/** Recorded change of a filter's conditions. */
export interface FilterStep {
  readonly kind: ChangeKind<FilterChangeData>
  /** Name of the table, or undefined for the filter that belongs to no table. */
  readonly tableName: string | undefined
  /** Id of the button, if a single column was filtered. */
  readonly cellId?: string
  readonly from: Readonly<AutoFilterModel> | undefined
  readonly to: Readonly<AutoFilterModel>
}

/**
 * Hides the rows for which `isHidden` contains 1 and shows the others. The first flag belongs to the row `first`.
 * Returns the first row that has changed, or undefined if none has. Without `step`, only rows change, not the stored
 * filter.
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
    target: new AutoFilterChangeData({ range, button }),
    from,
    to,
    hidden,
    shown,
    created: hasChanged ? RowSet.collect(firstChanged, last, isNew) : undefined,
  })
  history.runAction(ActionDescription.Unnamed, () => {
    applyFilterChange(sheet, data, false)
    history.addChange(kind, sheet.id, range, data)
    if (shown) clearCollapsedMarks(sheet, { areRows: true, first: shown.first, last: shown.last })
  })
  return hasChanged ? firstChanged : undefined
}

/** Applies a recorded filter change. Also used for undo, redo and changes of other users. */
export function applyFilterChange(sheet: Worksheet, data: FilterChangeData, isUndo: boolean): void {
  const { target, from, to, hidden, shown, created } = data
  const filter = isUndo ? from : to
  const { autoFilters, workbook } = sheet
  if (from || to) putFilter(sheet, target?.button?.tableName, filter)
  if (target?.range && (from?.isApplied() ?? false) !== (to?.isApplied() ?? false)) {
    // Rows that were hidden by the user in this range begin or cease to count as filtered, which changes subtotals.
    workbook.changedLines.add(sheet, { areRows: true, first: target.range.r1 }, { isHiding: true })
  }
  if (autoFilters.baseRows && workbook.isReplaying) {
    // The sheet shows a named view, but the change was made without it.
    const [added, removed] = isUndo ? [shown, hidden] : [hidden, shown]
    const { first, last } = autoFilters.baseRows
    const [start, end] = [added?.first ?? first, added?.last ?? last]
    autoFilters.baseRows =
      RowSet.collect(Math.min(first, start), Math.max(last, end), row => {
        return added?.has(row) || (autoFilters.baseRows!.has(row) && !removed?.has(row))
      }) ?? RowSet.none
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
