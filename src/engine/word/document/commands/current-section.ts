import type { CSectionProps } from '../../sections/section-props'
import { DocPosType } from '../../text/block-element'
import type { Document } from '../document'
import { currentText } from '../position-types'

/**
 * Returns the index of the section to which commands apply: that of the text at the cursor, of the selected drawing or
 * of the reference to the current note, or that of the page whose header or footer is edited.
 */
function currentSectionIndex(document: Document): number {
  const { sections, cursor, headersFooters, drawings } = document
  if (cursor.type === DocPosType.HdrFtr) return document.getPageSection(headersFooters.currentPage) ?? 0
  const isInDrawing = cursor.type === DocPosType.DrawingObjects
  const holding = isInDrawing
    ? drawings?.getHoldingParagraph()
    : currentText(document).getNoteReference()?.run.paragraph
  return holding ? sections.indexAround(holding) : sections.indexAt(cursor.index)
}

export function currentSection(document: Document): CSectionProps {
  return document.sections.entries[currentSectionIndex(document)]!.section
}
