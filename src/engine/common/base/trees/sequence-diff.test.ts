/*
 * Checks `SequenceDiff` at two levels: the exact segments for short texts, and the number of
 * common symbols for longer and random ones. The random results are compared with a simple
 * table-based calculation, because several shortest edit paths can exist and only their length is
 * determined.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { SequenceDiff, type EditPoint } from './sequence-diff'

function segments(diff: SequenceDiff<string>): [from: EditPoint, to: EditPoint][] {
  const found: [EditPoint, EditPoint][] = []
  diff.compute((from, to) => found.push([from, to]))
  return found
}

// Each point is written as `x,k`, and the position in the second text is x - k. For "axb" and
// "ab", `1,0 3,1` removes "x" and then passes the equal "b", which ends at 3 and 3 - 1 = 2.
test.each([
  ['', '', []],
  ['abc', 'abc', ['0,0 3,0']],
  ['', 'abc', ['0,0 0,-1', '0,-1 0,-2', '0,-2 0,-3']],
  ['ab', '', ['0,0 1,1', '1,1 2,2']],
  ['axb', 'ab', ['0,0 1,0', '1,0 3,1']],
])('reports the segments from %j to %j', (a, b, expected) => {
  const found = segments(new SequenceDiff(a, b))
  expect(found.map(([from, to]) => `${from.x},${from.k} ${to.x},${to.k}`)).toEqual(expected)
})

test('finds the five edits of the published example', () => {
  const diff = new SequenceDiff('ABCABBA', 'CBABAC')
  // Only a removed or added symbol changes the diagonal, so this counts edits. With lengths 7 and
  // 6, 5 edits leave (7 + 6 - 5) / 2 = 4 common symbols.
  expect(segments(diff).filter(([from, to]) => from.k !== to.k)).toHaveLength(5)
  let commonCount = 0
  diff.forEachCommonSymbol(() => commonCount++)
  expect(commonCount).toBe(4)
})

test('keeps a longest common subsequence of random texts', () => {
  const random = new Random(1)
  // "a" and "A" are equal only for `isSame`, so the default comparison would find too few matches.
  const letters = () => Array.from({ length: random.below(12) }, () => random.pick('a', 'A', 'b', 'c'))
  const isSame = (x: string, y: string) => x.toLowerCase() === y.toLowerCase()
  for (let round = 0; round < 5000; round++) {
    const [a, b] = [letters(), letters()]
    const matches: [number, number][] = []
    new SequenceDiff(a, b, isSame).forEachCommonSymbol((i, j) => matches.push([i, j]))
    // Both indices must strictly increase, so no symbol is paired twice and no pairs cross.
    const ascending = matches.every(([i, j], at) => at === 0 || (i > matches[at - 1]![0] && j > matches[at - 1]![1]))
    const equal = matches.every(([i, j]) => isSame(a[i]!, b[j]!))
    expect([ascending, equal, matches.length], `${a.join('')} ${b.join('')}`).toEqual([
      true,
      true,
      longestCommon(a, b, isSame),
    ])
  }
})

/**
 * `row[j]` is the longest common length of the symbols of `a` handled so far and the first `j`
 * symbols of `b`. For "ab" and "b", the row goes from [0, 0] over [0, 0] to [0, 1], which gives 1.
 */
function longestCommon(a: string[], b: string[], isSame: (x: string, y: string) => boolean): number {
  let row = new Array<number>(b.length + 1).fill(0)
  for (const x of a) {
    const next = [0]
    b.forEach((y, j) => next.push(isSame(x, y) ? row[j]! + 1 : Math.max(row[j + 1]!, next[j]!)))
    row = next
  }
  return row[b.length]!
}
