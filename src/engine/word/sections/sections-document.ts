import type { CBlockContainer } from '../blocks/block-container'
import type { ContainerDocument } from '../blocks/container-owner'
import type { PageNumberInfo } from '../text/fields/field-document'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CHeaderFooterManager } from './header-footer-manager'
import type { NoteList } from './notes/note-list'
import type { ColumnFrame } from './section-columns'
import type { NoteOwner } from './notes/note-content'
import type { CSectionProps } from './section-props'
import type { SectionsInfo } from './sections-info'

/** What sections, headers, footers and notes ask of the document that they belong to. */
export interface SectionsDocument extends ContainerDocument {
  readonly body: CBlockContainer
  readonly sections: SectionsInfo
  readonly headersFooters: CHeaderFooterManager
  /** The section that the document ends with. */
  readonly lastSection: CSectionProps
  /** Left and right margins change places on every second page. */
  readonly mirrorMargins: boolean
  readonly gutterAtTop: boolean
  /** Pages with even numbers have headers and footers of their own. */
  readonly evenAndOddHeaders: boolean
  /** The index of the section that a page begins with. Undefined for pages that layout has not reached. */
  getPageSection(page: number): number | undefined
  /** The pages before this one stand as they should; `Infinity` when all do. */
  readonly standingPages: number
  getPageNumberInfo(page: number): PageNumberInfo
  /** Those of the main text, as `FieldDocument` has them. */
  readonly paragraphs: readonly CParagraph[]
  readonly noteList: NoteList
  /** How far down the text of a page reaches in a column of notes. */
  getTextBottom(page: number, column: ColumnFrame): number
  /** The text of a note has changed: its place is found anew. */
  onNoteChanged(owner: NoteOwner): void
  /** Pages that look different since they were drawn. */
  readonly changedPages: Set<number>
  /** The section has changed: its pages are laid out again. */
  onSectionChanged(section: CSectionProps): void
  /** Sections have other headers and footers now, or show them on other pages. */
  onHeadersChanged(): void
  onPageNumbersChanged(): void
  /** Headers and footers of these pages leave other room to the body now. */
  onBodyLimitsChanged(firstPage: number, lastPage: number): void
  /** Headers, footers or notes have come or gone, or paragraphs in them. */
  forgetOtherTexts(): void
}
