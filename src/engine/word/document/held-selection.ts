import type { CBlockContainer } from '../blocks/block-container'
import { getCurrentParagraph, moveCursorToStart } from '../blocks/container-cursor'
import { isSelectionUse, selectedDrawings } from '../blocks/container-selection'
import { setPositionState as setTextPosition } from '../blocks/container-states'
import { DocPosType, type SelectionState } from '../text/block-element'
import { showPages } from '../layout/layout-slices'
import { CParagraphNearPos } from '../text/cursor/content-pos'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { getPositionState as getParagraphState, type CParagraphSelectionState } from '../text/cursor/selection-states'
import { placeAt } from '../text/cursor/text-walk'
import { ActionFlag, request } from './actions'
import type { Document } from './document'
import { isSelectedBackwards, selectBetween } from './field-edits'
import { holdView, type ScrollRequest } from './held-view'
import { currentText, makeTextCurrent } from './position-types'

/**
 * A saved cursor or selection, which follows its text while other users change the document. It must be released,
 * because otherwise every later edit has to update it.
 */
interface DocumentState {
  readonly type: DocPosType
  readonly text: CBlockContainer
  readonly start: CParagraphNearPos | undefined
  readonly end: CParagraphNearPos | undefined
  readonly isBackwards: boolean
  /** Selected drawings. Undefined if there are none, or if text in a drawing was edited. */
  readonly drawings: SelectionState | undefined
  /** Position of the text in the view. Undefined if the view is not restored. */
  readonly view: ScrollRequest | undefined
  release(): void
}

/**
 * Saves cursor and selection. With `keepsView`, loading them also scrolls the text back to its position on the screen.
 */
export function saveDocumentState(document: Document, { keepsView = false } = {}): DocumentState {
  const text = currentText(document)
  const isSelected = isSelectionUse(text)
  const drawings = selectedDrawings(text)
  const first = getCurrentParagraph(text, { inSelection: 'first' })
  const last = getCurrentParagraph(text, { inSelection: 'last' })
  const hold = (paragraph: typeof first, isEnd: boolean): CParagraphNearPos | undefined => {
    if (!paragraph) return undefined
    const position = isSelected ? selectionEnds(paragraph)[isEnd ? 1 : 0] : getContentPos(paragraph)
    const place = placeAt(paragraph, position)
    return place && new CParagraphNearPos(place.run, place.position, { isEnd: isEnd && isSelected })
  }
  const start = hold(first, false)
  const end = isSelected ? hold(last, true) : undefined
  return {
    type: document.cursor.type,
    text,
    start,
    end,
    isBackwards: isSelected && isSelectedBackwards(text),
    drawings: drawings?.isEditingText() ? undefined : drawings?.getSelectionState(),
    view: keepsView ? holdView(document) : undefined,
    release() {
      start?.release()
      end?.release()
    },
  }
}

/** Restores cursor and selection. Does nothing if their paragraphs no longer exist. */
export function loadDocumentState(document: Document, state: DocumentState, updates = true): void {
  const { type, start, end } = state
  const from = start?.run
  const to = end?.run ?? from
  if (!start || !from?.paragraph?.parent || !to?.paragraph?.parent) return
  document.removeSelection()
  document.cursor.type = type
  const last = { run: to, position: (end ?? start).position }
  selectBetween(document, { run: from, position: start.position }, last, state)
  if (state.drawings && document.drawings) {
    document.drawings.setSelectionState(state.drawings)
    // The drawings can have been deleted in the meantime.
    if (document.drawings.isSelectionUse()) state.text.cursor.type = DocPosType.DrawingObjects
  }
  if (updates) request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
  if (!state.view) return
  document.scrollRequest = state.view
  showPages(document)
}

/** Position of the cursor without a selection, used to return to it later. */
interface DocPositionState {
  readonly type: DocPosType
  /** Id of the header, footer or note, or of the document. */
  readonly id: string | undefined
  readonly element?: CParagraphSelectionState
}

export function getPositionState(document: Document): DocPositionState {
  document.removeSelection()
  const { headersFooters, footnotes, endnotes, id, cursor } = document
  const { type } = cursor
  if (type === DocPosType.HdrFtr) return { type, id: headersFooters.currentPart?.id }
  if (type === DocPosType.Footnotes) return { type, id: footnotes.current?.id }
  if (type === DocPosType.Endnotes) return { type, id: endnotes.current?.id }
  const paragraph = getCurrentParagraph(document)
  return { type: DocPosType.Content, id, ...(paragraph && { element: getParagraphState(paragraph) }) }
}

/**
 * Moves the cursor to a saved position in the body, or to the start of the saved header, footer or note. If that no
 * longer exists, the cursor moves to the start of the body.
 */
export function setPositionState(document: Document, { type, id, element }: DocPositionState): void {
  document.removeSelection()
  const { sections, footnotes, endnotes } = document
  const text =
    type === DocPosType.HdrFtr
      ? sections.parts.find(part => part.id === id)?.content
      : [...footnotes.notes, ...endnotes.notes].find(note => note.id === id)
  makeTextCurrent(document, text ?? document)
  if (text) moveCursorToStart(text)
  else if (element) setTextPosition(document, element)
  else moveCursorToStart(document)
}
