/*
 * Passes what is at the cursor or selection of the current text on to the interface and the
 * rulers; the rulers also get the edges of the current header or footer and the markup of the
 * innermost table.
 */
import type { CBlockContainer } from '../blocks/block-container'
import { getCurrentParagraph } from '../blocks/container-cursor'
import {
  getTableAtCursor,
  updateInterfaceState as tellScreens,
  updateRulersState as tellRulers,
} from '../blocks/property-queries'
import { Table } from '../tables/table'
import { updateRulerMarkup } from '../tables/table-markup'
import type { BlockElement } from '../text/block-element'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { Document } from './document'
import { currentText } from './position-types'

/** Reports the formatting of the selected text, or at the cursor, to the interface. */
export function updateInterfaceState(document: Document): void {
  tellScreens(currentText(document))
}

export function updateRulersState(document: Document): void {
  const text = currentText(document)
  tellRulers(text)
  const { currentPart, currentPage, pages } = document.headersFooters
  const limits = pages.get(currentPage)
  if (currentPart && limits) {
    const isHeader = currentPart.kind === 'header'
    // A footer ends at the bottom of its first column. If there is no column, top and bottom are
    // both the upper edge of the footer box, so the reported height is zero.
    const end = currentPart.content.columns[0]?.bounds.bottom ?? limits.footerBox.y
    const [top, bottom] = isHeader ? [limits.headerBox.y, limits.top] : [limits.footerBox.y, end]
    document.viewPort?.setRulerHeaderFooter?.({ isHeader, top, bottom })
  }
  const table = innermostTable(text)
  if (table instanceof Table) updateRulerMarkup(table)
}

/** Returns the innermost table around the cursor. In a drawing or a note, only tables inside it count. */
function innermostTable(text: CBlockContainer): BlockElement | undefined {
  // The walk starts at the container of the cursor's paragraph and goes outwards, so of nested
  // tables the inner one is found first. Without a paragraph the result is undefined.
  let holder = containerOf(getCurrentParagraph(text)?.parent)
  while (holder) {
    const table = getTableAtCursor(holder)
    const kind = holder.owner?.containerKind
    if (table || kind === 'shape' || kind === 'note') return table
    holder = holder.outerContainer
  }
  return undefined
}
