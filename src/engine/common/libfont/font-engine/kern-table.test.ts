import { expect, test } from 'vitest'
import { readKernTable } from './kern-table'

/** Returns the values as 16-bit numbers, as they are stored in the file. */
function bytes(...values: number[]): Uint8Array {
  return Uint8Array.from(values.flatMap(value => [(value >> 8) & 0xff, value & 0xff]))
}

const horizontal = 1
const crossStream = 5

/** Returns a subtable of format 0 with one pair. `count` is the number of pairs that it declares. */
const subtable = (coverage: number, left: number, right: number, value: number, count = 1) => [
  0,
  20,
  coverage,
  count,
  6,
  0,
  0,
  left,
  right,
  value,
]

test('the pairs of all horizontal subtables are added up', () => {
  const kerning = readKernTable(
    bytes(
      0,
      3,
      ...subtable(horizontal, 3, 4, -50),
      ...subtable(crossStream, 3, 4, 99),
      ...subtable(horizontal, 3, 4, -5),
    ),
  )
  expect([kerning?.(3, 4), kerning?.(4, 3)]).toEqual([-55, 0])
})

test.each([
  ['fewer pairs than it declares', bytes(0, 1, ...subtable(horizontal, 3, 4, -50, 60000)), -50],
  ['fewer subtables than it declares', bytes(0, 60000, ...subtable(horizontal, 3, 4, -50)), -50],
  ['no pairs', bytes(0, 1, 0, 14, horizontal, 0, 0, 0, 0), undefined],
  ['half a header', bytes(0), undefined],
])('a kerning table with %s is read as far as possible', (_what, table, expected) => {
  expect(readKernTable(table)?.(3, 4)).toBe(expected)
})
