import { MathKind } from '../math-kinds'
import type { CMathObject } from '../objects/math-object'
import { CMathBorderBoxProps, CMathBoxProps, CMathPhantomProps } from '../objects/object-props'
import type { MathObjectNode, MathRow } from './syntax-nodes'

// The text forms write the properties of a box or phantom as one number, which is the sum of these flags.

const borderFlags = {
  hidesTop: 1,
  hidesBottom: 2,
  hidesLeft: 4,
  hidesRight: 8,
  strikesAcross: 16,
  strikesDown: 32,
  strikesFalling: 64,
  strikesRising: 128,
} as const
const boxFlags = { isOperator: 1, noBreak: 2, isDifferential: 4, aln: 8 } as const
const lineBreak = 16
const phantomParts = { shows: 1, zeroWidth: 2, zeroAscent: 4, zeroDescent: 8, isTransparent: 16 } as const

/** Characters for common phantoms, with the flags that they mean. */
export const phantomFlags: Readonly<Record<string, number>> = {
  '⟡': 0,
  '⇳': 2,
  '⬌': 3,
  '⬆': 5,
  '⬇': 9,
  '⬄': 12,
  '⬍': 13,
}

type Flags = Readonly<Record<string, number>>

function read<Names extends Flags>(names: Names, sum: number): { [Name in keyof Names]?: boolean } {
  const set = Object.entries(names).flatMap(([name, flag]) => (sum & flag ? [[name, true] as const] : []))
  return Object.fromEntries(set) as { [Name in keyof Names]?: boolean }
}

function sumOf(names: Flags, values: Readonly<Record<string, unknown>>): number {
  return Object.entries(names).reduce((sum, [name, flag]) => (values[name] === true ? sum + flag : sum), 0)
}

/** Returns a box with borders for "▭", and an invisible box for every other character. */
export function boxOf(sign: string, base: MathRow, flags = 0): MathObjectNode {
  if (sign === '▭') {
    return { kind: MathKind.BorderBox, props: new CMathBorderBoxProps(read(borderFlags, flags)), slots: [base] }
  }
  const props = new CMathBoxProps({ ...read(boxFlags, flags), brk: flags & lineBreak ? 0 : undefined })
  return { kind: MathKind.Box, props, slots: [base] }
}

export function phantomOf(base: MathRow, flags: number): MathObjectNode {
  const props = new CMathPhantomProps({ ...read(phantomParts, flags), shows: (flags & phantomParts.shows) !== 0 })
  return { kind: MathKind.Phantom, props, slots: [base] }
}

/** Returns the sum of the flags of a box or phantom, or 0 for other objects. */
export function boxFlagsOf({ props }: CMathObject): number {
  if (props instanceof CMathBorderBoxProps) return sumOf(borderFlags, props.toObject())
  if (props instanceof CMathBoxProps) {
    return sumOf(boxFlags, props.toObject()) + (props.brk === undefined ? 0 : lineBreak)
  }
  if (!(props instanceof CMathPhantomProps)) return 0
  return sumOf(phantomParts, { ...props.toObject(), shows: props.shows !== false })
}
