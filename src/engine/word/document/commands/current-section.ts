import type { CSectionProps } from '../../sections/section-props'
import { DocPosType } from '../../text/block-element'
import type { Document } from '../document'

/** The index of the section that commands are about: that of the text with the cursor, or of the page with the header. */
function currentSectionIndex(document: Document): number {
  const { sections, cursor, headersFooters } = document
  if (cursor.type !== DocPosType.HdrFtr) return sections.indexAt(cursor.index)
  return document.getPageSection(headersFooters.currentPage) ?? 0
}

export function currentSection(document: Document): CSectionProps {
  return document.sections.entries[currentSectionIndex(document)]!.section
}
