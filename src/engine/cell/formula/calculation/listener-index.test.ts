/*
 * Checks cell sweeping, cell joining and the listener index against slow, plain searches over
 * random data. The areas lie in a small corner of the sheet so that they often overlap or
 * coincide. The index test keeps its own list of listeners beside the index, applies each addition
 * and removal to both, and compares the reached formulas in every step.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellRectangle, compareCells, packCell, unpackCell } from '../../model/cell-rectangle'
import type { ParsedFormula } from '../formula-owner'
import { joinCells, sweepCells } from './area-sweep'
import { ListenerIndex } from './listener-index'

const random = new Random(3)

function randomArea(size: number): CellRectangle {
  const c1 = random.below(12)
  const r1 = random.below(12)
  return new CellRectangle(c1, r1, c1 + random.below(size), r1 + random.below(size))
}

/**
 * The index reads only `shared` from a formula. As it is undefined here, an area is done after its
 * first visit in a run, even if only a part of it changed.
 */
const formula = (listenerId: number) =>
  ({ listenerId, shared: undefined }) satisfies Partial<ParsedFormula> as unknown as ParsedFormula

test('Sweeping and joining cells gives the same result as testing each cell separately', () => {
  const all = Array.from({ length: 400 }, (_, i) => packCell(Math.floor(i / 20), i % 20))
  for (let round = 0; round < 200; round++) {
    const areas = Array.from({ length: random.below(7) }, () => randomArea(6))
    const cells = all.filter(() => random.below(3) > 0)
    const isInside = (cell: number) =>
      areas.some(area => area.containsCell(unpackCell(cell).row, unpackCell(cell).column))
    const found: number[] = []
    sweepCells(cells, areas, cell => found.push(cell))
    // The order must match as well, and a cell inside two overlapping areas must be reported once.
    expect(found).toEqual(cells.filter(isInside))

    const joined = joinCells(found)
    const covered = joined.flatMap(area => all.filter(cell => area.containsCell(unpackCell(cell).row, cell % 16384)))
    // `flatMap` repeats a cell that lies in two joined areas, so this also fails if they overlap.
    expect(covered.sort((a, b) => a - b)).toEqual(found)
  }
  expect(joinCells([0, 1, 16384, 16385]).sort(compareCells)).toEqual([new CellRectangle(0, 0, 1, 1)])
  // Many separate cells in two columns.
  const apart = Array.from({ length: 260_000 }, (_, i) => packCell((i >> 1) * 2 + (i & 1), i & 1))
  // Row i has its cell in column i & 1, so neighbours such as (0, 0) and (1, 1) touch only at
  // their corners, and none can be joined.
  expect(joinCells(apart)).toHaveLength(apart.length)
})

test('changes reach the same formulas as a test of every listener against every area', () => {
  const index = new ListenerIndex()
  const listeners: { range: CellRectangle; formula: ParsedFormula }[] = []
  for (let step = 0; step < 1500; step++) {
    const range = randomArea(random.pick(1, 1, 3, 8))
    const at = listeners.findIndex(other => other.range.isEqual(range))
    if (at >= 0 && random.below(2) === 0) {
      const [gone] = listeners.splice(at, 1)
      index.remove(gone!.range, gone!.formula)
    } else {
      listeners.push({ range, formula: formula(step) })
      index.add(range, listeners.at(-1)!.formula)
    }

    const areas = Array.from({ length: 1 + random.below(3) }, () => randomArea(random.pick(1, 2, 9)))
    const reached = listeners.filter(({ range: area }) => areas.some(changed => changed.intersects(area)))
    const ids = (formulas: Iterable<ParsedFormula>) =>
      [...new Set(formulas)].map(one => one.listenerId).sort((a, b) => a - b)
    const told: ParsedFormula[] = []
    // The changes can come repeatedly within a run. No formula may be missed, and all must listen again in the next
    // run.
    for (let again = random.pick(1, 1, 20); again > 0; again--) index.visitReaders(areas, one => told.push(one))
    // With 20 repeated visits, an area is done after the first, and the idle ones pass the limit
    // of 16, which takes it out of the search. Without this call, `readersOf` below would miss it.
    index.endRun()
    expect(ids(told)).toEqual(ids(reached.map(one => one.formula)))
    expect(ids(index.readersOf(areas[0]!))).toEqual(
      ids(listeners.filter(({ range: area }) => areas[0]!.intersects(area)).map(one => one.formula)),
    )
  }
  for (const listener of listeners) index.remove(listener.range, listener.formula)
  expect(index.isEmpty).toBe(true)
})
