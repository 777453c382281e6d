import { SheetChangeItem } from '../history/change-item'
import { ZylCH } from '../history/change-kinds'
import type { Worksheet } from '../worksheet'
import { cellOfButton, isSameName, type PendingShift } from './auto-filter-manager'
import { FilterChangeData } from './filter-change'
import type { AutoFilterDialogOptions } from './filter-dialog-values'

/**
 * Whether a change that filters this column still has to be sent. The button of the column may have moved since the
 * change.
 */
export function isApplyPending(
  { id, workbook, autoFilters }: Worksheet,
  { cellId, displayName }: Pick<AutoFilterDialogOptions, 'cellId' | 'displayName'>,
): boolean {
  const buttonCell = cellOfButton(cellId)
  const { rowShifts, columnShifts } = autoFilters
  return workbook.heldBackChanges.some(({ items }) =>
    items.some(item => {
      if (!(item instanceof SheetChangeItem) || item.sheetId !== id || item.kind !== ZylCH.AutoFilter.FilterApplied) {
        return false
      }
      const { button } = (item.data instanceof FilterChangeData && item.data.target) || {}
      const cell = cellOfButton(button?.cellId ?? '')
      if (!buttonCell || !cell || !isSameName(button?.tableName, displayName)) return false
      const row = shifted(cell.r1, rowShifts, ({ range }) => [range.r1, range.r2])
      const column = shifted(cell.c1, columnShifts, ({ range }) => [range.c1, range.c2])
      return row === buttonCell.r1 && column === buttonCell.c1
    }),
  )
}

/**
 * Returns the new position of a row or column after insertions and deletions. A deleted row or column keeps its
 * position.
 */
function shifted(
  line: number,
  shifts: readonly PendingShift[],
  spanOf: (shift: PendingShift) => readonly [first: number, last: number],
): number {
  return shifts.reduce((at, shift) => {
    const [first, last] = spanOf(shift)
    return at > last || (at >= first && shift.offset > 0) ? at + shift.offset : at
  }, line)
}
