import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { CellRectangle } from '../../model/cell-rectangle'
import type { SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from './sheet-grid-view'

/** Extends a range by all merged areas that overlap it, and by those that overlap the result. */
export function withMerges({ merges }: Worksheet, range: CellRectangle): CellRectangle {
  let expanded = range.normalise()
  for (;;) {
    const before = expanded
    for (const area of merges.crossing(expanded)) expanded = expanded.union(area.range)
    if (expanded.isEqual(before)) return expanded
  }
}

/**
 * Extends a range by the merged areas that overlap it. If `range` is missing, the active range of the selection is
 * extended and replaced by the result. With `cellsOnly`, whole rows and columns aren't extended unless references for a
 * formula are being picked.
 */
export function expandOverMerges(
  view: SheetGridView,
  range?: CellRectangle,
  cellsOnly = false,
  selection: SheetSelection = view.model.selection,
): CellRectangle {
  const originalRange = range ?? selection.activeRange
  const isCells = originalRange.getType() === c_oZylSelectionType.RangeCells
  if (cellsOnly && !isCells && !view.bookView.isPickingReferences) return originalRange
  const { c1, r1, c2, r2 } = withMerges(view.model, originalRange)
  const [columnFrom, columnTo] = edges(originalRange.c1, originalRange.c2, c1, c2)
  const [rowFrom, rowTo] = edges(originalRange.r1, originalRange.r2, r1, r2)
  const expanded = new CellRectangle(columnFrom, rowFrom, columnTo, rowTo, originalRange.absolute).normalise()
  if (range === undefined && !expanded.isEqual(originalRange)) selection.changeActiveRange(expanded)
  return expanded
}

/**
 * Moves two edges of a range to the borders `low` and `high`, keeping their order. The first edge stays if it is on a
 * border already.
 */
function edges(first: number, last: number, low: number, high: number): [first: number, last: number] {
  const from = first === low || first === high ? first : first <= last ? low : high
  return [from, from === low ? high : low]
}
