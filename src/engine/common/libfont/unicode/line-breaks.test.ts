/*
 * Checks `findLineBreaks` against texts whose expected breaks are marked by bars, and against the
 * `linebreak` package on random texts. Both tests sort the result, because the set holds the end
 * of the text first.
 */
import { LineBreaker } from 'linebreak'
import { expect, test } from 'vitest'
import { lineBreakKinds, lineBreakTable } from './line-break-table'
import { findLineBreaks } from './line-breaks'

test.each([
  'Well, |that’s |(or |so) |12.5 |% |of |it.',
  'non\u00a0breaking |and |long-|winded |– |co\u00ad|op',
  'line\n|end\r\n|end',
  '東|京|は|「い|い」|ね。',
  '👩‍🚀|👍🏽|🇩🇪|🇫🇷',
])('lines can break at the bars in %s', shown => {
  // The running lengths of the parts, in UTF-16 units, are the expected positions:
  // 'line\n|end\r\n|end' gives 5, 10 and 13.
  const parts = shown.split('|')
  const ends = parts.map((_, index) => parts.slice(0, index + 1).join('').length)
  expect([...findLineBreaks(parts.join(''))].sort((a, b) => a - b)).toEqual(ends)
})

test('random texts of all classes break at the same positions as with another implementation', () => {
  const characters: number[][] = lineBreakKinds.map(() => [])
  for (let codePoint = 0; codePoint < 0x110000; codePoint++) {
    const alike = characters[lineBreakTable.get(codePoint)]!
    // Keeps the first four code points of a kind. No list may stay empty, because `random(0)` is
    // NaN.
    if (alike.length < 4) alike.push(codePoint)
  }
  // The fixed seed gives the same texts in every run. The products stay below 2^47, so they are
  // exact.
  let seed = 1
  const random = (count: number): number => (seed = (seed * 48271) % 0x7fffffff) % count
  for (let round = 0; round < 20_000; round++) {
    const codePoints = Array.from({ length: 1 + random(9) }, () => {
      const alike = characters[random(characters.length)]!
      return alike[random(alike.length)]!
    })
    const text = String.fromCodePoint(...codePoints)
    const expected = Array.from(new LineBreaker(text), ({ position }) => position)
    const found = [...findLineBreaks(text)].sort((a, b) => a - b)
    if (found.join() !== expected.join()) expect({ codePoints, ends: found }).toEqual({ codePoints, ends: expected })
  }
})
