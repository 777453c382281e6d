import { CParagraphNearPos } from '../../text/cursor/content-pos'
import { cursorPlace, type TextPlace } from '../../text/cursor/text-walk'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { registerTypedMath } from '../math-seams'
import type { CMathSlot } from '../slot/math-slot'
import { slotEdge, slotOf } from '../slot/slot-cursor'
import { isObject } from '../slot/slot-layout'
import { mathLineBreak, textOfMathElement } from '../text/math-elements'
import { mathPropsOf } from '../text/math-run-props'
import { findStart, isDigit, isInBrackets, looseness } from './expression-start'
import { textOfPieces, type CLinearTextPiece } from './linear-text'
import { mathInput, MathInputFormat } from './math-input-format'
import { moveTyped, placeOfOuterBracket } from './outer-brackets'
import { itemsBefore, piecesIn, placeToFill, replaceRange } from './slot-ranges'
import { isKept, isText } from './syntax-nodes'
import { createSlotOf } from './syntax-to-objects'
import { tokenKindOf } from './token-kinds'
import { replaceTypedSign, replaceControlWord } from './typed-corrections'
import { parseUnicodeMath } from './unicode-parser'

type RunStep = (step: () => void) => void

registerTypedMath(correctTyped)

function correctTyped(slot: CMathSlot, typedPlace: TextPlace, run: RunStep): void {
  const typed = characterAt(typedPlace)
  if (mathInput.format !== MathInputFormat.Unicode || typed === undefined || mathPropsOf(typedPlace.run).nor) return
  const outerPlace = placeOfOuterBracket(slot, typedPlace)
  const outerSlot = outerPlace && slotOf(outerPlace.run)
  if (outerSlot) {
    // The bracket also ends what was typed into the argument.
    run(() => {
      const place = moveTyped(typedPlace, outerPlace)
      const end = slotEdge(slot, 'end')
      if (end) correctTyped(slot, end, step => step())
      correctTyped(outerSlot, place, step => step())
    })
    return
  }
  const [before, beforeLast] = itemsBefore(slot, typedPlace)
  // Only the next character shows whether this is a decimal point.
  if (typed === '.' && isDigit(before)) return
  const endsSentence = before?.text === '.' && isDigit(beforeLast) && !isDigit({ text: typed })
  const place = endsSentence ? buildUpBefore(slot, before.place, typedPlace, run) : typedPlace
  if (!place) return
  const kind = tokenKindOf(typed)
  if (kind === 'letter') return
  if (replaceTypedSign(place, run)) return
  const word = replaceControlWord(slot, place, run)
  if (!word?.isBuilt) buildUp(slot, word?.place ?? place, run, word !== undefined && typed === ' ')
}

/** Builds up the text before a point that ends it. Returns the new place of the character that was typed after it. */
function buildUpBefore(slot: CMathSlot, point: TextPlace, typed: TextPlace, run: RunStep): TextPlace | undefined {
  const trackedPlace = new CParagraphNearPos(typed.run, typed.position)
  buildUp(slot, point, run, false)
  const { run: text, position } = trackedPlace
  trackedPlace.release()
  return text && { run: text, position }
}

/** Returns the character at a place. The end of a row counts as a line break. */
function characterAt({ run, position }: TextPlace): string | undefined {
  const element = run.elements[position]
  return element ? textOfMathElement(element) : mathLineBreak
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
  // The typed bracket belongs to the mark before it, as in "├(" and "┤)".
  if (before?.text === '├' || (before?.text === '┤' && !isPart && !vanishes)) return
  const pieces = piecesIn(slot, { start, end })
  // While changes are tracked, text from before stays as it is, so that rejecting the changes restores it.
  if (pieces.some(({ style, object }) => (style ?? object)?.reviewInfo?.Type !== typed.run.reviewInfo?.Type)) return
  const row = parseUnicodeMath(pieces, vanishes)
  const isBuilt = row.some(node => !isText(node) && !isKept(node))
  if (!isBuilt && !(losesBackslash(pieces) && !isInBrackets(slot, start))) return
  // The blank after plain text is kept, so that "a/b" doesn't become a fraction together with the text that follows.
  const isRemoved = vanishes && isBuilt
  run(() => {
    const built = createSlotOf(row, start.run)
    const last = built.content.findLast(isObject)
    const { paragraph } = slot
    const cursor = paragraph && cursorPlace(paragraph)
    const from = isRemoved ? behind : end
    const next = replaceRange(slot, { start, end: from }, built)
    // The cursor stays after the typed character. If that was removed, it moves to the argument that is to be filled in
    // next.
    const isMoved = cursor?.run === from.run && cursor.position >= from.position
    const place = isMoved ? { run: next.run, position: cursor.position - from.position } : cursor
    const continues = isBuilt && isMoved && last && (vanishes || isPart)
    const target = (continues && placeToFill(last)) || place
    if (paragraph && target) moveCursorTo(paragraph, target)
    slot.correctContent()
  })
}

/**
 * Whether text contains an escaped character such as "\/", whose backslash is no longer needed once the text after it
 * is typed.
 */
function losesBackslash(pieces: readonly CLinearTextPiece[]): boolean {
  const text = textOfPieces(pieces)
  const rest = text.replaceAll(/\\[/_^]/g, '')
  return rest.length < text.length && !rest.includes('\\')
}
