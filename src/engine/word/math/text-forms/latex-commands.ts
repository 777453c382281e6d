import { lazy } from '../../../common/base/lazy'
import { LetterStyle, readStyledLetter } from '../text/styled-letters'
import { latexNames, latexSymbolTable } from './tables/latex-symbols'
import { tokenKindOf } from './token-kinds'

/** Mathematical alphabet for the argument of each font command, or null for upright letters. */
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

/** Font commands that apply to the rest of the group if no braces follow. */
export const fontSwitches: ReadonlySet<string> = new Set(['\\rm', '\\it', '\\bf', '\\sf'])

export const textCommands: ReadonlySet<string> = new Set(
  ['text', 'textrm', 'textbf', 'textit', 'textsf', 'texttt', 'textnormal', 'mbox', 'hbox'].map(name => `\\${name}`),
)

/**
 * Whether a token is skipped like a blank, because it only affects the layout or marks the start or end of a formula.
 */
export const isLayoutOnly = (text: string): boolean =>
  /^([^\S\v]|\$|\\([[\]()!]|(display|text|script|scriptscript)style|[bB]igg?[lrm]?|nonumber|notag|hline))$/.test(
    text,
  ) || hasLayoutArgument(text)

/** Whether a command is skipped together with its argument, such as a colour or the label of a formula. */
export const hasLayoutArgument = (text: string): boolean => /^\\(label|color|textcolor|cline|[hv]space)$/.test(text)

/** Commands whose character differs from the table of symbols, or isn't in it. */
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

/** Commands that are read but never written. */
const synonyms: ReadonlyMap<string, string> = new Map(
  Object.entries({
    lvert: '|',
    rvert: '|',
    lVert: '‖',
    rVert: '‖',
    colon: ':',
    varnothing: '∅',
    triangle: '△',
    qquad: '\u2003',
    land: '∧',
    lor: '∨',
    lnot: '¬',
    iff: '⟺',
    implies: '⟹',
    impliedby: '⟸',
    leqslant: '⩽',
    geqslant: '⩾',
    dotsb: '⋯',
    dotsc: '…',
    widehat: '\u0302',
    widetilde: '\u0303',
    overrightarrow: '\u20d7',
    boxed: '▭',
  }).map(([name, sign]) => [`\\${name}`, sign]),
)

/** Returns the character that a command means, or undefined if it doesn't mean a single character. */
export function signOfCommand(command: string): string | undefined {
  return otherSigns.get(command) ?? latexSymbolTable().get(command) ?? synonyms.get(command)
}

/** Returns the character that a token means, or the token itself if it doesn't mean a single character. */
export function signOfToken(token: string): string {
  return signOfCommand(token) ?? token.replace(/^\\(?=[{}|])/, '')
}

/** Returns a character struck out by "\not". `command` is the token that was read for `sign`. */
export function struckOut(sign: string, command: string): string {
  return latexSymbolTable().get(`/${command}`) ?? `${sign}\u0338`
}

/** Returns the command for a character, or undefined if the character is written as itself. */
export function commandOfSign(sign: string): string | undefined {
  for (const [command, other] of otherSigns) if (other === sign) return command
  return latexNames().get(sign)
}

/** Accent of two bars. LaTeX has no command for it, so it is written as one bar over another. */
export const doubleBar = '\u033f'

/** Commands that other readers of LaTeX don't know. Their characters are written as themselves. */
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

/** Commands that are written for letters of mathematical alphabets. */
const alphabets: ReadonlyMap<LetterStyle, string> = new Map<LetterStyle, string>([
  [LetterStyle.Bold, 'mathbf'],
  [LetterStyle.DoubleStruck, 'mathbb'],
  [LetterStyle.Script, 'mathcal'],
  [LetterStyle.Fraktur, 'mathfrak'],
  [LetterStyle.SansSerif, 'mathsf'],
  [LetterStyle.Monospace, 'mathtt'],
])

/** Returns the LaTeX command for a character of a text, or undefined if the character is written as itself. */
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

/** Brackets around the content of environments that have them. */
export const matrixBrackets: ReadonlyMap<string, readonly [begin: string, end: string]> = new Map([
  ['pmatrix', ['(', ')']],
  ['bmatrix', ['[', ']']],
  ['Bmatrix', ['{', '}']],
  ['vmatrix', ['|', '|']],
  ['Vmatrix', ['‖', '‖']],
  ['cases', ['{', '']],
])
