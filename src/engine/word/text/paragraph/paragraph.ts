import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { LockType } from '../../../common/base/co-editing/object-lock'
import { insertAt } from '../../../common/base/history/content-change'
import { history } from '../../../common/base/history/history'
import type { ListLevel } from '../../../common/base/history/recalc-data'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../../common/base/object-registry'
import { BlockElementType } from '../block-element'
import type {
  IgnoredContent,
  ItemParent,
  ParagraphContainer,
  ParagraphItem,
  SectionProps,
  TextForm,
} from '../item-contract'
import type { CParagraphLine, ParagraphPart, ParagraphMarker } from '../layout/layout-records'
import type { LayoutMemory } from '../layout/recalc-state'
import type { NumberedParagraph } from '../numbering/numbering-calc'
import type { HeadingParagraph } from '../numbering/outline-levels'
import type { CListRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import type { CReviewInfo } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import { trackChanges } from '../props/track-changes-state'
import type { StyleSource } from '../styles/interface-style'
import type { StyledParagraph } from '../styles/style-collection'
import { noRunProps } from '../run/recorded-run-props'
import { CParagraphEndMark } from '../run/simple-elements'
import { CTextRun } from '../run/text-run'
import { isParagraphItem, isTextRun, type CParagraphNearPos } from '../cursor/content-pos'
import { compiledProps, noParagraphProps, surroundingsOf } from './compiled-props'
import { CDocElementBase } from './doc-element-base'
import { ParagraphDFH } from './paragraph-dfh'
import { getDirectRunProps } from './paragraph-run-props'
import { setNumPr } from './paragraph-setters'
import { setParagraphStyle } from './paragraph-style'
import { tellTextListeners } from './text-listeners'
import type { TypingRules } from '../typing/typing-rules'

/** The cursor of a paragraph. Positions are in mm on the page. */
export class CParagraphCursor {
  x = 0
  y = 0
  /** Index of the item that holds the cursor. */
  index = 0
  /** Index of the line with the cursor, or -1 if it isn't known. */
  line = -1
  /** Index of the range in `line`, or -1 if it isn't known. */
  range = -1
  /** Horizontal position that the cursor keeps when it moves up or down. */
  keptX = 0
  page = 0
}

export class CParagraphSelection {
  isUsed = false
  /** Whether the selection is being made with the pointer. */
  isInProgress = false
  /** Index of the item with the start of the selection. It is larger than `end` if the selection was made backwards. */
  start = 0
  /** Index of the item with the end of the selection. */
  end = 0
  /** Whether the selection began with a press beyond the text. The end mark can be selected from there. */
  startsBehindMark = false
  /** Whether the list marker is selected instead of the text. */
  isListMarker = false
  /**
   * Index of the line in which the start is shown, or -1 if it isn't known. It is needed because the end of one line is
   * also the start of the next.
   */
  startLine = -1
  startRange = -1
  /** Index of the line in which the end is shown, or -1 if it isn't known. */
  endLine = -1
  endRange = -1
}

/** A match that a search has found in the text. */
export interface SearchResult {
  readonly start: CParagraphNearPos
  readonly end: CParagraphNearPos
}

/**
 * A paragraph in any kind of document. It consists of items: text runs, containers inside a paragraph, equations and
 * marks. Every item that isn't a run has a run on both sides, and the last item is a run that contains the end mark.
 * Operations on paragraphs are functions in the neighbouring modules, with the paragraph as their first parameter.
 */
export class CParagraph
  extends CDocElementBase
  implements ItemParent, RecordedObject, StyledParagraph, NumberedParagraph, HeadingParagraph, StyleSource
{
  readonly classNumber = ParagraphDFH.Paragraph
  readonly elementType = BlockElementType.Paragraph
  /**
   * Whether the paragraph belongs to a text document or one of its text boxes. False in charts, and in shapes, tables
   * and cells of presentations and spreadsheets.
   */
  isInDocument: boolean
  /** The paragraph's own formatting. The recorded setters replace the whole object. */
  pr: Readonly<CParagraphProps> = noParagraphProps
  /** Formatting of the paragraph mark, which text typed at the end inherits. */
  markPr: Readonly<CRunProps> = noRunProps
  /** Properties of the section that ends with the paragraph. */
  sectPr: SectionProps | undefined = undefined

  private readonly items: ParagraphItem[] = []
  /** Items of the paragraph. Changed by `paragraphItems`. */
  readonly content: readonly ParagraphItem[] = this.items
  readonly cursor = new CParagraphCursor()
  readonly selection = new CParagraphSelection()
  /** Whether commands apply to the whole paragraph instead of the selection. */
  applyToAll = false
  /** Level of the bullet in presentations, from 0 to 8. */
  presentationLevel = 0
  /**
   * Whether the paragraph contains, or once contained, a field or a drawing, whose text can have fields. Set by these.
   */
  mayHaveFields = false
  /** Search results by their ids. */
  readonly searchResults = new Map<string, SearchResult>()
  /** Parts of the paragraph, one for each column that it is in. Empty before the first layout. */
  readonly parts: ParagraphPart[] = []
  /** Lines of the last layout, in all parts. */
  readonly lines: CParagraphLine[] = []
  /** State that the layout keeps, so that it can update the lines quickly. */
  layoutMemory: LayoutMemory | undefined = undefined
  /** The number or bullet of the paragraph. Undefined outside of lists, and before the first layout. */
  listMarker: ParagraphMarker | undefined = undefined
  /** Number of the first line minus 1, or undefined if the paragraph's lines have no numbers. */
  lineNumberStart: number | undefined = undefined
  /** Index of the first line that has to be laid out again, or Infinity if there is none. */
  firstChangedLine = 0

  constructor(parent?: ParagraphContainer, options: { readonly isInDocument?: boolean; readonly id?: string } = {}) {
    super(parent, options.id)
    this.isInDocument = options.isInDocument ?? true
    // A paragraph with an id is being read and gets its items later.
    if (options.id === undefined) this.addEndRun()
    const isShared = !coEditing.isSingleUser() && !coEditing.isFastMode()
    if (this.isInDocument && isShared && history.isOn() && !objectRegistry.isLoading) {
      this.lock.acquire(LockType.Mine, trackChanges.userId)
    }
  }

  private addEndRun(): void {
    const run = new CTextRun(this)
    run.fill([new CParagraphEndMark()])
    this.putIn(0, [run])
  }

  /** Adds the items of a new paragraph, before any recorded change refers to it. */
  fill(items: readonly ParagraphItem[]): void {
    this.putIn(this.content.length - 1, items)
  }

  /**
   * Inserts items without recording the change. Only for `paragraphItems`, which records it, and for new paragraphs.
   */
  putIn(position: number, added: readonly ParagraphItem[]): void {
    insertAt(this.items, position, added)
    for (const item of added) {
      item.setParagraph(this)
      item.setParent(this)
    }
  }

  /** Removes items and returns how many there were. Only called by `paragraphItems`, which records the change. */
  takeOut(position: number, count: number): number {
    const removed = this.items.splice(position, count)
    for (const item of removed) {
      // The selection belongs to the paragraph, so removed items lose theirs.
      item.removeSelection()
      item.setParent(undefined)
      item.setParagraph(undefined)
    }
    return removed.length
  }

  /** Whether the paragraph contains nothing but the end mark. */
  isEmpty(ignored?: IgnoredContent): boolean {
    return this.content.every(item => item.isEmpty({ ...ignored, endMark: true }))
  }

  /** Typing rules of the innermost content control around the paragraph. */
  get typingRules(): TypingRules | undefined {
    return this.controls.at(-1)?.typingRules
  }

  get textForm(): TextForm | undefined {
    return this.parent?.textForm
  }

  onItemChanged(_item: ParagraphItem, line: number): void {
    this.onContentChanged(line)
  }

  /** Called after every change of text or formatting. The paragraph is laid out again from this line on. */
  onContentChanged(line = 0): void {
    this.firstChangedLine = Math.min(this.firstChangedLine, line)
    // A change by another user can make the search results wrong.
    if (coEditing.isLoadingChanges()) this.clearSearchResults()
    tellTextListeners(this)
    this.parent?.onElementChanged(this)
  }

  clearSearchResults(): void {
    for (const { start, end } of this.searchResults.values()) {
      start.release()
      end.release()
    }
    this.searchResults.clear()
  }

  // Members for styles, lists and the undo history

  get styleId(): string | undefined {
    return this.pr.PStyle
  }

  /** The list of the paragraph, set directly or by its style. */
  get numPr(): Readonly<CListRef> | undefined {
    return compiledProps(this).ParaPr.NumPr
  }

  /** The list before a tracked change, or the current one if there was none. */
  get numPrBefore(): Readonly<CListRef> | undefined {
    const { numPr } = this
    const before = this.pr.PrChange && surroundingsOf(this).paragraph(this.pr.PrChange.before).ParaPr.NumPr
    return !this.pr.PrChange || (numPr && before?.isEqual(numPr)) ? numPr : before
  }

  get listLevel(): ListLevel | undefined {
    const { NumId: listId, Lvl: level } = this.numPr ?? {}
    return listId === undefined ? undefined : { listId, level }
  }

  /** How the paragraph was added or removed while changes were tracked. This is stored in the run with its end mark. */
  get reviewInfo(): Readonly<CReviewInfo> | undefined {
    const end = this.content.at(-1)
    return end && isTextRun(end) ? end.reviewInfo : undefined
  }

  /** Whether the paragraph only ends a section. */
  get isEmptySectionEnd(): boolean {
    return this.sectPr !== undefined && this.isEmpty()
  }

  setNumPr(listId: string | null, level?: number): void {
    setNumPr(this, listId, level)
  }

  setParagraphStyle(styleId: string): void {
    setParagraphStyle(this, styleId)
  }

  getSourceRunProps(): Readonly<CRunProps> {
    return getDirectRunProps(this)
  }

  // Record of a new paragraph, for other users

  writeRecord(stream: MemoryStream): void {
    stream.writeBool(this.isInDocument)
    this.pr.write(stream)
    this.markPr.write(stream)
    objectRegistry.writeReferences(stream, this.content)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.isInDocument = stream.readBool()
    this.pr = new CParagraphProps().read(stream).share()
    this.markPr = new CRunProps().read(stream).share()
    for (const item of objectRegistry.readReferences(stream)) {
      if (isParagraphItem(item) && !item.parent) this.putIn(this.content.length, [item])
    }
  }
}

registerObjectClass(ParagraphDFH.Paragraph, id => new CParagraph(undefined, { id }))
