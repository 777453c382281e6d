/*
 * Runs table changes as undoable actions on the table at the cursor, and does nothing when there
 * is none. Inserting rows takes the same path, with the rows of the selection as the affected
 * cells.
 */
import { addRows, type TableSide } from '../../blocks/container-table-commands'
import { getTableAtCursor } from '../../blocks/property-queries'
import { cellsInSelected } from '../../tables/rows-and-columns'
import { Table } from '../../tables/table'
import type { CDocTableCell } from '../../tables/table-cell'
import { ownCells } from '../../tables/table-structure'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { currentText } from '../position-types'

/**
 * Changes the table with the cursor in one undo step. `cellsOf` returns the cells that the step affects, by default all.
 */
export function changeTable(
  document: Document,
  step: (table: Table) => unknown,
  cellsOf: (table: Table) => readonly CDocTableCell[] = ownCells,
): void {
  const table = getTableAtCursor(currentText(document))
  if (!(table instanceof Table)) return
  // The cells are worked out before the action starts, so they describe the table as it was,
  // without rows that the step adds.
  runAction(document, DocumentAction.ChangeTable, () => void step(table), { cells: cellsOf(table) })
}

export function addTableRows(document: Document, side: TableSide, count: number): void {
  const add = (): unknown => addRows(currentText(document), side, count)
  changeTable(document, add, table => cellsInSelected(table, 'rows'))
}
