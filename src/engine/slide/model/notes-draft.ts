import { createNotesPage } from './default-master'
import { NotesPage } from './notes-page'
import { pageFields } from './page-props'
import type { Slide } from './slide'
import type { SlidePage } from './slide-page'

/**
 * Returns the notes of a slide for editing. A slide without notes gets a draft, which is not saved until something is
 * written in it.
 */
export function notesForEditing(slide: Slide): NotesPage | undefined {
  const { presentation, editedNotes } = slide
  if (editedNotes || !presentation) return editedNotes
  const draft = createNotesPage(presentation)
  draft.slide = slide
  slide.draftNotes = draft
  return draft
}

/**
 * Adds draft notes to their slide when they are changed for the first time. Must be called within the undo step of that
 * change.
 */
export function keepDraftNotes(page: SlidePage): void {
  if (!(page instanceof NotesPage)) return
  const { slide } = page
  if (slide && !slide.notes && slide.draftNotes === page) pageFields.notes.set(slide, page)
}
