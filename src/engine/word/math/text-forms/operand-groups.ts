import { isTextRun } from '../../text/cursor/content-pos'
import type { ParagraphItem } from '../../text/item-contract'
import { MathKind } from '../math-kinds'
import { CMathFenceProps, LimitKind, noSign } from '../objects/object-props'
import { isObject } from '../slot/slot-layout'
import { charactersOf, piecesOfElements } from './linear-text'
import { isKept, isText, withLimit, type MathRow, type MathSyntaxNode, type Scripts } from './syntax-nodes'

// Removes brackets that only group an operand and are not drawn.

function onlyNode(row: MathRow): MathSyntaxNode | undefined {
  return row.length === 1 ? row[0] : undefined
}

type Kind = 'round' | 'invisible'

function bracketsOf(props: unknown, slots: number): Kind | undefined {
  if (!(props instanceof CMathFenceProps) || slots !== 1) return undefined
  const { begin = 0x28, end = 0x29 } = props
  if (begin === 0x28 && end === 0x29) return 'round'
  return begin === noSign && end === noSign ? 'invisible' : undefined
}

function contentOf(row: MathRow, kinds: readonly Kind[]): MathRow | undefined {
  const node = onlyNode(row)
  if (!node || isText(node)) return undefined
  const isWanted = (kind: Kind | undefined): boolean => kind !== undefined && kinds.includes(kind)
  if (!isKept(node)) return isWanted(bracketsOf(node.props, node.slots.length)) ? node.slots[0] : undefined
  if (!isObject(node.object)) return undefined
  const { props, arguments: slots } = node.object
  return isWanted(bracketsOf(props, slots.length)) ? slots[0]?.content.flatMap(nodesOf) : undefined
}

/** Returns the nodes that reading an item of an equation would give. */
function nodesOf(item: ParagraphItem): MathRow {
  if (isObject(item)) return [{ object: item }]
  if (!isTextRun(item)) return []
  return charactersOf(piecesOfElements(item))
}

/** Removes round or invisible brackets ("〖" and "〗") around a whole row. */
export function withoutGroup(row: MathRow): MathRow {
  return contentOf(row, ['round', 'invisible']) ?? row
}

/** Removes invisible brackets around a whole row, but keeps round ones: they are drawn in "(a+b)^2". */
export function withoutMarks(row: MathRow): MathRow {
  return contentOf(row, ['invisible']) ?? row
}

/** Whether a row is only a brace or similar character with its text. Scripts beside such a row become limits. */
export function isGroupCharacter(row: MathRow): boolean {
  const node = onlyNode(row)
  if (!node || isText(node)) return false
  const object = isKept(node) ? node.object : node
  return 'kind' in object && object.kind === MathKind.GroupCharacter
}

export function withLimits(base: MathRow, { lower, upper }: Scripts): MathRow {
  const below = lower ? [withLimit(base, lower, LimitKind.Lower)] : base
  return upper ? [withLimit(below, upper, LimitKind.Upper)] : below
}
