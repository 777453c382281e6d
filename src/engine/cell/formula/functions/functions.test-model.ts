/** Tests worksheet functions with tables of formulas. */
import { expect, test } from 'vitest'
import '../../model/registrations'
import type { Worksheet } from '../../model/worksheet'
import type { ArrayValue } from '../array-value'
import { describeValue, formulaOf, sheetOf } from '../formula.test-model'
import { valueOrArray } from '../function-arguments'
import { NumberOperand, type ValueOperand } from '../value-operands'

/**
 * Returns the value that the formula has in cell F9, as text in the form that a formula would contain. Numbers are
 * rounded to `digits` significant digits.
 */
export function valueText(formula: string, sheet: Worksheet = sheetOf(), digits = 12): string {
  const { formula: parsed, result } = formulaOf(formula, sheet)
  if (!result.isFormula) return `no formula: ${formula}`
  const value = parsed.calculate()
  const place = { cell: parsed.cell, sheet, isArrayFormula: true }
  const cut = (element: ValueOperand) =>
    element.type === 1 ? new NumberOperand(Number(element.value.toPrecision(digits))) : element
  const operand: ValueOperand | ArrayValue = valueOrArray(value, place)
  return describeValue(operand.type === 13 ? operand.map(cut) : cut(operand))
}

type Case = readonly [formula: string, value: string | number | boolean]

/**
 * Tests that each formula has the given value. A text must equal the result of `valueText`. A number must match to as
 * many digits as it is written with.
 */
export function testFunctions(cases: readonly Case[], sheet?: Worksheet): void {
  test.each(cases)('%s is %s', (formula, value) => {
    const digits = typeof value === 'number' ? String(value).replace(/^-?0?\.?0*|e.*|\.|-/g, '').length : 12
    const expected = typeof value === 'string' ? value : String(value).toUpperCase()
    expect(valueText(formula, sheet, Math.max(digits, 1))).toBe(expected)
  })
}
