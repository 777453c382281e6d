import type { StackEntry } from '../../formula/operand-types'
import { textOfStack } from '../../formula/parsed-formula'
import { CellRectangle } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import { getValueData } from '../cells/cell-changes'
import { setValueData } from '../cells/cell-values'
import { stackFrom } from '../cells/formula-results'

type Stack = readonly StackEntry[]

/** Changes the parsed formula of a cell. Returns the same list if nothing changes. */
export type Rewrite = (stack: Stack, cell: CellRectangle) => Stack

/** Rewrites the formula of a cell. Array formulas that were entered in several cells stay as they are. */
export function rewriteCell(cell: Cell, rewrite: Rewrite): void {
  const { formula, sheet, row, column } = cell
  if (!formula) return
  const { array } = formula
  if (array && !array.wantedRange && !array.range.isOneCell()) return
  const stack = stackFrom(formula, row, column)
  const next = rewrite(stack, new CellRectangle(column, row))
  if (next !== stack) setValueData(cell, getValueData(cell).withFormula(textOfStack(next, sheet)))
}
