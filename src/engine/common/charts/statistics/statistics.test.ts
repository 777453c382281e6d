/*
 * Checks the statistics behind extended charts with small inputs whose results can be worked out
 * by hand, and the treemap layout with random ones. Bins are compared as text and count together,
 * so a wrong boundary and a wrongly counted value both show up.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { IntervalClosedSide, QuartileMethod } from '../model/chart-codes'
import { CBinning } from '../model/parts/extended-parts'
import { computeBox, groupByCategory } from './box-and-whisker'
import { buildTree, computeDepth } from './category-tree'
import { sumCategories } from './category-sums'
import { countBins } from './histogram'
import { buildTreemapRows } from './treemap-rows'

test('values of equal categories can be added up or grouped', () => {
  const values = [
    ['A', 1],
    ['B', 2],
    ['A', 3],
  ] as const
  expect(sumCategories(values)).toEqual([
    { text: 'A', value: 4 },
    { text: 'B', value: 2 },
  ])
  expect([...groupByCategory(values)]).toEqual([
    ['A', [1, 3]],
    ['B', [2]],
  ])
})

const { l, r } = IntervalClosedSide

// With a size of 4, the value 5 lies exactly on a boundary, at position (5 − 1) / 4 = 1. It goes
// to the first bin if upper ends are included, otherwise to the second. The outermost values 1 and
// 9 are clamped into the first and last bin.
test.each([
  ['bins that include their upper ends', { binSize: 4, intervalClosed: r }, ['[1, 5] 3', '(5, 9] 2']],
  ['bins that include their lower ends', { binSize: 4, intervalClosed: l }, ['[1, 5) 2', '[5, 9) 3']],
  [
    'bins with an underflow and an overflow bin',
    { binSize: 2, underflow: 2, overflow: 6 },
    ['≤ 2 1', '(2, 4] 1', '(4, 6] 1', '> 6 2'],
  ],
  [
    'a single bin between the underflow and overflow bins',
    { binCount: 2, underflow: 2, overflow: 6 },
    ['≤ 2 1', '(2, 6] 2', '> 6 2'],
  ],
  ['a given number of bins', { binCount: 4 }, ['[1, 3] 2', '(3, 5] 1', '(5, 7] 1', '(7, 9] 1']],
] as const)('every value is counted in exactly one bin: %s', (_, binning, expected) => {
  const items = countBins(new CBinning(binning), [1, 3, 5, 7, 9], String)
  expect(items.map(({ text, value }) => `${text} ${value}`)).toEqual(expected)
})

test('numbers that are too far apart share one bin', () => {
  const binsOf = (...values: readonly number[]) =>
    countBins(new CBinning(), values, String).map(({ text, value }) => `${text} ${value}`)
  // The difference of these numbers overflows to Infinity, so `countBins` returns early. In the
  // next case it is 2e200, which is finite, so the values pass through the normal binning.
  expect(binsOf(1e308, -1e308)).toEqual(['[-1e+308, 1e+308] 2'])
  expect(binsOf(1e200, -1e200, 0)).toEqual(['[-1e+200, 1e+200] 3'])
})

test('boxes extend from quartile to quartile, and whiskers to the last usual value', () => {
  // The quartiles are 2 and 4, so whiskers may reach 1.5 · 2 = 3 beyond them, from -1 to 7. The
  // upper one ends at 4, the last value inside, and 100 is an outlier.
  const { low, q1, median, q3, high, outliers } = computeBox('a', [100, 3, 1, 4, 2], QuartileMethod.inclusive)!
  expect([low, q1, median, q3, high, outliers]).toEqual([1, 2, 3, 4, 4, [100]])
  const single = computeBox('a', [7])!
  expect([single.low, single.high, single.q1, single.median]).toEqual([7, undefined, undefined, 7])
  expect(computeBox('a', [])).toBeUndefined()
})

test('categories form a tree in which the greatest come first', () => {
  const tree = buildTree([
    { index: 0, value: 2, path: ['Fruit', 'Pear'] },
    { index: 1, value: 5, path: ['Wood'] },
    { index: 2, value: 1, path: ['Fruit', 'Apple'] },
    { index: 3, value: 4, path: ['Fruit', 'Apple'] },
  ])
  // Fruit adds up to 2 + 1 + 4 = 7 and precedes Wood with 5. Apple, with 1 + 4 = 5, precedes Pear
  // although Pear comes first in the data.
  expect(tree.map(({ text, sum, children }) => [text, sum, children.map(child => child.text)])).toEqual([
    ['Fruit', 7, ['Apple', 'Pear']],
    ['Wood', 5, []],
  ])
  expect([computeDepth(tree), computeDepth([])]).toEqual([2, 1])
})

test('the cells of a treemap fill it completely', () => {
  for (let seed = 0; seed < 100; seed++) {
    const random = new Random(seed)
    const [width, height] = [20 + random.below(100), 20 + random.below(100)]
    const values = Array.from({ length: 1 + random.below(60) }, () => 0.2 + random.next()).sort((a, b) => b - a)
    const total = values.reduce((sum, value) => sum + value, 0)
    // Areas are scaled to fill the rectangle and stay in descending order.
    const areas = values.map(value => (value / total) * width * height)
    let [restWidth, restHeight] = [width, height]
    const rows = buildTreemapRows(areas, width, height)
    for (const { isVertical, length, total: area, areas: cells } of rows) {
      expect(length).toBeCloseTo(isVertical ? restHeight : restWidth, 6)
      expect(cells.reduce((sum, cell) => sum + cell, 0)).toBeCloseTo(area, 6)
      // A vertical row spans the remaining height and takes area / length off the width; other
      // rows do the reverse. The next row must fit what remains.
      if (isVertical) restWidth -= area / length
      else restHeight -= area / length
    }
    expect(rows.flatMap(row => row.areas)).toEqual(areas)
    // The last row uses up only one side, so just the smaller remainder has to be 0.
    expect(Math.min(restWidth, restHeight)).toBeCloseTo(0, 6)
  }
})
