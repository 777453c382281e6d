import type { CBlockContainer } from '../blocks/block-container'
import type { ContainerDocument } from '../blocks/container-owner'
import type { PageRecord } from '../layout/page-records'
import type { PageNumberInfo } from '../text/fields/field-document'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CHeaderFooterManager } from './header-footer-manager'
import type { NoteList } from './notes/note-list'
import type { ColumnFrame } from './section-columns'
import type { NoteOwner } from './notes/note-content'
import type { CSectionProps } from './section-props'
import type { SectionsInfo } from './sections-info'

/** Interface of a document for its sections, headers, footers and notes. */
export interface SectionsDocument extends ContainerDocument {
  readonly body: CBlockContainer
  readonly sections: SectionsInfo
  readonly headersFooters: CHeaderFooterManager
  /** The last section, which ends with the document. */
  readonly lastSection: CSectionProps
  /** Whether the left and right margins are exchanged on every second page. */
  readonly mirrorMargins: boolean
  readonly gutterAtTop: boolean
  readonly pages: PageRecord[]
  /** Whether pages with even numbers have their own headers and footers. */
  readonly evenAndOddHeaders: boolean
  /** Returns the index of the section that a page begins with. Undefined for pages that haven't been laid out. */
  getPageSection(page: number): number | undefined
  /** Number of pages whose layout is up to date, or `Infinity` if all are. */
  readonly finishedPages: number
  getPageNumberInfo(page: number): PageNumberInfo
  isEvenPage(page: number): boolean
  /** Paragraphs of the main text, as in `FieldDocument`. */
  readonly paragraphs: readonly CParagraph[]
  readonly noteList: NoteList
  /** Returns where the text above a column of notes ends on a page, in mm. */
  getTextBottom(page: number, column: ColumnFrame): number
  /** Called when the text of a note has changed, so that its place has to be found again. */
  onNoteChanged(owner: NoteOwner): void
  /** Pages that have to be drawn again. */
  readonly changedPages: Set<number>
  /** Called when a section has changed, so that its pages have to be laid out again. */
  onSectionChanged(section: CSectionProps): void
  /** Called when the headers or footers of sections, or the pages that show them, have changed. */
  onHeadersChanged(): void
  onPageNumbersChanged(): void
  /** Called when the headers and footers of these pages leave a different amount of room for the body. */
  onBodyLimitsChanged(firstPage: number, lastPage: number): void
  /** Called when headers, footers or notes have been added or removed, or paragraphs in them. */
  forgetOtherTexts(): void
}
