// Formulas that are made out of a shared one, for a part or a copy of its cells.

import type { FormulaRange } from '../../formula/formula-owner'
import { ParsedFormula } from '../../formula/parsed-formula'
import type { Worksheet } from '../worksheet'
import { CellFormulaParent } from './cell-formula-parent'

/** By the steps of the history that made them; then by the shared formula, and by where their cells came to stand. */
const successors = new WeakMap<object, Map<string, ParsedFormula>>()

/**
 * The formula for these cells, still with the text of the other one. A redo gives them the same formula again, because the changes
 * that follow know it.
 */
export function successorFor(formula: ParsedFormula, sheet: Worksheet, { range, base }: FormulaRange): ParsedFormula {
  const { dependencyGraph, history, isRedoing, isReplaying } = sheet.workbook
  const step = history.points[history.currentIndex + Number(isRedoing)]
  const made = step && successors.get(step)
  const key = `${formula.listenerId} ${range.toA1()} ${base.toA1()} ${sheet.id}`
  const before = isRedoing ? made?.get(key) : undefined
  if (before?.sheet === sheet && !dependencyGraph.isRegistered(before)) {
    if (before.owner instanceof CellFormulaParent) before.owner.moveTo(base.r1, base.c1)
    return before
  }
  const successor = new ParsedFormula(formula.text, new CellFormulaParent(sheet, base.r1, base.c1), sheet)
  // That of a single cell is found by its cell.
  if (step && !isReplaying && !range.isOneCell()) {
    if (made) made.set(key, successor)
    else successors.set(step, new Map([[key, successor]]))
  }
  return successor
}
