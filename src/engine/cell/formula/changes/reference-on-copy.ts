import type { Worksheet } from '../../model/worksheet'
import type { FormulaOwner } from '../formula-owner'
import { ParsedFormula } from '../parsed-formula'
import { copyReferences } from './sheet-references'

const owner: FormulaOwner = {
  acceptsReferenceList: true,
  getCell: () => undefined,
  onFormulaDirty() {},
  onFormulaTextChanged() {},
}

/**
 * Returns a reference for the copy of a sheet: references to the original's cells become references to the copy's
 * cells.
 */
export function referenceOnCopy(text: string, from: Worksheet, to: Worksheet): string {
  const formula = new ParsedFormula(text, owner, from)
  if (!formula.parse({ isFromFile: true }).isFormula) return text
  const stack = copyReferences(formula.stack, { sheets: { from, to } })
  if (stack.every((entry, i) => entry === formula.stack[i])) return text
  formula.stack = stack
  return formula.text
}
