/*
 * Checks `RangeIndex2D` with a few hand-made ranges. The first test covers order, bounds and
 * removal, and the second one covers moving rows, where column trees that have become empty must
 * not get in the way.
 */
import { expect, test } from 'vitest'
import { RangeIndex2D } from './range-index-2d'

test('finds ranges by rows and columns, as records or as data', () => {
  const index = new RangeIndex2D<string>()
  const left = { r1: 2, r2: 5, c1: 0, c2: 1 }
  const right = { r1: 2, r2: 5, c1: 3, c2: 3 }
  const below = { r1: 5, r2: 9, c1: 0, c2: 16_383 }
  index.insert(below, 'below')
  index.insert(right, 'right')
  index.insert(left, 'left')

  const found = (r: number, c: number) => index.searchRecords({ r1: r, r2: r, c1: c, c2: c }).map(record => record.data)
  // Row 5 is the last row of `left` and the first of `below`, so both are found there, ordered by
  // first row. Column 2 lies between `left` and `right`.
  expect([found(5, 1), found(2, 2), found(5, 3), found(9, 3)]).toEqual([
    ['left', 'below'],
    [],
    ['right', 'below'],
    ['below'],
  ])
  expect(index.searchRecords(left)).toEqual([
    { low: 0, high: 1, data: 'left' },
    { low: 0, high: 16_383, data: 'below' },
  ])
  // `left` and `right` have the same rows and thus share one column tree, where column 0 comes
  // before column 3 although `left` was inserted last.
  expect(index.anyOverlap({ r1: 0, r2: 2, c1: 0, c2: 9 })).toBe('left')

  expect(index.remove(right, 'left')).toBe(false)
  expect([index.remove(left, 'left'), index.remove(right, 'right')]).toEqual([true, true])
  expect(index.anyOverlap({ r1: 0, r2: 4, c1: 0, c2: 9 })).toBeNull()
})

test('shiftRows moves the ranges that begin at or after a row, even onto rows that have become empty', () => {
  const index = new RangeIndex2D<string>()
  const row = (r1: number, r2 = r1) => ({ r1, r2, c1: 0, c2: 0 })
  const rows = { above: row(0, 9), gone: row(3), first: row(4), last: row(6, 7) }
  for (const [name, range] of Object.entries(rows)) index.insert(range, name)
  // Leaves an empty column tree at row 3, exactly where `first` moves. If it stayed, a lookup of
  // row 3 could find it instead of the moved tree.
  index.remove(rows.gone, 'gone')
  // Row 4 becomes 3 and rows 6 to 7 become 5 to 6. `above` begins at row 0, so it keeps its place
  // and its data.
  index.shiftRows(4, -1, name => `${name}!`)
  index.insert(row(4), 'new')
  const found = (r: number) => index.searchRecords(row(r)).map(({ data }) => data)
  expect([2, 3, 4, 5, 6, 7].map(found)).toEqual([
    ['above'],
    ['above', 'first!'],
    ['above', 'new'],
    ['above', 'last!'],
    ['above', 'last!'],
    ['above'],
  ])
  expect([index.remove(row(3), 'first!'), index.remove(row(5, 6), 'last!')]).toEqual([true, true])
})
