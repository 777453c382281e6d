/*
 * Checks that a formula over pivot items can be calculated with values supplied by name, and that
 * its names can be rewritten without touching the rest of the text.
 */
import { expect, test } from 'vitest'
import { NumberOperand } from '../../formula/value-operands'
import { testWorkbook } from '../../model/workbook.test-model'
import { ItemFormula } from './item-formula'

const values = new Map([
  ['North', 10],
  ["New 'York'", 4],
  ['A1', 3],
  ['Ünal', 2],
  ['TRUE', 7],
])

// Bare TRUE is a constant, but 'TRUE' in quotes is an item, hence 7. In `Region[A1]` only the
// inner name is looked up and renamed, so the sum is 10 + 2 + 3, plus 1e1, which is a number and
// not a name.
test.each([
  ['North*2', 20, 'x.North*2'],
  ["(North - 'New ''York''')/A1", 2, "(x.North - 'x.New ''York''')/x.A1"],
  ['SUM(North,Ünal,Region[A1]) + 1e1', 25, 'SUM(x.North,x.Ünal,Region[x.A1]) + 1e1'],
  [`Region['New ''York'''] & "North"`, '4North', `Region['x.New ''York'''] & "North"`],
  ["IF(TRUE,'TRUE',North)", 7, 'IF(TRUE,x.TRUE,x.North)'],
  ['#NAME?', '#NAME?', '#NAME?'],
])('calculates %s as %s, and can rename its items: %s', (text, value, renamed) => {
  const formula = new ItemFormula(text, testWorkbook().sheets[0]!)
  const result = formula.calculate(({ name }) => new NumberOperand(values.get(name)!))
  expect('value' in result && result.value).toBe(value)
  expect(formula.withNames(({ name }) => `x.${name}`)).toBe(renamed)
  expect([formula.withNames(() => undefined), formula.error]).toEqual([text, undefined])
})

test('an invalid formula has an error', () => {
  const formula = new ItemFormula('North+*', testWorkbook().sheets[0]!)
  expect([formula.isFormula, formula.error === undefined]).toEqual([false, false])
})
