/** Adjusts formulas that are moved out of a table, in which they read cells of their own row. */
import { referenceTo } from '../../formula/reference-operands'
import type { StackEntry } from '../../formula/operand-types'
import { StructuredReference } from '../../formula/text/structured-reference'
import { CellRectangle } from '../cell-rectangle'
import { transferOffset } from '../structure/copied-cells'
import type { BlockTransfer } from '../structure/structure-followers'
import { keyOf } from '../tables/table-column-names'
import { type Rewrite, rewriteCell } from './rewritten-formulas'
import { tablesAfterFilling } from './table-structure'

/**
 * Makes moved formulas read the same cells as before. Outside its table, a reference to "this row" would read the row of
 * the table in which the formula happens to be.
 */
export function keepRowReferences(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet, target } = transfer
  if (!sheet.tables.some(({ ref }) => ref?.intersects(source))) return
  const offset = transferOffset(transfer)
  const findTable = tablesAfterFilling(targetSheet, target)
  const replace = (entry: StackEntry, from: CellRectangle, to: CellRectangle): StackEntry => {
    if (!(entry instanceof StructuredReference) || keyOf(entry.tableName) === keyOf(findTable(to) ?? '')) return entry
    const range = entry.resolveInRow(from, sheet)?.range
    if (!range) return entry
    const moved = source.contains(range) ? range.move(offset) : undefined
    return moved ? referenceTo(moved, targetSheet) : referenceTo(range, sheet, { isNamed: sheet !== targetSheet })
  }
  const rewrite: Rewrite = (stack, cell) => {
    const from = new CellRectangle(cell.c1 - offset.columns, cell.r1 - offset.rows)
    const next = stack.map(entry => replace(entry, from, cell))
    return next.some((entry, i) => entry !== stack[i]) ? next : stack
  }
  targetSheet.visitExistingCells(target, cell => {
    if (!cell.formula?.array) rewriteCell(cell, rewrite)
  })
}
