/*
 * Sends a record with one rectangle and a list of them through both storage forms, integers and A1
 * text, and checks what happens to text that can't be converted.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { propertyList } from '../../common/base/records/forms'
import { record } from '../../common/base/records/records'
import { CellRectangle } from './cell-rectangle'
import { rectangle, rectangles, rectangleText, rectangleTexts } from './rectangle-kinds'

class Areas extends record({ one: rectangle, many: rectangles }, 'flags') {}
const storedAreas = propertyList(Areas, { one: [0, rectangleText], many: [1, rectangleTexts] })

test('rectangles are stored as numbers in the history format and as text in files', () => {
  const areas = new Areas({
    one: new CellRectangle(1, 2, 3, 4),
    many: ['A1', 'B:C', '2:9'].map(a1 => CellRectangle.fromA1(a1)!),
  })
  const stream = new MemoryStream()
  areas.write(stream)
  const reader = new BinaryStreamReader(stream.getData())
  expect(reader.readByte()).toBe(1)
  // The constructor takes the column before the row, but the row is written first, so (1, 2, 3, 4)
  // is read as 2, 1, 4, 3.
  expect([1, 2, 3, 4].map(() => reader.readInt32())).toEqual([2, 1, 4, 3])
  reader.seek(0)
  expect(new Areas().read(reader).isEqual(areas)).toBe(true)

  const file = new MemoryStream()
  storedAreas.write(file, areas)
  expect(storedAreas.read(new BinaryStreamReader(file.getData())).isEqual(areas)).toBe(true)
  // Parts that can't be converted are dropped, which leaves A1. If nothing is left, the result is
  // undefined, not an empty list.
  expect(rectangleTexts.fromPlain('x A1 #REF!')).toHaveLength(1)
  expect(rectangleTexts.fromPlain('#REF!')).toBeUndefined()
})
