/*
 * Checks `encodeText` against fixed bytes for some code pages, then decodes its output again for
 * every listed encoding.
 */
import { expect, test } from 'vitest'
import { encodeText, textEncodings } from './text-encodings'

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex')

test.each<[codePage: number, text: string, bytes: string]>([
  [65001, 'é', 'efbbbfc3a9'],
  [1200, 'é', 'fffee900'],
  [1201, 'é', 'feff00e9'],
  [1252, '€é→\n', '80e93f0a'],
  [932, 'aｱ漢', '61b18abf'],
  [950, '漢', 'ba7e'],
  [949, '한', 'c7d1'],
  [936, '中文', 'd6d0cec4'],
  // In GB18030, the letter "ñ" has four bytes, as do characters beyond the basic plane.
  [54936, '中€ñ𠀀😀', 'd6d0a2e381308a39953282369439fc36'],
])('code page %i writes "%s" as the bytes %s', (codePage, text, bytes) => {
  expect(hex(encodeText(text, codePage))).toBe(bytes)
})

test('text can be read back in every encoding, except for characters that the encoding lacks', () => {
  const text = 'Aa0,"\r\n\t漢字かなカナ中文한글ЖяΩαאبกéüßšőğ€'
  for (const { codePage, label } of textEncodings) {
    const back = new TextDecoder(label).decode(encodeText(text, codePage))
    // Comparing by index works because the decoder drops the byte order mark, no letter here needs
    // two UTF-16 units, and a lost letter becomes exactly one "?". The `s` flag includes the line
    // breaks.
    const known = text.replace(/./gs, (letter, index) => (back[index] === '?' ? '?' : letter))
    expect(back, label).toBe(known)
  }
})
