/*
 * Tests the pieces that a run's text and layout are built from: letters with packed layout
 * results, the rules for joining code points, colour marks and line ranges. Letters are shared and
 * immutable, so their tests work with the objects that each change returns. Marks and line ranges
 * are mutable, and their tests apply changes in sequence and compare the resulting ranges, whose
 * ends are exclusive. The division into characters is checked against `Intl.Segmenter`.
 */
import { expect, test } from 'vitest'
import { CRunProps, VertAlign } from '../props/run-props'
import { CCollabMarks } from './collab-marks'
import { isPunctuation, isSeparator, joinsCharacterBefore, joinsEmojiBefore } from './character-classes'
import { LineRangeArray } from './line-range-array'
import { addText } from './run-content'
import { CharFlag, shareLetter } from './text-char'
import { CTextRun } from './text-run'

// Small capitals reduce only letters that were lower case: `a` is drawn in 9 pt, while `A` keeps
// 11 pt. In a subscript both reductions apply, which gives 5.5 pt.
test.each([
  // character, format, drawn size, props                              raised flags
  ['a', 'in small capitals', 9, { SmallCaps: true }, CharFlag.Capitals | CharFlag.SmallCapital],
  ['A', 'in small capitals', 11, { SmallCaps: true }, CharFlag.Capitals],
  ['a', 'in capitals', 11, { Caps: true }, CharFlag.Capitals],
  ['a', 'as superscript', 7, { VertAlign: VertAlign.SuperScript }, 0],
  [
    'a',
    'as subscript in small capitals',
    5.5,
    { VertAlign: VertAlign.SubScript, SmallCaps: true },
    CharFlag.Capitals | CharFlag.SmallCapital,
  ],
])('"%s" %s, with a font size of 11 pt, is drawn in %d pt', (character, _, size, props, flags) => {
  const letter = shareLetter(character.charCodeAt(0)).withShape(7, 2.5, true)
  const element = letter.measureFontSize(11, new CRunProps(props))
  // The mask keeps the lower 16 bits of the flags. Bit 0 is expected in each row in addition to
  // the listed flags.
  expect([element.fontSize, element.flags & 0xffff]).toEqual([size, flags | 1])
})

test('limits a font size that is too large to be stored', () => {
  const element = shareLetter(97).measureFontSize(1024, new CRunProps())
  // The limit is the largest 16-bit number in units of 1/64 pt, about 1023.98 pt, just below the
  // requested 1024.
  expect(element.fontSize).toBe(65_535 / 64)
})

test('restores all layout results of a character', () => {
  const letter = shareLetter(97).withShape(7, 2.5, false).measureFontSize(10, new CRunProps())
  const plain = letter.saveRecalcState()
  const combCell = { offset: 1, gapAfter: 2, cellWidth: 3, emptyCells: [4, 5, 6, 7, 8, 9] } as const
  // In order: grapheme and width of the substitute, the visible width, then offset, gap, cell
  // width and the six empty cells of the comb cell.
  const details = [8, 1.25, 3.5, 1, 2, 3, 4, 5, 6, 7, 8, 9]
  const flags = CharFlag.Substitute | CharFlag.VisibleWidth | CharFlag.CombCell
  const full = letter.loadRecalcState([flags, 7, 2.5, ...details])
  expect([full.visibleWidth, full.substitute, full.combCell]).toEqual([3.5, { grapheme: 8, width: 1.25 }, combCell])
  expect(full.saveRecalcState()).toEqual([flags, 7, 2.5, ...details])
  // A visible width of its own doesn't follow the distance to the next element. Without one, as in
  // `plain`, the visible width is the normal width of 2.5.
  expect(full.withWidth(9).visibleWidth).toBe(3.5)

  // Loading a state without details has to clear those that the letter had before.
  const again = full.loadRecalcState(plain)
  expect([again.saveRecalcState(), again.visibleWidth]).toEqual([plain, 2.5])
  expect([again.substitute, again.combCell]).toEqual([undefined, undefined])
  // A list that is too short to be a character's state is ignored, and the same object is
  // returned.
  expect(full.loadRecalcState([0, 0])).toBe(full)
})

