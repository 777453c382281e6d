/*
 * Searches small sheets built from text, in which each string is a row and "|" separates its
 * cells. The first test repeats a search from match to match, so its expected string is the order
 * of visits. The second checks which signs match each other.
 */
import { expect, test } from 'vitest'
import { testWorkbook } from '../workbook.test-model'
import { findNextInSheet } from './sheet-search'

type Options = Parameters<typeof findNextInSheet>[1]

/** Each search starts at the previous match. The test ends when a match is found for the second time. */
test.each<[selected: string[], options: Partial<Options>, places: string]>([
  [['B2'], {}, 'C2 A3 A1 C1 B2'],
  [['B2'], { isBackwards: true }, 'C1 A1 A3 C2 B2'],
  [['B2'], { isByRows: false }, 'C1 C2 A1 A3 B2'],
  [['B2'], { isByRows: false, isBackwards: true }, 'A3 A1 C2 C1 B2'],
  [['E9'], {}, 'A1 C1 B2 C2 A3'],
  [['B2'], { scope: 'selection' }, 'C2 A3 A1 C1 B2'],
  [['A1:A3', 'B1:C2'], { scope: 'selection' }, 'C1 B2 C2'],
  [['B2'], { findText: 'none' }, ''],
])('Repeated searches from %j with %j find %s', (selected, options, addresses) => {
  const [sheet] = testWorkbook({ Sheet1: ['a | b | a', 'b | a | a', 'a | |'] }).sheets
  const { selection } = sheet!
  // With several ranges, only the active one limits the search, so A1 and A3 are not found in the
  // case with B1:C2.
  const [first, ...others] = selected.map(address => sheet!.getRangeByAddress(address)!.rectangle)
  selection.reset(first!)
  for (const range of others) selection.addRange(range)
  const found: string[] = []
  for (;;) {
    const cell = findNextInSheet(sheet!, { findText: 'a', ...options })
    const address = cell && 'ABC'.charAt(cell.column) + String(cell.row + 1)
    if (!address || found.includes(address)) break
    found.push(address)
    // The next search starts here. Without this step it would find the same cell again and the
    // loop would end after one match.
    selection.activeCell = cell
  }
  expect(found.join(' ')).toBe(addresses)
})

test('a search finds signs that were typed on another keyboard or come from a number format', () => {
  const [sheet] = testWorkbook({ Sheet1: ['', 'don’t', '1\u00a0900', 'a–b', 'a*b'] }).sheets
  const find = (findText: string) => findNextInSheet(sheet!, { findText })?.row
  // Rows count from 0. A hyphen doesn't find the dash in "a–b", as only spaces and apostrophes
  // have alike signs, and "." is taken literally.
  expect(["don't", 'don‘t', '1 900', 'a–b', 'a-b', 'a*b', '.'].map(find)).toEqual([1, 1, 2, 3, undefined, 4, undefined])
})
