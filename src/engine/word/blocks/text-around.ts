import { nextInText, type TextPlace } from '../text/cursor/text-walk'
import { isRemovedAlready } from '../text/run/run-review'

/** Text before or after a place as keyboards see it, without text that is marked as deleted. */
interface FoundText {
  readonly text: string
  /** The same text including characters that are marked as deleted, because the cursor also stops there. */
  readonly passed: string
  /** The end of the text that is farther from the place where the search began. */
  readonly place: TextPlace
}

/**
 * Returns up to `max` UTF-16 units of text before `start` in the same paragraph, or one more instead of half a
 * character.
 */
export function textBefore(start: TextPlace, max: number): FoundText {
  let [text, passed] = ['', '']
  let place = start
  for (let next = nextInText(place, -1); next && text.length < max; next = nextInText(place, -1)) {
    const { codePoint } = next.element
    if (codePoint === undefined) break
    const character = String.fromCodePoint(codePoint)
    if (!isRemovedAlready(next.run)) text = character + text
    passed = character + passed
    place = next
  }
  return { text, passed, place }
}

/**
 * Returns up to `max` UTF-16 units of text after `start` in the same paragraph, or one more instead of half a
 * character.
 */
export function textBehind(start: TextPlace, max: number): FoundText {
  let [text, passed] = ['', '']
  let place = start
  for (let next = nextInText(place, 1); next && text.length < max; next = nextInText(place, 1)) {
    const { codePoint } = next.element
    if (codePoint === undefined) break
    const character = String.fromCodePoint(codePoint)
    if (!isRemovedAlready(next.run)) text += character
    passed += character
    place = { run: next.run, position: next.position + 1 }
  }
  return { text, passed, place }
}
