import type { Document } from '../document/document'
import type { NoteArea } from '../sections/notes/endnote-placement'
import { notePage, type ColumnRecord } from './page-records'

/** End of a section's notes, where the text continues, in mm on the page. */
interface NotesEnd {
  readonly page: number
  readonly bottom: number
}

/** Places the endnotes of a section after its last column. Returns undefined if there are none. */
export function placeEndnotes(document: Document, last: ColumnRecord): NotesEnd | undefined {
  const { endnotes, footnotes } = document
  const { page, column, x, xLimit, bounds, fullLimit, section, sectionIndex, y: top } = last
  // Removes the footnotes of text that follows on the page. They are placed again later.
  footnotes.restoreState(page, last.notesBehind)
  const areaAbove = (area: Omit<NoteArea, 'isPart'>, isPart = false): NoteArea => {
    const limit = Math.min(area.limit, footnotes.limitBetween(area.page, area.x, area.xLimit))
    return { ...area, limit, isPart: isPart || limit < area.limit }
  }
  const first = areaAbove({ page, column, x, xLimit, y: bounds.bottom, limit: fullLimit }, true)
  const end = endnotes.place(sectionIndex, first, area => {
    const beside = section.getColumns(area.page)[area.column + 1]
    if (beside) {
      const frame = area.page === page ? { y: top, yLimit: fullLimit } : document.getContentFrame(area.page)
      const next = { ...beside, page: area.page, column: area.column + 1, y: frame.y, limit: frame.yLimit }
      return areaAbove(next, area.page === page)
    }
    openNotesPage(document, area.page + 1, sectionIndex)
    const frame = document.getContentFrame(area.page + 1)
    const [left] = section.getColumns(area.page + 1)
    return areaAbove({ ...left!, page: area.page + 1, column: 0, y: frame.y, limit: frame.yLimit })
  })
  if (end) document.changedPages.add(end.page)
  return end
}

/** Begins a page that contains notes but no text. */
function openNotesPage(document: Document, page: number, sectionIndex: number): void {
  const { section } = document.sections.entries[sectionIndex]!
  notePage(document, page, section)
  document.headersFooters.recalculatePage(page)
  document.floats?.beginPage(page)
  document.footnotes.beginPage(page, section.getColumns(page), true)
  document.changedPages.add(page)
}

/** Places the remaining notes after the end of the text, and returns the number of pages. */
export function endNotes(document: Document): number {
  const { columns, footnotes } = document
  const last = columns.at(-1)
  if (!last) return 0
  let count = (placeEndnotes(document, last)?.page ?? last.page) + 1
  while (footnotes.hasMore(count - 1)) openNotesPage(document, count++, last.sectionIndex)
  footnotes.dropFrom(count)
  return count
}
