import { onResetEngine } from '../../../common/base/reset-engine'
import type { BookmarkManager } from '../marks/bookmark-manager'
import type { CCommentsManager } from '../marks/comments-manager'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import type { TextPlace } from '../cursor/text-walk'
import type { CRunElement } from '../run/run-element'
import type { FieldManager } from './field-manager'

/** The numbers that a page shows. */
export interface PageNumberInfo {
  /** On the first page of the page's section. */
  readonly firstPageNumber: number
  readonly pageNumber: number
  readonly sectionIndex: number
  /** The page belongs to no section that is known; all numbers are 0. */
  readonly hasNoSection?: boolean
}

/** What a formula is computed with. */
export interface FormulaContext {
  readonly paragraph: CParagraph
  readonly listSeparator: string
  readonly decimalSeparator: string
  /** As the numeric switch has it; empty without one. */
  readonly format: string
}

/** One text of a document, which has its own order: the same object for all of its paragraphs. */
export interface DocumentPart {
  /** `body` is the main text with its tables. The text of a drawing belongs to the part that holds the drawing. */
  readonly kind: 'body' | 'header' | 'footer' | 'footnote' | 'endnote'
}

/**
 * What fields ask of the document that they stand in. Nothing is computed without one: fields keep their old results.
 * Pages are counted from the document's start, from 0.
 */
export interface FieldDocument {
  /**
   * The paragraphs of the main text in reading order, those in tables and content controls included. It is the same array
   * as long as no paragraph has come, gone or moved: what was found in them holds until then.
   */
  readonly paragraphs: readonly CParagraph[]
  /** Those of headers, footers and notes, in the same way. The texts of drawings are found where these stand. */
  readonly otherParagraphs: readonly CParagraph[]
  getPart(paragraph: CParagraph): DocumentPart
  readonly bookmarks: BookmarkManager
  readonly fields: FieldManager
  readonly comments: CCommentsManager

  getPageCount(): number
  getPageNumberInfo(page: number): PageNumberInfo
  /** The text that a reference to a note shows. */
  getNoteNumber(reference: CRunElement): string

  /** Undefined where the document has none of its own. */
  readonly listSeparator?: string
  readonly decimalSeparator?: string
  evaluateFormula(formula: string, context: FormulaContext): { readonly text: string } | { readonly error: string }

  /** Selects what lies between two places, which can stand in different paragraphs of one text. */
  selectRange(start: TextPlace, end: TextPlace): void
  saveSelection(): unknown
  restoreSelection(saved: unknown): void
  /** Puts new paragraphs behind one that stands in the text. */
  insertParagraphs(behind: CParagraph, added: readonly CParagraph[]): void
  /** Takes elements out of their text for good. */
  removeElements(removed: readonly CDocElementBase[]): void
}

/** The document of the page; undefined until it registers. */
export let fieldDocument: FieldDocument | undefined

/** Documents register when they are made. */
export function registerFieldDocument(document: FieldDocument | undefined): void {
  fieldDocument = document
}

onResetEngine(() => registerFieldDocument(undefined))
