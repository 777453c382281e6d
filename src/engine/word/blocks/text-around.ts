import { areInOneText, elementBefore, elementBehind, type TextPlace } from '../text/cursor/text-walk'
import { isRemovedAlready } from '../text/run/run-review'

/** Text beside a place, as keyboards see it: without what is marked as removed. */
interface FoundText {
  readonly text: string
  /** Where it begins or ends on the other side. */
  readonly place: TextPlace
}

/** Up to `max` UTF-16 units of text in the paragraph. */
export function textBefore(start: TextPlace, max: number): FoundText {
  let text = ''
  let place = start
  for (let next = elementBefore(place); next && text.length < max; next = elementBefore(place)) {
    const { codePoint } = next.element
    if (codePoint === undefined || !areInOneText(place.run, next.run)) break
    if (!isRemovedAlready(next.run)) text = String.fromCodePoint(codePoint) + text
    place = next
  }
  return { text, place }
}

export function textBehind(start: TextPlace, max: number): FoundText {
  let text = ''
  let place = start
  for (let next = elementBehind(place); next && text.length < max; next = elementBehind(place)) {
    const { codePoint } = next.element
    if (codePoint === undefined || !areInOneText(place.run, next.run)) break
    if (!isRemovedAlready(next.run)) text += String.fromCodePoint(codePoint)
    place = { run: next.run, position: next.position + 1 }
  }
  return { text, place }
}
