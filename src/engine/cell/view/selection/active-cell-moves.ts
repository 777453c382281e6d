/** Moves the active cell with Enter, Tab and the arrow keys. */
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { scrollCellIntoView } from '../sheet/visible-range'
import { startSelection, tellSelection } from './change-selection'
import { nextSelectedCell } from './selection-from-keys'
import { maySelect } from './selection-from-pointer'

export interface CellMove {
  readonly columns: number
  readonly rows: number
  /** Whether the active cell stays inside a selection of several cells and goes through all of them. */
  readonly isRound?: boolean
}

export function moveActiveCell(view: SheetGridView, { columns, rows, isRound = false }: CellMove): void {
  const next = isRound ? nextSelectedCell(view, rows !== 0, columns + rows < 0) : undefined
  if (!next) {
    startSelection(view, columns, rows, { isPointer: false })
    return
  }
  if (!maySelect(view.model, next.cell)) return
  const { selection } = view.model
  selection.activeIndex = next.rangeIndex
  selection.activeCell = next.cell
  // Whole rows and columns scroll in both directions here, because the next cell can be anywhere in them.
  const hasScrolled = scrollCellIntoView(view, next.cell.row, next.cell.column)
  tellSelection(view, selection, { hasScrolled, hasSettled: true })
}
