import { moveCursorToEnd, moveCursorToStart } from '../../blocks/container-cursor'
import { removeSelection, selectAll } from '../../blocks/container-selection'
import type { DocPosEdge } from '../../text/block-element'
import type { Direction } from '../../text/item-contract'
import type { CNoteContent } from './note-content'

/** All footnotes or all endnotes of a document, and the selection in them. */
export interface SelectableNotes {
  /** Notes in the order of the text. */
  readonly notes: readonly CNoteContent[]
  /** Note with the cursor. The selection ends there. */
  current: CNoteContent | undefined
  /** Note in which a selection of several notes begins. */
  selectedFrom: CNoteContent | undefined
}

/**
 * Returns the notes that are selected together, in the order of the text. Empty if the selection is within one note.
 */
export function getNotesSelectedTogether({ notes, current, selectedFrom }: SelectableNotes): readonly CNoteContent[] {
  if (!current || !selectedFrom || current === selectedFrom) return []
  const [from, to] = [notes.indexOf(selectedFrom), notes.indexOf(current)]
  return from < 0 || to < 0 ? [] : notes.slice(Math.min(from, to), Math.max(from, to) + 1)
}

/**
 * Extends the selection from one note to another. The notes between them are selected completely, and those outside are
 * deselected. The caller selects text in the two notes themselves. Returns the direction from the first to the second.
 */
export function selectNotesBetween(holder: SelectableNotes, from: CNoteContent, to: CNoteContent): Direction {
  const before = getNotesSelectedTogether(holder)
  holder.selectedFrom = from === to ? undefined : from
  holder.current = to
  const now = new Set(getNotesSelectedTogether(holder))
  const [first] = now
  const direction = first === to ? -1 : 1
  for (const note of before) if (!now.has(note) && note !== to) removeSelection(note)
  for (const note of now) if (note !== from && note !== to) selectAll(note, direction)
  return direction
}

export function selectAllNotes(holder: SelectableNotes, direction: Direction = 1): void {
  const { notes } = holder
  const [from, to] = direction > 0 ? [notes[0], notes.at(-1)] : [notes.at(-1), notes[0]]
  if (!from || !to) return
  selectNotesBetween(holder, from, to)
  for (const note of new Set([from, to])) selectAll(note, direction)
}

/** Extends the selection to the start of the first note or to the end of the last one. */
export function extendToEdgeOfNotes(holder: SelectableNotes, edge: DocPosEdge): void {
  const { notes } = holder
  const from = holder.selectedFrom ?? holder.current
  const to = edge === 'start' ? notes[0] : notes.at(-1)
  if (!from || !to) return
  const move = edge === 'start' ? moveCursorToStart : moveCursorToEnd
  selectNotesBetween(holder, from, to)
  move(from, { extend: true })
  if (from !== to) selectAll(to, edge === 'start' ? -1 : 1)
}

/**
 * Reduces the selection to the note at one of its ends, which gets the cursor. The selected part of this note doesn't
 * change.
 */
export function leaveOtherNotes(holder: SelectableNotes, direction: Direction): void {
  const together = getNotesSelectedTogether(holder)
  const note = direction < 0 ? together[0] : together.at(-1)
  if (note) selectNotesBetween(holder, note, note)
}

export function removeNotesSelection(holder: SelectableNotes): void {
  for (const note of getNotesSelectedTogether(holder)) removeSelection(note)
  holder.selectedFrom = undefined
}
