/*
 * Provides a document in memory, so that fields can be calculated and edited without a layout.
 * Page numbers and separators are plain values that a test sets, while bookmarks, comments and
 * fields use the real managers. A new instance links its paragraphs and then becomes the current
 * document in place of an earlier one. Later insertions and removals go through `bodyList`, which
 * calls `setParagraphs` again to renew the links.
 */
import { RecordedList } from '../../../common/base/history/content-change'
import { objectRegistry } from '../../../common/base/object-registry'
import { reference } from '../../../common/base/records/records'
import { BookmarkManager } from '../marks/bookmark-manager'
import { CCommentsManager } from '../marks/comments-manager'
import { TestContainer } from '../paragraph/container.test-model'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import { CParagraph } from '../paragraph/paragraph'
import { contentPosOf, type TextPlace } from '../cursor/text-walk'
import { setSelectionContentPos } from '../cursor/paragraph-selection'
import type { CRunElement } from '../run/run-element'
import { registerFieldDocument, type DocumentPart, type FieldDocument, type FormulaContext } from './field-document'
import { FieldManager } from './field-manager'

/**
 * Shared by all paragraphs without an entry in `parts`, because the paragraphs of one part must
 * get the same object.
 */
const body: DocumentPart = { kind: 'body' }

/** A document for tests. Its body consists of paragraphs and can change. */
export class TestFieldDocument extends TestContainer implements FieldDocument {
  paragraphs: readonly CParagraph[] = []
  otherParagraphs: readonly CParagraph[] = []
  readonly bookmarks = new BookmarkManager(this)
  readonly fields = new FieldManager(this)
  readonly comments = objectRegistry.whileLoading(() => new CCommentsManager(this))
  readonly parts = new Map<CParagraph, DocumentPart>()
  /** Number of the first page. It is added to the index of a page. */
  firstPageNumber = 1
  pageCount = 1
  listSeparator = ';'
  decimalSeparator = ','

  constructor(paragraphs: readonly CParagraph[] = []) {
    super()
    this.setParagraphs(paragraphs)
    registerFieldDocument(this)
  }

  /**
   * Renews parent, index and neighbours of every paragraph passed in. Paragraphs that are left out
   * keep their old links, so a removal has to clear those itself.
   */
  setParagraphs(paragraphs: readonly CParagraph[]): void {
    this.paragraphs = paragraphs
    paragraphs.forEach((paragraph, index) => {
      Object.assign(paragraph, { parent: this, index, previous: paragraphs[index - 1], next: paragraphs[index + 1] })
    })
  }

  getPart(paragraph: CParagraph): DocumentPart {
    return this.parts.get(paragraph) ?? body
  }

  getPageCount(): number {
    return this.pageCount
  }

  /**
   * Page indexes begin with 0, so index 2 gives "3" while `firstPageNumber` is 1.
   */
  getPageNumber(page: number): string {
    return String(page + this.firstPageNumber)
  }

  getPageNumberInfo(page: number) {
    return { firstPageNumber: this.firstPageNumber, pageNumber: page + this.firstPageNumber, sectionIndex: 0 }
  }

  getNoteNumber(reference: CRunElement): string {
    return 'number' in reference ? String(reference.number) : ''
  }

  /**
   * Calculates nothing but joins its input, which shows what the field passed on: "1+1" with ";",
   * "," and "0.00" gives "1+1 ; , 0.00". An empty formula gives the error result.
   */
  evaluateFormula(formula: string, { listSeparator, decimalSeparator, format }: FormulaContext) {
    return formula === ''
      ? { error: 'No formula' }
      : { text: [formula, listSeparator, decimalSeparator, format].join(' ') }
  }

  selectRange(start: TextPlace, end: TextPlace): void {
    const [first, last] = [contentPosOf(start), contentPosOf(end)]
    if (start.run.paragraph && first && last) setSelectionContentPos(start.run.paragraph, first, last)
  }

  saveSelection(): undefined {}
  restoreSelection(): void {}

  insertParagraphs(behind: CParagraph, added: readonly CParagraph[]): void {
    bodyList.insert(this, this.paragraphs.indexOf(behind) + 1, added)
  }

  /**
   * Looks up each position just before its removal, because earlier removals shift the paragraphs
   * behind them.
   */
  removeElements(removed: readonly CDocElementBase[]): void {
    for (const element of removed)
      bodyList.remove(
        this,
        this.paragraphs.findIndex(other => other === element),
      )
  }
}

const bodyList = new RecordedList<TestFieldDocument, CParagraph>({
  addType: 5990,
  removeType: 5991,
  form: reference(object => object instanceof CParagraph),
  items: document => document.paragraphs,
  // `toSpliced` creates a new array, which tells users of `paragraphs` that results found in the
  // old one are no longer valid.
  insert: (document, position, added) => document.setParagraphs(document.paragraphs.toSpliced(position, 0, ...added)),
  remove(document, position, count) {
    for (const paragraph of document.paragraphs.slice(position, position + count)) {
      Object.assign(paragraph, { parent: undefined, previous: undefined, next: undefined, index: -1 })
    }
    document.setParagraphs(document.paragraphs.toSpliced(position, count))
  },
})
