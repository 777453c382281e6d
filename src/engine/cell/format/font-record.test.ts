/*
 * Writes font records byte by byte and checks the font that is read back, once with every property
 * set and once with almost none.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { RgbColor, ThemeColor } from './cell-colors'
import { CellFont, CellUnderline, CellVertAlign, FontScheme } from './cell-font'
import { readFontRecord } from './font-record'

/**
 * After the four words, `bytes` holds the underline, three skipped bytes, eight bytes of colour
 * and the scheme. The name follows, led by its length in characters, which the reader doubles to
 * get bytes.
 */
function read(words: [height: number, flags: number, weight: number, script: number], bytes: number[]): CellFont {
  const stream = new MemoryStream()
  for (const word of words) stream.writeInt16(word)
  stream.writeBytes(new Uint8Array(bytes))
  stream.writeInt32(3)
  stream.writeStringBytes('Ωμέ')
  return readFontRecord(new BinaryStreamReader(stream.getData()))
}

test('reads a font record with all properties', () => {
  // Height 210 / 20 gives 10.5 points. The bytes 0x01, 0xc0 are the signed number -16383, and
  // colour index 0 is swapped to theme colour 1. The red, green and blue bytes are ignored for a
  // theme colour.
  const font = read([210, 2 | 8, 700, 2], [33, 2, 1, 0, 3 << 1, 0, 0x01, 0xc0, 9, 9, 9, 255, 2])
  const expected = new CellFont({
    name: 'Ωμέ',
    scheme: FontScheme.minor,
    size: 10.5,
    bold: true,
    italic: true,
    underline: CellUnderline.singleAccounting,
    strike: true,
    color: new ThemeColor({ theme: 1, tint: -16383 / 32767 }),
    vertAlign: CellVertAlign.subscript,
  })
  expect(font.isEqual(expected)).toBe(true)
})

test('reads a font record with only a name and a colour', () => {
  // Height 10 is below 20, so the size stays unset, and weight 400 is not bold. Colour flag 1
  // selects the RGB bytes.
  const font = read([10, 0, 400, 0], [0, 0, 0, 0, 1, 0, 0, 0, 1, 2, 3, 255, 0])
  expect(font.isEqual(new CellFont({ name: 'Ωμέ', color: new RgbColor({ rgb: 0x010203 }) }))).toBe(true)
})
