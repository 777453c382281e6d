/*
 * Checks that number and text caches keep gaps, repeated points and formats correctly, and that
 * they survive being stored. The first tests build caches directly, and the later ones write them
 * as fields of a `CDataSource` and read them back.
 */
import { describe, expect, test } from 'vitest'
import { historyBytes, randomBytes } from '../../../../../../test/random-records'
import { Random } from '../../../../../../test/random'
import { BinaryStreamReader } from '../../../base/binary-stream-reader'
import { CDataSource } from '../parts/records'
import { NumberCache, TextCache } from './value-cache'

/**
 * Lists values by index with gaps as undefined. A larger `count` looks past the end.
 */
const at = (cache: NumberCache | TextCache, count = cache.count) => Array.from({ length: count }, (_, i) => cache.at(i))

describe('numbers of points', () => {
  test('points without a finite number have no value', () => {
    const numbers = NumberCache.of([1, undefined, null, NaN, Infinity, 6, undefined])
    // Only points 0 and 5 are stored, but the count stays 7, so the gap at the end is not lost.
    expect([numbers.count, at(numbers)]).toEqual([7, [1, undefined, undefined, undefined, undefined, 6, undefined]])
    expect(at(NumberCache.of([3, 4]), 3)).toEqual([3, 4, undefined])
    expect([-1, 0.5].map(index => NumberCache.of([3, 4]).at(index))).toEqual([undefined, undefined])
  })

  test('points of a file can be unsorted or repeated, and there can be far fewer than the file says', () => {
    // Each value is its place in the list. Indexes -1 and 2 ** 31 are dropped, and of the two
    // points at index 2 the later one, with value 2, wins.
    const points = [9, 2, 2, -1, 2 ** 31].map((index, value) => ({ index, value }))
    const numbers = NumberCache.from(points, { count: 2 ** 32 })
    const found: number[][] = []
    numbers.forEach((value, index) => found.push([index, value]))
    expect(found).toEqual([
      [2, 2],
      [9, 0],
    ])
    // The count is limited to `greatestIndex + 1`.
    expect([numbers.count, numbers.at(2), numbers.at(3)]).toEqual([1_048_577, 2, undefined])
  })

  test('a point can have a number format of its own', () => {
    const points = [undefined, '0%', '0.0'].map((formatCode, index) => ({ index, value: index, formatCode }))
    const numbers = NumberCache.from(points, { formatCode: '0%' })
    // Point 1 repeats the common format, so only point 2 needs an entry of its own.
    expect([0, 1, 2].map(index => numbers.formatAt(index))).toEqual(['0%', '0%', '0.0'])
  })
})

test('data sources are equal only if their contents are the same, also after they were stored', () => {
  const sources = [
    NumberCache.of([1, 2]),
    NumberCache.of([1, undefined, 2]),
    NumberCache.of([1, 2], { formatCode: '0' }),
    NumberCache.of([1, 2, undefined]),
    TextCache.of('1', '2'),
    [TextCache.of('1', '2')],
    [TextCache.of('1', '2'), TextCache.of('a')],
  ].map(cache => new CDataSource({ f: 'A1', cache }))
  for (const source of sources) {
    const read = new CDataSource().read(new BinaryStreamReader(historyBytes(source)))
    // Exactly one source may match, so a gap at the end or a single level around the same texts
    // must make a difference.
    expect(sources.filter(other => other.isEqual(read))).toEqual([source])
  }
})

test('a cache that was read from damaged bytes can be written again', () => {
  const random = new Random(3)
  for (let round = 0; round < 2_000; round++) {
    const read = new CDataSource().read(new BinaryStreamReader(randomBytes(random)))
    const bytes = historyBytes(read)
    // Reading sorts points and drops invalid ones, so the comparison starts from the first written
    // bytes, not the random ones.
    expect(historyBytes(new CDataSource().read(new BinaryStreamReader(bytes)))).toEqual(bytes)
  }
})
