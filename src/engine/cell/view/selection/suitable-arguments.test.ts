import { expect, test } from 'vitest'
import { testWorkbook } from '../../model/workbook.test-model'
import { formulaForCell } from './suitable-arguments'

test('below a sum, another function gets the numbers of the list without the sum', () => {
  const [sheet] = testWorkbook({ Sheet1: ['Price', '1', '2', '=SUM(A2:A3)', '=A4/10'] }).sheets
  const texts = [3, 4, 5, 7].map(row => formulaForCell(sheet!, { row, column: 0 }, 'AVERAGE').text)
  expect(texts).toEqual(['=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)'])
})
