import { moveCursorRight } from '../../blocks/container-cursor'
import { replaceFoundText } from '../../blocks/replace-found-text'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { getMisspelledWords, type MisspelledWord } from '../../text/paragraph/spelling-pass'
import type { Document } from '../document'
import { textEntryOf } from '../field-edits'
import { currentText } from '../position-types'

/**
 * Puts a suggestion in the place of a misspelled word. What stands beside the word is not written twice; the cursor goes behind
 * all. Nothing happens when the word has gone meanwhile. Part of a step.
 */
export function replaceMisspelledWord(
  document: Document,
  paragraph: CParagraph,
  word: MisspelledWord,
  suggestion: string,
): void {
  if (!getMisspelledWords(paragraph).includes(word)) return
  const { start, end, leading = '', trailing = '' } = word
  const keepsTrailing = trailing !== '' && suggestion.endsWith(trailing)
  const keepsLeading = leading !== '' && suggestion.startsWith(leading)
  const text = suggestion.slice(
    keepsLeading ? leading.length : 0,
    keepsTrailing ? suggestion.length - trailing.length : undefined,
  )
  replaceFoundText(textEntryOf(document), { start, end }, text)
  if (keepsTrailing) moveCursorRight(currentText(document))
  word.suggestions = []
}
