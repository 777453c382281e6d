import { CellRectangle } from '../model/cell-rectangle'
import { firstFilledCell, listInColumns, regionToSort } from '../model/filters/current-region'
import { isRangeLocked } from '../model/protection/sheet-protection'
import { refuseContentsByFollowers } from '../model/range/refused-contents'
import type { Worksheet } from '../model/worksheet'

/**
 * What to do with the cells around those that are to be sorted. They can be left out, included, or included if the user
 * agrees. Sorting can also be refused, because the surrounding cells are locked or belong to other users.
 */
export type SortAdvice =
  | 'SortAsIs'
  | 'SortExpandSilently'
  | 'SortAskExpand'
  | 'SortExpandLocked'
  | 'UserRangeDeniedError'

export function sortExpansionAdvice(sheet: Worksheet): SortAdvice {
  const { selection } = sheet
  const { activeRange: selected, activeCell } = selection
  if (sheet.tables.some(({ ref }) => ref?.intersects(selected))) return 'SortAsIs'
  // The sort command itself tells the user the reason.
  if (refuseContentsByFollowers(sheet, selected) !== undefined) return 'SortAsIs'
  if (selected.isOneCell() || sheet.getMergedArea(selected.r1, selected.c1)?.isEqual(selected)) {
    return 'SortExpandSilently'
  }
  if (selected.width > 1 && selected.height > 1) return 'SortAsIs'

  const active = new CellRectangle(activeCell.column, activeCell.row)
  const cell = firstFilledCell(sheet, active) ?? firstFilledCell(sheet, selected) ?? active
  const region = listInColumns(sheet, selected) ?? regionToSort(sheet, cell, selected)
  if (sheet.touchesDeniedUserRange(region)) return 'UserRangeDeniedError'
  if (sheet.isForbidden() && region.difference(selected).some(part => hasLockedCells(sheet, part))) {
    return 'SortExpandLocked'
  }
  const isAlone = region.isEqual(selected) || region.isEqual(cell)
  return isAlone || (region.c1 === selected.c1 && region.c2 === selected.c2) ? 'SortAsIs' : 'SortAskExpand'
}

/** Whether the sheet's protection locks some of the cells. Ranges that a password unlocks are not counted. */
function hasLockedCells(sheet: Worksheet, cells: CellRectangle): boolean {
  const open = sheet.passwordRanges.flatMap(({ ranges = [] }) => ranges)
  const rest = open.reduce((parts, range) => parts.flatMap(part => part.difference(range as CellRectangle)), [cells])
  return rest.some(part => isRangeLocked(sheet, part))
}
