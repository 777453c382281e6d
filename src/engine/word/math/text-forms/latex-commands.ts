import { lazy } from '../../../common/base/lazy'
import { LetterStyle, readStyledLetter } from '../text/styled-letters'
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
  ['\\bf', LetterStyle.Bold],
  ['\\boldsymbol', LetterStyle.BoldItalic],
  ['\\bm', LetterStyle.BoldItalic],
])

/** Without braces they hold for all that follows in a group. */
export const fontSwitches: ReadonlySet<string> = new Set(['\\rm', '\\it', '\\bf', '\\sf'])

export const textCommands: ReadonlySet<string> = new Set(
  ['text', 'textrm', 'textbf', 'textit', 'textsf', 'texttt', 'textnormal', 'mbox', 'hbox'].map(name => `\\${name}`),
)

/** What only says how a page looks, or where a formula begins and ends, is passed over like a blank. */
export const isLayoutOnly = (text: string): boolean =>
  /^(\s|\$|\\([[\]()!]|(display|text|script|scriptscript)style|[bB]igg?[lrm]?|nonumber|notag))$/.test(text)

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

/** Names that are read, and never written. */
const synonyms: ReadonlyMap<string, string> = new Map(
  Object.entries({
    ...{ lvert: '|', rvert: '|', lVert: '‖', rVert: '‖', colon: ':', varnothing: '∅', triangle: '△', qquad: '\u2003' },
    ...{ land: '∧', lor: '∨', lnot: '¬', iff: '⟺', implies: '⟹', impliedby: '⟸', leqslant: '⩽', geqslant: '⩾' },
    ...{ dotsb: '⋯', dotsc: '…', widehat: '\u0302', widetilde: '\u0303', overrightarrow: '\u20d7', boxed: '▭' },
  }).map(([name, sign]) => [`\\${name}`, sign]),
)

/** What a command stands for that is a single sign. */
export function signOfCommand(command: string): string | undefined {
  return otherSigns.get(command) ?? latexSymbolTable().get(command) ?? synonyms.get(command)
}

/** A sign that is struck out by "\\not". */
export function struckOut(sign: string, command: string): string {
  return latexSymbolTable().get(`/${command}`) ?? `${sign}\u0338`
}

/** How a sign is called; undefined for those that stand for themselves. */
export function commandOfSign(sign: string): string | undefined {
  for (const [command, other] of otherSigns) if (other === sign) return command
  return latexNames().get(sign)
}

/** Other readers of LaTeX don't know these names: the signs stand for themselves. */
const ownNames = new Set(
  (
    'G o O bet contain dalet dd Dd ee ii jj defeq degc degf Deltaeq inc itimes lrhar napprox nasymp nequiv neswarrow ' +
    'ngtrless ngtrsim nhpar niobar nis nisd nlessgtr nlesssim nni notelement notslash npreccurlyeq nsime nsqsubseteq ' +
    'nsqsupseteq nsubset nsucccurlyeq nsupset rddots sqsuperseteq superset superseteq zwsp zwnj break emsp'
  ).split(' '),
)

const namesInText = lazy((): ReadonlyMap<string, string> => {
  const names = new Map<string, string>()
  for (const [command, sign] of latexSymbolTable()) {
    const name = command.slice(1)
    const isOwn = ownNames.has(name) || /^nv(left|right|twohead)/i.test(name) || /^(double|fraktur|script).$/.test(name)
    const isKnown = command.startsWith('\\') && !isOwn
    const isPartOfText = sign > '\u007f' && ['letter', 'operator', 'other', 'space'].includes(tokenKindOf(sign))
    if (isKnown && isPartOfText && !names.has(sign)) names.set(sign, command)
  }
  const others = { '′': '\\prime', '[': '\\lbrack', ']': '\\rbrack', '\\': '\\backslash', '∣': '{\\mid}' }
  const spaces = { '\u00a0': '~', '\u2009': '\\,', '\u205f': '\\:', '\u2005': '\\;' }
  return new Map([...names, ...Object.entries({ ...others, ...spaces })])
})

/** The usual commands for alphabets. */
const alphabets: ReadonlyMap<LetterStyle, string> = new Map<LetterStyle, string>([
  [LetterStyle.Bold, 'mathbf'],
  [LetterStyle.DoubleStruck, 'mathbb'],
  [LetterStyle.Script, 'mathcal'],
  [LetterStyle.Fraktur, 'mathfrak'],
  [LetterStyle.SansSerif, 'mathsf'],
  [LetterStyle.Monospace, 'mathtt'],
])

/** How a character of a text is written that is more than itself; undefined for all others. */
export function commandInText(character: string): string | undefined {
  const name = namesInText().get(character)
  if (name !== undefined) return name
  const styled = readStyledLetter(character.codePointAt(0) ?? 0)
  const alphabet = styled && alphabets.get(styled.style)
  return (
    alphabet &&
    `\\${alphabet}{${commandInText(String.fromCodePoint(styled.base)) ?? String.fromCodePoint(styled.base)}}`
  )
}

/** The brackets of matrices that have some. */
export const matrixBrackets: ReadonlyMap<string, readonly [begin: string, end: string]> = new Map([
  ['pmatrix', ['(', ')']],
  ['bmatrix', ['[', ']']],
  ['Bmatrix', ['{', '}']],
  ['vmatrix', ['|', '|']],
  ['Vmatrix', ['‖', '‖']],
  ['cases', ['{', '']],
])
