import { areInOneText, elementBefore, elementBehind, type TextPlace } from '../text/cursor/text-walk'
import { isRemovedAlready } from '../text/run/run-review'

/** Text beside a place, as keyboards see it: without what is marked as removed. */
interface FoundText {
  readonly text: string
  /** The same with what is marked as removed: the caret stops there, too. */
  readonly passed: string
  /** Where it begins or ends on the other side. */
  readonly place: TextPlace
}

/** Up to `max` UTF-16 units of text in the paragraph. */
export function textBefore(start: TextPlace, max: number): FoundText {
  let [text, passed] = ['', '']
  let place = start
  for (let next = elementBefore(place); next && text.length < max; next = elementBefore(place)) {
    const { codePoint } = next.element
    if (codePoint === undefined || !areInOneText(place.run, next.run)) break
    const character = String.fromCodePoint(codePoint)
    if (!isRemovedAlready(next.run)) text = character + text
    passed = character + passed
    place = next
  }
  return { text, passed, place }
}

export function textBehind(start: TextPlace, max: number): FoundText {
  let [text, passed] = ['', '']
  let place = start
  for (let next = elementBehind(place); next && text.length < max; next = elementBehind(place)) {
    const { codePoint } = next.element
    if (codePoint === undefined || !areInOneText(place.run, next.run)) break
    const character = String.fromCodePoint(codePoint)
    if (!isRemovedAlready(next.run)) text += character
    passed += character
    place = { run: next.run, position: next.position + 1 }
  }
  return { text, passed, place }
}
