/*
 * Writes nested shapes as drawing records and reads them back, then feeds the reader damaged
 * bytes. A record is a length, a marked block of attributes and then child records. `writeShape`
 * and `readShape` mirror each other and call themselves for the children, so their attribute
 * indexes and child types must agree.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../binary-stream-reader'
import { MemoryStream } from '../memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from './attribute-block-records'
import { bool, int32, scaled, string } from './records'

/**
 * The factor turns a width of 2.5 into the whole number 90000, which an integer can hold.
 */
const emu = scaled(int32, 36000)

function written(write: (writer: DrawingBinaryWriter) => void): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  write(new DrawingBinaryWriter(stream))
  return stream.getData()
}

interface Shape {
  name?: string
  width?: number
  hidden?: boolean
  children: Shape[]
}

function writeShape(writer: DrawingBinaryWriter, shape: Shape): void {
  writer.startAttributes()
  writer.writeAttribute(0, string, shape.name)
  writer.writeAttribute(1, emu, shape.width)
  writer.writeAttribute(2, bool, shape.hidden)
  writer.endAttributes()
  // `readShape` ignores type 8. The list after it can only be found if the reader skips the
  // unknown record by its length.
  writer.writeChild(8, shape.hidden, () => writer.stream.writeString('later versions know this'))
  writer.writeArray(3, shape.children, child => writeShape(writer, child))
}

function readShape(reader: DrawingBinaryReader): Shape {
  const { stream } = reader
  const shape: Shape = { children: [] }
  reader.readRecord({
    attribute(index) {
      if (index === 0) shape.name = string.read(stream)
      else if (index === 1) shape.width = emu.read(stream)
      else if (index === 2) shape.hidden = bool.read(stream)
      else return false
      // True means that the value has been consumed from the shared stream, false that the index
      // is unknown.
      return true
    },
    child(type) {
      if (type === 3) shape.children = reader.readArray(() => readShape(reader))
    },
  })
  return shape
}

test('reads back attributes, records and lists, and leaves unset values unset', () => {
  const shape = { name: 'Group', hidden: true, children: [{ width: 2.5, children: [] }, { children: [] }] }
  const bytes = written(writer => writer.writeChild(1, shape, value => writeShape(writer, value)))
  const stream = new BinaryStreamReader(bytes)
  // The type byte comes before the length, and `readShape` expects it to be consumed already.
  expect(stream.readByte()).toBe(1)
  expect(readShape(new DrawingBinaryReader(stream))).toEqual(shape)
  expect([stream.bytesLeft, stream.damaged]).toEqual([0, false])
})

test('the body of an empty record consists of the two marks around its attributes', () => {
  const bytes = written(writer => {
    writer.startRecord(4)
    writer.startAttributes()
    writer.endAttributes()
    writer.endRecord()
  })
  // The length, 2, counts neither itself nor the type byte.
  expect([...bytes]).toEqual([4, 2, 0, 0, 0, 0xfa, 0xfb])
})

// In the second case, the length 2 covers only the start mark and the index, so the value 1 is out
// of reach and reads as false. The third declares 0xffffffff elements, but its bytes run out after
// one.
test.each([
  ['a length past the end', [99, 0, 0, 0, 0xfa, 2, 1], { hidden: true, children: [] }],
  ['a block without an end', [2, 0, 0, 0, 0xfa, 2, 1], { hidden: false, children: [] }],
  [
    'a huge count',
    [14, 0, 0, 0, 0xfa, 0xfb, 3, 9, 0, 0, 0, 255, 255, 255, 255, 0, 0, 0, 0, 0],
    { children: [{ children: [] }] },
  ],
])('%s ends the record', (_what, bytes, shape) => {
  const stream = new BinaryStreamReader(Uint8Array.from(bytes))
  expect(readShape(new DrawingBinaryReader(stream))).toEqual(shape)
  expect(stream.damaged).toBe(true)
})
