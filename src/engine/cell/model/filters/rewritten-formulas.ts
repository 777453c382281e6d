import type { StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { CellRectangle } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import { getValueData } from '../cells/cell-changes'
import { copyCellFormula } from '../cells/cell-formula'
import { setValueData } from '../cells/cell-values'
import { stackFrom } from '../cells/formula-results'
import { runsOfFormula, visitFormulaCells } from '../cells/formula-cells'
import { fillWithFormula } from '../fill/filled-formulas'
import type { Worksheet } from '../worksheet'
import { type FormulaCell, formulaCellAt } from './column-totals'

type Stack = readonly StackEntry[]

/** Changes the parsed formula of a cell. Returns the same list if nothing changes. */
export type Rewrite = (stack: Stack, cell: CellRectangle) => Stack

/** Returns the new formula of a cell, or undefined if it stays as it is. */
function rewritten(cell: FormulaCell, rewrite: Rewrite): ParsedFormula | undefined {
  const { formula, row, column } = cell
  const stack = formula ? stackFrom(formula, row, column) : []
  const next = rewrite(stack, new CellRectangle(column, row))
  const copy = next === stack ? undefined : copyCellFormula(cell, cell)
  return copy && Object.assign(copy, { stack: next })
}

/** Rewrites the formula of a cell. Array formulas that were entered in several cells stay as they are. */
export function rewriteCell(cell: Cell, rewrite: Rewrite): void {
  const { array } = cell.formula ?? {}
  if (array && !array.wantedRange && !array.range.isOneCell()) return
  const formula = rewritten(cell, rewrite)
  if (formula) setValueData(cell, getValueData(cell).withFormula(formula.getText('stored')))
}

/** Rewrites all formulas in the cells. Those that share one still do so afterwards. */
export function rewriteFormulas(sheet: Worksheet, cells: CellRectangle, rewrite: Rewrite): void {
  const shared = new Set<ParsedFormula>()
  const single: CellRectangle[] = []
  visitFormulaCells(sheet, cells, (formula, row, column) => {
    if (formula.shared) shared.add(formula)
    else single.push(new CellRectangle(column, row))
  })
  for (const { r1, c1 } of single) sheet.changeCell(r1, c1, cell => rewriteCell(cell, rewrite))
  for (const formula of shared) {
    for (const run of runsOfFormula(formula, cells)) {
      const next = rewritten(formulaCellAt(sheet, run.r1, run.c1), rewrite)
      if (next) fillWithFormula(sheet, run, next)
    }
  }
}
