/*
 * Checks how changes are written as bytes and read back, moved past the edits of another user, and
 * reversed. Values, data and whole items make a round trip through memory, and bytes that are
 * damaged, incomplete or of the wrong type must give undefined instead of an exception. The tests
 * of moving and reversing work on the objects directly, without bytes. `registrations` is imported
 * for its side effects only.
 */
import { describe, expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import '../registrations'
import { moveItem, readItem, SheetChangeItem, writeItem } from './change-item'
import { ZylCH, type ChangeData, type ChangeKind } from './change-kinds'
import { dataClassOf } from './data-classes'
import { reverseItem } from './reverse-item'
import { isSameData, readData, writeData, writeValue } from './typed-values'
import {
  AutoFilterChangeData,
  BoundsData,
  CellChangeData,
  FilterButtonData,
  fromTo,
  ReorderData,
  SheetRemovedData,
} from './undo-data'
import { findKind, rulesOf } from './undo-handlers'

function bytesOf(write: (stream: MemoryStream) => void): Uint8Array {
  const stream = new MemoryStream()
  write(stream)
  return stream.getData()
}

describe('Property values', () => {
  // The integers lie at the edges of the ranges: 127 fits a signed byte, 128 needs an unsigned
  // one, and 256 takes four bytes. 4294967296 no longer fits 32 bits and takes eight, as does the
  // fraction 0.5.
  test.each([
    // Value, type code, and number of bytes after it
    [null, 0, 0],
    [undefined, 1, 0],
    [-128, 2, 1],
    [127, 2, 1],
    [128, 3, 1],
    [255, 3, 1],
    [true, 4, 1],
    [256, 5, 4],
    [-129, 5, 4],
    [2147483648, 6, 4],
    [4294967295, 6, 4],
    [4294967296, 7, 8],
    [0.5, 7, 8],
    ['é', 8, 6],
    [['a', 'b', 'c'], 10, 4 + 3 * 8],
  ])('%j is written with the type code %i', (value, mark, length) => {
    const bytes = bytesOf(stream => writeValue(stream, 7, value))
    // The first byte is the 7 passed to `writeValue` and the second is the type code, so both are
    // subtracted. For 256, that leaves 4 of 6 bytes.
    expect([bytes[0], bytes[1], bytes.length - 2]).toEqual([7, mark, length])
    // The value is also put in a list next to undefined, so the round trip covers nested values
    // too.
    const data = fromTo<unknown>(value, [value, undefined])
    const read = readData(new BinaryStreamReader(bytesOf(stream => writeData(stream, data))))
    expect(isSameData(read, data)).toBe(true)
  })

  test('Data that are nested too deeply are rejected', () => {
    let data = fromTo<object>(undefined, undefined)
    // This gives 41 levels in all. They can be written, but the reader gives up and marks itself
    // as damaged.
    for (let depth = 0; depth < 40; depth++) data = fromTo<object>(data, undefined)
    const reader = new BinaryStreamReader(bytesOf(stream => writeData(stream, data)))
    expect([readData(reader), reader.damaged]).toEqual([undefined, true])
  })
})

/**
 * Positions in the sheet of another user, who has inserted two rows before the third row and a column before the
 * second.
 */
const places: PlaceMap = {
  row: (_sheetId, index) => (index >= 2 ? index + 2 : index),
  column: (_sheetId, index) => (index >= 1 ? index + 1 : index),
}

describe('Transforming the positions of a change', () => {
  const rangeAfter = (range: CellRectangle) => {
    const item = new SheetChangeItem(ZylCH.Cell.ValueChanged, '1', range, undefined)
    // `moveItem` changes the item itself, so the new range is read from it.
    moveItem(item, places)
    return item.range
  }

  test('moves its range, but keeps whole rows and columns whole', () => {
    // The arguments are first column, first row, last column and last row. Column 3 becomes 4 and
    // row 4 becomes 6, while column 0 and row 1 are before the insertions and stay.
    expect(rangeAfter(new CellRectangle(0, 1, 3, 4))).toEqual(new CellRectangle(0, 1, 4, 6))
    // Mapped like any other index, the last column would leave the sheet.
    expect(rangeAfter(new CellRectangle(0, 3, lastSheetColumn, 3))).toEqual(new CellRectangle(0, 5, lastSheetColumn, 5))
    const whole = new CellRectangle(0, 0, lastSheetColumn, lastSheetRow)
    expect(rangeAfter(whole)).toBe(whole)
  })

  // In the first case, the edge r2 = 2 follows row 1, which stays, so it stays 2. The edge c2 = 2
  // follows column 1, which becomes 2, so it becomes 3. Positions of cells are mapped directly
  // instead: row 2 becomes 4.
  test.each<[string, { transform(sheetId: string, map: PlaceMap): object }, object]>([
    // The edges of an insertion move with the row or column before them.
    [
      'moves the bounds of an insertion',
      new BoundsData({ r1: 0, r2: 2, c1: 1, c2: 2 }),
      new BoundsData({ r1: 0, r2: 2, c1: 1, c2: 3 }),
    ],
    [
      'moves reordered columns',
      new ReorderData({ range: new CellRectangle(0, 2, 3, 3), from: [0, 3], to: [3, 0], byColumns: true }),
      new ReorderData({ range: new CellRectangle(0, 4, 4, 5), from: [0, 4], to: [4, 0], byColumns: true }),
    ],
    [
      'moves a filter button',
      new AutoFilterChangeData({ button: new FilterButtonData({ cellId: 'B3af0' }) }),
      new AutoFilterChangeData({ button: new FilterButtonData({ cellId: 'C5' }) }),
    ],
    ['moves a cell', new CellChangeData(2, 1, 1, 2), new CellChangeData(4, 2, 1, 2)],
  ])('%s', (_name, data, moved) => {
    expect(isSameData(data.transform('1', places), moved)).toBe(true)
    // If no position changes, the same object is returned, not a copy.
    expect(data.transform('1', { row: (_id, index) => index, column: (_id, index) => index })).toBe(data)
  })
})

test("An insertion is reversed by deleting the same rows, and a changed cell can't be reversed separately", () => {
  const rows = new BoundsData({ r1: 1, r2: 2, c1: 0, c2: lastSheetColumn })
  const reversed = reverseItem(new SheetChangeItem(ZylCH.Sheet.RowsInserted, '1', undefined, rows))
  expect([reversed?.kind, reversed?.data]).toEqual([ZylCH.Sheet.RowsRemoved, rows])
  const renamed = reverseItem(new SheetChangeItem(ZylCH.Sheet.SheetRenamed, '1', undefined, fromTo('a', 'b')))
  expect(isSameData(renamed?.data, fromTo('b', 'a'))).toBe(true)
  expect(
    reverseItem(new SheetChangeItem(ZylCH.Cell.ValueChanged, '1', undefined, new CellChangeData(0, 0, 1, 2))),
  ).toBeUndefined()
})

test("Items are rejected if their data don't belong to their kind", () => {
  const read = (data: ChangeData, change?: (bytes: Uint8Array) => void) => {
    // The item is written as a removed sheet whatever the data are, so that kind and data can
    // disagree.
    const bytes = bytesOf(stream =>
      writeItem(stream, new SheetChangeItem(ZylCH.Workbook.SheetRemoved, undefined, undefined, data)),
    )
    change?.(bytes)
    return readItem(new BinaryStreamReader(bytes))
  }
  const data = new SheetRemovedData({ position: 1, sheetId: '5' })
  expect(read(data)).toBeInstanceOf(SheetChangeItem)
  expect(read(data, bytes => (bytes[9] = 0))).toBeUndefined()
  expect(read(fromTo(1, 2))).toBeUndefined()
  expect(read(undefined)).toBeUndefined()
})

test('Every kind of change that users exchange can be written and read, and is rejected if it is incomplete', () => {
  // Each property takes the first sample that its `fromPlain` accepts. If none suits, its value is
  // undefined, so a new kind of property may need another sample here.
  const samples: readonly unknown[] = [1, 'text', true, new CellRectangle(1, 2), [3, 4], {}]
  const kinds = Object.values(ZylCH).flatMap(family => Object.values<ChangeKind>(family))
  for (const kind of kinds.filter(({ handler, number }) => findKind(handler, number))) {
    const { data: type, onlyOnUndo, isLocalOnly } = rulesOf(kind)
    if (onlyOnUndo || isLocalOnly) continue
    const dataClass = type && dataClassOf(type.prototype ?? {})
    // A class named by the rules has to be registered, and without one none may be found.
    expect(dataClass !== undefined, `${kind.handler}/${kind.number} has registered data`).toBe(type !== undefined)
    const values = dataClass?.properties.map(property =>
      samples.map(sample => property.kind.fromPlain(sample)).find(value => value !== undefined),
    )
    const item = new SheetChangeItem(kind, '7', new CellRectangle(1, 2, 3, 4), values && dataClass?.create(values))
    const bytes = bytesOf(stream => writeItem(stream, item))
    // Tries every shorter prefix, from no bytes to all but the last, so that even one missing byte
    // at the end is noticed.
    for (let length = 0; length < bytes.length; length++) {
      expect(readItem(new BinaryStreamReader(bytes.slice(0, length)))).toBeUndefined()
    }
    const read = readItem(new BinaryStreamReader(bytes))
    expect(read).toMatchObject({ kind, sheetId: '7', range: item.range })
    expect(read instanceof SheetChangeItem && isSameData(read.data, item.data)).toBe(true)
  }
})
