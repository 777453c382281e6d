import { createNotesPage } from './default-master'
import { NotesPage } from './notes-page'
import { pageFields } from './page-props'
import type { Slide } from './slide'
import type { SlidePage } from './slide-page'

/** The notes of a slide for editing. A slide without any gets a draft, which changes nothing as long as nobody writes there. */
export function notesForEditing(slide: Slide): NotesPage | undefined {
  const { presentation, editedNotes } = slide
  if (editedNotes || !presentation) return editedNotes
  const draft = createNotesPage(presentation)
  draft.slide = slide
  slide.draftNotes = draft
  return draft
}

/** Notes that are changed for the first time come into their slide. Part of that step. */
export function keepDraftNotes(page: SlidePage): void {
  if (!(page instanceof NotesPage)) return
  const { slide } = page
  if (slide && !slide.notes && slide.draftNotes === page) pageFields.notes.set(slide, page)
}
