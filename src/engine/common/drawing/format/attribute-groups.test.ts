/*
 * Writes a record with its attribute groups and an additional child, reads it back, and checks
 * which children were recognised and that the groups survive unchanged.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { CAttributeGroupRecord, CLineAttributes, CSketchAttributes } from './attribute-groups'

/**
 * The pattern is the largest unsigned 32-bit number, which would come back negative if it were
 * read as signed.
 */
const line = new CLineAttributes({ start: 7, pattern: 0xffffffff })

test.each([
  ['an empty record', new CAttributeGroupRecord(), [0]],
  ['a record with a line', new CAttributeGroupRecord({ line }), [0]],
  [
    'a record with a line and a sketch',
    new CAttributeGroupRecord({ line, sketch: new CSketchAttributes({ pointCount: 3 }) }),
    [0, 1],
  ],
])('the attribute groups of %s are written as its children', (_name, group, children) => {
  const writer = new DrawingBinaryWriter(new MemoryStream())
  writer.startRecord(5)
  group.writeChildren(writer)
  // `readChild` refuses type 2 without reading, so the record reader itself must skip this child.
  // Otherwise, bytes would be left or the reading would go wrong.
  writer.writeChild(2, 'of another kind', text => writer.stream.writeString(text))
  writer.endRecord()

  const stream = new BinaryStreamReader(writer.stream.getData())
  stream.skip(1)
  const read = new CAttributeGroupRecord()
  const childTypes: number[] = []
  new DrawingBinaryReader(stream).readRecord({
    child(type) {
      if (read.readChild(type, stream)) childTypes.push(type)
    },
  })
  expect([childTypes, read.isEqual(group), stream.bytesLeft]).toEqual([children, true, 0])
})
