import { copyElements } from '../../blocks/element-controls'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import { placedReferences } from '../../text/run/note-references'
import { runElements } from '../../text/run/run-changes'
import type { SectionsDocument } from '../sections-document'
import { CNoteContent, NoteOwner } from './note-content'

/** Returns an empty note to which the text doesn't refer yet. */
export function createNote(document: SectionsDocument): CNoteContent {
  const note = new CNoteContent()
  note.owner = new NoteOwner(document, note.id)
  return note
}

export function copyNote(note: CNoteContent, document: SectionsDocument): CNoteContent {
  const copy = createNote(document)
  const elements = copyElements(note.content, { withReviewInfo: true }, copy)
  copy.takeOut(0, copy.content.length)
  copy.putIn(0, elements.length > 0 ? elements : [copy.createParagraph()])
  return copy
}

/**
 * Gives each reference its own note. A reference that came with copied text gets a copy of the note. References in
 * places that can't have notes are removed.
 */
export function separateNotes(document: SectionsDocument): void {
  for (const reference of [...placedReferences()]) {
    const { run, note } = reference
    const container = containerOf(run?.paragraph?.parent)
    if (!run || !container || container.document !== document) continue
    const mayHaveNotes = !container.getHeaderFooterKind() && !container.isInNote() && !container.isInShape()
    const first = note instanceof CNoteContent ? note.owner?.reference : undefined
    const isAlone = !first?.run?.paragraph?.parent || first === reference
    if (mayHaveNotes && isAlone) continue
    const position = run.elements.indexOf(reference)
    runElements.remove(run, position)
    if (mayHaveNotes && note instanceof CNoteContent) {
      runElements.insert(run, position, [reference.withNote(copyNote(note, document))])
    }
  }
}
