import { onResetEngine } from '../../../common/base/reset-engine'
import { contentPosOf, type TextPlace } from '../cursor/text-walk'
import type { CParagraph } from './paragraph'

/** A misspelled word in a text. */
export interface MisspelledWord {
  readonly text: string
  readonly start: TextPlace
  readonly end: TextPlace
  /** Characters before the word that were checked with it. */
  readonly leading?: string
  /** Characters after the word that were checked with it, such as the full stop of an abbreviation. */
  readonly trailing?: string
  suggestions: readonly string[]
}

/** Checks the spelling of a paragraph in slices. */
interface SpellingPass {
  /** Continues the check where it stopped. Returns false if there is more to do. */
  continue(paragraph: CParagraph): boolean
  /** Returns the misspelled words that have been found and are still in the text. */
  wordsOf(paragraph: CParagraph): readonly MisspelledWord[]
}

let pass: SpellingPass | undefined
onResetEngine(() => registerSpelling(undefined))

/** Registers the spelling check. Without one, no word counts as misspelled. */
export function registerSpelling(next: SpellingPass | undefined): void {
  pass = next
}

/** Checks some more words. Returns true when the whole paragraph has been checked. */
export function continueSpellCheck(paragraph: CParagraph): boolean {
  return pass?.continue(paragraph) ?? true
}

export function getMisspelledWords(paragraph: CParagraph): readonly MisspelledWord[] {
  return pass?.wordsOf(paragraph) ?? []
}

export function getMisspelledWordAt(paragraph: CParagraph, place: TextPlace): MisspelledWord | undefined {
  const position = contentPosOf(place)
  return getMisspelledWords(paragraph).find(({ start, end }) => {
    const [from, to] = [contentPosOf(start), contentPosOf(end)]
    return position && from && to && from.compare(position) <= 0 && position.compare(to) <= 0
  })
}
