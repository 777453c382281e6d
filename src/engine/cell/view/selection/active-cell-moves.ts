/** Moves the active cell with Enter, Tab and the arrow keys. */
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { scrollCellIntoView } from '../sheet/visible-range'
import { startSelection, tellSelection } from './change-selection'
import { nextSelectedCell } from './selection-from-keys'
import { maySelect } from './selection-from-pointer'

export interface CellMove {
  readonly columns: number
  readonly rows: number
  /**
   * Whether the move belongs to Enter or Tab. In a selection of several cells, these go through all of them. Elsewhere,
   * Enter returns to the column where the first Tab was pressed.
   */
  readonly isRound?: boolean
}

export function moveActiveCell(view: SheetGridView, { columns, rows, isRound = false }: CellMove): void {
  const { selection } = view.model
  const next = isRound ? nextSelectedCell(view, rows !== 0, columns + rows < 0) : undefined
  if (!next) {
    const before = selection.copy()
    const { activeCell, tabStart = activeCell.column } = before
    if (isRound && rows > 0) selection.activeCell = { row: activeCell.row, column: tabStart }
    if (!startSelection(view, columns, rows, { isPointer: false })) Object.assign(selection, before)
    if (isRound && rows === 0) selection.tabStart = Math.min(tabStart, selection.activeCell.column)
    return
  }
  if (!maySelect(view.model, next.cell)) return
  selection.activeIndex = next.rangeIndex
  selection.activeCell = next.cell
  // Whole rows and columns scroll in both directions here, because the next cell can be anywhere in them.
  const hasScrolled = scrollCellIntoView(view, next.cell.row, next.cell.column)
  tellSelection(view, selection, { hasScrolled, hasSettled: true })
}
