/*
 * Checks the recognition of filled-down formulas, first with chosen pairs and then with random
 * ones. The random test builds the true copy with `copyCellFormula()` and requires each accepted
 * text to mean the same. Refusing a true copy is allowed there, so a count makes sure that enough
 * of them are accepted.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { copyCellFormula } from '../../model/cells/cell-formula'
import { CellFormulaParent } from '../../model/cells/cell-formula-parent'
import '../functions/sums'
import { sheetOf } from '../formula.test-model'
import { ParsedFormula } from '../parsed-formula'
import { isCopyBelow } from './copy-below'

// TAX2020 is a cell because TAX is a column, whereas XFE lies behind the last column, which makes
// XFE1 a name.
test.each([
  ['A9+$B9', 'A10+$B10', true],
  ['SUM(A$1:A99)', 'SUM(A$1:A100)', true],
  ['\'Jan 1\'!C3&"A1"&LOG10(x_1)', '\'Jan 1\'!C4&"A1"&LOG10(x_1)', true],
  ['Q1!A:A+TAX2020+XFE1', 'Q1!A:A+TAX2021+XFE1', true],
  ['A1', 'A3', false],
  ['A$1', 'A$2', false],
  ['A1', 'A2x', false],
  ['A1', 'A2+1', false],
  ['LOG10(A1)', 'LOG11(A2)', false],
  ['"A1"', '"A2"', false],
  ['A1048576', 'A1048577', false],
  // These are rejected because their texts alone don't show whether they are copies.
  ['2:9', '3:10', false],
  ['Q1:Q4!A1', 'Q1:Q4!A2', false],
  ['T[a]', 'T[a]', false],
])('Below %s, the formula %s is a copy: %s', (upper, lower, isCopy) => expect(isCopyBelow(upper, lower)).toBe(isCopy))

test('Random formulas are only recognised as copies if they are copies', () => {
  const workbook = sheetOf().workbook
  const sheet = sheetOf([], workbook)
  const random = new Random(7)
  // Favours rows where the copy gets another digit, such as 9 and 99, and rows around the last one
  // of a sheet.
  const row = () => random.pick(1, 8, 9, 10, 99, 998, 99_999, 1_048_575, 1_048_576, 1_048_577, 1 + random.below(2000))
  const cell = () =>
    `${random.pick('', '$')}${random.pick('A', 'b', 'AZ', 'XFD', 'XFE', 'RATE')}${random.pick('', '$')}${row()}`
  // The choices are functions and only the picked one is called. Otherwise the nested `part()`
  // calls would never end.
  const part = (): string =>
    random.pick(
      ...[cell, cell, cell, () => `${cell()}:${cell()}`, () => `${row()}:${row()}`, () => `SUM(${part()},${part()})`],
      ...[() => `${workbook.sheets[0]!.name}!${cell()}`, () => `'${sheet.name}'!${cell()}`, () => `LOG10(${part()})`],
      ...[() => `"${cell()}""'"`, () => `${row()}.5`, () => `1E${random.below(9)}`, () => 'A:C', () => `{1,${row()}}`],
    )()
  const parse = (text: string, rowIndex: number): ParsedFormula | undefined => {
    const formula = new ParsedFormula(text, new CellFormulaParent(sheet, rowIndex, 2), sheet)
    return formula.parse({ isFromFile: true }).isFormula ? formula : undefined
  }
  let known = 0
  for (let round = 0; round < 20_000; round++) {
    const upper = `${part()}${random.pick('+', '&', '*')}${part()}`
    const formula = parse(upper, 4)
    if (!formula) continue
    const copy = copyCellFormula({ formula, row: 4, column: 2 }, { sheet, row: 5, column: 2 })!.getText('stored')
    const digits = [...copy.matchAll(/\d/g)]
    const changed = digits[random.below(digits.length + 1)]?.index ?? -1
    // Changes one digit to get a near miss: A10 may become A17. The digit can also stay the same,
    // or none is picked.
    const other = changed < 0 ? copy : copy.slice(0, changed) + random.below(10) + copy.slice(changed + 1)
    for (const lower of [copy, other, upper]) {
      if (!isCopyBelow(upper, lower)) continue
      known++
      // Compares the parsed forms, as an accepted text may be spelled differently from the copy.
      expect([upper, lower, parse(lower, 5)?.getText('stored')]).toEqual([upper, lower, copy])
    }
  }
  expect(known).toBeGreaterThan(5000)
})
