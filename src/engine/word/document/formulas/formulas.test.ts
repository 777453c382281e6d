/*
 * Checks formulas by three routes. The parser tests work on text alone. The table tests build a
 * document with documentWithTable and compute a formula as if it stood in the paragraph with the
 * cursor. The editing tests call setTableFormula at that same cursor and read the cells back as
 * text, where the paragraph end adds a line end. The last test computes random formulas here and
 * in the spreadsheet engine and compares the numbers.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { describeValue, formulaOf, sheetOf } from '../../../cell/formula/formula.test-model'
import '../../../cell/formula/functions/logical'
import '../../../cell/formula/functions/mathematics'
import '../../../cell/formula/functions/rounding'
import '../../../cell/formula/functions/statistics/summaries'
import '../../../cell/formula/functions/sums'
import { resetEngine } from '../../../common/base/reset-engine'
import { getCurrentParagraph } from '../../blocks/container-cursor'
import { setCurrentElement } from '../../blocks/container-selection'
import { typeTextIn } from '../../blocks/container-typing'
import { bytesOf } from '../../blocks/container.test-model'
import { finishLayout } from '../../layout/layout-slices'
import type { Table } from '../../tables/table'
import { textTable } from '../../tables/table.test-model'
import { registerFieldDocument } from '../../text/fields/field-document'
import { CRunLanguage } from '../../text/props/run-language'
import { CRunProps } from '../../text/props/run-props'
import type { Document } from '../document'
import { documentHistory, textDocument } from '../document.test-model'
import { FormulaError } from './formula-functions'
import { FieldFormulaParser, readCellNumber } from './formula-parser'
import { defaultTableFormula, findTableFormula, setTableFormula } from './table-formula'
import { textOfCell } from './table-references'

beforeEach(resetEngine)

/** Returns a document with one table, whose rows are given as "1;2". The cursor is in the given cell. */
function documentWithTable(rows: readonly string[], [row, cell]: readonly [number, number]): Document {
  const document = textDocument('|')
  const table = textTable(rows)
  table.parent = undefined
  document.putIn(0, [table])
  table.currentCell = table.rows[row]!.cells[cell]
  setCurrentElement(document, 0)
  registerFieldDocument(document)
  return document
}

/**
 * Returns the message of a parser error, then that of an evaluation error, otherwise the result as
 * text. The parser gets no references here, so these formulas take nothing from cells or
 * bookmarks.
 */
function compute(text: string, listSeparator = ',', decimalSeparator = '.', format = ''): string | undefined {
  const formula = new FieldFormulaParser(listSeparator, decimalSeparator).parse(text)
  if (formula instanceof FormulaError) return formula.message
  formula.format = format
  return formula.evaluate()?.message ?? formula.resultText()
}

// Signs bind closer than powers, so -2^2 is (-2)^2 = 4, and powers go from left to right: 2^3^2 is
// 8^2 = 64. Results keep 14 significant digits, which turns 0.1+0.2 into 0.3. IF(0, 1/0, 5) gives
// 5 because an error in the branch not taken doesn't count. In small letters, left is no direction
// but a name, since directions are matched in capitals.
test.each<readonly [formula: string, text: string]>([
  ['1+2*3', '7'],
  ['-2^2', '4'],
  ['2^3^2', '64'],
  ['(1+2)*3%', '0.09'],
  ['2^-1', '0.5'],
  ['1<2=1', '1'],
  ['3<>3', '0'],
  ['0.1+0.2', '0.3'],
  ['SUM(10.10, 20.20, -30.30)', '0'],
  ['100.10+200.20-300.20', '0.1'],
  ['9007199254740991-9007199254740990', '1'],
  ['1/3', '0.33333333333333'],
  ['0.0000251-0.0000001', '0.000025'],
  ['1200', '1200'],
  ['10^20', '100000000000000000000'],
  ['0*-1', '0'],
  ['10^308*10^308', '1'],
  ['-(10^308*10^308)', '-1'],
  ['round(2.345, 2)', '2.35'],
  ['MOD(-7,3)', '2'],
  ['INT(-1.5)', '-2'],
  ['IF(0, 1/0, 5)', '5'],
  ['DEFINED(1/0)+DEFINED(2)', '1'],
  ['SUM(1,2,3)+AVERAGE(1,2)+MIN(4,2)+MAX(-4,-2)+PRODUCT(2,3)+COUNT(9,9)', '15.5'],
  ['NOT(TRUE)+AND(1,1)+OR(0,0)+SIGN(-3)', '0'],
  ['1/0', 'Error! Division by zero.'],
  ['MOD(1,0)', 'Error! Division by zero.'],
  ...['1+', '(1', '1 2', 'SUM(', 'UNKNOWN(1)', '1 § 2', 'left', `${'('.repeat(70)}1${')'.repeat(70)}`].map(
    text => [text, 'Error! The formula cannot be read.'] as const,
  ),
])('the formula %s shows %s', (formula, text) => expect(compute(formula)).toBe(text))

