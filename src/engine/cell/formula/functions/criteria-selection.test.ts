/*
 * Checks that selecting cells by criteria gives the same results as testing each cell, and that
 * cached selections don't outlive a change of the cells. The first two tests call the selection
 * functions directly on one shared sheet. The others calculate whole formulas in workbooks of
 * their own and compare the results shown in column C.
 */
import { expect, test } from 'vitest'
import { setTypedText } from '../../model/cells/cell-values'
import { testWorkbook } from '../../model/workbook.test-model'
import { parseCriteria } from '../criteria'
import { clearFormulaCaches } from '../calculation/formula-caches'
import { formulaOf, sheetOf } from '../formula.test-model'
import { singleValue } from '../function-arguments'
import type { AreaOperand } from '../reference-operands'
import { emptyOperand } from '../value-operands'
import { countSelected, selectByCriteria, visitSelectedNumbers } from './criteria-selection'

/**
 * Column A holds 2 both as a number and as a string, a missing value, and 0.1 + 0.2, which differs
 * from 0.3 in its last binary digits. Column C holds the numbers to add up.
 */
const rows = [
  [1, 'a', 10],
  [2, 'B', 20],
  ['2', 'b', 30],
  [undefined, 'ab', 40],
  [0.1 + 0.2, true, 50],
  [5, '#N/A', 60],
]
const sheet = sheetOf(rows)
const areaOf = (text: string) => formulaOf(text, sheet).formula.calculate() as AreaOperand
const valueOf = (text: string) => singleValue(formulaOf(text, sheet).formula.calculate(), areaOf('A1:A2').range)

test('Selections by criteria match a test of every single cell, with and without cached results', () => {
  const criteria = [
    '2',
    '">=2"',
    '"<>2"',
    '""',
    '"<>"',
    '"b"',
    '"*b"',
    '"<>*b"',
    'TRUE',
    '"#N/A"',
    '0.3',
    '"=0.3"',
    '"<>b"',
  ]
  for (const first of criteria) {
    for (const second of criteria) {
      const pairs = [
        { range: areaOf('A1:A9'), criterion: valueOf(first) },
        { range: areaOf('B1:B9'), criterion: valueOf(second) },
      ]
      // The ranges have nine rows but the data only six, so the last three rows test how empty
      // cells are matched.
      const expected = Array.from({ length: 9 }, (_, row) => row).filter(row =>
        pairs.every(({ range, criterion }) =>
          parseCriteria(criterion).matches(range.getElement(row, 0) ?? emptyOperand),
        ),
      )
      // The second round repeats the same selection, so that it can be answered from the entries
      // left by the first.
      for (let round = 0; round < 2; round++) {
        const selection = selectByCriteria(pairs)
        // The two criteria are part of the compared arrays so that a failure shows which pair
        // caused it.
        expect([first, second, countSelected(selection, pairs[0]!.range)]).toEqual([first, second, expected.length])
        let sum = 0
        visitSelectedNumbers(areaOf('C1:C9'), selection, value => (sum += value))
        expect(sum).toBe(expected.reduce((total, row) => total + Number(rows[row]?.[2] ?? 0), 0))
      }
    }
  }
  clearFormulaCaches()
})

test("Criteria for whole columns also count cells that don't exist", () => {
  const pairs = [{ range: areaOf('A:A'), criterion: valueOf('"<>2"') }]
  // The number 2 and the string "2" are both excluded, and every other row of the column counts,
  // empty or not.
  expect(countSelected(selectByCriteria(pairs), pairs[0]!.range)).toBe(1_048_576 - 2)
})

test('Formulas that read parts of the same range are updated after each change in it', () => {
  // The ranges all start in A1 but are not in order of length, so a shorter one is also read after
  // a longer one.
  const ranges = [1, 3, 2, 4].map(last => `COUNTIF(A$1:A${last},">1")&COUNTIF(A$1:A${last},"x")`)
  const others = ['RANK(3,A1:A4)', 'LARGE(A1:A4,2)', 'LOOKUP(3,A1:A4,B1:B4)']
  const workbook = testWorkbook({
    Sheet1: ['1 | 10', '2 | 20', 'x | 30', '3 | 40', ...[...ranges, ...others].map(text => `|| =${text}`)],
  })
  const [sheet] = workbook.sheets
  const show = () => [4, 5, 6, 7, 8, 9, 10].map(row => sheet!.visitCell(row, 2, cell => cell?.text ?? cell?.number))
  const type = (row: number, text: string) =>
    workbook.history.runAction(0, () => sheet!.changeCell(row, 0, cell => setTypedText(cell, text)))
  // Each text joins two counts: "21" for A1:A4 means two numbers above 1 and one "x".
  expect(show()).toEqual(['00', '11', '10', '21', 1, 2, 40])
  type(1, 'x')
  expect(show()).toEqual(['00', '02', '01', '12', 1, 1, 40])
  type(2, '9')
  // With 9 in A3, the 3 in A4 drops to rank 2 and becomes the second largest number. Column A is
  // no longer sorted, and LOOKUP now ends at A1, which gives 10.
  expect(show()).toEqual(['00', '11', '01', '21', 2, 3, 10])
})

test('With the criterion "", only COUNTIF distinguishes empty cells from formulas that return an empty text', () => {
  const formulas = [
    'SUMIF(A1:A3,"",B1:B3)',
    'SUMIFS(B1:B3,A1:A3,"")',
    'COUNTIFS(A1:A3,"")',
    'COUNTIF(A1:A3,"")',
    'SUMIF(A1:A3,"=",B1:B3)',
  ]
  // The numbers 1, 2 and 4 make each sum reveal its rows: 3 means that A1 with its empty text and
  // the empty A2 were both selected, and 2 means A2 alone.
  const [sheet] = testWorkbook({ Sheet1: ['=""|1', '|2', 'x|4', ...formulas.map(text => `||=${text}`)] }).sheets
  expect(formulas.map((_, i) => sheet!.visitCell(3 + i, 2, cell => cell?.number))).toEqual([3, 3, 2, 1, 2])
})
