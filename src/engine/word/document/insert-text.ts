import { getCurrentParagraph } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { addToParagraph, enterText } from '../blocks/container-typing'
import { removeSelectedText } from '../blocks/enter-and-delete'
import { CParagraphNearPos } from '../text/cursor/content-pos'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { spacedText } from '../text/cursor/smart-spacing'
import { placeAt } from '../text/cursor/text-walk'
import type { RunPropsRequest } from '../text/props/run-props'
import { CTextPrItem } from '../text/run/text-pr-item'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { selectBetween } from './field-edits'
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
    const inserted = hasSmartSpacing && place ? spacedText(text, place) : text
    const start = place && new CParagraphNearPos(place.run, place.position, { isEnd: true })
    // What is typed next looks like that, up to the end of the paragraph.
    for (const part of props ? inserted.split(/(\n)/) : [inserted]) {
      if (props) addToParagraph(container, new CTextPrItem(props))
      enterText(container, part)
    }
    const last = getCurrentParagraph(container)
    const end = last && placeAt(last, getContentPos(last))
    if (isSelected && start?.run && end && !selectedDrawings(container)) {
      selectBetween(document, { run: start.run, position: start.position }, end)
    }
    start?.release()
  })
}
