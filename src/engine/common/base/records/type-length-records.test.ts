/*
 * Checks the record and property lists of `BinaryCommonWriter` and `BinaryCommonReader`, partly
 * against literal bytes and partly by reading back what was written. The damage tests also require
 * that the result and the stream's `damaged` flag agree.
 */
import { describe, expect, test } from 'vitest'
import { BinaryStreamReader } from '../binary-stream-reader'
import { MemoryStream } from '../memory-stream'
import { double, int32, string } from './records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from './type-length-records'

const { ReadOk, ReadUnknown, ReadDamaged } = ReadResult

function written(write: (writer: BinaryCommonWriter) => void): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  write(new BinaryCommonWriter(stream))
  return stream.getData()
}

test('writes the length of each body at every depth', () => {
  const bytes = written(writer =>
    writer.writeItemWithLength(() =>
      writer.writeItem(1, () => {
        writer.writeItem(2, () => writer.stream.writeByte(7))
        writer.writeItem(3, () => {})
      }),
    ),
  )
  // The inner records take 6 and 5 bytes including type and length, so record 1 has length 11. Its
  // own 5 bytes make the table 16 long.
  expect([...bytes]).toEqual([16, 0, 0, 0, 1, 11, 0, 0, 0, 2, 1, 0, 0, 0, 7, 3, 0, 0, 0, 0])
})

test('writes a text in the same way as a value and as the body of a record', () => {
  const asValue = written(writer => writer.writeValue(1, string, 'a'))
  const asBody = written(writer => writer.writeItem(1, () => writer.stream.writeStringBytes('a')))
  expect(asValue).toEqual(asBody)
})

test('skips unknown records, wherever their reader has stopped', () => {
  const bytes = written(writer =>
    writer.writeItemWithLength(() => {
      writer.writeValue(1, int32, 5)
      writer.writeValue(2, string, 'new')
      writer.writeValue(3, int32, 6)
    }),
  )
  const reader = new BinaryCommonReader(new BinaryStreamReader(bytes))
  const numbers: number[] = []
  // The callback reads 4 of the 6 bytes of 'new'. Reading must still continue at record 3, not at
  // the remaining 2 bytes.
  const result = reader.readTable(type => {
    numbers.push(reader.stream.readInt32())
    return type === 2 ? ReadUnknown : ReadOk
  })
  expect([result, numbers[0], numbers[2], reader.stream.bytesLeft]).toEqual([ReadOk, 5, 6, 0])
})

test('returns the length of each property value', () => {
  const bytes = written(writer => {
    writer.writeProperty(1, int32, -1)
    writer.writeProperty(2, double, 0.5)
    writer.writeProperty(3, string, undefined)
    writer.writeProperty(4, string, 'ab')
  })
  // The first two properties take 6 and 10 bytes, and the undefined one takes none. Property 4
  // therefore starts at 16, with value type 0 and a length in bytes, not characters.
  expect([...bytes.subarray(16)]).toEqual([4, 0, 4, 0, 0, 0, 97, 0, 98, 0])
  const seen: number[][] = []
  const reader = new BinaryCommonReader(new BinaryStreamReader(bytes))
  reader.readPropertiesAlt(bytes.length, (type, length) => {
    seen.push([type, length])
    return ReadOk
  })
  expect(seen).toEqual([
    [1, 4],
    [2, 8],
    [4, 4],
  ])
})

describe('damaged data ends reading at all levels', () => {
  const read = (bytes: number[], properties = false): ReadResult => {
    const reader = new BinaryCommonReader(new BinaryStreamReader(Uint8Array.from(bytes)))
    // Treats every body as a further record list, so damage at an inner level has to come back
    // through all outer ones.
    const readRecord = (_type: number, length: number): ReadResult => reader.readRecords(length, readRecord)
    const result = properties ? reader.readProperties(bytes.length, () => ReadOk) : reader.readTable(readRecord)
    expect(reader.stream.damaged).toBe(result === ReadDamaged)
    return result
  }

  // In the last case the length is read beyond the 3 bytes of the list. This leaves a negative
  // remainder, so even a length of 0 is too long.
  test.each([
    ['no length', [1, 0]],
    ['a list longer than the stream', [6, 0, 0, 0, 1, 0, 0, 0, 0]],
    ['a record longer than its list', [5, 0, 0, 0, 1, 1, 0, 0, 0, 9]],
    ['an inner record longer than the one around it', [10, 0, 0, 0, 1, 5, 0, 0, 0, 2, 1, 0, 0, 0, 0]],
    ['half a record', [3, 0, 0, 0, 1, 0, 0, 0, 0]],
  ])('%s', (_what, bytes) => {
    expect(read(bytes)).toBe(ReadDamaged)
  })

  // Value type 3 gives an infinite length, which exceeds what is left of any list.
  test('a property of an unknown value type', () => {
    expect(read([1, 3, 0, 0, 0], true)).toBe(ReadDamaged)
  })

  test('endlessly nested records', () => {
    // All lengths are correct here, so only the nesting itself can cause the result. The outermost
    // length is 19,999 * 5 = 99,995.
    const depth = 20_000
    const bytes = written(writer => {
      for (let remaining = depth; remaining > 0; remaining--) {
        writer.stream.writeInt32((remaining - 1) * 5)
        writer.stream.writeByte(1)
      }
    })
    // Without the last byte, which is a type with no length after it, the data ends exactly where
    // the outermost list does.
    expect(read([...bytes.subarray(0, -1)])).toBe(ReadDamaged)
  })
})
