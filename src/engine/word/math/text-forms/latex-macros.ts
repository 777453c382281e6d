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

const fractionOf =
  (kind: FractionKind) =>
  (argument: Argument): MathRow => [fraction(argument(), argument(), kind)]

export const binomial = (upper: MathRow, lower: MathRow): MathSyntaxNode =>
  delimiter({ begin: '(', end: ')' }, [fraction(upper, lower, FractionKind.NoBar)])

/** The limit comes first. */
const limitOf =
  (kind: LimitKind) =>
  (argument: Argument): MathRow => {
    const limit = argument()
    return [withLimit(argument(), limit, kind)]
  }

const modulo: MathTextNode = { text: 'mod', letters: MathStyle.Plain }
const blank: MathTextNode = { text: '\u2003' }

/** What a command makes of its arguments. */
export const latexMacros: ReadonlyMap<string, (argument: Argument) => MathRow> = new Map([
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
  ['\\xrightarrow', argument => [groupCharacter(argument(), '→', MathSide.Bottom)]],
  ['\\xleftarrow', argument => [groupCharacter(argument(), '←', MathSide.Bottom)]],
  ['\\bmod', () => [blank, modulo, blank]],
  ['\\pmod', argument => [blank, { text: '(' }, modulo, blank, ...argument(), { text: ')' }]],
  // They say what kind of sign something is, which a formula knows by itself.
  ...['\\mathop', '\\mathbin', '\\mathrel', '\\mathord', '\\mathopen', '\\mathclose', '\\ensuremath'].map(
    name => [name, (argument: Argument) => argument()] as const,
  ),
])
