import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse, visitTargets } from '../blocks/container-selection'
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
 * Applies a style to the selected paragraphs. If they already have it, the direct formatting of their text is removed
 * instead. With `usesLinked`, a selected part of one paragraph gets the linked character style.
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

/**
 * Whether all text of a paragraph is selected. Its mark doesn't count, because a double tap on the only word of a title
 * doesn't select the mark.
 */
function isAllTextSelected(paragraph: CParagraph): boolean {
  const [start, end] = selectionEnds(paragraph)
  return isCursorAtStart(paragraph, start) && isCursorAtEnd(paragraph, end)
}

/**
 * Sets the alignment of the selected paragraphs. If they already have it, they return to the start of the line, or are
 * justified if they are there. Left and right are those of the page, also in right-to-left text.
 */
export function toggleParagraphAlign(document: Document, alignment: Jc): void {
  const text = currentText(document)
  const next = toggledAlignment(text, alignment)
  runAction(document, DocumentAction.FormatParagraphs, () =>
    visitTargets(text, paragraph => setSeenAlignment(paragraph, next)),
  )
}

/** Sets the alignment of a paragraph. Left and right are those of the page, also in right-to-left text. */
export function setSeenAlignment(paragraph: CParagraph, alignment: Jc): void {
  setJc(paragraph, compiledProps(paragraph).ParaPr.Bidi ? mirrored(alignment) : alignment)
}

/** Returns the name of the style of the current paragraph. */
export function getCurrentStyleName(document: Document): string | undefined {
  const { styles } = document
  const id = getCurrentParagraph(currentText(document))?.styleId ?? styles.props.Paragraph
  return styles.get(id)?.props.Name
}
