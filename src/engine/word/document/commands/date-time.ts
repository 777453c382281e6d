import { addToParagraph } from '../../blocks/container-typing'
import { inQuotes } from '../../text/fields/field-instruction'
import { CRunLanguage } from '../../text/props/run-language'
import { CTextPrItem } from '../../text/run/text-pr-item'
import { runAction } from '../actions'
import { acceptsInsertion } from '../control-rights'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { insertFieldAtCursor } from '../fields/insert-field'
import { insertText } from '../insert-text'
import { makePlaceInTexts } from '../selected-texts'

const american = 1033

export interface DateTimeRequest {
  /** Numeric language identifier, such as 1033 for American English. */
  readonly language?: number
  /** Whether the text is a field that always shows the current date or time. */
  readonly isUpdated: boolean
  /** Format of the field, such as "dd.MM.yyyy". */
  readonly format: string
  /** The current date or time as text. It is inserted if `isUpdated` is false. */
  readonly text: string
}

/** Inserts the date or the time at the cursor. */
export function insertDateTime(document: Document, request: DateTimeRequest): boolean {
  const { language = american, isUpdated, format, text } = request
  const props = { Lang: new CRunLanguage({ Val: language }) }
  if (!isUpdated) return insertText(document, text, { props })
  return runAction(document, DocumentAction.Fields, () => {
    if (!acceptsInsertion(document)) return
    addToParagraph(makePlaceInTexts(document), new CTextPrItem(props))
    insertFieldAtCursor(document, ` TIME \\@ ${inQuotes(format)} `)
  })
}