test('formulas and number formats use the separators of the document', () => {
  expect(compute('SUM(1,5;2)', ';', ',')).toBe('3,5')
  expect(compute('1234.5', ',', '.', '#,##0.00')).toBe('1,234.50')
  expect(compute('1234,5', ';', ',', '#.##0,00')).toBe('1.234,50')
  // These signs have a meaning in formulas or regular expressions, or consist of several
  // characters. The number is still read as 1.5, because readFormulaTokens escapes the separator
  // and tries numbers before operators.
  for (const sign of ['-', '.', '(', '[', '\\\\', 'ab']) expect(compute(`1${sign}5*2`, ';', sign)).toBe('3')
})

// Separate numbers are added: 12 50 has no group of three digits after the space, so it is 12 + 50
// = 62, while 12 500 is one number. Q1 gives undefined because the word takes its digit with it.
test.each<[string, number | undefined]>([
  ['1\n2', 3],
  ['abc', undefined],
  ['Q1', undefined],
  ['1,234.5', 1234.5],
  ['12 500', 12500],
  ['1 234 567.5', 1234567.5],
  ['12 50', 62],
  ['$ 12.50', 12.5],
  ['-3 €', -3],
  ['12 kg', 12],
  ['50%', 0.5],
  ['2*(3+4)', 14],
  ['5\n-3', 2],
  ['1/0', undefined],
  ['\u22125', -5],
])('the cell text %j counts as %s', (text, number) => expect(readCellNumber(text)).toBe(number))

const prices = ['Item;Price;Count', 'Bread;2;1', 'Milk;none;2', 'Cheese;5;3', 'Total;;']

test.each([
  ['SUM(ABOVE)', '7'],
  ['PRODUCT(ABOVE)', '10'],
  ['AVERAGE(ABOVE)', '3.5'],
  ['SUM(C4:B2)', '13'],
  ['SUM(B:B)', '7'],
  ['SUM(2:2)', '3'],
  ['SUM(3:12)', '10'],
  ['B2*C4', '6'],
  ['B3+1', '1'],
  ['SUM(B2:Z99)', '13'],
  ['B9', 'B9 is not in the table.'],
  ['Nowhere+1', 'Error! Bookmark not defined.'],
])('below a column of prices, the formula %s shows %s', (formula, text) => {
  // The cursor is in B5. Above it stand 2, none and 5; the word is skipped, not counted as 0, so
  // the average is 7 / 2 = 3.5. C4:B2 is the same block as B2:C4: 2+1+2+5+3 = 13.
  const document = documentWithTable(prices, [4, 1])
  const paragraph = getCurrentParagraph(document)!
  const context = { paragraph, listSeparator: ',', decimalSeparator: '.', format: '' }
  // The result has either text or error as its one property, so Object.values lets the same table
  // of rows check both.
  expect(Object.values(document.evaluateFormula(formula, context))).toEqual([text])
})

test.each([
  ['BN1', '66'],
  ['BP1', 'Error! Wrong reference.'],
])('in a table with 67 columns, the formula %s shows %s', (formula, text) => {
  // The cells hold 1 to 67. BN is 2*26 + 14 = 66 and exists. BP is column 68: it is missing and
  // also too far right to be named in the message, so the general error appears.
  const document = documentWithTable([Array.from({ length: 67 }, (_, i) => i + 1).join(';')], [0, 0])
  const context = { paragraph: getCurrentParagraph(document)!, listSeparator: ',', decimalSeparator: '.', format: '' }
  expect(Object.values(document.evaluateFormula(formula, context))).toEqual([text])
})

test.each<[string[], [number, number], string]>([
  [['1;2', '3;'], [1, 1], '=SUM(ABOVE)'],
  [['one;two', '3;'], [1, 1], '=SUM(LEFT)'],
  [['one;$ 2', 'three;'], [1, 1], '=SUM(ABOVE)'],
  [['one;two', 'three;'], [1, 1], '='],
  [['1>2', ';2', ';'], [2, 0], '=SUM(ABOVE)'],
])('in the table %j, the formula proposed for the cell %j is %s', (rows, cell, formula) => {
  expect(defaultTableFormula(documentWithTable(rows, cell))).toBe(formula)
})