test('equal letters and spaces are shared, and changing their layout in one place keeps the others', () => {
  const run = new CTextRun()
  addText(run, 'aa  ')
  const [first, second, space, other] = run.elements
  expect([first === second, space === other]).toEqual([true, true])
  // `withWidth` and `withLineEnd` return other objects, so the result must be stored in the run.
  // The second `a` keeps its width of 0.
  run.putLaidOut(0, first!.withWidth(2).withLineEnd(true))
  run.putLaidOut(2, space!.withHidden(true))
  expect(run.elements.map(({ width, canEndLine, isHidden }) => [width, canEndLine, isHidden])).toEqual([
    [2, true, false],
    [0, false, false],
    [0, false, true],
    [0, false, false],
  ])
  // Copies start without layout results, even if the original has been laid out.
  expect([run.elements[0]!.copy().width, run.elements[2]!.copy().isHidden]).toEqual([0, false])
})

test.each([
  'e\u0301a',
  'กำ',
  'कि',
  '각가'.normalize('NFD'),
  '가\u11a8각\u1161\u1100\u1100',
  '👩‍👩‍👧x',
  '🇩🇪🇫🇷',
  '👍🏽👍',
  '🏴\u{e0067}\u{e0062}\u{e007f}!',
  '1️⃣2',
  'a\u200db',
  'क्षिक्त',
  'क्‍षक्‌षकिष',
  'ក្រក',
  '☎︎a葛󠄀b',
])('splits %s into the same characters as the browser', text => {
  const codes = Array.from(text, character => character.codePointAt(0) ?? 0)
  // The callback returns the code point `distance` places before the current one, or undefined
  // before the start of the text.
  const starts = codes.map((code, i) => !joinsCharacterBefore(code, distance => codes[i - distance]))
  const segments = [...new Intl.Segmenter('en').segment(text)].map(({ segment }) => segment)
  expect(codes.filter((_, i) => starts[i])).toEqual(segments.map(segment => segment.codePointAt(0)))
})

test.each([
  ['👩‍👩‍👧', '👩‍👩‍👧'],
  ['🇩🇪🇫🇷', '🇫🇷'],
  ['1️⃣', '1️⃣'],
  ['👍🏽', '👍🏽'],
  ['e\u0301', '\u0301'],
  ['\u0628\u200d', '\u200d'],
  ['☎︎', '☎︎'],
  ['葛󠄀', '葛󠄀'],
  ['क्षि', 'ि'],
])('keeps emoji, flags and character variants whole, but separates accents: %s ends in %s', (text, last) => {
  const codes = Array.from(text, character => character.codePointAt(0) ?? 0)
  let start = codes.length - 1
  // Goes back from the last code point for as long as it joins the one before. With two flags, it
  // goes from index 3 to 2 and stops, because the second flag begins there.
  while (joinsEmojiBefore(codes[start] ?? 0, distance => codes[start - distance])) start--
  expect(String.fromCodePoint(...codes.slice(start))).toBe(last)
})

test('apostrophes and underscores are part of words, while other punctuation, symbols and white space end them', () => {
  // The apostrophes, the underscore, `a` and `1` must appear in neither result, since they
  // continue a word.
  const signs = Array.from(`.,'’_-+€a1\u00a0\u3000\t`)
  const code = (character: string) => character.codePointAt(0) ?? 0
  expect(signs.filter(sign => isPunctuation(code(sign))).join('')).toBe('.,-+€')
  expect(signs.filter(sign => isSeparator(code(sign)))).toEqual(['\u00a0', '\u3000', '\t'])
})

/**
 * Tests compare these colours by identity, so marks have to keep the very object they were given.
 */
const red = { r: 255, g: 0, b: 0 }
const blue = { r: 0, g: 0, b: 255 }

