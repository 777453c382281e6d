/** Adjusts the filters of named views when cells are inserted or deleted. */
import { hasSameItems } from '../../../common/base/same-items'
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import { shiftList } from '../structure/cell-shift'
import { registerStructureFollower } from '../structure/structure-followers'
import { NamedSheetView, type NamedSheetViewFilter } from './named-sheet-view'
import { replaceNamedSheetView } from './view-changes'

type Filter = Readonly<NamedSheetViewFilter>

/**
 * Returns the filter for the new positions of its cells, the same filter if nothing changes, or undefined if its cells
 * are deleted. Filters of deleted columns are removed.
 */
function shiftFilter(filter: Filter, block: CellRectangle, offset: CellOffset): Filter | undefined {
  const { ref: before, columnFilters = [], sortRules = [] } = filter
  const ref = before && shiftList(before, block, offset)
  // A filter without a range has nothing to shift and stays. Returning the same object for an
  // unmoved range lets the caller see that nothing changed.
  if (!before || !ref || ref === before) return before && !ref ? undefined : filter
  // Column ids count from the left edge of the range, so the column is shifted as a rectangle on
  // the sheet and measured from the new edge. With B1:D10 and a column inserted at C, id 2 is D,
  // which moves to E, giving 4 - 1 = 3. A missing id counts as 0, and a deleted column gives
  // undefined.
  const columnOf = (colId = 0): number | undefined => {
    const column = new CellRectangle(before.c1 + colId, before.r1, before.c1 + colId, before.r2).shift(block, offset)
    return column && column.c1 - ref.c1
  }
  const next = filter.copy()
  next.ref = ref
  next.columnFilters = columnFilters.flatMap(column => {
    const colId = columnOf(column.colId)
    if (colId === undefined) return []
    const columnFilter = column.filter?.copy()
    if (columnFilter) columnFilter.colId = colId
    return Object.assign(column.copy(), { colId, filter: columnFilter })
  })
  next.sortRules = sortRules.flatMap(rule => {
    const colId = columnOf(rule.colId)
    // The sort condition is shifted by the block itself, not through the column id. A rule stays
    // as long as its column does.
    const sortCondition = rule.sortCondition?.shift(block, offset)
    return colId === undefined ? [] : Object.assign(rule.copy(), { colId, sortCondition })
  })
  return next.share()
}

registerStructureFollower({
  hasRecords: true,
  shift(sheet, block, offset) {
    for (const view of sheet.namedViews) {
      const { filters = [] } = view
      const shifted = filters.flatMap(filter => shiftFilter(filter, block, offset) ?? [])
      // Skipping unaffected views keeps needless changes out of the history.
      if (hasSameItems(shifted, filters)) continue
      const { id, name } = view
      // The id must be kept, because the view to replace is found by it. A view that loses its
      // last filter stays, with an empty list.
      replaceNamedSheetView(sheet, view, new NamedSheetView({ id, name, filters: shifted }))
    }
  },
})
