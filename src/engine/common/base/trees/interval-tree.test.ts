/*
 * Applies random insertions and removals to an `IdIntervalTree` and to a plain array, and compares
 * both after each step. The array is kept in the order that the tree promises, so a linear filter
 * over it gives the expected result of a query.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { IdIntervalTree, type IdIntervalRecord } from './interval-tree'

test.each([1, 2])('seed %i: a tree returns the same results as a sorted list', seed => {
  const random = new Random(seed)
  const tree = new IdIntervalTree<string>()
  const list: IdIntervalRecord<string>[] = []
  for (let step = 0; step < 1000; step++) {
    const low = random.below(40)
    const high = random.pick(low, low + random.below(12), Infinity)
    const record = { low, high, data: random.pick('a', 'b'), id: random.below(2) }
    // The tree grows at first and shrinks at the end.
    if (random.below(1000) > step) {
      // Inserts before the first record that sorts strictly later, so records with equal bounds
      // stay in order of insertion.
      const next = list.findIndex(other => other.low > low || (other.low === low && other.high > high))
      list.splice(next < 0 ? list.length : next, 0, record)
      tree.insert(low, high, record.data, record.id)
    } else {
      // Takes the earliest of several equal records. The tree must remove the same one, or the
      // order among equal bounds would differ later.
      const index = list.findIndex(
        other => other.low === low && other.high === high && other.data === record.data && other.id === record.id,
      )
      if (index >= 0) list.splice(index, 1)
      expect(tree.remove(low, high, record.data, record.id)).toBe(index >= 0)
    }

    const from = random.below(45)
    const to = from + random.below(8)
    const overlapping = list.filter(other => other.low <= to && other.high >= from)
    expect(tree.searchRecords(from, to)).toEqual(overlapping)
    expect(tree.search(from, to)).toEqual(overlapping.map(other => other.data))
    // The first overlapping record in order is expected, or undefined if nothing overlaps.
    expect(tree.anyOverlap(from, to)).toBe(overlapping[0]?.data)
    expect(tree.exact(from, to)).toBe(list.find(other => other.low === from && other.high === to)?.data)
    expect(tree.count).toBe(list.length)
  }
})
