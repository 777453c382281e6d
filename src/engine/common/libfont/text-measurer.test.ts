/*
 * Checks that text is measured, shaped and drawn as expected, mostly through a fresh
 * `FontTextMeasurer` for a named font. The measurer takes sizes in points and returns millimetres,
 * so most expected values are divided by `millimetresPerPoint` first. Several tests use a size of
 * 2048 points: in a face with 2048 units per em, one point then equals one font unit, and results
 * can be compared with whole numbers from the font. Engine state is shared by all measurers, so it
 * is reset and filled with test fonts before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { codePointsOf } from '../base/code-points'
import { millimetresPerPoint } from '../base/constants/units'
import { resetEngine } from '../base/reset-engine'
import { setMetricsMode, type MetricsMode } from './face-metrics'
import { FontSlot, type ShapedText } from './font-types'
import { clustersWidth, drawGrapheme } from './graphemes'
import { FontTextMeasurer } from './text-measurer'

beforeEach(() => {
  // The reset has to come first, because it also drops the loaded fonts.
  resetEngine()
  installTestFonts()
})

/**
 * `style` is spread last, so that it overrides the regular defaults.
 */
function measure(name: string, size = 12, style: { bold?: boolean; italic?: boolean } = {}): FontTextMeasurer {
  const measurer = new FontTextMeasurer()
  measurer.setFont({ name, size, bold: false, italic: false, ...style })
  return measurer
}

test.each<[string, number, MetricsMode, number]>([
  ['Arial', 12, 'eastAsian', 13.8],
  ['Calibri', 11, 'eastAsian', 13.43],
  ['SimSun', 12, 'eastAsian', 15.6],
  ['SimSun', 12, 'plain', 12],
  ['SimSun', 12, 'wideScript', 15.6],
  ['Arial', 12, 'wideScript', 13.8],
  // The font that supplies the symbols has higher lines, which aren't used.
  ['Wingdings', 10, 'eastAsian', 11.1],
])('a line of %s at %i pt in %s mode has a height of %f pt', (name, size, mode, height) => {
  // The mode is set before measuring, because an opened font keeps the line metrics it was opened
  // with. For Wingdings, the fixed height of 1.11 em gives 1.11 × 10 = 11.1 pt.
  setMetricsMode(mode)
  expect(measure(name, size).getHeight() / millimetresPerPoint).toBeCloseTo(height, 2)
})

test('character widths are those of the font file at any size', () => {
  const measurer = measure('Arial', 2048)
  const advances = codePointsOf('A V').map(code => measurer.measureCodePoint(code) / millimetresPerPoint)
  expect(advances.map(Math.round)).toEqual([1366, 569, 1366])
  // Widths grow linearly with the size: half the size, doubled, gives the same width.
  expect(measure('Arial', 1024).measureCodePoint(0x41) * 2).toBeCloseTo(measurer.measureCodePoint(0x41))
})

test.each(['cn', 'gg'] as const)(
  'bold digits are as wide as regular ones, with the fonts of the edition "%s"',
  edition => {
    // The fonts from `beforeEach` are dropped here, so that only those of the edition take part.
    resetEngine()
    installTestFonts(edition)
    const digits = codePointsOf('0123456789')
    for (const name of ['Arial', 'Calibri', 'Times New Roman', 'Courier New']) {
      const [plain, bold] = [false, true].map(isBold => {
        const measurer = measure(name, 11, { bold: isBold })
        return digits.map(digit => measurer.measureCodePoint(digit).toFixed(3))
      })
      expect(bold).toEqual(plain)
    }
  },
)

test('setFontSlot takes the font from the text properties', () => {
  const measurer = new FontTextMeasurer()
  measurer.setTextProps({
    RFonts: { Latin: { Name: 'Arial' }, CS: { Name: 'Courier New' } },
    FontSize: 10,
    FontSizeCS: 20,
  })
  // The Latin size of 10 is scaled by 2, which gives 20. The CS slot below reaches 20 from
  // `FontSizeCS` with the default scale of 1.
  measurer.setFontSlot(FontSlot.Latin, 2)
  expect(measurer.measureCodePoint(0x41)).toBeCloseTo(measure('Arial', 20).measureCodePoint(0x41))
  measurer.setFontSlot(FontSlot.CS)
  expect(measurer.measureCodePoint(0x41)).toBeCloseTo(measure('Courier New', 20).measureCodePoint(0x41))
})

