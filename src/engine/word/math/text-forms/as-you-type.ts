import { getContentPos } from '../../text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../../text/cursor/text-walk'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { registerTypedMath } from '../math-seams'
import type { CMathSlot } from '../slot/math-slot'
import { isObject } from '../slot/slot-layout'
import { mathPropsOf } from '../text/math-run-props'
import { endsOperand } from './bracket-partners'
import { mathInput, MathInputFormat } from './math-input-format'
import { itemsBefore, piecesIn, placeToFill, replaceRange, type SlotItem } from './slot-ranges'
import { isKept, isText } from './syntax-nodes'
import { createSlotOf } from './syntax-to-objects'
import { tokenKindOf, type MathTokenKind } from './token-kinds'
import { replaceTypedSign, replaceControlWord } from './typed-corrections'
import { parseUnicodeMath } from './unicode-parser'

type RunStep = (step: () => void) => void

registerTypedMath((slot, place, run) => {
  const typed = characterAt(place)
  if (mathInput.format !== MathInputFormat.Unicode || typed === undefined || mathPropsOf(place.run).nor) return
  const kind = tokenKindOf(typed)
  if (kind === 'letter') return
  if (replaceTypedSign(place, run)) return
  const word = replaceControlWord(slot, place, run)
  if (!word?.isBuilt) buildUp(slot, word?.place ?? place, run, word !== undefined && typed === ' ')
})

function characterAt({ run, position }: TextPlace): string | undefined {
  const code = run.elements[position]?.codePoint
  return code === undefined ? undefined : String.fromCodePoint(code)
}

/** How loosely each kind of character binds, from 0 for the loosest. Kinds that are missing here bind more tightly. */
const looseness: Partial<Readonly<Record<MathTokenKind, number>>> = {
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
 * Converts the text before a typed character to objects: "a/b" becomes a fraction when a space or "+" follows.
 * `isEnded` says that a space was typed, which has already been removed.
 */
function buildUp(slot: CMathSlot, typed: TextPlace, run: RunStep, isEnded: boolean): void {
  const sign = characterAt(typed)
  if (sign === undefined) return
  const kind = tokenKindOf(sign)
  const isPart = kind === 'accent' || (kind === 'close' && isEnded)
  const level = kind === 'accent' ? looseness.fraction : looseness[kind]
  const behind = { run: typed.run, position: typed.position + 1 }
  if (level === undefined) return
  const end = isPart ? behind : typed
  const start = findStart(slot, end, Math.max(level, 1))
  const vanishes = sign === ' ' || kind === 'body'
  // Scripts without a base are built only at a space, because their base may still follow.
  const isOfScripts = start && (characterAt(start) === '_' || characterAt(start) === '^')
  if (!start || (isOfScripts && !vanishes)) return
  // The minus of "e^-x" and similar characters build nothing, because their operand is still missing.
  const [before] = itemsBefore(slot, typed)
  if (!vanishes && before && ['script', 'fraction', 'limit', 'root'].includes(tokenKindOf(before.text))) return
  const pieces = piecesIn(slot, { start, end })
  // While changes are tracked, text from before stays as it is, so that rejecting the changes restores it.
  if (pieces.some(({ style, object }) => (style ?? object)?.reviewInfo?.Type !== typed.run.reviewInfo?.Type)) return
  const row = parseUnicodeMath(pieces, vanishes)
  if (!row.some(node => !isText(node) && !isKept(node))) return
  run(() => {
    const built = createSlotOf(row, start.run)
    const last = built.content.findLast(isObject)
    const { paragraph } = slot
    const cursor = paragraph && placeAt(paragraph, getContentPos(paragraph))
    const from = vanishes ? behind : end
    const next = replaceRange(slot, { start, end: from }, built)
    // The cursor stays behind the typed character. If that was removed, it moves to the argument that is to be filled
    // in next.
    const isMoved = cursor?.run === from.run && cursor.position >= from.position
    const place = isMoved ? { run: next.run, position: cursor.position - from.position } : cursor
    const goesOn = isMoved && last && (vanishes || isPart)
    const target = (goesOn && placeToFill(last)) || place
    if (paragraph && target) moveCursorTo(paragraph, target)
    slot.correctContent()
  })
}

/**
 * Returns the start of the text that is converted: the place behind the last character that binds at least as loosely
 * as `level`. Pairs of brackets are skipped as a whole. Returns undefined if there is no such text.
 */
function findStart(slot: CMathSlot, end: TextPlace, level: number): TextPlace | undefined {
  let start: TextPlace | undefined
  let depth = 0
  /** Start of the text behind a closing bracket that may have no opening one. */
  let outside: TextPlace | undefined
  const items = itemsBefore(slot, end)
  let next = items.next()
  while (!next.done) {
    const item: SlotItem = next.value
    next = items.next()
    const before = next.done ? undefined : next.value
    const kind = before?.text === '\\' ? 'other' : kindOf(item, before)
    if (kind === 'close') {
      if (depth === 0) outside = start
      depth++
    } else if (kind === 'open') {
      if (depth === 0) return start
      depth--
    } else if (depth === 0 && (looseness[kind] ?? level + 1) <= level && !isSignOfOperand(item, before)) return start
    start = item.place
  }
  return depth > 0 ? outside : start
}

function kindOf({ text, object }: SlotItem, before: SlotItem | undefined): MathTokenKind {
  if (object) return 'object'
  const kind = tokenKindOf(text)
  if (kind !== 'bar') return kind
  return endsOperand(before && (before.object ? 'object' : tokenKindOf(before.text))) ? 'close' : 'open'
}

/** Whether the character is a sign of its operand, such as the minus of "e^-x". */
function isSignOfOperand({ text }: SlotItem, before: SlotItem | undefined): boolean {
  return (
    /^[+\-−±∓]$/.test(text) && before !== undefined && ['script', 'fraction', 'root'].includes(tokenKindOf(before.text))
  )
}
