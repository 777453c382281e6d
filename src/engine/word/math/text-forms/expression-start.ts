import { lazy } from '../../../common/base/lazy'
import type { TextPlace } from '../../text/cursor/text-walk'
import { MathKind } from '../math-kinds'
import type { CMathSlot } from '../slot/math-slot'
import { findPartners } from './bracket-partners'
import { itemsBefore, type SlotItem } from './slot-ranges'
import { isBracket, tokenKindOf, type MathTokenKind } from './token-kinds'
import type { MathToken } from './tokenizer'

/** How loosely each kind of character binds, from 0 for the loosest. Kinds that are missing here bind more tightly. */
export const looseness: Partial<Readonly<Record<MathTokenKind, number>>> = {
  cell: 0,
  row: 0,
  separator: 0,
  operator: 1,
  space: 1,
  close: 1,
  bar: 1,
  body: 1,
  fraction: 2,
}

/**
 * Returns the start of the text that is converted: the place after the last character that binds at least as loosely as
 * `level`, or after a fraction with another operand directly behind it: in "½ 1/2", only the text becomes a fraction.
 * Pairs of brackets are skipped as a whole. Returns undefined if there is no such text.
 */
export function findStart(slot: CMathSlot, end: TextPlace, level: number): TextPlace | undefined {
  let start: TextPlace | undefined
  let depth = 0
  /** Start of the text after a closing bracket that may have no opening one. */
  let outside: TextPlace | undefined
  const bars = lazy(() => barsBefore(slot, end))
  const items = itemsBefore(slot, end)
  let behind: SlotItem | undefined
  /** Whether the text from `behind` on is an operand of its own if a fraction is before it. */
  let beginsOperand = false
  let next = items.next()
  for (let distance = 0; !next.done; distance++) {
    const item: SlotItem = next.value
    next = items.next()
    const before = next.done ? undefined : next.value
    const found = kindOf(item, before, behind)
    const kind = found === 'bar' ? (bars().get(distance) ?? found) : found
    if (kind === 'close') {
      if (depth === 0) outside = start
      depth++
    } else if (kind === 'open') {
      if (depth === 0) return start
      depth--
    } else if (depth === 0 && (looseness[kind] ?? level + 1) <= level && !isSignOfOperand(item, before)) return start
    if (depth === 0 && item.object?.kind === MathKind.Fraction && beginsOperand) return start
    beginsOperand = kind === 'open' || item.object !== undefined || /^[\p{L}\d∂∇∆∞]$/u.test(item.text)
    start = item.place
    behind = item
  }
  return depth > 0 ? outside : start
}

function kindOf({ text, object }: SlotItem, before: SlotItem | undefined, behind: SlotItem | undefined): MathTokenKind {
  if (object) return 'object'
  if (before?.text === '\\') return 'other'
  if (text === '.' && isDigit(before) && isDigit(behind)) return 'digit'
  if (isBracket(text) && isSideMark(before)) return tokenKindOf(before.text)
  return isSideMark({ text }) && behind && isBracket(behind.text) ? 'other' : tokenKindOf(text)
}

export function isDigit(item: Pick<SlotItem, 'text'> | undefined): boolean {
  return item !== undefined && tokenKindOf(item.text) === 'digit'
}

/** Whether an item is "├" or "┤", which turns the bracket after it into an opening or closing one. */
function isSideMark(item: Pick<SlotItem, 'text'> | undefined): item is Pick<SlotItem, 'text'> {
  return item?.text === '├' || item?.text === '┤'
}

interface BracketItems {
  readonly tokens: readonly MathToken[]
  readonly partners: Int32Array
}

/** Returns everything before a place, in reading order, with the matching brackets. */
export function bracketsBefore(slot: CMathSlot, place: TextPlace): BracketItems {
  const items = [...itemsBefore(slot, place)].toReversed()
  const tokens = items.map((item, i) => ({ text: item.text, kind: kindOf(item, items[i - 1], items[i + 1]) }))
  return { tokens, partners: findPartners(tokens) }
}

/** Returns which vertical bars open or close a pair, by their distance from a place. Others are missing. */
function barsBefore(slot: CMathSlot, place: TextPlace): ReadonlyMap<number, 'open' | 'close'> {
  const { tokens, partners } = bracketsBefore(slot, place)
  const found = new Map<number, 'open' | 'close'>()
  partners.forEach((partner, i) => {
    if (tokens[i]?.kind === 'bar' && partner >= 0) found.set(tokens.length - 1 - i, partner > i ? 'open' : 'close')
  })
  return found
}

/** Whether a bracket before a place is still open, so that the text there will be read once more. */
export function isInBrackets(slot: CMathSlot, place: TextPlace): boolean {
  const { tokens, partners } = bracketsBefore(slot, place)
  return tokens.some(({ kind }, i) => (kind === 'open' || kind === 'bar') && partners[i]! < 0)
}

/** Whether the character is a sign of its operand, such as the minus of "e^-x". */
function isSignOfOperand({ text }: SlotItem, before: SlotItem | undefined): boolean {
  return (
    /^[+\-−±∓]$/.test(text) && before !== undefined && ['script', 'fraction', 'root'].includes(tokenKindOf(before.text))
  )
}
