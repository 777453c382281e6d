import { paragraphsOf } from '../blocks/container-selection'
import { columnsOnPage } from '../layout/page-records'
import type { CNoteContent, NoteOwner } from '../sections/notes/note-content'
import type { ColumnFrame } from '../sections/section-columns'
import { DocPosType } from '../text/block-element'
import { CParagraphCommentMark } from '../text/marks/comment-mark'
import { marksOf } from '../text/marks/mark-index'
import type { Document } from './document'

/**
 * Returns the index of the column for the notes of a line. Notes use the columns of the section with which the page
 * begins.
 */
export function noteColumnBelow(document: Document, page: number, left: number, right: number): number {
  const { pages, filling } = document
  const columns = (pages[page]?.section ?? filling?.section)?.getColumns(page) ?? []
  const middle = (left + right) / 2
  const found = columns.findIndex(({ xLimit }) => middle <= xLimit)
  return found < 0 ? columns.length - 1 : found
}

/** Returns the bottom of the text above a column of notes, in mm. */
export function textBottomIn(document: Document, page: number, { x, xLimit }: ColumnFrame): number {
  const above = columnsOnPage(document.columns, page).filter(
    column => x <= (column.x + column.xLimit) / 2 && column.x < xLimit,
  )
  return Math.max(document.getContentFrame(page).y, ...above.map(({ bounds }) => bounds.bottom))
}

/**
 * Called when the text of a note has changed. Marks the line with the reference to a footnote for layout, or the text
 * before the endnotes.
 */
export function followNote(document: Document, { reference, kind }: NoteOwner): void {
  const paragraph = reference?.run?.paragraph
  if (!paragraph || !reference) return
  if (kind === 'endnote') return markEndnotes(document)
  const line = paragraph.lines.findIndex(({ notes }) => notes.includes(reference))
  document.hasOtherElements = true
  paragraph.onContentChanged(Math.max(line, 0))
}

/** Marks the text before the endnotes for layout. */
function markEndnotes(document: Document): void {
  const { sections, content, endnotes } = document
  const last = content.length - 1
  const first = endnotes.followSections ? (sections.entries[0]?.end?.index ?? last) : last
  document.hasOtherElements = true
  document.markChanged(first, last - first + 1)
}

/**
 * Updates the numbers of notes. Must be called before the layout if references to notes were added, removed or moved.
 */
export function updateNotes(document: Document): void {
  const { footnotes, endnotes } = document.noteNumbers.update()
  // The pages of footnotes are filled again, even if the lines with the references are unchanged.
  if (footnotes) document.hasOtherElements = true
  if (endnotes) markEndnotes(document)
  if (footnotes || endnotes) leaveMissingNote(document)
}

/** Returns all footnotes, and then all endnotes. */
export function notesOf({ footnotes, endnotes }: Document): readonly CNoteContent[] {
  return [...footnotes.notes, ...endnotes.notes]
}

/** Removes the comments on text in notes that are no longer in the document. `before` are its previous notes. */
export function removeCommentsOfMissingNotes(document: Document, before: readonly CNoteContent[]): void {
  const notes = new Set(notesOf(document))
  const paragraphs = before.filter(note => !notes.has(note)).flatMap(paragraphsOf)
  if (paragraphs.length === 0) return
  const { comments } = document
  comments.removeTogether(() => {
    for (const mark of marksOf({ paragraphs, otherParagraphs: [] })) {
      if (mark instanceof CParagraphCommentMark && !comments.getMarks(mark.commentId)) {
        comments.removeComment(mark.commentId)
      }
    }
  })
}

/** Moves the cursor back to the body if the reference to its note was deleted. */
function leaveMissingNote({ cursor, footnotes, endnotes }: Document): void {
  for (const [type, manager] of [
    [DocPosType.Footnotes, footnotes],
    [DocPosType.Endnotes, endnotes],
  ] as const) {
    const { current, notes } = manager
    if (!current || notes.includes(current)) continue
    manager.current = undefined
    if (cursor.type === type) cursor.type = DocPosType.Content
  }
}
