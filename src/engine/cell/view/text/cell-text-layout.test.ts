/*
 * Checks how the text of a cell becomes characters with glyphs, widths and lines, and how the
 * caret moves through the result. Most tests create a fresh layout, give it text runs and then
 * read its lists or lines. Expected breaks are written as strings, which a helper reads back from
 * the layout, while a few tests call the functions for line sizes, clusters and filling directly.
 * Indexes count code points, with "\r\n" as one, so an accent that combines with a letter has an
 * index of its own.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { setMetricsMode } from '../../../common/libfont/face-metrics'
import { CellFont, CellVertAlign } from '../../format/cell-font'
import { TextRun } from '../../model/cells/cell-access'
import { CellTextLayout, type CellTextFlags } from './cell-text-layout'
import { ContextUnit, DrawingContext } from './drawing-context'
import { ClusterAdapter } from './glyph-clusters'
import {
  caretPosition,
  indexInLine,
  lineAbove,
  lineBelow,
  nextCharacter,
  textOf,
  wordEnd,
  wordStart,
} from './text-caret'
import { fillRepeatChar, isBlank, isHyphen, isWhiteSpace, lineMetrics } from './text-lines'

const font = new CellFont({ name: 'Arial', size: 10 }).share()
/**
 * The zoom is set before any text is measured, because the widths of characters are stored for the
 * zoom at that time.
 */
const newLayout = (zoom = 1): CellTextLayout => {
  const context = new DrawingContext({
    units: ContextUnit.Pixels,
    font: { name: 'Arial', size: 10, bold: false, italic: false },
  })
  context.setZoom(zoom)
  return new CellTextLayout(context)
}

/**
 * Returns the text of each line. `last` is inclusive, hence the 1 in the count. Flags that are
 * passed replace the default ones, so a caller that still wants wrapping must repeat `wraps`.
 */
function linesOf(text: string, maxWidth: number, flags: CellTextFlags = { wraps: true }, zoom = 1): string[] {
  const layout = newLayout(zoom)
  layout.measureText([new TextRun(text, font)], flags, maxWidth)
  return layout.lines.map(({ first, last }) => textOf(layout, first, last + 1 - first))
}

// Expected widths and breaks depend on these fonts and this mode, so both must be in place before
// a text is measured.
beforeAll(() => {
  installTestFonts()
  setMetricsMode('plain')
})

test('line sizes are calculated from the sizes in the font', () => {
  const metrics = { ascender: 1900, descender: -500, unitsPerEm: 2000 }
  // The results are compared by position, so the order of the properties in the object that
  // `lineMetrics` returns matters here.
  const sizesOf = (align: CellVertAlign) => Object.values(lineMetrics(12, align, metrics))
  expect(sizesOf(CellVertAlign.baseline)).toEqual([16, 12, 0, 12, 4])
  // 12 points are 16 pixels. Half of the size is 6 points, and two thirds, rounded to 11 pixels, are 8.25.
  expect(sizesOf(CellVertAlign.superscript)).toEqual([17.55, 14.25, 8.25, 18, -2].map(size => expect.closeTo(size)))
  expect(sizesOf(CellVertAlign.subscript)).toEqual([16.2, 12, 14.25, 9.75, 6.25].map(size => expect.closeTo(size)))
})

test('an empty text has one line in its font', () => {
  const layout = newLayout()
  const { height, width } = layout.measureText([new TextRun('', font)])
  // `last` is 0 although there is no character 0, so `last` alone doesn't show that a line has
  // text.
  expect(layout.lines).toMatchObject([{ first: 0, last: 0, width: 0, height }])
  expect([width, height > 10]).toEqual([0, true])
})

test('tabs and other control characters look like spaces, not like missing characters', () => {
  const layout = newLayout()
  layout.measureText([new TextRun('a\tb\u0001 ', font)])
  const [, tab, , control, blank] = layout.glyphs
  // Only the glyphs are replaced. The code point stays a tab, so text that is read back is
  // unchanged.
  expect([tab, control, textOf(layout, 1, 1)]).toEqual([blank, blank, '\t'])
})

describe('lines wrap', () => {
  test.each<[what: string, text: string, width: number, lines: string[]]>([
    ['after spaces, which can extend beyond the edge', 'one two   three', 52, ['one two   ', 'three']],
    ['after hyphens, unless a number follows', 'left-right -5', 32, ['left-', 'right ', '-5']],
    ['between East Asian characters', '天地玄黄宇宙', 40, ['天地玄', '黄宇宙']],
    ['neither before closing signs nor after opening ones', '天地玄。宇（宙っ', 40, ['天地', '玄。宇', '（宙っ']],
    ['inside a word that is too long, but never inside a character', 'abcde\u0301fgh', 29, ['abcd', 'e\u0301fgh']],
    ['at line breaks in the text', 'a\r\nb\n', 100, ['a\r', 'b\n', '']],
    ['after each character if there is no room', 'ab c', 1, ['a', 'b ', 'c']],
  ])('%s', (_, text, width, lines) => {
    expect(linesOf(text, width)).toEqual(lines)
  })

  test('in the same places at every zoom', () => {
    const text = 'The quick brown fox jumps over the lazy dog, and fourteen others watch it from a tree.'
    const lines = linesOf(text, 90)
    // Without several breaks, the comparison below would prove little.
    expect(lines.length).toBeGreaterThan(4)
    // Breaks are found with `layoutWidths`, which don't depend on the zoom. Lines that are then
    // too wide in canvas pixels are made narrower instead of being broken elsewhere.
    for (const zoom of [0.5, 1.37, 3]) expect(linesOf(text, 90, { wraps: true }, zoom)).toEqual(lines)
  })

  test('after each character if the letters are placed one below the other', () => {
    // Stacking takes precedence over wrapping, so the width of 0 has no effect. The line break
    // stays with the character before it.
    expect(linesOf('Ae\u0301\nb', 0, { isStacked: true })).toEqual(['A', 'e\u0301\n', 'b'])
    // The signs are replaced before their code points are stored, so the vertical forms are read
    // back.
    expect(linesOf('スー（a）', 0, { isStacked: true })).toEqual(['ス', '︱', '︵', 'a', '︶'])
  })
})

