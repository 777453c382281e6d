import { beforeEach, describe, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { displayedText } from '../cells/displayed-text'
import type { Workbook } from '../workbook'
import { testWorkbook } from '../workbook.test-model'
import { promote } from './promote'

beforeEach(resetEngine)

const sheetOf = (workbook: Workbook) => workbook.sheets[0]!

/** What stands in the range, row by row. */
function texts(workbook: Workbook, address: string): string[] {
  const sheet = sheetOf(workbook)
  const found: string[] = []
  const { r1, c1, r2, c2 } = sheet.getRangeByAddress(address)!.rectangle
  for (let row = r1; row <= r2; row++) {
    for (let column = c1; column <= c2; column++) {
      found.push(sheet.visitCell(row, column, cell => (cell ? displayedText(cell) : '')))
    }
  }
  return found
}

describe('the fill handle', () => {
  test.each([
    ['1|2', '3 4 5'],
    ['5', '5 5 5'],
    ['0.1|0.2', '0.3 0.4 0.5'],
    ['Jan', 'Feb Mar Apr'],
    ['MON', 'TUE WED THU'],
    ['friday', 'saturday sunday monday'],
    ['Jan|Apr', 'Jul Oct Jan'],
    ['Item 09', 'Item 10 Item 11 Item 12'],
    ['2 of us|4 of us', '6 of us 8 of us 10 of us'],
    ['text', 'text text text'],
    ['1|text', '1 text 1'],
    ['1/31/2024|2/29/2024', '3/31/2024 4/30/2024 5/31/2024'],
    ['12/30/2023', '12/31/2023 1/1/2024 1/2/2024'],
    ['2/29/2024|2/28/2025', '2/28/2026 2/28/2027 2/29/2028'],
    ['1/1/2024|1/8/2024', '1/15/2024 1/22/2024 1/29/2024'],
    ['TRUE', 'TRUE TRUE TRUE'],
  ])('%s goes on as %s', (source, expected) => {
    const cells = source.split('|')
    const down = testWorkbook({ Sheet1: cells })
    const range = sheetOf(down).getRangeByIndexes(0, 0, cells.length - 1, 0)
    promote(range, true, cells.length + 2)
    expect(texts(down, `A${cells.length + 1}:A${cells.length + 3}`).join(' ')).toBe(expected)
  })
})
