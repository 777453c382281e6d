import type { CParagraph } from '../text/paragraph/paragraph'
import { getMisspelledWords, type MisspelledWord } from '../text/paragraph/spelling-pass'
import { moveCursorRight } from './container-cursor'
import { replaceFoundText } from './replace-found-text'
import type { TextEntry } from './text-entry'

/**
 * Replaces a misspelled word with a suggestion, and moves the cursor after it. Characters of the suggestion that are
 * already beside the word are not inserted again. Does nothing if the word no longer exists. Must be called during an
 * editing step.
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
