import { onResetEngine } from '../../../common/base/reset-engine'
import type { BookmarkManager } from '../marks/bookmark-manager'
import type { CCommentsManager } from '../marks/comments-manager'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import type { TextPlace } from '../cursor/text-walk'
import type { CRunElement } from '../run/run-element'
import type { FieldManager } from './field-manager'

/** Numbers that belong to a page. */
export interface PageNumberInfo {
  /** Number of the first page in the page's section. */
  readonly firstPageNumber: number
  readonly pageNumber: number
  readonly sectionIndex: number
  /** Whether the section of the page is unknown. All numbers are 0 then. */
  readonly hasNoSection?: boolean
}

/** Values that are needed to calculate a formula. */
export interface FormulaContext {
  readonly paragraph: CParagraph
  readonly listSeparator: string
  readonly decimalSeparator: string
  /** Number format from the field's switch, or "" without one. */
  readonly format: string
}

/**
 * A separate text of a document, with an order of its own, such as the main text or a note. `getPart` returns the same
 * object for all of its paragraphs.
 */
export interface DocumentPart {
  /**
   * Kind of text. `body` is the main text with its tables. The text of a drawing belongs to the part that contains the
   * drawing.
   */
  readonly kind: 'body' | 'header' | 'footer' | 'footnote' | 'endnote'
}

/**
 * Interface of a document for the fields in it. Without a document, nothing is calculated and fields keep their old
 * results. Pages are counted from the document's start, beginning with 0.
 */
export interface FieldDocument {
  /**
   * Paragraphs of the main text in reading order, including those in tables and content controls. The array remains the
   * same object until a paragraph is added, removed or moved. Results found in it are valid until then.
   */
  readonly paragraphs: readonly CParagraph[]
  /**
   * Paragraphs of headers, footers and notes. This array also remains the same object until they change. Texts in
   * drawings aren't included, but can be found through their drawings.
   */
  readonly otherParagraphs: readonly CParagraph[]
  getPart(paragraph: CParagraph): DocumentPart
  readonly bookmarks: BookmarkManager
  readonly fields: FieldManager
  readonly comments: CCommentsManager

  getPageCount(): number
  getPageNumberInfo(page: number): PageNumberInfo
  /** Returns the text that a reference to a note shows. */
  getNoteNumber(reference: CRunElement): string

  /** Character between the arguments of a formula, or undefined if the document doesn't define one. */
  readonly listSeparator?: string
  /** Decimal separator in formulas, or undefined if the document doesn't define one. */
  readonly decimalSeparator?: string
  evaluateFormula(formula: string, context: FormulaContext): { readonly text: string } | { readonly error: string }

  /** Selects the content between two places, which can be in different paragraphs of the same text. */
  selectRange(start: TextPlace, end: TextPlace): void
  saveSelection(): unknown
  restoreSelection(saved: unknown): void
  /** Inserts new paragraphs after a paragraph of the text. */
  insertParagraphs(behind: CParagraph, added: readonly CParagraph[]): void
  /** Removes elements from their text permanently. */
  removeElements(removed: readonly CDocElementBase[]): void
}

/** The open document, or undefined until one registers. */
export let currentDocument: FieldDocument | undefined

/** Sets the document. Documents call this when they are created. */
export function registerFieldDocument(document: FieldDocument | undefined): void {
  currentDocument = document
}

onResetEngine(() => registerFieldDocument(undefined))
