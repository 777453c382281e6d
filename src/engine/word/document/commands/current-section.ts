import type { CSectionProps } from '../../sections/section-props'
import { DocPosType } from '../../text/block-element'
import type { Document } from '../document'

/**
 * Returns the index of the section to which commands apply: that of the text at the cursor, or of the page whose header
 * or footer is edited.
 */
function currentSectionIndex(document: Document): number {
  const { sections, cursor, headersFooters } = document
  if (cursor.type !== DocPosType.HdrFtr) return sections.indexAt(cursor.index)
  return document.getPageSection(headersFooters.currentPage) ?? 0
}

export function currentSection(document: Document): CSectionProps {
  return document.sections.entries[currentSectionIndex(document)]!.section
}
