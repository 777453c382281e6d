import { CellRectangle, wholeSheet } from '../../model/cell-rectangle'
import { isRowFiltered } from '../../model/filtered-rows'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** Leaves only rows selected that the filter shows. True when that changes the selection. */
export function splitSelectionToVisibleRows({ model }: SheetGridView): boolean {
  const filtered = filteredRange(model)
  if (!filtered) return false
  const { selection } = model
  const pieces = selection.ranges.map(range => visiblePieces(model, range, filtered))
  if (pieces.every(runs => runs.length < 2)) return false
  const runs = pieces.flat()
  const { row, column } = selection.activeCell
  selection.ranges = runs
  selection.activeIndex = Math.max(
    0,
    runs.findIndex(range => range.containsCell(row, column)),
  )
  if (!selection.activeRange.containsCell(row, column)) selection.activateRange(selection.activeIndex)
  return true
}

function filteredRange({ autoFilter, tables }: Worksheet): CellRectangle | undefined {
  if (autoFilter?.isApplied()) return wholeSheet
  return tables.find(table => table.autoFilter?.isApplied())?.ref
}

function visiblePieces(sheet: Worksheet, range: CellRectangle, filtered: CellRectangle): CellRectangle[] {
  const cut = range.intersection(filtered)
  if (!cut) return [range]
  const pieces: CellRectangle[] = []
  let start: number | undefined
  const end = (row: number): void => {
    if (start !== undefined) pieces.push(new CellRectangle(range.c1, start, range.c2, row))
    start = undefined
  }
  // Behind the last record no row is hidden by a filter.
  const last = Math.min(cut.r2, sheet.rows.lastRow)
  if (range.r1 < cut.r1) start = range.r1
  for (let row = cut.r1; row <= last; row++) {
    if (isRowFiltered(sheet, row)) end(row - 1)
    else start ??= row
  }
  if (last < range.r2) start ??= last + 1
  end(range.r2)
  return pieces.length > 0 ? pieces : [range]
}
