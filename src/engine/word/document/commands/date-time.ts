import { addToParagraph } from '../../blocks/container-typing'
import { removeSelectedText } from '../../blocks/enter-and-delete'
import { inQuotes } from '../../text/fields/field-instruction'
import { CRunLanguage } from '../../text/props/run-language'
import { CTextPrItem } from '../../text/run/text-pr-item'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { insertFieldAtCursor } from '../fields/insert-field'
import { insertText } from '../insert-text'
import { currentText } from '../position-types'

const american = 1033

export interface DateTimeRequest {
  /** A Windows language identifier. */
  readonly language?: number
  /** It always shows the present. */
  readonly isUpdated: boolean
  /** Such as "dd.MM.yyyy". */
  readonly format: string
  /** The present in that format, for a text that stays. */
  readonly text: string
}

/** Puts the date or the time where the cursor stands. */
export function insertDateTime(document: Document, request: DateTimeRequest): boolean {
  const { language = american, isUpdated, format, text } = request
  const props = { Lang: new CRunLanguage({ Val: language }) }
  if (!isUpdated) return insertText(document, text, { props })
  return runAction(document, DocumentAction.Fields, () => {
    const container = currentText(document)
    removeSelectedText(container)
    addToParagraph(container, new CTextPrItem(props))
    insertFieldAtCursor(document, ` TIME \\@ ${inQuotes(format)} `)
  })
}