test('the width of a cluster is divided among its characters in whole pixels', () => {
  const widthsOf = (count: number, pixels: number, direction: 'ltr' | 'rtl' = 'ltr') => {
    const layout = newLayout()
    const adapter = new ClusterAdapter(layout, 0, count, direction, 1)
    adapter.setGlyphCluster(7, (pixels * 25.4) / 96, count)
    // All `count` characters are already used by the first cluster. This one must leave the lists
    // as they are, so no glyph 8 appears.
    adapter.setGlyphCluster(8, 1, 1)
    return [layout.widths, layout.glyphs]
  }
  // The shares add up to the whole width: 2 + 3 + 3 + 2 = 10.
  expect(widthsOf(4, 10)).toEqual([
    [2, 3, 3, 2],
    [7, 0, 0, 0],
  ])
  expect(widthsOf(2, 5)).toEqual([
    [3, 2],
    [7, 0],
  ])
  // From right to left, the glyph belongs to the last character, and the shares are mirrored too.
  expect(widthsOf(2, 5, 'rtl')).toEqual([
    [2, 3],
    [0, 7],
  ])
})

test('a repeated character fills the remaining width', () => {
  const count = (extra: number): number => {
    const layout = newLayout()
    const repeated = new CellFont({ ...font.toObject(), repeat: true }).share()
    layout.setTextFragments([new TextRun('ab', font), new TextRun('-', repeated), new TextRun('c', font)])
    // The widths are read before filling, which changes the number of characters.
    const [a = 0, b = 0, fill = 0, c = 0] = layout.widths
    fillRepeatChar(layout, a + b + c + 3 * fill + extra)
    const text = textOf(layout, 0)
    expect(text).toMatch(/^ab-*c$/)
    return text.length - 3
  }
  // Room for three hyphens gives "ab---c". One pixel less leaves two, as no hyphen is cut, and
  // with far too little room even the original one goes.
  expect([count(0), count(-1), count(-100)]).toEqual([3, 2, 0])
})

test('no-break spaces and no-break hyphens are not treated as ordinary ones', () => {
  for (const codePoint of [8199, 160]) expect([isWhiteSpace(codePoint), isBlank(codePoint)]).toEqual([false, false])
  expect([isHyphen(8209), isHyphen(8208), isBlank(10), isWhiteSpace(10)]).toEqual([false, true, false, true])
})

describe('the caret', () => {
  // This body runs before `beforeAll`, so text is measured only inside the tests. They share the
  // layout, and each replaces its text.
  const layout = newLayout()

  test('moves by lines, words and characters', () => {
    layout.measureText([new TextRun('one two\nthree e\u0301x', font)])
    expect([caretPosition(layout, 0), caretPosition(layout, 8)]).toMatchObject([
      { x: 0, line: 0 },
      { x: 0, line: 1 },
    ])
    // A word includes the space after it: "one " ends at 4, where "two" starts. From 4, the start
    // of the previous word is 0.
    expect([wordEnd(layout, 0), wordStart(layout, 7), wordStart(layout, 4)]).toEqual([4, 4, 0])
    // On the last line, `lineBelow` returns the index unchanged.
    expect([lineBelow(layout, 0), lineAbove(layout, 8), lineBelow(layout, 9)]).toEqual([8, 0, 9])
    // The "e" at 14 and its accent at 15 are passed together.
    expect(nextCharacter(layout, 14)).toBe(16)
  })

  test('is beside the character that it follows in right-to-left text', () => {
    // The first letter is Latin, so the line runs from left to right and its Hebrew part ends at
    // the right edge. Index 3, before the first Hebrew letter, is therefore at the full width.
    layout.measureText([new TextRun('ab אבג', font)])
    const width = layout.lines[0]!.width
    const [, , , ...hebrew] = layout.widths
    expect(caretPosition(layout, 3).x).toBe(width)
    expect(caretPosition(layout, 4).x).toBe(width - hebrew[0]!)
    expect([2, 4, 6].map(index => caretPosition(layout, index).isLeftOfText)).toEqual([false, true, true])
    for (let index = 0; index <= 6; index++) {
      const { x } = caretPosition(layout, index)
      // Where two directions meet, two positions in the text have the same x.
      expect(caretPosition(layout, indexInLine(layout, 0, x)).x).toBe(x)
    }
  })
})