test('a glyph box is the area that the ink covers', () => {
  const box = measure('Arial', 2048).getGlyphBox(0x48)!
  // Vertical positions grow downwards from the baseline, so the top of "H" is negative. Its bottom
  // comes out as -0, which `toEqual` distinguishes from 0; adding 0 removes the sign.
  expect([box.top, box.bottom].map(y => Math.round(y / millimetresPerPoint) + 0)).toEqual([-1409, 0])
  expect(measure('Arial').getGlyphBox(0x20)).toBeUndefined()
})

const widths = ({ clusters }: ShapedText) => clusters.map(({ codePoints: count }) => count).join('')

// The digits of each row add up to the number of code points. "office" stays at six clusters
// because Latin text gets no optional ligatures by default. In the Arabic row, the letter with its
// vowel mark is the last cluster, since clusters run from left to right even in right-to-left
// text. The family emoji counts five: three people and two joiners.
test.each([
  // Text; number of characters in each cluster, from left to right; direction.
  ['office', '111111', 'ltr'],
  ['e\u0301a', '21', 'ltr'],
  ['ب\u064eلا', '112', 'rtl'],
  ['ab ب\u064eلا', '111112', 'ltr'],
  ['ཀྲ', '2', 'ltr'],
  ['क्षि', '4', 'ltr'],
  ['👨‍👩‍👧👍🏽🇩🇪1️⃣❤️', '52232', 'ltr'],
])('the text %j is shaped into clusters with these numbers of characters: %s', (text, clusters, direction) => {
  const shaped = measure('Arial').shape(codePointsOf(text))
  expect([widths(shaped), shaped.direction]).toEqual([clusters, direction])
})

test('a shaped text is as wide as its characters, unless kerning is requested', () => {
  const measurer = measure('Arial', 2048)
  // Cluster widths are for a font size of one point, hence the factor 2048.
  const total = (features?: Record<string, boolean>) =>
    (clustersWidth(measurer.shape(codePointsOf('AV'), features && { features }).clusters) * 2048) / millimetresPerPoint
  expect(total()).toBeCloseTo(2 * 1366)
  // Requested features override the script defaults, so the pair moves 152 units closer together.
  expect(total({ kern: true })).toBeCloseTo(2 * 1366 - 152)
})

test('Arabic letters have different forms depending on their neighbours', () => {
  const graphemes = (text: string) =>
    measure('Arial')
      .shape(codePointsOf(text))
      .clusters.map(({ grapheme }) => grapheme)
  const [alone] = graphemes('ب')
  // The first cluster from the left is the last letter of the word.
  const [last, middle, first] = graphemes('ببب')
  expect(new Set([alone, last, middle, first]).size).toBe(4)
})

test('an invisible character has no width', () => {
  // The two codes cover both width stores: U+00AD lies below `commonCount`, U+200D above it.
  expect([0xad, 0x200d].map(code => measure('Arial').measureCodePoint(code))).toEqual([0, 0])
})

test('the same character has the same grapheme in the same font, and a different one in another font', () => {
  const grapheme = (name: string, text: string) => measure(name).shape(codePointsOf(text)).clusters[0]!.grapheme
  expect(grapheme('Arial', 'A')).toBe(grapheme('Helvetica', 'Ab'))
  expect(grapheme('Arial', 'A')).not.toBe(grapheme('Calibri', 'A'))
  expect(grapheme('Arial', ' ')).toBe(0)
})

test('text has a size even without any font', () => {
  // Removes the fonts that `beforeEach` installed.
  resetEngine()
  const measurer = measure('Arial')
  expect(measurer.getHeight()).toBeGreaterThan(0)
  expect(measurer.shape(codePointsOf('ab')).clusters).toHaveLength(2)
})

test('a grapheme is drawn in the font that contains it, with its marks in place', () => {
  const [cluster] = measure('Arial').shape(codePointsOf('ب\u064e')).clusters
  const calls: unknown[][] = []
  const renderer = {
    setFontByName: (...font: unknown[]) => void calls.push(font),
    fillGlyph: (_glyph: number, x: number, y: number, characters?: readonly number[]) =>
      void calls.push([x, y, characters]),
  }
  drawGrapheme(cluster!.grapheme, renderer, 10, 20, 12)
  // The font must be set before any glyph is drawn, since the first recorded call is taken as the
  // font.
  const [font, ...glyphs] = calls as [unknown[], ...[number, number, number[]][]]
  expect(font).toEqual(['Noto Sans Arabic', 12, 0])
  expect(glyphs.flatMap(([, , characters]) => characters)).toEqual([0x628, 0x64e])
  // Advances are per unit of size: the cluster starts at x = 10 and ends `advance * 12` further
  // right.
  const right = 10 + cluster!.advance * 12
  for (const [x, y] of glyphs) expect([x >= 10 && x < right, y > 15 && y < 25]).toEqual([true, true])
})
