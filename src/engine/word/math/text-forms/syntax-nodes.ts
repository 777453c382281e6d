import type { FieldRecord } from '../../../common/base/records/records'
import type { CTextRun } from '../../text/run/text-run'
import { LimitLocation, MathKind } from '../math-kinds'
import type { CMathObject } from '../objects/math-object'
import {
  CMathAccentProps,
  CMathBarProps,
  CMathFenceProps,
  CMathFractionProps,
  CMathGroupCharProps,
  CMathLimitProps,
  CMathMatrixColumnProps,
  CMathMatrixProps,
  CMathNaryProps,
  CMathRootProps,
  CMathScriptsProps,
  CMathSubSupProps,
  LimitKind,
  MathSide,
  noSign,
  RadicalKind,
  ScriptKind,
  type FractionKind,
  type SubSupKind,
} from '../objects/object-props'
import type { MathStyle } from '../text/math-letter-styles'
import { isStackSign } from './token-kinds'

// Syntax tree of a formula in one line, from which runs and objects are created.

export interface MathTextNode {
  readonly text: string
  readonly style?: CTextRun | undefined
  /** Style of the letters. Undefined for the style of the run. Names of functions are upright. */
  readonly letters?: MathStyle
  /** Whether the text is ordinary words between formulas. */
  readonly isOrdinary?: boolean
}

export interface MathObjectNode {
  readonly kind: MathKind
  readonly props?: FieldRecord
  readonly slots: readonly MathRow[]
  /** Formatting of the character from which the object was created. */
  readonly style?: CTextRun | undefined
}

/** An object, or unknown content of a file, that the text already contained. */
export interface MathKeptNode {
  readonly object: CMathObject | CTextRun
}

export type MathSyntaxNode = MathTextNode | MathObjectNode | MathKeptNode
export type MathRow = readonly MathSyntaxNode[]

export const isKept = (node: MathSyntaxNode): node is MathKeptNode => 'object' in node
export const isText = (node: MathSyntaxNode): node is MathTextNode => 'text' in node && !isKept(node)

const codeOf = (sign: string): number => sign.codePointAt(0) ?? noSign

/** Scripts of a base. A script that was not written is undefined, and an empty one is to be filled in. */
export interface Scripts {
  readonly lower?: MathRow | undefined
  readonly upper?: MathRow | undefined
}

/** Invisible base of scripts that have none, so that no box asks for one. */
export const noBase = '\u200b'

export function withScripts(base: MathRow, { lower, upper }: Scripts, kind?: SubSupKind): MathObjectNode {
  if (lower && upper) {
    return { kind: MathKind.SubSup, props: new CMathSubSupProps({ kind }), slots: [base, lower, upper] }
  }
  const props = new CMathScriptsProps({ kind: upper ? ScriptKind.Super : ScriptKind.Sub })
  return { kind: MathKind.Script, props, slots: [base, upper ?? lower ?? []] }
}

export function withLimit(base: MathRow, limit: MathRow, kind: LimitKind): MathObjectNode {
  return { kind: MathKind.Limit, props: new CMathLimitProps({ kind }), slots: [base, limit] }
}

export function fraction(numerator: MathRow, denominator: MathRow, kind: FractionKind): MathObjectNode {
  return { kind: MathKind.Fraction, props: new CMathFractionProps({ kind }), slots: [numerator, denominator] }
}

export interface Brackets {
  /** Opening bracket, or "" for none. */
  readonly begin: string
  /** Closing bracket, or "" for none. */
  readonly end: string
  /** Character between the slots. Undefined for a vertical bar. */
  readonly separator?: string | undefined
}

export function delimiter({ begin, end, separator }: Brackets, ...slots: readonly MathRow[]): MathObjectNode {
  const props = new CMathFenceProps({
    begin: begin === '(' ? undefined : codeOf(begin),
    end: end === ')' ? undefined : codeOf(end),
    separator: separator === undefined || slots.length < 2 ? undefined : codeOf(separator),
  })
  return { kind: MathKind.Delimiter, props, slots }
}

export function naryOperator(
  sign: string,
  { lower, upper }: Scripts,
  body: MathRow,
  limits?: LimitLocation,
): MathObjectNode {
  const props = new CMathNaryProps({ sign: codeOf(sign), limits, hidesLower: !lower, hidesUpper: !upper })
  return { kind: MathKind.NaryOperator, props, slots: [lower ?? [], upper ?? [], body] }
}

export function functionOf(name: MathRow, argument: MathRow): MathObjectNode {
  return { kind: MathKind.Function, slots: [name, argument] }
}

export function radical(base: MathRow, degree?: MathRow): MathObjectNode {
  const props = new CMathRootProps({ kind: degree ? RadicalKind.WithDegree : RadicalKind.WithoutDegree })
  return { kind: MathKind.Radical, props, slots: [degree ?? [], base] }
}

export function accent(base: MathRow, sign: string): MathObjectNode {
  return { kind: MathKind.Accent, props: new CMathAccentProps({ sign: codeOf(sign) }), slots: [base] }
}

export function bar(base: MathRow, side: MathSide): MathObjectNode {
  return { kind: MathKind.Bar, props: new CMathBarProps({ side }), slots: [base] }
}

/**
 * Returns a brace, an arrow or a similar character above or below some text. `base` is the side that is on the
 * baseline. By default, this is the side of the text, or that of the character if it is an arrow or an equals sign.
 */
export function groupCharacter(
  text: MathRow,
  sign: string,
  side: MathSide,
  base = isStackSign(sign) ? side : side === MathSide.Top ? MathSide.Bottom : MathSide.Top,
): MathObjectNode {
  const props = new CMathGroupCharProps({ sign: codeOf(sign), side, base })
  return { kind: MathKind.GroupCharacter, props, slots: [text] }
}

/** Returns a matrix. Empty cells make all rows as long as the longest one. */
export function matrix(rows: readonly (readonly MathRow[])[]): MathObjectNode {
  const count = Math.max(1, ...rows.map(row => row.length))
  const props = new CMathMatrixProps({ columns: [new CMathMatrixColumnProps({ count })] })
  const slots = rows.flatMap(row => Array.from({ length: count }, (_, i) => row[i] ?? []))
  return { kind: MathKind.Matrix, props, slots: slots.length > 0 ? slots : [[]] }
}

export function equationArray(rows: readonly MathRow[]): MathObjectNode {
  return { kind: MathKind.EquationArray, slots: rows }
}
