/*
 * Runs the searches of a range set on three areas that don't overlap, then removes one area and
 * puts it back.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from './cell-rectangle'
import { SheetRangeSet } from './sheet-range-set'

const at = (address: string) => CellRectangle.fromA1(address)!

test('areas are found by the cells that they contain', () => {
  const set = new SheetRangeSet<string>()
  const link = set.add(at('C3:D4'), 'link')
  set.add(at('A1:B2'), 'first')
  set.add(at('F1:F9'), 'long')
  const texts = (areas: readonly { data: string }[]) => areas.map(({ data }) => data).join(' ')
  // The order follows the first cells A1, F1 and C3, not the order of adding.
  expect(texts(set.all())).toBe('first long link')
  expect(texts(set.meeting(at('B2:C3')))).toBe('first link')
  expect(texts(set.inside(at('A1:D4')))).toBe('first link')
  expect(texts(set.crossing(at('A1:F2')))).toBe('long')
  expect(texts(set.onBorder(at('B2:F9')))).toBe('first long')
  // B2:C3 cuts through two areas and grows to A1:D4. E5 meets none and stays unchanged.
  expect(['B2:C3', 'E5', 'D4:F4'].map(range => set.growOver(at(range)).toA1())).toEqual(['A1:D4', 'E5', 'C1:F9'])
  expect([set.at(3, 3)?.data, set.at(4, 3)?.data]).toEqual(['link', undefined])
  // The second removal fails and must not lower the count again.
  expect([set.remove(link), set.remove(link), set.count]).toEqual([true, false, 2])
  expect(set.at(3, 3)).toBeUndefined()
  set.put(link)
  expect(set.at(3, 3)).toBe(link)
})
