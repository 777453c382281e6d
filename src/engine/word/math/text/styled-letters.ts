import { lazy } from '../../../common/base/lazy'
import { MathScript, MathStyle } from './math-letter-styles'

/** Mathematical alphabets of Unicode, with the numbers that the text forms of equations use for them. */
export const LetterStyle = {
  Bold: 0,
  Italic: 1,
  BoldItalic: 2,
  SansSerif: 3,
  SansSerifBold: 4,
  SansSerifItalic: 5,
  SansSerifBoldItalic: 6,
  Script: 7,
  BoldScript: 8,
  Fraktur: 9,
  BoldFraktur: 10,
  Monospace: 11,
  DoubleStruck: 12,
} as const
export type LetterStyle = (typeof LetterStyle)[keyof typeof LetterStyle]

const latin = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz'
const greek = 'ΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡϴΣΤΥΦΧΨΩ∇αβγδεζηθικλμνξοπρςστυφχψω∂ϵϑϰϕϱϖ'
const digits = '0123456789'

const { Bold, Italic, BoldItalic, SansSerif, SansSerifBold, SansSerifItalic, SansSerifBoldItalic } = LetterStyle
const { Script, BoldScript, Fraktur, BoldFraktur, Monospace, DoubleStruck } = LetterStyle

/** First code points of the styled letters. The alphabets of the styles follow each other without a gap. */
const rows: readonly (readonly [letters: string, first: number, styles: readonly LetterStyle[]])[] = [
  [
    latin,
    0x1d400,
    [
      Bold,
      Italic,
      BoldItalic,
      Script,
      BoldScript,
      Fraktur,
      DoubleStruck,
      BoldFraktur,
      SansSerif,
      SansSerifBold,
      SansSerifItalic,
      SansSerifBoldItalic,
      Monospace,
    ],
  ],
  [greek, 0x1d6a8, [Bold, Italic, BoldItalic, SansSerifBold, SansSerifBoldItalic]],
  ['Ϝϝ', 0x1d7ca, [Bold]],
  [digits, 0x1d7ce, [Bold, DoubleStruck, SansSerif, SansSerifBold, Monospace]],
]

/** Styled letters that were in Unicode before the others, and have code points elsewhere. */
const earlierLetters: readonly (readonly [LetterStyle, letters: string, styled: string])[] = [
  [Italic, 'h', 'ℎ'],
  [Script, 'BEFHILMRego', 'ℬℰℱℋℐℒℳℛℯℊℴ'],
  [Fraktur, 'CHIRZ', 'ℭℌℑℜℨ'],
  [DoubleStruck, 'CHNPQRZ', 'ℂℍℕℙℚℝℤ'],
]

const styledLetters = lazy(() => {
  const styled = new Map<number, Map<LetterStyle, number>>()
  const add = (letter: string, style: LetterStyle, code: number): void => {
    const base = letter.codePointAt(0)!
    const ofBase = styled.get(base) ?? new Map<LetterStyle, number>()
    styled.set(base, ofBase.set(style, code))
  }
  for (const [letters, first, styles] of rows) {
    styles.forEach((style, row) => {
      Array.from(letters, (letter, i) => add(letter, style, first + row * letters.length + i))
    })
  }
  for (const [style, letters, codes] of earlierLetters) {
    Array.from(letters, (letter, i) => add(letter, style, codes.codePointAt(i)!))
  }
  return styled
})

interface StyledLetter {
  readonly base: number
  readonly style: LetterStyle
}

const baseLetters = lazy(() => {
  const bases = new Map<number, StyledLetter>()
  for (const [base, styles] of styledLetters()) for (const [style, code] of styles) bases.set(code, { base, style })
  return bases
})

/** Returns the styled form of a letter or digit, or undefined if Unicode has none. */
export function getStyledLetter(codePoint: number, style: LetterStyle): number | undefined {
  return styledLetters().get(codePoint)?.get(style)
}

/** Returns the base letter and the style of a styled letter, or undefined for other characters. */
export function readStyledLetter(codePoint: number): StyledLetter | undefined {
  return baseLetters().get(codePoint)
}

/** Letter styles for each alphabet, in the order of `MathStyle`. */
const stylesOfScripts: Readonly<Record<MathScript, readonly (LetterStyle | undefined)[]>> = {
  [MathScript.Roman]: [undefined, Bold, Italic, BoldItalic],
  [MathScript.Script]: [Script, BoldScript, Script, BoldScript],
  [MathScript.Fraktur]: [Fraktur, BoldFraktur, Fraktur, BoldFraktur],
  [MathScript.DoubleStruck]: [DoubleStruck, DoubleStruck, DoubleStruck, DoubleStruck],
  [MathScript.SansSerif]: [SansSerif, SansSerifBold, SansSerifItalic, SansSerifBoldItalic],
  [MathScript.Monospace]: [Monospace, Monospace, Monospace, Monospace],
}

const hyphen = 0x2d
const minus = 0x2212

/**
 * Returns the character that is drawn for a character of a formula. Digits are never italic, symbols have only one
 * form, and a hyphen becomes a minus.
 */
export function drawnLetter(codePoint: number, script: MathScript, style: MathStyle): number {
  if (codePoint === hyphen) return minus
  const isBold = style === MathStyle.Bold || style === MathStyle.BoldItalic
  const upright = isBold ? MathStyle.Bold : MathStyle.Plain
  for (const tried of [style, upright]) {
    const letterStyle = stylesOfScripts[script][tried]
    const styled = letterStyle === undefined ? undefined : getStyledLetter(codePoint, letterStyle)
    if (styled !== undefined) return styled
  }
  return codePoint
}
