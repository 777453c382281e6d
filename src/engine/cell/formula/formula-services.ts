/** What screens, charts and scripts want of formulas without having one. */
import type { Worksheet } from '../model/worksheet'
import { scanArrayLiteral } from './text/array-literal'
import { singleValue } from './function-arguments'
import { type FormulaForm, formulaNotation } from './text/formula-language'
import { ParsedFormula } from './parsed-formula'
import { boolOperand, NumberOperand, type ValueOperand, valueOfTypedText } from './value-operands'

/**
 * The value of a formula as the user writes it, without "=", and its text; a text that is no formula has none. References
 * count from the sheet's first cell.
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

/** The constants of a list such as "1,2,3", with or without braces, row by row; undefined when it holds anything else. */
export function readArrayConstant(text: string, form: FormulaForm = 'stored'): readonly ValueOperand[] | undefined {
  const trimmed = text.trim()
  const literal = trimmed.startsWith('{') ? trimmed : `{${trimmed}}`
  const [array, end] = scanArrayLiteral(literal, 0, formulaNotation(form)) ?? []
  return end === literal.length ? array?.getMatrix().flat() : undefined
}

/** The value that a script gives, as a cell that it is typed into would have it. */
export function readOperandValue(value: number | string | boolean): ValueOperand {
  if (typeof value === 'number') return new NumberOperand(value)
  return typeof value === 'boolean' ? boolOperand(value) : valueOfTypedText(value)
}
