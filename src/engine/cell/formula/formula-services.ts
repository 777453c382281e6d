/** Calculations for screens, charts and scripts that don't need a formula of their own. */
import type { Worksheet } from '../model/worksheet'
import { scanArrayLiteral } from './text/array-literal'
import { singleValue } from './function-arguments'
import { type FormulaForm, formulaNotation } from './text/formula-language'
import { ParsedFormula } from './parsed-formula'
import { boolOperand, NumberOperand, type ValueOperand, valueOfTypedText } from './value-operands'

/**
 * Calculates a formula that is written in the user's language, without "=". Returns its value and the text of the
 * value, or undefined if the text is not a formula. Relative references are relative to the first cell of the sheet.
 */
export function calculateFormulaText(
  text: string,
  sheet: Worksheet,
): { readonly text: string; readonly value: ValueOperand } | undefined {
  const formula = new ParsedFormula(text, undefined, sheet)
  if (!formula.parse({ form: 'screen' }).isFormula) return undefined
  const value = singleValue(formula.calculate(), formula.cell)
  return { text: String(value.toText().value), value }
}

/** Returns the constants of a list such as "1,2,3" or "{1,2,3}", row by row. Undefined if it contains anything else. */
export function readArrayConstant(text: string, form: FormulaForm = 'stored'): readonly ValueOperand[] | undefined {
  const trimmed = text.trim()
  const literal = trimmed.startsWith('{') ? trimmed : `{${trimmed}}`
  const [array, end] = scanArrayLiteral(literal, 0, formulaNotation(form)) ?? []
  return end === literal.length ? array?.getMatrix().flat() : undefined
}

/** Returns the value that a cell would get if a script typed `value` into it. */
export function readOperandValue(value: number | string | boolean): ValueOperand {
  if (typeof value === 'number') return new NumberOperand(value)
  return typeof value === 'boolean' ? boolOperand(value) : valueOfTypedText(value)
}
