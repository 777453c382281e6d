import { getCurrentParagraph } from '../blocks/container-cursor'
import { addToParagraph, enterText } from '../blocks/container-typing'
import { removeSelectedText } from '../blocks/enter-and-delete'
import { getContentPos, setSelectionContentPos } from '../text/paragraph/paragraph-selection'
import { elementBefore, elementBehind, placeAt } from '../text/paragraph/text-walk'
import type { RunPropsRequest } from '../text/props/run-props'
import { isPunctuation, isSeparator } from '../text/run/character-classes'
import { CTextPrItem } from '../text/run/text-pr-item'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { currentText } from './position-types'

export interface InsertTextOptions {
  /** Blanks are added where the text would run into a word. */
  readonly hasSmartSpacing?: boolean
  readonly props?: RunPropsRequest
  /** The text is selected afterwards. */
  readonly isSelected?: boolean
}

/** Puts a text where the cursor stands, in the place of the selection. It looks like what is there. */
export function insertText(
  document: Document,
  text: string,
  { hasSmartSpacing = false, props, isSelected = false }: InsertTextOptions = {},
): boolean {
  const container = currentText(document)
  return runAction(document, DocumentAction.InsertText, () => {
    removeSelectedText(container)
    const paragraph = getCurrentParagraph(container)
    const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
    let inserted = text
    if (hasSmartSpacing && place && text !== '') {
      if (!text.startsWith(' ') && isLetter(elementBefore(place)?.element.codePoint)) inserted = ` ${inserted}`
      if (!text.endsWith(' ') && isLetter(elementBehind(place)?.element.codePoint)) inserted += ' '
    }
    const before = paragraph && getContentPos(paragraph)
    enterText(container, inserted)
    const now = getCurrentParagraph(container)
    if (!paragraph || now !== paragraph || !before || (!props && !isSelected)) return
    setSelectionContentPos(paragraph, before, getContentPos(paragraph))
    if (props) addToParagraph(container, new CTextPrItem(props))
    if (!isSelected) paragraph.removeSelection()
  })
}

/** Blanks, signs and the paragraph's end need no distance. */
function isLetter(codePoint: number | undefined): boolean {
  return codePoint !== undefined && codePoint !== 0x20 && !isSeparator(codePoint) && !isPunctuation(codePoint)
}
