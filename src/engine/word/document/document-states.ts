import type { CBlockContainer } from '../blocks/block-container'
import { removeSelection } from '../blocks/container-selection'
import { getSelectionState, setSelectionState } from '../blocks/container-states'
import { leaveHeaderFooter } from '../sections/header-footer-controller'
import type { CNoteContent } from '../sections/notes/note-content'
import { getNotesSelectedTogether, removeNotesSelection } from '../sections/notes/note-selection'
import { DocPosType, type SelectionState } from '../text/block-element'
import type { Document } from './document'
import { currentText } from './position-types'
import { notesWithCursor, selectedTexts } from './selected-texts'

/** Last entry of a selection state, with everything except the positions in the text. */
interface DocumentRecord {
  readonly documentId: string
  readonly type: DocPosType
  /** Text that contains the cursor. */
  readonly text: CBlockContainer
  /** Index of the page on which a header or footer is edited. */
  readonly page: number
  readonly commentId: string | null
  /**
   * Undefined unless several notes are selected. `from` is the note in which the selection began, `states` has the
   * selection of all notes except the one with the cursor.
   */
  readonly notes?: { readonly from: CNoteContent; readonly states: ReadonlyMap<CBlockContainer, SelectionState> }
}

function isDocumentRecord(state: unknown): state is DocumentRecord {
  return typeof state === 'object' && state !== null && 'documentId' in state
}

export function getDocumentSelection(document: Document): SelectionState {
  const text = currentText(document)
  const from = notesWithCursor(document)?.selectedFrom
  const texts = selectedTexts(document)
  const states = new Map(texts.filter(other => other !== text).map(other => [other, getSelectionState(other)]))
  const record: DocumentRecord = {
    documentId: document.id,
    type: document.cursor.type,
    text,
    page: document.headersFooters.currentPage,
    commentId: document.comments.currentId,
    ...(from && texts.length > 1 && { notes: { from, states } }),
  }
  return [...getSelectionState(text), record]
}

/** Restores cursor and selection. The cursor moves to the body if its header, footer or note no longer exists. */
export function setDocumentSelection(document: Document, state: SelectionState): void {
  const record = state.at(-1)
  if (!isDocumentRecord(record)) return
  removeDocumentSelection(document)
  const { headersFooters, footnotes, endnotes, cursor, sections } = document
  const { type, text } = record
  document.drawings?.leave()
  const part = type === DocPosType.HdrFtr ? sections.parts.find(({ content }) => content === text) : undefined
  if (!part) leaveHeaderFooter(headersFooters)
  if (type === DocPosType.HdrFtr) {
    cursor.type = part ? type : DocPosType.Content
    if (part && !headersFooters.currentPart) document.onLookChanged()
    if (part) Object.assign(headersFooters, { currentPart: part, currentPage: record.page })
  } else if (type === DocPosType.Footnotes || type === DocPosType.Endnotes) {
    const manager = type === DocPosType.Footnotes ? footnotes : endnotes
    const note = manager.notes.find(candidate => candidate === text)
    manager.current = note
    cursor.type = note ? type : DocPosType.Content
  } else {
    cursor.type = type
  }
  document.comments.currentId = record.commentId
  if (currentText(document) !== text) return
  setSelectionState(text, state.slice(0, -1))
  const holder = notesWithCursor(document)
  if (!holder || !record.notes) return
  holder.selectedFrom = record.notes.from
  for (const note of getNotesSelectedTogether(holder)) {
    const noteState = record.notes.states.get(note)
    if (noteState) setSelectionState(note, noteState)
  }
}

export function removeDocumentSelection(document: Document): void {
  const holder = notesWithCursor(document)
  if (holder) removeNotesSelection(holder)
  removeSelection(currentText(document))
}
