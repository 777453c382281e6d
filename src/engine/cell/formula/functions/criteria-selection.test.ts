import { expect, test } from 'vitest'
import { parseCriteria } from '../criteria'
import { clearFormulaCaches } from '../calculation/formula-caches'
import { formulaOf, sheetOf } from '../formula.test-model'
import { singleValue } from '../function-arguments'
import type { AreaOperand } from '../reference-operands'
import { emptyOperand } from '../value-operands'
import { countSelected, selectByCriteria, visitSelectedNumbers } from './criteria-selection'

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

test('a selection is what testing each cell gives, with and without what was remembered', () => {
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
      const expected = Array.from({ length: 9 }, (_, row) => row).filter(row =>
        pairs.every(({ range, criterion }) =>
          parseCriteria(criterion).matches(range.getElement(row, 0) ?? emptyOperand),
        ),
      )
      for (let round = 0; round < 2; round++) {
        const selection = selectByCriteria(pairs)
        expect([first, second, countSelected(selection, pairs[0]!.range)]).toEqual([first, second, expected.length])
        let sum = 0
        visitSelectedNumbers(areaOf('C1:C9'), selection, value => (sum += value))
        expect(sum).toBe(expected.reduce((total, row) => total + Number(rows[row]?.[2] ?? 0), 0))
      }
    }
  }
  clearFormulaCaches()
})

test('whole columns count the cells that are not there', () => {
  const pairs = [{ range: areaOf('A:A'), criterion: valueOf('"<>2"') }]
  expect(countSelected(selectByCriteria(pairs), pairs[0]!.range)).toBe(1_048_576 - 2)
})
