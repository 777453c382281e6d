import type { Direction } from '../item-contract'
import { isPunctuation, isSeparator, joinsCharacterBefore, joinsDigits } from '../run/character-classes'
import { rulesOf, type CRunElement } from '../run/run-element'
import { elementBefore, elementBehind, nextInText, type PlacedElement, type TextPlace } from './text-walk'

/** Whether the place is between a letter and its accent, or between the reference to a note and its custom mark. */
export function isInSign(place: TextPlace): boolean {
  const codePoint = elementBehind(place)?.element.codePoint
  const before = elementBefore(place)
  if (before && 'customMark' in before.element && before.element.customMark !== undefined)
    return codePoint !== undefined
  if (codePoint === undefined || codePoint < 0x300) return false
  return joinsCharacterBefore(codePoint, distance => {
    let earlier = before
    for (let i = 1; i < distance && earlier; i++) earlier = elementBefore(earlier)
    return earlier?.element.codePoint
  })
}

/**
 * Returns the first element of the character that the given one belongs to: the letter of an accent, or the first part
 * of an emoji.
 */
export function startOfSign(placed: PlacedElement): CRunElement {
  let first = placed
  for (let next = elementBefore(first); next && isInSign(first); next = elementBefore(first)) first = next
  return first.element
}

/** What an element is to a word: a part of it, a part of a word of punctuation marks, or an edge. */
export type WordClass = 'letter' | 'punctuation' | 'separator' | 'boundary'

export function wordClassOf(element: CRunElement): WordClass {
  const { word } = rulesOf(element)
  const { codePoint } = element
  if (word === 'separator' || (word === 'drawing' && !element.isInline)) return 'separator'
  if (word !== 'letter' || codePoint === undefined) return 'boundary'
  return isSeparator(codePoint) ? 'separator' : isPunctuation(codePoint) ? 'punctuation' : 'letter'
}

/** Whether an element is a point or a comma inside a number, which is selected as one word. */
function isInNumber({ run, position, element }: PlacedElement): boolean {
  const [before, behind] = [elementBefore({ run, position }), elementBehind({ run, position: position + 1 })]
  return (
    element.codePoint !== undefined &&
    joinsDigits(element.codePoint, before?.element.codePoint, behind?.element.codePoint)
  )
}

export interface WordEdge {
  /** Place beside the last letter. */
  readonly inner: TextPlace
  /** Place beyond the fields that begin or end beside the last letter. */
  readonly outer: TextPlace
  /** Number of these fields. */
  readonly fields: number
}

/** Returns the end, in this direction, of the word that contains or touches a place. A placeholder text is one word. */
export function wordEdge(place: TextPlace, direction: Direction, wordClass: WordClass): WordEdge {
  const fieldEdge = direction > 0 ? 'end' : 'begin'
  let [inner, outer, passed, fields] = [place, place, place, 0]
  for (let next = nextInText(place, direction); next; next = nextInText(passed, direction)) {
    const { run, element } = next
    passed = { run, position: next.position + (direction > 0 ? 1 : 0) }
    if ('charKind' in element && element.charKind === fieldEdge) {
      outer = passed
      fields++
    } else if (!element.isHidden) {
      const continues =
        run.parent?.typingRules?.isPlaceholder() || wordClassOf(startOfSign(next)) === wordClass || isInNumber(next)
      if (!continues) break
      inner = outer = passed
      fields = 0
    }
  }
  return { inner, outer, fields }
}

/** Returns both ends of the word around a place, or undefined if the place isn't inside a word. */
export function wordAround(place: TextPlace): readonly [start: TextPlace, end: TextPlace] | undefined {
  const [{ inner: start }, { inner: end }] = [wordEdge(place, -1, 'letter'), wordEdge(place, 1, 'letter')]
  return start === place || end === place ? undefined : [start, end]
}
