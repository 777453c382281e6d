/*
 * Runs CalculationOrder on small models in which a cell is a row number and its formula is a list
 * of the rows it reads. The helper keeps states and values in arrays, and its callbacks count
 * calculations, nesting depth and settled circles. The tests compare these with expected results
 * for long chains, small circles, a circle deeper than the nesting limit, and random graphs
 * checked by a separate search.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CalculationOrder, CellState, type FormulaCell } from './calculation-order'

/** Calculates cells of one column in the given order. Each formula is 1 plus the sum of the cells that it reads. */
function calculate(reads: readonly (readonly number[])[], order: readonly number[]) {
  const states: CellState[] = reads.map(() => CellState.OutOfDate)
  // A cell that is read before its value is stored counts as 0, so a wrong order shows up as a
  // wrong sum.
  const values = reads.map(() => 0)
  const circles: string[] = []
  let calculations = 0
  let depth = 0
  let greatestDepth = 0
  const cellAt = (row: number): FormulaCell => ({ sheetId: 'sheet', row, column: 0 })
  const calculation = new CalculationOrder<number>({
    calculate({ row }) {
      calculations++
      greatestDepth = Math.max(greatestDepth, ++depth)
      let sum = 1
      for (const other of reads[row]!) {
        calculation.update(cellAt(other))
        sum += values[other]!
      }
      depth--
      return sum
    },
    store: ({ row }, value) => void (values[row] = value),
    settleCircle(cells) {
      const rows = cells.map(cell => cell.row).sort((a, b) => a - b)
      circles.push(rows.join())
      // A fixed value makes circles recognisable: a cell outside that reads one circular cell gets
      // 1 + 1000 = 1001.
      for (const row of rows) values[row] = 1000
    },
    getState: ({ row }) => states[row]!,
    setState: ({ row }, state) => void (states[row] = state),
  })
  for (const row of order) calculation.run(cellAt(row))
  expect(states.every(state => state === CellState.UpToDate)).toBe(true)
  return { values, circles: circles.sort(), calculations, greatestDepth }
}

test('A long chain is calculated with a flat stack and in linear time, whatever cell comes first', () => {
  const length = 10_000
  const reads = Array.from({ length }, (_, row) => (row === 0 ? [] : [row - 1]))
  const rows = [...reads.keys()]
  const upwards = calculate(reads, rows.toReversed())
  expect([upwards.values[length - 1], upwards.circles]).toEqual([length, []])
  expect(upwards.greatestDepth).toBeLessThan(70)
  // From the far end, 64 nested calculations are given up at a time and repeated once the deeper
  // cells are done. 156 such stretches run twice and the last 16 cells once, which makes 19,984
  // calculations.
  expect(upwards.calculations).toBeLessThan(2.1 * length)
  expect(calculate(reads, rows).calculations).toBe(length)
})

test.each([
  ['a cell that reads itself', [[0], [0]], ['0'], [1000, 1001]],
  ['two circles that share a cell', [[1], [0, 2], [1], [2]], ['0,1,2'], [1000, 1000, 1000, 1001]],
  ['a circle behind another', [[1, 2], [0], [3], [2]], ['0,1', '2,3'], [1000, 1000, 1000, 1000]],
])('finds %s', (_what, reads, circles, values) => {
  expect(calculate(reads, [...reads.keys()])).toMatchObject({ circles, values })
})

test('A circle that is longer than the maximum stack depth is found as a whole', () => {
  // Starting at row 7, the calculations of rows 7 to 70 are given up for row 71. They must stay in
  // the chain as InWork, or row 6 could not close the circle.
  const reads = Array.from({ length: 500 }, (_, row) => [(row + 1) % 500])
  expect(calculate(reads, [7]).circles).toEqual([[...reads.keys()].join()])
})

test('Random formulas: circles are the strongly connected cells, and all other cells have their values', () => {
  const random = new Random(11)
  for (let round = 0; round < 150; round++) {
    const count = 2 + random.below(round % 10 === 0 ? 300 : 12)
    const reads = Array.from({ length: count }, (_, row) =>
      Array.from({ length: random.below(3) }, () =>
        random.below(4) === 0 ? random.below(count) : random.below(row + 1),
      ),
    )
    // A row is in its own set only if a path of reads leads back to it.
    const reached = reads.map((_, row) => {
      const found = new Set<number>()
      const visit = (from: number) => reads[from]!.forEach(next => found.has(next) || (found.add(next), visit(next)))
      visit(row)
      return found
    })
    // Each member yields the same joined text, so the set keeps one entry per circle.
    const circles = new Set(
      reads.flatMap((_, row) =>
        reached[row]!.has(row)
          ? [[...reads.keys()].filter(o => reached[row]!.has(o) && reached[o]!.has(row)).join()]
          : [],
      ),
    )
    const order = [...reads.keys()].sort(() => random.next() - 0.5)
    const result = calculate(reads, order)
    expect(result.circles).toEqual([...circles].sort())
    for (const [row, others] of reads.entries()) {
      const isInCircle = reached[row]!.has(row)
      expect(result.values[row]).toBe(isInCircle ? 1000 : others.reduce((sum, o) => sum + result.values[o]!, 1))
    }
  }
})