test.each([
  [1031, ['1,50', '2,50', ''], 'SUM(A1;A2;0,25)', '4,25'],
  [1033, ['1.50', '2.50', ''], 'SUM(A1,A2,0.25)', '4.25'],
])('if the file names no separators, those of language %i are used', (language, rows, formula, result) => {
  const document = documentWithTable(rows, [2, 0])
  const paragraph = getCurrentParagraph(document)!
  const Lang = new CRunLanguage({ Val: language })
  paragraph.markPr = new CRunProps({ Lang }).share()
  setTableFormula(document, formula)
  expect(textOfCell((document.content[0] as Table).rows[2]!.cells[0]!)).toBe(`${result}\n`)
})

test('a new formula replaces a number or another formula, and undo restores the document', () => {
  const document = documentWithTable(['1;2', '3;45'], [1, 1])
  const before = bytesOf(document)
  const cells = () => (document.content[0] as Table).rows[1]!.cells.map(textOfCell)
  // The cell holds just the number 45, which setTableFormula selects first, so the result replaces
  // it instead of standing beside it.
  setTableFormula(document, '=SUM(ABOVE)')
  expect(cells()).toEqual(['3\n', '2\n'])
  setTableFormula(document, 'SUM(LEFT)*1000', '#,##0.0')
  expect(cells()).toEqual(['3\n', '3,000.0\n'])
  expect([defaultTableFormula(document), findTableFormula(document)?.instruction.argumentOf('#')]).toEqual([
    '=SUM(LEFT)*1000',
    '#,##0.0',
  ])
  for (let step = 0; step < 2; step++) documentHistory.undo()
  expect(bytesOf(document)).toBe(before)
})

test('text typed after a formula stays when the formula is computed again', () => {
  const document = documentWithTable(['7;'], [0, 1])
  for (const formula of ['A1', '', 'A1']) setTableFormula(document, formula)
  typeTextIn(document, ' kg')
  setTableFormula(document, 'A1*2')
  expect((document.content[0] as Table).rows[0]!.cells.map(textOfCell)).toEqual(['7\n', '14 kg\n'])
})

test('a formula counts text typed into its own cell, but not its own result', () => {
  const document = documentWithTable(['7;'], [0, 1])
  setTableFormula(document, 'A1')
  typeTextIn(document, '77')
  finishLayout(document)
  // The cell now shows 777: the result 7 and the typed 77. The sum takes 7 from A1 and 77 from its
  // own cell without the old result, which makes 84. The typed 77 stays behind it, hence 8477.
  setTableFormula(document, 'SUM(A1:B1)')
  expect((document.content[0] as Table).rows[0]!.cells.map(textOfCell)).toEqual(['7\n', '8477\n'])
})

/** Returns a random formula that both text documents and spreadsheets can compute. */
function randomFormula(random: Random, depth = 4): string {
  const inner = () => randomFormula(random, depth - 1)
  if (depth === 0 || random.below(4) === 0) return String(random.below(200) / random.pick(1, 10))
  const [a, b, c] = [inner(), inner(), inner()]
  // Operands of two-sided operators get no brackets, so 1+2 inside a product becomes 1+2*3 and the
  // precedence is compared as well. The comparison is multiplied by 1 because a spreadsheet would
  // otherwise return a truth value.
  return random.pick(
    ...[`${a}+${b}`, `${a}-${b}`, `${a}*${b}`, `${a}/${b}`, `(${a})^2`, `-(${a})`, `(${a})%`, `(${a}<${b})*1`],
    ...[`SUM(${a},${b},${c})`, `MAX(${a},${b})`, `ROUND(${a},2)`, `MOD(${a},${b})`, `IF(${a}>${b},${b},${c})`],
    ...[`AVERAGE(${a},${b})`, `ABS(${a})`, `INT(${a})`, `SIGN(${a})`],
  )
}

test.each([1, 2, 3])('formulas with numbers have the same results as in a spreadsheet (%i)', seed => {
  const random = new Random(seed)
  const sheet = sheetOf()
  for (let i = 0; i < 200; i++) {
    const text = randomFormula(random)
    // An error text of the spreadsheet becomes NaN here, and the field must then have no result.
    // Other results are compared as a quotient near 1, which makes the tolerance relative to their
    // size; if 0 is expected, the divisor is 1.
    const expected = Number(describeValue(formulaOf(text, sheet).formula.calculate()))
    const formula = new FieldFormulaParser().parse(text)
    if (formula instanceof FormulaError) throw new Error(`${text} was not read`)
    formula.evaluate()
    // Errors have no number.
    if (Number.isNaN(expected)) expect(formula.result, text).toBeUndefined()
    else expect(formula.result! / (expected || 1), text).toBeCloseTo(expected === 0 ? 0 : 1, 9)
  }
})