// A character added at the start of a mark moves it, one added inside extends it, and one added at
// its end leaves it alone. Adjacent marks of the same colour are merged.
test.each([
  // Marks are written with the first letter of their colour, their start and their end.
  ['r0-10', 'marking in blue', 2, 4, 'r0-2 b2-4 r4-10'],
  ['r0-10', 'marking in red', 2, 4, 'r0-10'],
  ['r0-2 b4-6', 'marking in red', 1, 5, 'r0-5 b5-6'],
  ['r0-2 r4-6 b8-9', 'marking in red', 2, 9, 'r0-9'],
  ['r2-4', 'adding a character', 2, 3, 'r3-5'],
  ['r2-4', 'adding a character', 3, 4, 'r2-5'],
  ['r2-4', 'adding a character', 4, 5, 'r2-4'],
  ['r2-4 b4-8', 'removing text', 1, 5, 'b1-4'],
])('the colour marks %s, after %s from %i to %i, are %s', (before, change, from, to, after) => {
  const marks = new CCollabMarks()
  for (const [, color, start, end] of before.matchAll(/([rb])(\d+)-(\d+)/g)) {
    marks.mark(Number(start), Number(end), color === 'r' ? red : blue)
  }
  // The table gives start and end, but these two methods expect a position and a count.
  if (change === 'adding a character') marks.itemsAdded(from, to - from)
  else if (change === 'removing text') marks.itemsRemoved(from, to - from)
  else marks.mark(from, to, change.endsWith('red') ? red : blue)
  expect(marks.ranges.map(({ start, end, color }) => `${color === red ? 'r' : 'b'}${start}-${end}`).join(' ')).toBe(
    after,
  )
})

test('marks 25,000 separate ranges in less than two seconds', () => {
  const marks = new CCollabMarks()
  const start = performance.now()
  // Steps of two leave an unmarked element between marks, so they can't merge. Going through all
  // earlier marks in each step would make the time grow with the square of their number.
  for (let position = 0; position < 50_000; position += 2) {
    marks.itemsAdded(position, 1)
    marks.mark(position, position + 1, red)
  }
  expect([marks.ranges.length, marks.colorAt(49_998), marks.colorAt(49_997)]).toEqual([25_000, red, undefined])
  expect(performance.now() - start).toBeLessThan(2000)
})

test('the lines of a run can be laid out again from any part on, and follow added and removed elements', () => {
  const lines = new LineRangeArray()
  // Lays out one part up to `end` and returns its start, which `resetLineRange` takes from the end
  // of the part before.
  const lay = (line: number, range: number, end: number) => {
    const start = lines.resetLineRange(line, range)
    lines.setRange(line, range, start, end)
    return start
  }
  expect([lay(0, 0, 3), lay(0, 1, 5), lay(1, 0, 8), lay(2, 0, 9)]).toEqual([0, 3, 5, 8])
  const all = () =>
    Array.from({ length: lines.lineCount }, (_, line) =>
      Array.from({ length: lines.rangeCount(line) }, (__, range) => [
        lines.getStart(line, range),
        lines.getEnd(line, range),
      ]),
    )
  // Position 5 is the border between the first two lines, and the new element goes to the second,
  // which becomes 5 to 9.
  lines.itemsAdded(5, 1, false)
  // This position is the end of the last line. With `true` the line grows to include the element,
  // from 9 to 11.
  lines.itemsAdded(10, 1, true)
  // Removing elements 2 and 3 shortens both parts of the first line and moves the later lines back
  // by 2.
  lines.itemsRemoved(2, 2)
  expect(all()).toEqual([
    [
      [0, 2],
      [2, 3],
    ],
    [[3, 7]],
    [[7, 9]],
  ])
  // A border belongs to the line that starts there, and a position behind the end to the last
  // line.
  expect([lines.lineOf(2), lines.lineOf(3), lines.lineOf(99)]).toEqual([0, 1, 2])
  expect(lay(0, 1, 4)).toBe(2)
  expect(all()).toEqual([
    [
      [0, 2],
      [2, 4],
    ],
  ])
})
