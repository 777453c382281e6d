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

/** Returns the manager of the footnotes or endnotes if the cursor is in one of them. */
export function notesWithCursor({ cursor, footnotes, endnotes }: Document): SelectableNotes | undefined {
  if (cursor.type === DocPosType.Footnotes) return footnotes
  return cursor.type === DocPosType.Endnotes ? endnotes : undefined
}

/** Returns the text that contains the cursor, or all notes that are selected together, in their order. */
export function selectedTexts(document: Document): readonly CBlockContainer[] {
  const holder = notesWithCursor(document)
  const together = holder ? getNotesSelectedTogether(holder) : []
  return together.length > 0 ? together : [currentText(document)]
}

/** Whether there is a visible selection. */
export function hasSelection(document: Document): boolean {
  return selectedTexts(document).some(text => isSelectionUse(text) && !isSelectionEmpty(text))
}

/** Returns the positions of the handles of the selection. */
export function getDocumentSelectionBounds(document: Document): SelectionBounds | undefined {
  const texts = selectedTexts(document)
  const [first, last] = [texts[0], texts.at(-1)].map(text => text && getSelectionBounds(text))
  if (texts.length === 1 || !first || !last) return first ?? last
  return { start: first.start, end: last.end, direction: texts[0] === currentText(document) ? -1 : 1 }
}

/**
 * Selects the whole text that contains the cursor, which can be that of a shape. In a note, all notes of the same kind
 * are selected.
 */
export function selectAllText(document: Document): void {
  const holder = notesWithCursor(document)
  const text = currentText(document)
  const drawings = selectedDrawings(text)
  if (drawings?.isEditingText()) drawings.selectAll(1)
  else if (holder) selectAllNotes(holder)
  else selectAll(text)
}

/** Actions that are repeated for each of several selected notes. */
const formatting: ReadonlySet<number> = new Set([DocumentAction.FormatText, DocumentAction.FormatParagraphs])

/** Actions that replace the selection. */
const replacing: ReadonlySet<number> = new Set([
  ActionDescription.TypeText,
  ActionDescription.TypeSpace,
  ActionDescription.TypeTab,
  ActionDescription.InsertTypedText,
  ActionDescription.ComposeText,
  DocumentAction.InsertText,
  DocumentAction.InsertParagraph,
  DocumentAction.InsertBreak,
  DocumentAction.InsertTable,
  DocumentAction.Paste,
])

const removing: ReadonlySet<number> = new Set([DocumentAction.Remove, DocumentAction.RemoveBehind])

/**
 * Runs a step that is written for the text with the cursor. If several notes are selected together, formatting is
 * repeated for each of them. Steps that replace or remove the selection remove it from all of these notes.
 */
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
    makePlaceInTexts(document)
    if (!removing.has(description)) step()
  } else {
    step()
  }
}

/**
 * Removes the selection, and returns the text in which something is inserted instead. If several notes were selected
 * together, that is the first one.
 */
export function makePlaceInTexts(document: Document): CBlockContainer {
  const holder = notesWithCursor(document)
  const together = holder ? getNotesSelectedTogether(holder) : []
  const [first] = together
  for (const text of selectedTexts(document)) removeSelectedText(text)
  if (holder && first) selectNotesBetween(holder, first, first)
  return currentText(document)
}
