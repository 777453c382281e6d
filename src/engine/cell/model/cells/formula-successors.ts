// Formulas that are made out of a shared one, for a part or a copy of its cells.

import type { FormulaRange } from '../../formula/formula-owner'
import { ParsedFormula } from '../../formula/parsed-formula'
import type { Worksheet } from '../worksheet'
import { CellFormulaParent } from './cell-formula-parent'

/** By where their cells came to stand. */
const successors = new WeakMap<ParsedFormula, Map<string, ParsedFormula>>()

/**
 * The formula for these cells, still with the text of the other one. A redo gives them the same formula again, because the changes
 * that follow know it.
 */
export function successorFor(formula: ParsedFormula, sheet: Worksheet, { range, base }: FormulaRange): ParsedFormula {
  const { dependencyGraph, isReplaying } = sheet.workbook
  const known = successors.get(formula) ?? new Map<string, ParsedFormula>()
  successors.set(formula, known)
  const key = `${range.toA1()} ${base.toA1()} ${sheet.id}`
  const before = known.get(key)
  if (isReplaying && !range.isOneCell() && before?.sheet === sheet && !dependencyGraph.isRegistered(before)) {
    if (before.owner instanceof CellFormulaParent) before.owner.moveTo(base.r1, base.c1)
    return before
  }
  const successor = new ParsedFormula(formula.text, new CellFormulaParent(sheet, base.r1, base.c1), sheet)
  known.set(key, successor)
  return successor
}
