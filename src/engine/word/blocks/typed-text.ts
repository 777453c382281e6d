import { CParagraphNearPos } from '../text/cursor/content-pos'
import type { TextPlace } from '../text/cursor/text-walk'
import { elementsBefore } from '../text/typing/as-you-type-corrector'
import type { CBlockContainer } from './block-container'
import { cursorPlaceIn } from './container-cursor'
import { textBefore } from './text-around'

/** Largest length of typed text, in UTF-16 units. Longer text was pasted by the keyboard, and isn't corrected. */
const longestTyped = 1000

/** Text that the keyboard has entered and that hasn't been corrected yet: a letter, or a whole word with its space. */
export class TypedText {
  private text = ''
  /** End of the text. It can differ from the cursor, which a tap may have moved. */
  private end: CParagraphNearPos | undefined = undefined

  /** Called when the keyboard has replaced the last `replaced` UTF-16 units before the cursor with `text`. */
  add(container: CBlockContainer, replaced: number, text: string): void {
    this.text = this.text.slice(0, Math.max(0, this.text.length - replaced)) + text
    this.end?.release()
    const place = cursorPlaceIn(container)
    this.end = place && new CParagraphNearPos(place.run, place.position)
  }

  /** Calls `correct` for each character, as if it had been typed alone. */
  correct(correct: (typed: TextPlace) => void): void {
    const { text, end } = this
    const placeOfEnd = (): TextPlace | undefined => end?.run && { run: end.run, position: end.position }
    const before = placeOfEnd()
    const isThere = text.length <= longestTyped && before && textBefore(before, text.length).text === text
    // Counting from the end works because corrections change only text before a character.
    for (let fromEnd = isThere ? Array.from(text).length : 0; fromEnd > 0; fromEnd--) {
      const now = placeOfEnd()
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
