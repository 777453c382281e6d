/*
 * Checks how variants convert values and how custom properties survive storage. The first two
 * tests use `setValue` and `getValue`, which choose a field by the variant's type. The others pass
 * a property through `customPropertyForm`: whole, cut off at each shorter length, and with a wrong
 * byte count inside.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { VariantType } from '../../base/constants/drawing-codes'
import { MemoryStream } from '../../base/memory-stream'
import {
  CDocCustomProperty,
  CDocVariant,
  CDocVariantArray,
  CDocVariantVector,
  customPropertyForm,
} from './document-variants'

/**
 * The offset and the milliseconds are deliberate: 12:30:05.678 at +02:00 must come back as
 * 10:30:05 UTC.
 */
const moment = new Date('2024-05-01T12:30:05.678+02:00')

test.each([
  ['i8', -5, -5],
  // Files have only 32 bits for all integer types.
  ['i8', 2 ** 40, null],
  ['ui8', 2 ** 40, null],
  ['ui4', 4_000_000_000, 4_000_000_000],
  ['ui4', -1, null],
  ['r4', 0.5, 0.5],
  ['lpstr', 'text', 'text'],
  ['bool', false, false],
  ['date', moment, new Date('2024-05-01T10:30:05Z')],
  ['filetime', new Date(NaN), null],
] as const)('a variant of type %s that is set to %s has the value %s', (type, input, value) => {
  const variant = new CDocVariant({ type: VariantType[type] })
  variant.setValue(input)
  expect(variant.getValue()).toEqual(value)
})

test('only half of the variant types have a simple value', () => {
  // Four candidates cover the number, text, boolean and date fields. One that doesn't fit leaves
  // the variant without a value, so an earlier candidate can't count for a later one.
  const simple = Object.values(VariantType).filter(type => {
    const variant = new CDocVariant({ type })
    return [1, 'text', true, moment].some(value => (variant.setValue(value), variant.getValue() !== null))
  })
  expect([simple.length, Object.keys(VariantType).length]).toEqual([17, 34])
})

test('writes and reads a custom property with any kind of value', () => {
  const { lpwstr, i4, r8, bool, vector, array, vstream } = VariantType
  const text = new CDocVariant({ type: lpwstr, text: 'Müller' })
  const elements = [
    text,
    new CDocVariant({ type: i4, int: -1 }),
    new CDocVariant({ type: r8, real: 0.1 }),
    new CDocVariant({ type: bool, bool: true }),
    new CDocVariant({ type: vstream, stream: Uint8Array.of(1, 2, 3) }),
    new CDocVariant({ variant: text }),
    new CDocVariant({ type: array, array: new CDocVariantArray({ lowerBounds: '0', elements: [text] }) }),
  ]
  const content = new CDocVariant({ type: vector, vector: new CDocVariantVector({ size: elements.length, elements }) })
  // The name `__proto__` has a special meaning on plain objects, but must be kept like any other
  // text.
  const property = new CDocCustomProperty({ fmtid: '{1}', pid: 2, name: '__proto__', content })
  const stream = new MemoryStream()
  customPropertyForm.write(stream, property)
  const data = stream.getData()
  expect(customPropertyForm.read(new BinaryStreamReader(data)).isEqual(property)).toBe(true)

  // Each incomplete prefix must still give a record, use up its input and differ from the
  // original. The full length is left out, because it would be equal.
  for (let length = 0; length < data.length; length++) {
    const reader = new BinaryStreamReader(data, length)
    expect(customPropertyForm.read(reader).isEqual(property)).toBe(false)
    expect(reader.bytesLeft).toBe(0)
  }
})

test('a damaged text does not extend past its record', () => {
  const stream = new MemoryStream()
  const content = new CDocVariant({ text: 'ab', int: 5 })
  customPropertyForm.write(stream, new CDocCustomProperty({ content }))
  const data = stream.getData()
  // Changes the text's own byte count to 8, which would reach into the following `int`. The length
  // of the surrounding record limits the read, so both fields survive and the reader reports the
  // damage.
  data[data.indexOf('a'.charCodeAt(0)) - 4] = 8
  const reader = new BinaryStreamReader(data)
  expect(customPropertyForm.read(reader).content?.toObject()).toEqual({ text: 'ab', int: 5 })
  expect(reader.damaged).toBe(true)
})
