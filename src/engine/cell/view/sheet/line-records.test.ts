/*
 * Compares `RowRecords` with a plain array of heights that goes through the same random changes.
 * Every third step lays out the rows again from a random row on, which can also leave fewer rows
 * than before, and the other steps resize a single row.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { RowRecords } from './line-records'

test('each row begins at the sum of the heights before it, also after random changes', () => {
  const random = new Random(3)
  const records = new RowRecords()
  let sizes: number[] = []
  const newSize = () => random.pick(0, 20, 20, 31)
  for (let step = 0; step < 30; step++) {
    if (step % 3 === 0) {
      const first = random.below(sizes.length + 1)
      const count = first + random.below(150)
      sizes = [...sizes.slice(0, first), ...Array.from({ length: count - first }, newSize)]
      records.layOut(first, count, row => sizes[row]!)
    } else if (sizes.length > 0) {
      const row = random.below(sizes.length)
      sizes[row] = newSize()
      records.resize(row, sizes[row]!)
    }
    let top = 0
    for (const [row, size] of sizes.entries()) {
      expect([row, records.top(row), records.height(row)]).toEqual([row, top, size])
      // A row of height 0 contains no offset, so `lineAt` can't return it.
      if (size > 0) expect([records.lineAt(top), records.lineAt(top + size - 1)]).toEqual([row, row])
      top += size
    }
    expect([records.top(sizes.length), records.lineAt(top)]).toEqual([top, sizes.length])
  }
})
