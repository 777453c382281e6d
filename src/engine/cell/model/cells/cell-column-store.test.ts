/*
 * Applies the same pseudo-random edits to two stores and to a plain map for each, and expects both
 * to agree. Block edits of a map go through `moved` and `without`, which return new maps and leave
 * their input as it was. The first and last row are compared after each step, the records after
 * every 50th. Each step works on what earlier steps left, so a failure depends on the whole
 * sequence.
 */
import { expect, test } from 'vitest'
import { lastSheetRow } from '../cell-rectangle'
import { CellColumnStore, RecordPart } from './cell-column-store'

type Plain = Map<number, { head: number; formula: number; value: number }>

function read(store: CellColumnStore): Plain {
  const records: Plain = new Map()
  for (let row = store.firstRow; row <= store.lastRow; row++) {
    const head = store.getInt(row, RecordPart.Head)
    if (head) records.set(row, { head, formula: store.getInt(row, RecordPart.Formula), value: store.getDouble(row) })
  }
  return records
}

function moved(records: Plain, from: number, to: number, offset: number): Plain {
  const inBlock = [...records].filter(([row]) => row >= from && row < to)
  return new Map(inBlock.map(([row, record]) => [row + offset, record]))
}

function without(records: Plain, from: number, to: number): Plain {
  return new Map([...records].filter(([row]) => (row < from || row >= to) && row <= lastSheetRow))
}

test('random operations on rows give the same records as in a plain map', () => {
  let seed = 7
  // The fixed seed gives the same sequence on each run. Products stay near 1e14, which a double
  // holds exactly.
  const random = (limit: number) => (seed = (seed * 48271) % 2147483647) % limit
  // Rows around page borders and at the end of the sheet.
  const randomRow = () => [random(40), 240 + random(40), 700 + random(100), lastSheetRow - random(30)][random(4)]!
  const stores = [new CellColumnStore(), new CellColumnStore()]
  const plain: Plain[] = [new Map(), new Map()]
  for (let step = 1; step <= 1500; step++) {
    const which = random(2)
    const store = stores[which]!
    const records = plain[which]!
    const at = randomRow()
    const count = 1 + random(300)
    switch (random(9)) {
      case 0:
        store.clearRows(at, at + count)
        plain[which] = without(records, at, at + count)
        break
      case 1:
        store.insertRows(at, count)
        // The outer `without` gets the empty block 0 to 0, so it only drops rows pushed past
        // `lastSheetRow`.
        plain[which] = without(
          new Map([...without(records, at, Infinity), ...moved(records, at, Infinity, count)]),
          0,
          0,
        )
        break
      case 2:
        store.removeRows(at, count)
        plain[which] = new Map([...without(records, at, Infinity), ...moved(records, at + count, Infinity, -count)])
        break
      case 3: {
        const from = randomRow()
        const source = random(2)
        // Read from the unchanged map, so overlapping blocks in one store must still yield the old
        // source records. With `from` 240 and `at` 250, row 245 lands in 255.
        const copiedRecords = moved(plain[source]!, from, from + count, at - from)
        store.copyRows(stores[source]!, from, at, count)
        plain[which] = without(new Map([...without(records, at, at + count), ...copiedRecords]), 0, 0)
        break
      }
      default:
        // `step` starts at 1, because a head of 0 would mean that there is no record.
        store.setHead(at, step, -step)
        store.setDouble(at, step / 3)
        records.set(at, { head: step, formula: -step, value: step / 3 })
    }
    const rows = [...plain[which]!.keys()]
    expect([store.firstRow, store.lastRow]).toEqual(rows.length ? [Math.min(...rows), Math.max(...rows)] : [0, -1])
    if (step % 50 === 0) {
      const sorted = new Map([...plain[which]!].sort(([a], [b]) => a - b))
      // `read` visits empty rows too, so over a long span only the expected rows are looked up.
      if (sorted.size === 0 || store.lastRow - store.firstRow < 2000) expect([...read(store)]).toEqual([...sorted])
      else for (const row of rows) expect(store.getDouble(row)).toBe(sorted.get(row)!.value)
    }
  }
})
