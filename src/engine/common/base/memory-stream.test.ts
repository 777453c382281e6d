/*
 * Compares the bytes that `MemoryStream` writes with expected hex, then reads streams back with
 * `BinaryStreamReader` to show that both agree on sizes, signs and byte order. The last group
 * gives the reader data that ends too early and expects zeros, shortened texts and a set `damaged`
 * flag.
 */
import { describe, expect, test } from 'vitest'
import { BinaryStreamReader } from './binary-stream-reader'
import { MemoryStream } from './memory-stream'

function written(write: (stream: MemoryStream) => void): string {
  // A capacity of one byte makes the cases outgrow the buffer, so bytes lost in growing or a stale
  // `view` would show in the result.
  const stream = new MemoryStream(1)
  write(stream)
  return [...stream.getData()].map(byte => byte.toString(16).padStart(2, '0')).join(' ')
}

// Several cases sit at the limits between lengths. For 0x200000, which is 2 ** 21, `following`
// rises to 4, so the first byte is the mark f8 and the next carries 0x200000 >> 18 = 8 as 88.
test.each<[what: string, write: (stream: MemoryStream) => void, bytes: string]>([
  ['an empty text', stream => stream.writeString(''), '00 00 00 00'],
  ['a text', stream => stream.writeString('ab'), '04 00 00 00 61 00 62 00'],
  ['U+0041 in UTF-16', stream => stream.writeCodePointUtf16(0x41), '01 00 41 00'],
  ['U+FFFF in UTF-16', stream => stream.writeCodePointUtf16(0xffff), '01 00 ff ff'],
  ['U+1F600 in UTF-16', stream => stream.writeCodePointUtf16(0x1f600), '02 00 3d d8 00 de'],
  ['U+007F in UTF-8', stream => stream.writeCodePointUtf8(0x7f), '7f'],
  ['U+0080 in UTF-8', stream => stream.writeCodePointUtf8(0x80), 'c2 80'],
  ['U+20AC in UTF-8', stream => stream.writeCodePointUtf8(0x20ac), 'e2 82 ac'],
  ['U+FFFF in UTF-8', stream => stream.writeCodePointUtf8(0xffff), 'ef bf bf'],
  ['U+10000 in UTF-8', stream => stream.writeCodePointUtf8(0x10000), 'f0 90 80 80'],
  ['five bytes of UTF-8', stream => stream.writeCodePointUtf8(0x200000), 'f8 88 80 80 80'],
  ['six bytes of UTF-8', stream => stream.writeCodePointUtf8(0x7fffffff), 'fd bf bf bf bf bf'],
  ["' in XML text", stream => stream.writeXmlTextChar(0x27), '26 61 70 6f 73 3b'],
  ["' in an XML attribute", stream => stream.writeXmlAttributeChar(0x27), '27'],
  ['" in XML text', stream => stream.writeXmlTextChar(0x22), '22'],
  ['" in an XML attribute', stream => stream.writeXmlAttributeChar(0x22), '26 71 75 6f 74 3b'],
  ['a double', stream => stream.writeDouble(1), '00 00 00 00 00 00 f0 3f'],
  [
    'a block after its length',
    stream =>
      stream.writeLengthPrefixed([7, 8], function () {
        // `this` is the array [7, 8] passed as the owner, which an arrow function would not
        // receive.
        for (const value of this) stream.writeByte(value)
      }),
    '02 00 00 00 07 08',
  ],
])('writes %s', (_what, write, bytes) => {
  expect(written(write)).toBe(bytes)
})

test('fills a reserved place later', () => {
  // From 0 bytes, doubling alone would never make room, so the buffer has to grow by the needed
  // size.
  const stream = new MemoryStream(0)
  const slot = stream.getPosition()
  stream.skip(4)
  stream.writeInt32(-1)
  stream.writeInt32(2)
  const end = stream.getPosition()
  stream.seek(slot)
  stream.writeInt32(3)
  expect(stream.getPosition()).toBe(slot + 4)
  // Without the return to the end, `getData` would stop after the first number, since the content
  // is what lies before the position.
  stream.seek(end)
  const reader = new BinaryStreamReader(stream.getData())
  expect([reader.readInt32(), reader.readUInt32(), reader.readInt32()]).toEqual([3, 0xffffffff, 2])
})

test('reads back every kind of value', () => {
  const stream = new MemoryStream()
  stream.writeByte(255)
  stream.writeSignedByte(-128)
  stream.writeBool(true)
  stream.writeInt16(-2)
  stream.writeInt16(0xfffe)
  stream.writeInt32(-(2 ** 31))
  stream.writeInt32(2 ** 32 - 1)
  stream.writeDouble(0.1)
  stream.writeReal64(-1e300)
  // The lone surrogate and U+FEFF must survive, which rules out a detour through UTF-8 or a
  // decoder that strips a byte order mark.
  stream.writeString('a\ud800€\ufeff'.repeat(3000))
  stream.writeBytes(Uint8Array.of(1, 2))
  const reader = new BinaryStreamReader(stream.getData())
  expect(reader.readByte()).toBe(255)
  expect(reader.readSignedByte()).toBe(-128)
  expect(reader.readBool()).toBe(true)
  expect(reader.readInt16()).toBe(-2)
  expect(reader.readUInt16()).toBe(0xfffe)
  expect(reader.readInt32()).toBe(-(2 ** 31))
  expect(reader.readUInt32()).toBe(2 ** 32 - 1)
  expect(reader.readDouble()).toBe(0.1)
  expect(reader.readReal64()).toBe(-1e300)
  expect(reader.readString()).toBe('a\ud800€\ufeff'.repeat(3000))
  expect([...reader.readBytes(2)]).toEqual([1, 2])
  expect([reader.bytesLeft, reader.damaged]).toEqual([0, false])
})

describe('BinaryStreamReader at the end of its data', () => {
  // Read as a text, the first four bytes announce 0x7fffffff bytes, far more than the five that
  // follow.
  const bytes = Uint8Array.of(0xff, 0xff, 0xff, 0x7f, 65, 0, 66, 0, 9)

  test('returns 0 for numbers and cuts texts off', () => {
    const reader = new BinaryStreamReader(bytes, 8)
    expect([reader.getSize(), reader.readString(), reader.damaged]).toEqual([8, 'AB', true])
    expect([reader.readByte(), reader.readInt32(), reader.readDouble(), reader.readString()]).toEqual([0, 0, 0, ''])
  })

  test.each<[how: string, move: (reader: BinaryStreamReader) => void]>([
    ['skipping a record', reader => reader.skipRecord()],
    ['skipping bytes', reader => reader.skip(10)],
    ['seeking', reader => reader.seek(10)],
    ['seeking backwards', reader => reader.seek(-1)],
  ])('%s outside the data stops at its end', (_how, move) => {
    const reader = new BinaryStreamReader(bytes)
    move(reader)
    expect([reader.getPosition(), reader.damaged]).toEqual([9, true])
  })

  test('reads a nested record only up to its own end', () => {
    const reader = new BinaryStreamReader(bytes)
    // The first number takes four of the five bytes. The second needs two but has one left, so it
    // gives 0. Afterwards the position is at the record's end and the old limit of 9 applies
    // again.
    expect(reader.readWithin(5, () => [reader.readInt32(), reader.readInt16()])).toEqual([0x7fffffff, 0])
    expect([reader.getPosition(), reader.getSize()]).toEqual([5, 9])
  })
})
