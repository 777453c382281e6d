/**
 * Applies named views, which show the sheet with their own filters. Entering a view is neither recorded nor saved.
 * Until the user leaves it, the rows that are hidden without the view are remembered, and only these are hidden in
 * files.
 */
import { CellRectangle, lastSheetColumn, wholeSheet } from '../cell-rectangle'
import type { NamedSheetView } from '../sheet-views/named-sheet-view'
import { onViewsChanged } from '../sheet-views/view-changes'
import { registerStructureFollower, restoreOnUndo } from '../structure/structure-followers'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { activeView } from './auto-filter-manager'
import { hideRows } from './filter-rows'
import { recordFilterChange } from './filter-change'
import { RowSet } from './row-set'

type View = Readonly<NamedSheetView>

/** Shows the sheet in a named view. If `view` is undefined, the sheet is shown as before the first view. */
export function putViewInForce(sheet: Worksheet, view: View | undefined): void {
  const { autoFilters } = sheet
  if (view?.id === sheet.activeNamedViewId) return
  if (view) autoFilters.baseRows ??= hiddenRows(sheet)
  sheet.activeNamedViewId = view?.id
  refreshRows(sheet)
}

function hiddenRows(sheet: Worksheet): RowSet {
  return RowSet.collect(0, sheet.rows.lastRow, row => sheet.isRowHidden(row)) ?? RowSet.none
}

/** Hides the rows that the active view filters. Rows outside all filters are hidden or shown as without a view. */
function refreshRows(sheet: Worksheet): void {
  const { autoFilters, workbook } = sheet
  const { baseRows } = autoFilters
  if (!baseRows) return
  const view = activeView(sheet)
  const count = Math.max(sheet.cellRowCount, sheet.rows.lastRow + 1, baseRows.last + 1)
  const isHidden = new Uint8Array(count)
  baseRows.forEach(row => (isHidden[row] = 1))
  const filters = view
    ? autoFilters.owners.flatMap(({ filter }) => (filter?.ref ? [{ filter, ref: filter.ref }] : []))
    : []
  for (const { ref } of filters) isHidden.fill(0, ref.r1 + 1, ref.r2 + 1)
  for (const { filter, ref } of filters) {
    const hides = isHidden.subarray(ref.r1 + 1, ref.r2 + 1)
    for (const column of filter.filterColumns ?? []) hideRows(sheet, ref, column, hides)
  }
  if (!view) autoFilters.baseRows = undefined
  workbook.history.withoutRecording(() => recordFilterChange(sheet, wholeSheet, 0, isHidden))
}

onViewsChanged(refreshRows)

/**
 * Leaves all active views, calls `run` and enters the views again. Returns the result of `run`. Used to write files.
 */
export function withoutViews<Result>({ sheets }: Workbook, run: () => Result): Result {
  const activeViews = sheets.flatMap(sheet => {
    const view = activeView(sheet)
    if (view) putViewInForce(sheet, undefined)
    return view ? [{ sheet, view }] : []
  })
  try {
    return run()
  } finally {
    for (const { sheet, view } of activeViews) putViewInForce(sheet, view)
  }
}

registerStructureFollower({
  /**
   * Remembers rows outside the filters that the user hides or shows in a view, so that they stay hidden or shown after
   * leaving it.
   */
  resize(sheet, { areRows, first, last }) {
    const { autoFilters } = sheet
    const { baseRows } = autoFilters
    if (!baseRows || !areRows) return
    const filtered = autoFilters.owners.flatMap(({ filter }) => filter?.ref ?? [])
    const isOwn = (row: number): boolean =>
      first <= row && row <= last && !filtered.some(({ r1, r2 }) => r1 < row && row <= r2)
    autoFilters.baseRows =
      RowSet.collect(0, Math.max(baseRows.last, sheet.rows.lastRow), row =>
        isOwn(row) ? sheet.isRowHidden(row) : baseRows.has(row),
      ) ?? RowSet.none
  },

  shift(sheet, block, { rows }) {
    const { autoFilters } = sheet
    const { baseRows } = autoFilters
    if (!baseRows || rows === 0 || block.width <= lastSheetColumn) return
    autoFilters.baseRows =
      baseRows.map(row => new CellRectangle(0, row, lastSheetColumn, row).shift(block, { rows, columns: 0 })?.r1) ??
      RowSet.none
    restoreOnUndo(sheet, () => {
      if (autoFilters.baseRows) autoFilters.baseRows = baseRows
    })
  },
})
