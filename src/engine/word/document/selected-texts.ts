import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { CBlockContainer } from '../blocks/block-container'
import {
  getSelectionBounds,
  isSelectionEmpty,
  isSelectionUse,
  selectAll,
  selectedDrawings,
} from '../blocks/container-selection'
import { removeSelectedText } from '../blocks/enter-and-delete'
import {
  getNotesSelectedTogether,
  selectAllNotes,
  selectNotesBetween,
  type SelectableNotes,
} from '../sections/notes/note-selection'
import { DocPosType, type SelectionBounds } from '../text/block-element'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { currentText } from './position-types'

/** The footnotes or the endnotes, while the cursor is in one of them. */
export function notesWithCursor({ cursor, footnotes, endnotes }: Document): SelectableNotes | undefined {
  if (cursor.type === DocPosType.Footnotes) return footnotes
  return cursor.type === DocPosType.Endnotes ? endnotes : undefined
}

/** The text with the cursor; with several notes that are selected together, all of these, in their order. */
export function selectedTexts(document: Document): readonly CBlockContainer[] {
  const holder = notesWithCursor(document)
  const together = holder ? getNotesSelectedTogether(holder) : []
  return together.length > 0 ? together : [currentText(document)]
}

/** Something is selected that can be seen. */
export function hasSelection(document: Document): boolean {
  return selectedTexts(document).some(text => isSelectionUse(text) && !isSelectionEmpty(text))
}

/** Where the handles of the selection stand. */
export function getDocumentSelectionBounds(document: Document): SelectionBounds | undefined {
  const texts = selectedTexts(document)
  const [first, last] = [texts[0], texts.at(-1)].map(text => text && getSelectionBounds(text))
  if (texts.length === 1 || !first || !last) return first ?? last
  return { start: first.start, end: last.end, direction: texts[0] === currentText(document) ? -1 : 1 }
}

/** All of the text with the cursor, which can be that of a shape; in a note, all notes of its kind. */
export function selectAllText(document: Document): void {
  const holder = notesWithCursor(document)
  const text = currentText(document)
  const drawings = selectedDrawings(text)
  if (drawings?.isEditingText()) drawings.selectAll(1)
  else if (holder) selectAllNotes(holder)
  else selectAll(text)
}

/** What these do is done to each of several selected notes. */
const formatting: ReadonlySet<number> = new Set([DocumentAction.FormatText, DocumentAction.FormatParagraphs])

/** These put something in the place of what is selected. */
const replacing: ReadonlySet<number> = new Set([
  ...[ActionDescription.TypeText, ActionDescription.TypeSpace, ActionDescription.TypeTab],
  ...[ActionDescription.InsertTypedText, ActionDescription.ComposeText],
  ...[DocumentAction.InsertText, DocumentAction.InsertParagraph, DocumentAction.InsertBreak],
  ...[DocumentAction.InsertTable, DocumentAction.Paste],
])

const removing: ReadonlySet<number> = new Set([DocumentAction.Remove, DocumentAction.RemoveBehind])

/** Carries out a step of an action, which is written for the text with the cursor, when several notes are selected. */
export function stepThroughSelection(document: Document, description: number, step: () => void): void {
  const holder = notesWithCursor(document)
  const together = holder ? getNotesSelectedTogether(holder) : []
  const [first] = together
  if (!holder || !first) return step()
  const { current, selectedFrom } = holder
  if (formatting.has(description)) {
    holder.selectedFrom = undefined
    for (const note of together) {
      holder.current = note
      if (isSelectionUse(note)) step()
    }
    Object.assign(holder, { current, selectedFrom })
  } else if (replacing.has(description) || removing.has(description)) {
    for (const note of together) removeSelectedText(note)
    selectNotesBetween(holder, first, first)
    if (!removing.has(description)) step()
  } else {
    step()
  }
}
