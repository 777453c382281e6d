import { onResetEngine } from '../../../common/base/reset-engine'
import type { ParagraphItem } from '../item-contract'
import type { BookmarkManager } from '../marks/bookmark-manager'
import type { CParagraph } from '../paragraph/paragraph'
import type { TextPlace } from '../paragraph/text-walk'
import type { CRunElement } from '../run/run-element'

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

/** `body` is the main text with its tables; the text of a drawing belongs to the part that holds the drawing. */
export type DocumentPart = 'body' | 'header' | 'footer' | 'footnote' | 'endnote'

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
  /** Those of headers, footers, notes and drawings, in the same way. */
  readonly otherParagraphs: readonly CParagraph[]
  getPart(paragraph: CParagraph): DocumentPart
  readonly bookmarks: BookmarkManager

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
  /**
   * Replaces what stands between two places by paragraphs. The text before `start` stays in front of the first, that behind
   * `end` follows the last, in whose formatting it goes on.
   */
  replaceRange(start: TextPlace, end: TextPlace, paragraphs: readonly (readonly ParagraphItem[])[]): void
}

/** The document of the page; undefined until it registers. */
export let fieldDocument: FieldDocument | undefined

/** Documents register when they are made. */
export function registerFieldDocument(document: FieldDocument | undefined): void {
  fieldDocument = document
}

onResetEngine(() => registerFieldDocument(undefined))
