import type { CBlockContainer } from '../blocks/block-container'
import { selectedDrawings } from '../blocks/container-selection'
import { DocPosType } from '../text/block-element'
import { leaveHeaderFooter, setCurrentPart } from '../sections/header-footer-controller'
import { CHeaderFooterPart } from '../sections/header-footer-part'
import { removeNotesSelection } from '../sections/notes/note-selection'
import type { Document } from './document'

/**
 * Returns the text that contains the cursor: the body, or the header, footer or note that is being edited. Commands
 * apply to it. If a drawing is selected, this is the text that contains the drawing.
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

/** Moves the cursor to the body, or to the text of a header, a footer or a note. */
export function makeTextCurrent(document: Document, text: CBlockContainer): void {
  const before = currentText(document)
  selectedDrawings(before)?.leave()
  if (before === text) return
  const { footnotes, endnotes, cursor, headersFooters } = document
  leaveHeaderFooter(headersFooters)
  for (const holder of [footnotes, endnotes]) removeNotesSelection(holder)
  const note = [...footnotes.notes, ...endnotes.notes].find(candidate => candidate === text)
  if (text.owner instanceof CHeaderFooterPart) {
    setCurrentPart(text.owner)
  } else if (note) {
    const isFootnote = footnotes.notes.includes(note)
    ;(isFootnote ? footnotes : endnotes).current = note
    cursor.type = isFootnote ? DocPosType.Footnotes : DocPosType.Endnotes
  } else {
    cursor.type = DocPosType.Content
  }
}
