/*
 * Checks the character tables and calculations behind equation text: styled letters, operator
 * classes, constants and larger bracket forms from the math font, alignment of rows, and the
 * choice of font. Expected values are exact counts, code points and measures, so a change to a
 * table or to the test fonts shows up here. The tests share one font registry, filled before the
 * first of them. The test that removes a family from it has to restore the fonts for those that
 * follow.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { fontRegistry } from '../../../common/libfont/font-registry'
import { FontSlot } from '../../../common/libfont/font-types'
import { Random } from '../../../../../test/random'
import { allFonts } from '../../text/props/run-fonts'
import { CRunProps } from '../../text/props/run-props'
import { MathScript, MathStyle } from './math-letter-styles'
import { alignmentOffset, type AlignmentPoint } from './alignment-offset'
import { chooseMathCharFont } from './math-font-chooser'
import { createMathRun } from './math-run-props'
import { mathTextStyle, measureGlyph } from './math-metrics'
import { getMathConstant, getMathFace, getSignConstruction, mathAxisShift } from './math-font'
import { findConstruction, readMathConstants } from './math-table'
import { isMathOperatorRangeChar, mathOperatorClasses, OperatorClass } from './operator-classes'
import { drawnLetter, getStyledLetter, LetterStyle, readStyledLetter } from './styled-letters'

beforeAll(() => installTestFonts('gg'))

test('maps every mathematical letter to its base letter and style, and back', () => {
  const dotless = [0x1d6a4, 0x1d6a5]
  // The block from U+1D400 to U+1D7FF has unassigned places. U+1D455 is one, because italic h is
  // encoded as U+210E.
  const assigned = Array.from({ length: 0x400 }, (_, i) => 0x1d400 + i).filter(
    code => /\p{Assigned}/u.test(String.fromCodePoint(code)) && !dotless.includes(code),
  )
  expect(assigned.length).toBe(994)
  const seen = new Set<string>()
  for (const code of assigned) {
    const letter = readStyledLetter(code)
    expect(letter, code.toString(16)).toBeDefined()
    const { base, style } = letter!
    expect(getStyledLetter(base, style)).toBe(code)
    // Both sides are normalized, because a base such as a Greek symbol variant can itself have a
    // compatibility form.
    const compatible = (codePoint: number): string => String.fromCodePoint(codePoint).normalize('NFKC')
    expect(compatible(base)).toBe(compatible(code))
    seen.add(`${base} ${style}`)
  }
  expect(seen.size).toBe(assigned.length)
  // Double-struck R, script B and italic h lie outside the block, and Unicode has no regular
  // sans-serif alpha.
  expect([
    getStyledLetter(0x78, LetterStyle.Bold),
    getStyledLetter(0x52, LetterStyle.DoubleStruck),
    getStyledLetter(0x42, LetterStyle.Script),
    getStyledLetter(0x37, LetterStyle.Bold),
    getStyledLetter(0x3b1, LetterStyle.SansSerif),
    getStyledLetter(0x68, LetterStyle.Italic),
  ]).toEqual([0x1d431, 0x211d, 0x212c, 0x1d7d5, undefined, 0x210e])
})

test('draws letters that an alphabet lacks in the nearest form', () => {
  const { Roman, Script, DoubleStruck } = MathScript
  // Digits have bold forms but no italic ones, so 7 stays plain in italic and becomes merely bold
  // in bold italic.
  const drawn = [
    ['x', Roman, MathStyle.Italic, '𝑥'],
    ['x', Roman, MathStyle.Plain, 'x'],
    ['7', Roman, MathStyle.Italic, '7'],
    ['7', Roman, MathStyle.BoldItalic, '𝟕'],
    ['é', Script, MathStyle.Bold, 'é'],
    ['N', DoubleStruck, MathStyle.Plain, 'ℕ'],
    ['-', Roman, MathStyle.Italic, '−'],
  ] as const
  for (const [letter, script, style, shown] of drawn) {
    expect(String.fromCodePoint(drawnLetter(letter.codePointAt(0)!, script, style))).toBe(shown)
  }
})

test('divides characters into operators, relations and ordinary ones', () => {
  const classes = [...mathOperatorClasses().values()]
  const count = (operatorClass: OperatorClass): number => classes.filter(found => found === operatorClass).length
  expect([count(OperatorClass.Binary), count(OperatorClass.Relation)]).toEqual([92, 543])
  // The scan ends at U+2FFF, beyond the last operator range, which ends at U+2AFE.
  const inRanges = Array.from({ length: 0x3000 }, (_, code) => code).filter(isMathOperatorRangeChar)
  expect(inRanges.length).toBe(965)
})

test('reads measures and the larger forms of brackets from the math font', () => {
  expect([getMathConstant('AxisHeight'), getMathConstant('FractionRuleThickness')]).toEqual([0.258, 0.068])
  expect(getMathConstant('RadicalDegreeBottomRaisePercent')).toBe(0.55)
  // 0.258 of 10 points is 2.58 points, or about 0.91 mm.
  expect(mathAxisShift(10)).toBeCloseTo((0.258 * 10 * 25.4) / 72)
  const brace = getSignConstruction('{'.charCodeAt(0), 'upright')
  const lengths = brace?.variants.map(({ length }) => length) ?? []
  expect(lengths.length).toBeGreaterThan(2)
  // `toSorted` copies the array. Sorting in place would compare the list with itself and pass in
  // any order.
  expect(lengths).toEqual(lengths.toSorted((a, b) => a - b))
  expect(brace?.parts.filter(({ isExtender }) => isExtender).length).toBeGreaterThan(0)
  expect(getSignConstruction('x'.charCodeAt(0), 'upright')).toBe(undefined)
})

test('reads damaged math tables without an error', () => {
  const face = getMathFace()!
  const table = face.module.table('MATH')!
  const glyph = face.glyphIndex('{'.charCodeAt(0))
  // There is nothing to expect here: a `DataView` throws on a read outside its bytes, which would
  // fail the test.
  const read = (bytes: Uint8Array): void => {
    readMathConstants(bytes, 1000)
    for (const direction of ['upright', 'lying'] as const) findConstruction(bytes, glyph, direction, 1000)
  }
  for (let length = 0; length < 300; length++) read(table.slice(0, length))
  const random = new Random(1)
  for (let round = 0; round < 2000; round++) {
    // Each round damages a fresh copy, so changes neither add up nor reach the table of the face.
    const bytes = table.slice()
    for (let i = 0; i < 20; i++) bytes[random.below(random.pick(40, 400, bytes.length))] = random.below(256)
    read(bytes)
  }
  // The constants alone take 214 bytes, so 100 bytes can't hold them.
  expect(readMathConstants(table.slice(0, 100), 1000)).toBe(undefined)
})

test('aligns the rows of an equation array at their marks', () => {
  const column = { width: 9, before: 6, behind: 3, reference: 9 }
  const next = { width: 7, before: 4, behind: 1, reference: 7 }
  const offsets = (points: readonly AlignmentPoint[]): readonly number[] =>
    points.map((_, index) => alignmentOffset(points, [column, next], index))
  // The mark of the first column is at 6, so a row with 2 before its mark moves by 4. The row
  // without a mark gets 2, half of the 9 - 5 left over.
  expect([
    offsets([{ before: 6, behind: 3 }]),
    offsets([{ before: 2, behind: 3 }]),
    offsets([{ before: 5, behind: undefined }]),
    offsets([
      { before: 6, behind: 1 },
      { before: 3, behind: 1 },
    ]),
  ]).toEqual([[0], [4], [2], [0, 4]])
  expect(alignmentOffset([], [], 0)).toBe(0)
})

test('draws text letters of the same style if no font has the mathematical ones', () => {
  fontRegistry.setFamilies(fontRegistry.families.filter(({ name }) => name !== 'Cambria Math'))
  try {
    const run = createMathRun()
    const glyph = mathTextStyle(run, 0).glyphOf('x'.charCodeAt(0))
    // The italic x of the mathematical alphabet is not served, so the plain x is measured with the
    // italic flag set instead.
    expect(glyph).toEqual(
      measureGlyph('x'.charCodeAt(0), { name: 'Cambria Math', size: 10, bold: false, italic: true }),
    )
    // A missing glyph box gives height 0, and two empty glyphs would also be equal.
    expect(glyph.height).toBeGreaterThan(1)
    expect(getMathConstant('AxisHeight')).toBe(0.258)
  } finally {
    installTestFonts('gg')
  }
})

test('draws symbols in the math font, except for a few', () => {
  // The run names Arial, so Cambria Math in the result means that the character overrode the font
  // of the run.
  const props = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 10 })
  const chooser = { props, argumentSize: 0, isPlainText: false }
  const fontOf = (code: number): string => chooseMathCharFont(chooser, code, FontSlot.Latin).name
  expect([0x2980, 0x2981, 0x2ae1, 0x2af1, 0x2af2].map(fontOf)).toEqual([
    'Cambria Math',
    'Arial',
    'Arial',
    'Arial',
    'Cambria Math',
  ])
})
