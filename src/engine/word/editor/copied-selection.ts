/** What is selected in a text document, for the clipboard: text, text in a drawing, or drawings. */
import { plainTextOf } from '../../common/clipboard/plain-text'
import { getEditedText } from '../../common/drawing/control/text-target'
import { tieCopies } from '../../common/drawing/objects/connector-ties'
import type { CBlockContainer } from '../blocks/block-container'
import { copySelected } from '../blocks/container-copy'
import { CSelectedFragment } from '../blocks/selected-fragment'
import type { Document } from '../document/document'
import { getSelectedParagraphs } from '../document/document-selection'
import { selectedTexts } from '../document/selected-texts'
import { holderOf } from '../drawings/drawing-holders'
import { drawingsOf } from '../drawings/drawings-manager'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CParagraph } from '../text/paragraph/paragraph'
import type { CopyOptions } from '../text/run/run-copy'
import { CTextRun } from '../text/run/text-run'

/** Empty when nothing is selected. */
export function copySelection(document: Document): CSelectedFragment {
  const manager = drawingsOf(document)
  const edited = manager && getEditedText(manager)
  const holders = manager?.selectedDrawings.flatMap(drawing => holderOf(drawing) ?? []) ?? []
  const fragment = new CSelectedFragment()
  const drawings: NonNullable<CopyOptions['drawings']> = new Map()
  const options: CopyOptions = { withComments: true, withBookmarks: true, drawings }
  if (edited || holders.length === 0) {
    for (const text of edited ? [edited] : selectedTexts(document)) {
      for (const { element, isSelectedWhole } of copyText(text, options).elements)
        fragment.add(element, isSelectedWhole)
    }
  } else {
    // Drawings of one group have one holder.
    const run = new CTextRun()
    run.fill([...new Set(holders)].map(holder => holder.copy({ ...options, withoutRemoved: true })))
    const paragraph = new CParagraph()
    paragraph.fill([run])
    fragment.add(paragraph, false)
  }
  tieCopies(drawings)
  // Their styles and lists are found there.
  for (const { element } of fragment.elements) element.parent ??= document
  fragment.linkElements()
  return fragment
}

/** Removed text that waits for somebody to accept it would come back as any other. Alone, it is what the user means. */
function copyText(text: CBlockContainer, options: CopyOptions): CSelectedFragment {
  const fragment = copySelected(text, { ...options, withoutRemoved: true })
  const isEmpty = fragment.elements.every(({ element }) => isParagraph(element) && element.isEmpty())
  return isEmpty ? copySelected(text, options) : fragment
}

/** The numbers that copied items of lists have in the document. */
export function numbersOfCopies(
  document: Document,
  fragment: CSelectedFragment,
): ReadonlyMap<CParagraph, readonly number[]> {
  const [originals, copies] = [getSelectedParagraphs(document), fragment.getParagraphs()]
  if (originals.length !== copies.length) return new Map()
  return new Map(
    copies.flatMap((copy, i) => {
      const numbers = document.getNumbers(originals[i]!)
      return numbers ? [[copy, numbers]] : []
    }),
  )
}

export function textOfFragment({ elements }: CSelectedFragment): string {
  const text = plainTextOf(elements.map(({ element }) => element))
  return elements.at(-1)?.isSelectedWhole ? text : text.replace(/\r\n$/, '')
}
