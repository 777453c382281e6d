import { CParagraphNearPos } from '../text/cursor/content-pos'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import { elementsBefore } from '../text/typing/as-you-type-corrector'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import { textBefore } from './text-around'

/** Longer texts aren't typed: the keyboard has pasted them. */
const longestTyped = 1000

/** What a keyboard has put in and nobody has corrected yet: a letter, or a whole word with its blank. */
export class TypedText {
  private text = ''
  /** Where it ends; a tap may have moved the cursor elsewhere. */
  private end: CParagraphNearPos | undefined = undefined

  /** The keyboard has put `text` in the place of so much in front of the cursor, in UTF-16 units. */
  add(container: CBlockContainer, replaced: number, text: string): void {
    this.text = this.text.slice(0, Math.max(0, this.text.length - replaced)) + text
    this.end?.release()
    const paragraph = getCurrentParagraph(container)
    const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
    this.end = place && new CParagraphNearPos(place.run, place.position)
  }

  /** Hands each character to `correct`, as if it had been typed alone. */
  correct(correct: (typed: TextPlace) => void): void {
    const { text, end } = this
    const place = (): TextPlace | undefined => end?.run && { run: end.run, position: end.position }
    const before = place()
    const isThere = text.length <= longestTyped && before && textBefore(before, text.length).text === text
    // Corrections change what stands before a character, never what stands behind it.
    for (let fromEnd = isThere ? Array.from(text).length : 0; fromEnd > 0; fromEnd--) {
      const now = place()
      const typed = now && elementsBefore(now, fromEnd).at(-1)
      if (typed) correct(typed)
    }
    this.forget()
  }

  forget(): void {
    this.text = ''
    this.end?.release()
    this.end = undefined
  }
}
