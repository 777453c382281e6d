import type { CBlockContainer } from '../blocks/block-container'
import { removeSelection } from '../blocks/container-selection'
import { getSelectionState, setSelectionState } from '../blocks/container-states'
import { leaveHeaderFooter } from '../sections/header-footer-controller'
import { DocPosType, type SelectionState } from '../text/block-element'
import type { Document } from './document'
import { currentText } from './position-types'

/** What stands last in the state of a document. */
interface DocumentRecord {
  readonly documentId: string
  readonly type: DocPosType
  /** The text with the cursor. */
  readonly text: CBlockContainer
  /** On which the header or footer is edited. */
  readonly page: number
  readonly commentId: string | null
}

function isDocumentRecord(state: unknown): state is DocumentRecord {
  return typeof state === 'object' && state !== null && 'documentId' in state
}

export function getDocumentSelection(document: Document): SelectionState {
  const text = currentText(document)
  const own: DocumentRecord = {
    documentId: document.id,
    type: document.cursor.type,
    text,
    page: document.headersFooters.currentPage,
    commentId: document.comments.currentId,
  }
  return [...getSelectionState(text), own]
}

/** Puts cursor and selection back. A header or note that has gone leaves the cursor in the body. */
export function setDocumentSelection(document: Document, state: SelectionState): void {
  const own = state.at(-1)
  if (!isDocumentRecord(own)) return
  removeDocumentSelection(document)
  const { headersFooters, footnotes, endnotes, cursor, sections } = document
  const { type, text } = own
  document.drawings?.leave()
  const part = type === DocPosType.HdrFtr ? sections.parts.find(({ content }) => content === text) : undefined
  if (!part) leaveHeaderFooter(headersFooters)
  if (type === DocPosType.HdrFtr) {
    cursor.type = part ? type : DocPosType.Content
    if (part && !headersFooters.currentPart) document.onLookChanged()
    if (part) Object.assign(headersFooters, { currentPart: part, currentPage: own.page })
  } else if (type === DocPosType.Footnotes || type === DocPosType.Endnotes) {
    const manager = type === DocPosType.Footnotes ? footnotes : endnotes
    const note = manager.notes.find(held => held === text)
    manager.current = note
    cursor.type = note ? type : DocPosType.Content
  } else {
    cursor.type = type
  }
  document.comments.currentId = own.commentId
  if (currentText(document) === text) setSelectionState(text, state.slice(0, -1))
}

export function removeDocumentSelection(document: Document): void {
  removeSelection(currentText(document))
}
