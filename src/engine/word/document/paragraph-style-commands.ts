import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse, visitMeant } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import { clearFormatting, setParagraphStyleByName as setStyle } from '../blocks/format-commands'
import { toggledAlignment } from '../blocks/paragraph-properties'
import { getSelectionParagraphProps } from '../blocks/property-queries'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { isCursorAtEnd, isCursorAtStart } from '../text/cursor/paragraph-selection'
import { mirrored } from '../text/paragraph/compile-formatting'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { setJc } from '../text/paragraph/paragraph-setters'
import type { Jc } from '../text/props/paragraph-props'
import { CTextPrItem } from '../text/run/text-pr-item'
import { StyleType } from '../text/styles/style-props'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { getSelectedParagraphs } from './document-selection'
import { currentText } from './position-types'

/**
 * Gives the selected paragraphs a style. One that they have already takes away what their text looks like beside it. With
 * `usesLinked`, a part of one paragraph gets the character style that belongs to the style.
 */
export function setParagraphStyleByName(document: Document, name: string, usesLinked = false): void {
  const text = currentText(document)
  const { styles } = document
  const linked = styles.get(styles.get(styles.findIdByName(name))?.props.Link)
  runAction(document, DocumentAction.FormatParagraphs, () => {
    const paragraphs = getSelectedParagraphs(document)
    const [only, ...others] = paragraphs
    const isPart =
      isSelectionUse(text) && others.length === 0 && only && !only.isSelectionEmpty() && !isAllTextSelected(only)
    if (usesLinked && isPart && linked?.props.Type === StyleType.Character) {
      addToParagraph(text, new CTextPrItem({ RStyle: linked.id }))
      return
    }
    const isPlain = paragraphs.every(({ styleId }) => styleId === undefined)
    const { PStyle = isPlain ? styles.props.Paragraph : undefined } = getSelectionParagraphProps(text) ?? {}
    if (PStyle !== undefined && styles.get(PStyle)?.props.Name === name) clearFormatting(text, { ofParagraphs: false })
    else setStyle(text, name)
  })
}

/** Two taps select the only word of a title, and not the mark behind it. */
function isAllTextSelected(paragraph: CParagraph): boolean {
  const [start, end] = selectionEnds(paragraph)
  return isCursorAtStart(paragraph, start) && isCursorAtEnd(paragraph, end)
}

/** Sides are those that the user sees, also where text runs from right to left. */
export function toggleParagraphAlign(document: Document, alignment: Jc): void {
  const text = currentText(document)
  const next = toggledAlignment(text, alignment)
  runAction(document, DocumentAction.FormatParagraphs, () =>
    visitMeant(text, paragraph => setSeenAlignment(paragraph, next)),
  )
}

/** The sides are those of the page, whichever way the text runs. */
export function setSeenAlignment(paragraph: CParagraph, alignment: Jc): void {
  setJc(paragraph, compiledProps(paragraph).ParaPr.Bidi ? mirrored(alignment) : alignment)
}

/** The style of the paragraph at the cursor, by its name. */
export function getCurrentStyleName(document: Document): string | undefined {
  const { styles } = document
  const id = getCurrentParagraph(currentText(document))?.styleId ?? styles.props.Paragraph
  return styles.get(id)?.props.Name
}
