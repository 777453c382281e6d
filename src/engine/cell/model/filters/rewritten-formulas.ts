import type { StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { CellRectangle } from '../cell-rectangle'
import { getValueData } from '../cells/cell-changes'
import { copyCellFormula } from '../cells/cell-formula'
import { setValueData } from '../cells/cell-values'
import { fillWithFormula } from '../fill/filled-formulas'
import type { Worksheet } from '../worksheet'
import { type FormulaCell, formulaCellAt } from './column-totals'

type Stack = readonly StackEntry[]

/** Changes the parsed formula of a cell. Returns the same list if nothing changes. */
export type Rewrite = (stack: Stack, cell: CellRectangle) => Stack

/** Returns the new formula of a cell, or undefined if it stays as it is. */
function rewritten(cell: FormulaCell, rewrite: Rewrite): ParsedFormula | undefined {
  const formula = copyCellFormula(cell, cell)
  if (!formula?.isParsed) return undefined
  const stack = rewrite(formula.stack, formula.cell)
  if (stack === formula.stack) return undefined
  formula.stack = stack
  return formula
}

/** Rewrites the formula of a cell. Array formulas that were entered in several cells stay as they are. */
export function rewriteCell(sheet: Worksheet, row: number, column: number, rewrite: Rewrite): void {
  sheet.changeCell(row, column, cell => {
    const { array } = cell.formula ?? {}
    if (array && !array.wantedRange && !array.range.isOneCell()) return
    const formula = rewritten(cell, rewrite)
    if (formula) setValueData(cell, getValueData(cell).withFormula(formula.getText('stored')))
  })
}

/** Rewrites cells that share a formula. They share the new one, too. */
export function rewriteCopies(sheet: Worksheet, cells: CellRectangle, rewrite: Rewrite): void {
  const { r1: row, c1: column } = cells
  const formula = rewritten(formulaCellAt(sheet, row, column), rewrite)
  if (formula) fillWithFormula(sheet, cells, formula)
}
