/**
 * A named view shows the sheet by its own filters, until it is left. Neither is recorded or saved: what the sheet hides without a view
 * is remembered meanwhile, and stands in files.
 */
import { CellRectangle, lastSheetColumn, wholeSheet } from '../cell-rectangle'
import type { NamedSheetView } from '../sheet-views/named-sheet-view'
import { onViewsChanged } from '../sheet-views/view-changes'
import { registerStructureFollower, restoreOnUndo } from '../structure/structure-followers'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { activeView } from './auto-filter-manager'
import { hideRows } from './filter-apply'
import { recordFilterChange } from './filter-change'
import { RowSet } from './row-set'

type View = Readonly<NamedSheetView>

/** Without a view, the sheet shows what it did before the first one. */
export function putViewInForce(sheet: Worksheet, view: View | undefined): void {
  const { autoFilters } = sheet
  if (view?.id === sheet.activeNamedViewId) return
  if (view) autoFilters.baseRows ??= hiddenRows(sheet)
  sheet.activeNamedViewId = view?.id
  refreshRows(sheet)
}

function hiddenRows(sheet: Worksheet): RowSet {
  return RowSet.collect(0, sheet.rows.lastRow, row => sheet.isRowHidden(row)) ?? new RowSet(0, new Uint8Array())
}

/** Rows outside of all filters stay as they are without a view. */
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

/** For files: runs while no view is in force. */
export function withoutViews<Result>({ sheets }: Workbook, run: () => Result): Result {
  const left = sheets.flatMap(sheet => {
    const view = activeView(sheet)
    if (view) putViewInForce(sheet, undefined)
    return view ? [{ sheet, view }] : []
  })
  try {
    return run()
  } finally {
    for (const { sheet, view } of left) putViewInForce(sheet, view)
  }
}

registerStructureFollower({
  /** Rows that the user hides or shows outside of the filters are so without the view too. */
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
      ) ?? new RowSet(0, new Uint8Array())
  },

  shift(sheet, block, { rows }) {
    const { autoFilters } = sheet
    const { baseRows } = autoFilters
    if (!baseRows || rows === 0 || block.width <= lastSheetColumn) return
    autoFilters.baseRows =
      baseRows.map(row => new CellRectangle(0, row, lastSheetColumn, row).shift(block, { rows, columns: 0 })?.r1) ??
      new RowSet(0, new Uint8Array())
    restoreOnUndo(sheet, () => {
      if (autoFilters.baseRows) autoFilters.baseRows = baseRows
    })
  },
})
