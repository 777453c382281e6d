import { FractionKind, LimitKind, MathSide } from '../objects/object-props'
import { MathStyle } from '../text/math-letter-styles'
import {
  bar,
  delimiter,
  fraction,
  groupCharacter,
  withLimit,
  type MathRow,
  type MathSyntaxNode,
  type MathTextNode,
} from './syntax-nodes'

type Argument = () => MathRow
type Option = () => MathRow | undefined

const fractionOf =
  (kind: FractionKind) =>
  (argument: Argument): MathRow => [fraction(argument(), argument(), kind)]

export const binomial = (upper: MathRow, lower: MathRow): MathSyntaxNode =>
  delimiter({ begin: '(', end: ')' }, [fraction(upper, lower, FractionKind.NoBar)])

/** Returns a macro whose first argument is the limit and whose second one is the base. */
const limitOf =
  (kind: LimitKind) =>
  (argument: Argument): MathRow => {
    const limit = argument()
    return [withLimit(argument(), limit, kind)]
  }

/** Returns a macro for an arrow with text above it, and with the text of the option below it. */
const arrowOf =
  (sign: string) =>
  (argument: Argument, option: Option): MathRow => {
    const below = option()
    const arrow = groupCharacter(argument(), sign, MathSide.Bottom)
    return [below?.length ? withLimit([arrow], below, LimitKind.Lower) : arrow]
  }

const modulo: MathTextNode = { text: 'mod', letters: MathStyle.Plain }
const blank: MathTextNode = { text: '\u2003' }

/**
 * Commands that are replaced by a construction of their arguments. Each function reads its arguments one by one, and
 * before them its option in square brackets.
 */
export const latexMacros: ReadonlyMap<string, (argument: Argument, option: Option) => MathRow> = new Map([
  ...['\\frac', '\\dfrac', '\\tfrac', '\\cfrac'].map(name => [name, fractionOf(FractionKind.Bar)] as const),
  ['\\sfrac', fractionOf(FractionKind.Skewed)],
  ...['\\binom', '\\dbinom', '\\tbinom'].map(
    name => [name, (argument: Argument): MathRow => [binomial(argument(), argument())]] as const,
  ),
  ['\\overline', argument => [bar(argument(), MathSide.Top)]],
  ['\\underline', argument => [bar(argument(), MathSide.Bottom)]],
  ['\\overset', limitOf(LimitKind.Upper)],
  ['\\stackrel', limitOf(LimitKind.Upper)],
  ['\\underset', limitOf(LimitKind.Lower)],
  ['\\xrightarrow', arrowOf('→')],
  ['\\xleftarrow', arrowOf('←')],
  ['\\bmod', () => [blank, modulo, blank]],
  ['\\pmod', argument => [blank, { text: '(' }, modulo, blank, ...argument(), { text: ')' }]],
  // These commands declare the class of a symbol, which formulas know by themselves.
  ...['\\mathop', '\\mathbin', '\\mathrel', '\\mathord', '\\mathopen', '\\mathclose', '\\ensuremath'].map(
    name => [name, (argument: Argument) => argument()] as const,
  ),
])
