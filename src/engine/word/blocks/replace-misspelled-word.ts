import type { CParagraph } from '../text/paragraph/paragraph'
import { getMisspelledWords, type MisspelledWord } from '../text/paragraph/spelling-pass'
import { moveCursorRight } from './container-cursor'
import { replaceFoundText } from './replace-found-text'
import type { TextEntry } from './text-entry'

/**
 * Puts a suggestion in the place of a misspelled word. What stands beside the word is not written twice; the cursor goes behind
 * all. Nothing happens when the word has gone meanwhile. Part of a step.
 */
export function replaceMisspelledWord(
  entry: TextEntry,
  paragraph: CParagraph,
  word: MisspelledWord,
  suggestion: string,
): void {
  if (!getMisspelledWords(paragraph).includes(word)) return
  const { start, end, leading = '', trailing = '' } = word
  const keepsTrailing = trailing !== '' && suggestion.endsWith(trailing)
  const keepsLeading = leading !== '' && suggestion.startsWith(leading)
  const written = suggestion.slice(
    keepsLeading ? leading.length : 0,
    keepsTrailing ? suggestion.length - trailing.length : undefined,
  )
  replaceFoundText(entry, { start, end }, written)
  const text = entry.currentText()
  if (keepsTrailing && text) moveCursorRight(text)
  word.suggestions = []
}
