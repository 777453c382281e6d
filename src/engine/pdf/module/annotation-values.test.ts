import { PDFHexString, PDFString } from '@cantoo/pdf-lib'
import { expect, test } from 'vitest'
import { fileText, asText } from './annotation-values'

test('long texts and texts in different encodings are read correctly', () => {
  // A drawing with a photo is stored as a text of this length.
  const long = 'abcd'.repeat(100_000)
  expect(asText(fileText(long)) === long).toBe(true)
  expect(asText(PDFHexString.fromText(`${long}Ω😀`)) === `${long}Ω😀`).toBe(true)
  expect(asText(PDFHexString.of('FFFE6100A903'))).toBe('aΩ')
  expect(asText(PDFString.of('caf\\351 \\200'))).toBe('café •')
})
