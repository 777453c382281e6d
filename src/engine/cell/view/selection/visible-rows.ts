/*
 * Cuts selected ranges into the row blocks a filter leaves visible, then makes the piece with the
 * active cell the active one.
 */
import { type CellRectangle, wholeSheet } from '../../model/cell-rectangle'
import { shownParts } from '../../model/lines/filtered-rows'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/**
 * Splits the selected ranges at rows that a filter hides between visible ones. Returns true if the selection has
 * changed.
 */
export function splitSelectionToVisibleRows({ model }: SheetGridView): boolean {
  const filtered = filteredRange(model)
  if (!filtered) return false
  const { selection } = model
  const pieces = selection.ranges.map(range => {
    // A range outside the filtered area, or one without visible parts, stays whole, so no range
    // gets lost.
    const parts = range.intersects(filtered) ? shownParts(model, range) : []
    return parts.length > 0 ? parts : [range]
  })
  if (pieces.every(runs => runs.length < 2)) return false
  const runs = pieces.flat()
  const { row, column } = selection.activeCell
  selection.ranges = runs
  // `findIndex` gives -1 when the active cell is in none of the pieces, for example in a hidden
  // row; piece 0 is then taken.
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
