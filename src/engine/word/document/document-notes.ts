import { columnsOnPage } from '../layout/page-records'
import type { NoteOwner } from '../sections/notes/note-content'
import type { ColumnFrame } from '../sections/section-columns'
import { DocPosType } from '../text/block-element'
import type { Document } from './document'

/** The column of notes below a line: they stand in those of the section that the page begins with. */
export function noteColumnBelow(document: Document, page: number, left: number, right: number): number {
  const { pageRecords, filling } = document
  const columns = (pageRecords[page]?.section ?? filling?.section)?.getColumns(page) ?? []
  const middle = (left + right) / 2
  const found = columns.findIndex(({ xLimit }) => middle <= xLimit)
  return found < 0 ? columns.length - 1 : found
}

/** How far down the text of a page reaches in a column of notes. */
export function textBottomIn(document: Document, page: number, { x, xLimit }: ColumnFrame): number {
  const above = columnsOnPage(document.pages, page).filter(
    column => x <= (column.x + column.xLimit) / 2 && column.x < xLimit,
  )
  return Math.max(document.getContentFrame(page).y, ...above.map(({ bounds }) => bounds.bottom))
}

/** The text of a note has changed: the line that refers to it is laid out again with it. */
export function followNote(document: Document, { reference, kind }: NoteOwner): void {
  const paragraph = reference?.run?.paragraph
  if (!paragraph || !reference) return
  if (kind === 'endnote') return markEndnotes(document)
  const line = paragraph.lines.findIndex(({ notes }) => notes.includes(reference))
  document.hasOtherElements = true
  paragraph.onContentChanged(Math.max(line, 0))
}

/** What endnotes stand behind is laid out again. */
function markEndnotes(document: Document): void {
  const { sections, content, endnotes } = document
  const last = content.length - 1
  const first = endnotes.standAtSections ? (sections.entries[0]?.end?.index ?? last) : last
  document.hasOtherElements = true
  document.markChanged(first, last - first + 1)
}

/** To be called before layout: references to notes have come, gone or moved. */
export function updateNotes(document: Document): void {
  const { footnotes, endnotes } = document.noteNumbers.update()
  // Their pages are filled anew, even if the line with the reference stays as it is.
  if (footnotes) document.hasOtherElements = true
  if (endnotes) markEndnotes(document)
  if (footnotes || endnotes) leaveMissingNote(document)
}

/** The reference to the note with the cursor may have gone. */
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
