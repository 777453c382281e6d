import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { addToContent, dropFromContent } from '../../text/containers/container-items'
import { isTextRun } from '../../text/cursor/content-pos'
import type { TextPlace } from '../../text/cursor/text-walk'
import type { ParagraphItem } from '../../text/item-contract'
import { removeItems } from '../../text/run/run-content'
import { splitRun } from '../../text/run/run-split'
import type { CMathObject } from '../objects/math-object'
import type { CMathSlot } from '../slot/math-slot'
import { slotEdge } from '../slot/slot-cursor'
import { isObject } from '../slot/slot-layout'
import { textOfMathElement } from '../text/math-elements'
import { piecesOfElements, type CLinearTextPiece } from './linear-text'

/** The range between two places in runs of the same slot. */
export interface SlotRange {
  readonly start: TextPlace
  readonly end: TextPlace
}

/** A character of a slot, or an object. */
export interface SlotItem {
  readonly text: string
  /** Place before the character or the object. */
  readonly place: TextPlace
  readonly object?: CMathObject
}

/** Yields the characters and objects before a place, from there back to the start of the slot. */
export function* itemsBefore(slot: CMathSlot, { run, position }: TextPlace): Generator<SlotItem> {
  let end = position
  for (let index = slot.content.indexOf(run); index >= 0; index--) {
    const item = slot.content[index]
    if (!item) return
    if (isTextRun(item)) {
      for (let i = end - 1; i >= 0; i--) {
        yield { text: textOfMathElement(item.elements[i]!) ?? '', place: { run: item, position: i } }
      }
    } else if (isObject(item)) {
      const before = slot.content[index - 1]
      if (!before || !isTextRun(before)) return
      yield { text: '', object: item, place: { run: before, position: before.elements.length } }
    }
    const next = slot.content[index - 1]
    end = next && isTextRun(next) ? next.elements.length : 0
  }
}

/** Returns the text of a range as it was typed, with the objects in it. */
export function piecesIn(slot: CMathSlot, { start, end }: SlotRange): readonly CLinearTextPiece[] {
  const [first, last] = [slot.content.indexOf(start.run), slot.content.indexOf(end.run)]
  return slot.content.slice(first, last + 1).flatMap((item): readonly CLinearTextPiece[] => {
    if (isObject(item)) return [{ text: '', object: item }]
    if (!isTextRun(item)) return []
    const from = item === start.run ? start.position : 0
    const to = item === end.run ? end.position : item.elements.length
    return piecesOfElements(item, from, to)
  })
}

/**
 * Replaces a range with the content of another slot, which doesn't belong to any equation. Returns the place after it.
 */
export function replaceRange(slot: CMathSlot, { start, end }: SlotRange, source: CMathSlot): TextPlace {
  const behind = (): number => slot.content.indexOf(start.run) + 1
  if (start.run === end.run) {
    addToContent(slot, behind(), [splitRun(end.run, end.position)])
    removeItems(start.run, start.position, end.position - start.position)
  } else {
    removeItems(end.run, 0, end.position)
    if (end.position > 0) end.run.math?.releaseStart(end.run)
    dropFromContent(slot, behind(), slot.content.indexOf(end.run) - behind())
    removeItems(start.run, start.position, start.run.elements.length - start.position)
  }
  // The first text of the source is now the start.
  if (start.position === 0) start.run.math?.releaseStart(start.run)
  const next = slot.content[behind()]!
  const items: readonly ParagraphItem[] = runWithoutHistory(() => source.releaseContent())
  addToContent(slot, behind(), items)
  return { run: isTextRun(next) ? next : end.run, position: 0 }
}

/**
 * Returns the place where typing continues after an object was inserted: in its first empty argument. Returns undefined
 * if there is none.
 */
export function placeToFill(object: CMathObject): TextPlace | undefined {
  for (const slot of object.arguments) {
    if (object.isArgumentHidden(slot)) continue
    const isEmpty = slot.content.every(item => isTextRun(item) && !item.elements.some(isCharacter))
    const place = isEmpty ? slotEdge(slot, 'start') : slot.content.filter(isObject).flatMap(placesToFill)[0]
    if (place) return place
  }
  return undefined
}

const placesToFill = (object: CMathObject): readonly TextPlace[] =>
  [placeToFill(object)].filter(place => place !== undefined)

/** Whether an element counts as text. Alignment marks don't. */
const isCharacter = ({ codePoint }: { readonly codePoint?: number | undefined }): boolean => codePoint !== ampersand

const ampersand = 0x26
