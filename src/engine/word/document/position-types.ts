import type { CBlockContainer } from '../blocks/block-container'
import { DocPosType } from '../text/block-element'
import type { Document } from './document'

/**
 * The text that the cursor is in: the body, or that of the header, footer or note that is edited. Commands are about that one.
 * While a drawing is selected, the text that holds it.
 */
export function currentText(document: Document): CBlockContainer {
  const { cursor, headersFooters, footnotes, endnotes } = document
  switch (cursor.type) {
    case DocPosType.HdrFtr:
      return headersFooters.currentPart?.content ?? document
    case DocPosType.Footnotes:
      return footnotes.current ?? document
    case DocPosType.Endnotes:
      return endnotes.current ?? document
    default:
      return document
  }
}

export function getPositionType({ cursor }: Document): DocPosType {
  return cursor.type
}

export function setPositionType({ cursor }: Document, type: DocPosType): void {
  cursor.type = type
}
