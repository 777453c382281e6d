import { cursorPlaceIn } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { addToParagraph, typeTextIn } from '../blocks/container-typing'
import { removeSelectedText } from '../blocks/enter-and-delete'
import { CParagraphNearPos } from '../text/cursor/content-pos'
import { spacedText } from '../text/cursor/smart-spacing'
import type { RunPropsRequest } from '../text/props/run-props'
import { CTextPrItem } from '../text/run/text-pr-item'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { selectBetween } from './field-edits'
import { currentText } from './position-types'

export interface InsertTextOptions {
  /** Whether blanks are added to separate the text from words beside it. */
  readonly hasSmartSpacing?: boolean
  readonly props?: RunPropsRequest
  /** Whether the text is selected afterwards. */
  readonly isSelected?: boolean
}

/**
 * Replaces the selection with text, or inserts the text at the cursor. It gets the formatting of the text there,
 * changed by `props`.
 */
export function insertText(
  document: Document,
  text: string,
  { hasSmartSpacing = false, props, isSelected = false }: InsertTextOptions = {},
): boolean {
  return runAction(document, DocumentAction.InsertText, () => {
    const container = currentText(document)
    removeSelectedText(container)
    const place = cursorPlaceIn(container)
    const inserted = hasSmartSpacing && place ? spacedText(text, place) : text
    const start = place && new CParagraphNearPos(place.run, place.position, { isEnd: true })
    // Formatting for the text that is typed next is lost in a new paragraph, so it is set again for each line.
    for (const part of props ? inserted.split(/(\n)/) : [inserted]) {
      if (props) addToParagraph(container, new CTextPrItem(props))
      typeTextIn(container, part)
    }
    const end = cursorPlaceIn(container)
    if (isSelected && start?.run && end && !selectedDrawings(container)) {
      selectBetween(document, { run: start.run, position: start.position }, end)
    }
    start?.release()
  })
}
