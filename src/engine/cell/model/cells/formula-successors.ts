// Formulas that are created from a shared formula, for a part or a copy of its cells.

import type { FormulaRange } from '../../formula/formula-owner'
import { ParsedFormula } from '../../formula/parsed-formula'
import type { Worksheet } from '../worksheet'
import { CellFormulaParent } from './cell-formula-parent'

/**
 * Formulas by the history step that created them, then by a key of the shared formula and the new position of its
 * cells. Formulas with the same key are in the order of their creation.
 */
const successors = new WeakMap<object, Map<string, ParsedFormula[]>>()

/**
 * Returns a formula for some cells of a shared formula, still with the original text. A redo returns the same object as
 * before, because later changes in the history refer to it.
 */
export function successorFor(formula: ParsedFormula, sheet: Worksheet, { range, base }: FormulaRange): ParsedFormula {
  const { dependencyGraph, history, isRedoing, isReplaying } = sheet.workbook
  const step = history.points[history.currentIndex + Number(isRedoing)]
  const formulasOfStep = step && successors.get(step)
  const key = `${formula.listenerId} ${range.toA1()} ${base.toA1()} ${sheet.id}`
  const known = formulasOfStep?.get(key)
  const before = isRedoing ? known?.shift() : undefined
  // The next redo starts with the first formula again.
  if (before) known?.push(before)
  if (before?.sheet === sheet && !dependencyGraph.isRegistered(before)) {
    if (before.owner instanceof CellFormulaParent) before.owner.moveTo(base.r1, base.c1)
    return before
  }
  const successor = new ParsedFormula(formula.text, new CellFormulaParent(sheet, base.r1, base.c1), sheet)
  // The formula of a single cell doesn't need to be remembered, because its cell leads to it.
  if (step && !isReplaying && !range.isOneCell()) {
    if (known) known.push(successor)
    else if (formulasOfStep) formulasOfStep.set(key, [successor])
    else successors.set(step, new Map([[key, [successor]]]))
  }
  return successor
}
