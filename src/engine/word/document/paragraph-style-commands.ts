import { getCurrentParagraph } from '../blocks/container-cursor'
import type { CBlockContainer } from '../blocks/block-container'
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
import { selectedTexts } from './selected-texts'

/**
 * Applies a style to the selected paragraphs. If they already have it, the direct formatting of their text is removed
 * instead. With `usesLinked`, a selected part of one paragraph gets the linked character style.
 */
export function setParagraphStyleByName(document: Document, name: string, usesLinked = false): void {
  const { styles } = document
  const linked = styles.get(styles.get(styles.findIdByName(name))?.props.Link)
  const texts = selectedTexts(document)
  const hasStyle = texts.every(text => isWholeTextInStyle(document, text, name))
  runAction(document, DocumentAction.FormatParagraphs, () => {
    const text = currentText(document)
    const [only, ...others] = getSelectedParagraphs(document)
    const isPart =
      isSelectionUse(text) && others.length === 0 && only && !only.isSelectionEmpty() && !isAllTextSelected(only)
    if (usesLinked && texts.length === 1 && isPart && linked?.props.Type === StyleType.Character) {
      addToParagraph(text, new CTextPrItem({ RStyle: linked.id }))
    } else if (hasStyle) clearFormatting(text, { ofParagraphs: false })
    else setStyle(text, name)
  })
}

/** Whether all selected paragraphs of a text have the style with this name. */
function isWholeTextInStyle({ styles }: Document, text: CBlockContainer, name: string): boolean {
  const { PStyle: common } = getSelectionParagraphProps(text) ?? {}
  let isPlain = true
  visitTargets(text, ({ styleId }) => (isPlain &&= styleId === undefined))
  const id = common ?? (isPlain ? styles.props.Paragraph : undefined)
  return id !== undefined && styles.get(id)?.props.Name === name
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
  const [next = alignment, ...others] = new Set(selectedTexts(document).map(text => toggledAlignment(text, alignment)))
  const common = others.length > 0 ? alignment : next
  runAction(document, DocumentAction.FormatParagraphs, () =>
    visitTargets(currentText(document), paragraph => setSeenAlignment(paragraph, common)),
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
