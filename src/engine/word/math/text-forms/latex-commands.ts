import { MathSide } from '../objects/object-props'
import { LetterStyle } from '../text/styled-letters'
import { latexNames, latexSymbolTable } from './tables/latex-symbols'
import { tokenKindOf } from './token-kinds'

/** Letters that a command takes from an alphabet of mathematics; null: they stand upright. */
export const fontCommands: ReadonlyMap<string, LetterStyle | null> = new Map<string, LetterStyle | null>([
  ['\\mathcal', LetterStyle.Script],
  ['\\mathsf', LetterStyle.SansSerif],
  ['\\mathrm', null],
  ['\\mathit', LetterStyle.Italic],
  ['\\mathfrak', LetterStyle.Fraktur],
  ['\\mathbfcal', LetterStyle.BoldScript],
  ['\\mathbf', LetterStyle.Bold],
  ['\\mathbb', LetterStyle.DoubleStruck],
  ['\\sf', LetterStyle.SansSerif],
  ['\\script', LetterStyle.Script],
  ['\\scr', LetterStyle.Script],
  ['\\rm', null],
  ['\\mathsfit', LetterStyle.SansSerifItalic],
  ['\\mathsfbfit', LetterStyle.SansSerifBoldItalic],
  ['\\mathsfbf', LetterStyle.SansSerifBold],
  ['\\mathbfit', LetterStyle.BoldItalic],
  ['\\mathbffrak', LetterStyle.BoldFraktur],
  ['\\it', LetterStyle.Italic],
  ['\\fraktur', LetterStyle.Fraktur],
  ['\\frak', LetterStyle.Fraktur],
  ['\\double', LetterStyle.DoubleStruck],
  ['\\mathtt', LetterStyle.Monospace],
  ['\\oldstyle', LetterStyle.Script],
])

/** Signs with a name that says another one, or none in the table. */
const otherSigns: ReadonlyMap<string, string> = new Map([
  ['\\langle', '⟨'],
  ['\\rangle', '⟩'],
  ['\\|', '‖'],
  ['\\,', '\u2009'],
  ['\\:', '\u205f'],
  ['\\;', '\u2005'],
  ['\\overleftrightarrow', '\u20e1'],
  ['\\undershell', '⏡'],
])

/** What a command stands for that is a single sign. */
export function signOfCommand(command: string): string | undefined {
  return otherSigns.get(command) ?? latexSymbolTable().get(command)
}

/** How a sign is called; undefined for those that stand for themselves. */
export function commandOfSign(sign: string): string | undefined {
  for (const [command, other] of otherSigns) if (other === sign) return command
  return latexNames().get(sign)
}

/** Greek letters and other signs that are no part of the structure. */
export function isNamedInText(sign: string): boolean {
  return sign > '\u007f' && ['letter', 'operator', 'other'].includes(tokenKindOf(sign))
}

/** Lines above and below. */
export const barCommands: ReadonlyMap<string, MathSide> = new Map([
  ['\\overline', MathSide.Top],
  ['\\underline', MathSide.Bottom],
])

/** The brackets of matrices that have some. */
export const matrixBrackets: ReadonlyMap<string, readonly [begin: string, end: string]> = new Map([
  ['pmatrix', ['(', ')']],
  ['bmatrix', ['[', ']']],
  ['Bmatrix', ['{', '}']],
  ['vmatrix', ['|', '|']],
  ['Vmatrix', ['‖', '‖']],
  ['cases', ['{', '']],
])
