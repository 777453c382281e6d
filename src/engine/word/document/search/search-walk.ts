import type { CBlockContainer } from '../../blocks/block-container'
import { paragraphsOf } from '../../blocks/container-selection'
import { nextSearchResult } from '../../blocks/text-queries'
import { layOutToPage } from '../../layout/layout-slices'
import { CHeaderFooterPart } from '../../sections/header-footer-part'
import { headerFooterSides, headerFooterSlots } from '../../sections/section-props'
import { DocPosType } from '../../text/block-element'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import type { Document } from '../document'
import { outermostText } from '../document-texts'
import { currentText } from '../position-types'

/** Parts of a document in search order. After the last part, the search continues with the first. */
const parts: readonly (readonly [DocPosType, (document: Document) => readonly CBlockContainer[]])[] = [
  [DocPosType.Content, document => [document]],
  [DocPosType.Footnotes, ({ footnotes }) => footnotes.notes],
  [DocPosType.Endnotes, ({ endnotes }) => endnotes.notes],
  [DocPosType.HdrFtr, shownHeadersAndFooters],
]

/**
 * Returns the headers and footers that a page can show. Documents often contain others, and matches there would never
 * be visible.
 */
export function shownHeadersAndFooters({ sections, evenAndOddHeaders }: Document): readonly CBlockContainer[] {
  const shown = new Set<CHeaderFooterPart>()
  for (const side of headerFooterSides) {
    for (const slot of headerFooterSlots) {
      let part: CHeaderFooterPart | undefined
      for (const { section } of sections.entries) {
        part = section[side][slot] ?? part
        const isUsed = slot === 'default' || (slot === 'even' ? evenAndOddHeaders : section.settings.titlePg)
        if (part && isUsed) shown.add(part)
      }
    }
  }
  return sections.parts.filter(part => shown.has(part)).map(({ content }) => content)
}

/** Returns all paragraphs that are searched. */
export function searchedParagraphs(document: Document): readonly CParagraph[] {
  const others = parts.slice(1).flatMap(([, textsOf]) => textsOf(document))
  return [...document.paragraphs, ...others.flatMap(paragraphsOf)]
}

/** Lays out pages until one shows the header or footer that contains the paragraph. */
export function layOutToHeader(document: Document, { parent }: CParagraph): void {
  const owner = outermostText(containerOf(parent))?.owner
  if (!(owner instanceof CHeaderFooterPart)) return
  const { headersFooters, flow, pages } = document
  while (headersFooters.pagesOf(owner).length === 0 && !flow.isFinished) layOutToPage(document, pages.length)
}

/**
 * Returns the id of the next match: first from the cursor on, then in the other parts, and finally from the start of
 * the current part.
 */
export function findNextResult(document: Document, forward: boolean): string | undefined {
  const current = currentText(document)
  const partIndex = Math.max(
    parts.findIndex(([type]) => type === document.cursor.type),
    0,
  )
  for (let step = 0; step <= parts.length; step++) {
    const texts = parts[(partIndex + step) % parts.length]![1](document)
    const ordered = forward ? texts : texts.toReversed()
    const start = step === 0 ? Math.max(ordered.indexOf(current), 0) : 0
    for (const text of ordered.slice(start)) {
      const found = nextSearchResult(text, { forward, fromCursor: step === 0 && text === current })
      if (found !== undefined) return found
    }
  }
  return undefined
}
