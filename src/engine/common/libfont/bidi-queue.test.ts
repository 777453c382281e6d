/*
 * Checks the order in which mixed text is drawn. Lines of the Unicode conformance test go through
 * `resolveBidi` and `visualOrder` together, and the queue is then tested with two lines in
 * succession. The remaining tests cover a very long line and mirrored characters.
 */
import { expect, test } from 'vitest'
import { BidiReorderQueue, getMirroredCodePoint, resolveBidi, visualOrder } from './bidi-queue'

// Lines of BidiCharacterTest.txt: code points; requested base direction (0 from left to right, 1 from right to left, 2
// determined by the text); paragraph level; levels; visual order without the characters whose level is "x".
test.each([
  '0061 0020 0031 0020 0032 002D 0033;1;1;2 2 2 2 2 2 2;0 1 2 3 4 5 6',
  '05D0 202B 05D1 202C 0020 0031 0020 0032;0;0;1 x 1 x 1 2 1 2;7 6 5 4 2 0',
  '0061 202E 05D0 202C 0020 0031 0020 0032 002D 0033;1;1;2 x 3 x 1 2 1 2 2 2;7 8 9 6 5 4 0 2',
  '05D0 0028 05D1 202A 05D2 202C 0029 0020 0031;0;0;1 1 1 x 3 x 0 0 0;4 2 1 0 6 7 8',
  '0061 0028 0028 2680 05D0 0029 0029 2681;1;1;2 1 1 1 1 1 1 1;7 6 5 4 3 2 1 0',
  '0028 05D0 0028 05D1 0029 0028 2680 0029;0;0;0 1 1 1 1 0 0 0;0 4 3 2 1 5 6 7',
  '202A 05D0 0028 05D1 202C 202D 0029;2;1;x 3 3 3 x x 2;3 2 1 6',
  '202A 05D0 0028 05D1 202C 202D 0029 202C;2;1;x 3 3 3 x x 2 x;3 2 1 6',
])('the text direction and the visual order agree with the Unicode test case %s', line => {
  const [text, asked, base, levels, order] = line.split(';') as [string, string, string, string, string]
  const codePoints = text.split(' ').map(code => parseInt(code, 16))
  // The requested direction is an index into this array, so 2 gives undefined and the text
  // decides.
  const resolved = resolveBidi(codePoints, (['ltr', 'rtl', undefined] as const)[Number(asked)])
  expect(resolved.direction).toBe(base === '1' ? 'rtl' : 'ltr')
  // Characters marked "x" still get a level and a place in the order, so they are filtered out
  // afterwards. The remaining indexes keep their gaps, as in "7 6 5 4 2 0".
  const isShown = levels.split(' ').map(level => level !== 'x')
  expect(
    visualOrder(resolved.levels)
      .filter(index => isShown[index])
      .join(' '),
  ).toBe(order)
})

test('a queue passes on its items from left to right, with the direction of each', () => {
  const drawn: string[] = []
  const queue = new BidiReorderQueue<string>((item, direction) =>
    drawn.push(`${item}${direction === 'rtl' ? '<' : '>'}`),
  )
  // In the first line, the digits have level 2 and the Hebrew letters level 1. The digits are
  // reversed twice and stay "12", but move before the letters. The second line would repeat the
  // first if `flush` left items behind.
  for (const line of ['ab אבג 12', 'xy']) {
    for (const character of line) queue.add(character, character.codePointAt(0)!)
    queue.flush()
  }
  expect(drawn.join('')).toBe('a>b> >1>2> <ג<ב<א<x>y>')
})

test('visualOrder reverses a very long text from right to left', () => {
  // All levels are 1, so the whole line is reversed once. Passing this many levels as separate
  // arguments of one call could exceed the engine's limit.
  expect(visualOrder(new Uint8Array(200_000).fill(1)).slice(0, 2)).toEqual([199_999, 199_998])
})

test('brackets and quotes are mirrored, letters are not', () => {
  expect(['(', '»', 'a'].map(sign => String.fromCodePoint(getMirroredCodePoint(sign.codePointAt(0)!)))).toEqual([
    ')',
    '«',
    'a',
  ])
})
