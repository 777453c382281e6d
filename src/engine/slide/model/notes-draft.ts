import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { createNotesBody, createNotesPage } from './default-master'
import { findNotesBody, NotesPage } from './notes-page'
import { pageFields } from './page-props'
import type { Slide } from './slide'
import { copyNotes } from './slide-copy'
import { addDrawing, type SlidePage } from './slide-page'

/**
 * Returns the notes of a slide for editing. A slide without notes, or whose notes have lost their text, gets a draft,
 * which is not saved until something is written in it.
 */
export function notesForEditing(slide: Slide): NotesPage | undefined {
  const { presentation, editedNotes, notes } = slide
  if (!presentation || (editedNotes && findNotesBody(editedNotes))) return editedNotes
  const draft = notes ? withBody(notes) : createNotesPage(presentation)
  draft.slide = slide
  draft.original = notes
  slide.draftNotes = draft
  return draft
}

function withBody(notes: NotesPage): NotesPage {
  const copy = copyNotes(notes)
  runWithoutHistory(() => addDrawing(copy, createNotesBody()))
  return copy
}

/**
 * Adds draft notes to their slide when they are changed for the first time. Must be called within the undo step of that
 * change.
 */
export function keepDraftNotes(page: SlidePage): void {
  if (!(page instanceof NotesPage)) return
  const { slide, original } = page
  if (slide && slide.draftNotes === page && slide.notes === original) pageFields.notes.set(slide, page)
}
