/*
 * Times an interval tree, an index of cell ranges and the comparison of two sequences, at sizes
 * that show how the cost grows. The local `measure` runs a step once before it times it, so a step
 * must be repeatable: it builds its structure anew or only reads one.
 */
import { IntervalTree } from '../src/engine/common/base/trees/interval-tree'
import { RangeIndex2D } from '../src/engine/common/base/trees/range-index-2d'
import { SequenceDiff } from '../src/engine/common/base/trees/sequence-diff'
import { Random } from '../test/random'
import { measureOnce } from './support/measure'

/** Prints the duration of the second call, because the first one is slower. */
function measure(what: string, step: () => void): void {
  step()
  measureOnce(what, step)
}

for (const count of [50_000, 100_000, 200_000]) {
  measure(`${count} intervals inserted, found and removed`, () => {
    // The same seed gives both calls the same numbers. Lows can repeat, so the index i tells equal
    // intervals apart when they are removed.
    const random = new Random(1)
    const tree = new IntervalTree<number>()
    const lows = Array.from({ length: count }, () => random.below(1e6))
    lows.forEach((low, i) => tree.insert(low, low + 10, i))
    for (const low of lows) tree.anyOverlap(low, low)
    lows.forEach((low, i) => tree.remove(low, low + 10, i))
  })
}

for (const count of [10_000, 100_000]) {
  const index = new RangeIndex2D<number>()
  for (let row = 0; row < count; row++) index.insert({ r1: row, r2: row + 9, c1: row % 50, c2: row % 50 }, row)
  measure(`100,000 cells looked up among ${count} ranges`, () => {
    // A lookup meets exactly one range. Row 57 is covered by the ranges that start at rows 48 to
    // 57, but only the last of them is in column 7, as 57 % 50 = 7.
    for (let i = 0; i < 100_000; i++) index.searchRecords({ r1: i % count, r2: i % count, c1: i % 50, c2: i % 50 })
  })
}

const words = Array.from({ length: 20_000 }, (_, i) => `word ${i % 3000}`)
const edited = words.map((word, i) => (i % 100 === 50 ? 'changed' : word))
measure('20,000 symbols compared, 200 of them changed', () =>
  new SequenceDiff(words, edited).forEachCommonSymbol(() => {}),
)
const others = words.map(word => `other ${word}`)
measure('20,000 symbols compared, all of them changed', () =>
  new SequenceDiff(words, others).forEachCommonSymbol(() => {}),
)
