import { onResetEngine } from '../../../common/base/reset-engine'
import { contentPosOf, type TextPlace } from '../cursor/text-walk'
import type { CParagraph } from './paragraph'

/** A word that is spelled wrongly. */
export interface MisspelledWord {
  readonly text: string
  readonly start: TextPlace
  readonly end: TextPlace
  /** Stand before and behind the word, and were looked up with it: the full stop of an abbreviation. */
  readonly leading?: string
  readonly trailing?: string
  suggestions: readonly string[]
}

/** Looks through the words of a paragraph, in slices. */
interface SpellingPass {
  /** Goes on where it had stopped. False: there is more to do. */
  continue(paragraph: CParagraph): boolean
  /** What it has found there, and still stands in the text. */
  wordsOf(paragraph: CParagraph): readonly MisspelledWord[]
}

let pass: SpellingPass | undefined
onResetEngine(() => registerSpelling(undefined))

/** Without a registered one, nothing counts as misspelt. */
export function registerSpelling(next: SpellingPass | undefined): void {
  pass = next
}

/** Checks some more words. True when the paragraph is through. */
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
