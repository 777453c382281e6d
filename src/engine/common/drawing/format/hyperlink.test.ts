/*
 * Writes a link in its history form, checks the leading mask and reads the same bytes into an
 * empty link.
 */
import { expect, test } from 'vitest'
import { historyBytes } from '../../../../../test/random-records'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { CHyperlinkSpec } from './hyperlink'

// Bits follow the field order: id gives 2, tooltip 32; false counts as set.
test.each([
  [{ id: 'a', tooltip: 'b' }, 34],
  [{ history: false }, 64],
])('stores the link %j after the mask %i', (fields, mask) => {
  const link = new CHyperlinkSpec(fields)
  const bytes = historyBytes(link)
  expect(new BinaryStreamReader(bytes).readInt32()).toBe(mask)
  expect(new CHyperlinkSpec().read(new BinaryStreamReader(bytes)).toObject()).toEqual(fields)
})
