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
import type { CParagraphLine, CParagraphPage, ParagraphMarker } from '../layout/layout-records'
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

/** Where the cursor stands. Positions are in mm on the page. */
export class CParagraphCursor {
  x = 0
  y = 0
  /** Of the item that holds the cursor. */
  index = 0
  /** -1 while they are not known. */
  line = -1
  range = -1
  /** What moves up and down keep. */
  realX = 0
  realY = 0
  page = 0
}

export class CParagraphSelection {
  isUsed = false
  /** It is being made with the pointer. */
  isInProgress = false
  /** The items that hold its ends; `start` is the larger one when it was made backwards. */
  start = 0
  end = 0
  /** The pointer has pressed beyond the text: the end mark can be selected from there. */
  startsBehindMark = false
  /** The list marker is selected, not the text. */
  isListMarker = false
  /** The lines in which the ends are shown, since the end of one line is the start of the next; -1 while they are not known. */
  startLine = -1
  startRange = -1
  endLine = -1
  endRange = -1
}

/** A place in the text where a search has found something. */
export interface SearchResult {
  readonly start: CParagraphNearPos
  readonly end: CParagraphNearPos
}

/**
 * The one paragraph of all texts. It consists of items: text runs, the containers inside a paragraph, equations and marks.
 * The last one is a run that holds the end mark, and beside every item that is no run stands one. The work on paragraphs
 * stands in the modules beside this one, as functions that take the paragraph first.
 */
export class CParagraph
  extends CDocElementBase
  implements ItemParent, RecordedObject, StyledParagraph, NumberedParagraph, HeadingParagraph, StyleSource
{
  readonly classNumber = ParagraphDFH.Paragraph
  readonly elementType = BlockElementType.Paragraph
  /** False in shapes, slides, charts and cells. */
  isInDocument: boolean
  /** The paragraph's own formatting. The recorded setters put another record here. */
  pr: Readonly<CParagraphProps> = noParagraphProps
  /** The formatting of the paragraph mark, which text that is typed at the end takes over. */
  markPr: Readonly<CRunProps> = noRunProps
  /** The properties of the section that ends here. */
  sectPr: SectionProps | undefined = undefined

  private readonly items: ParagraphItem[] = []
  /** `paragraphItems` adds and removes them. */
  readonly content: readonly ParagraphItem[] = this.items
  readonly cursor = new CParagraphCursor()
  readonly selection = new CParagraphSelection()
  /** While it is set, commands apply to the whole paragraph, whatever is selected. */
  applyToAll = false
  /** In presentations: the level of the bullet, from 0 to 8. */
  presentationLevel = 0
  /** By the number of the result. */
  readonly searchResults = new Map<string, SearchResult>()
  /** What layout has made of the paragraph; empty before. Lines are counted over all pages. */
  readonly pages: CParagraphPage[] = []
  readonly lines: CParagraphLine[] = []
  /** What layout keeps to bring the lines up to date with little work. */
  layoutMemory: LayoutMemory | undefined = undefined
  /** Undefined outside of lists, and before the first layout. */
  listMarker: ParagraphMarker | undefined = undefined
  /** How many numbered lines stand before the first one. Undefined while its lines have no numbers. */
  lineNumberStart: number | undefined = undefined
  /** The first line that has to be laid out again; `Infinity` when none has. */
  firstChangedLine = 0

  constructor(parent?: ParagraphContainer, options: { readonly isInDocument?: boolean; readonly id?: string } = {}) {
    super(parent, options.id)
    this.isInDocument = options.isInDocument ?? true
    // One with an id is read, and gets its items then.
    if (options.id === undefined) this.addEndRun()
    const isShared = !coEditing.isSingleUser() && !coEditing.isFastMode()
    if (this.isInDocument && isShared && history.isOn() && !objectRegistry.isLoading) {
      this.lock.take(LockType.Mine, trackChanges.userId)
    }
  }

  private addEndRun(): void {
    const run = new CTextRun(this)
    run.fill([new CParagraphEndMark()])
    this.putIn(0, [run])
  }

  /** Gives a new paragraph its items, before any change names it. */
  fill(items: readonly ParagraphItem[]): void {
    this.putIn(this.content.length - 1, items)
  }

  /** Only for `paragraphItems`, which records it. */
  putIn(position: number, added: readonly ParagraphItem[]): void {
    insertAt(this.items, position, added)
    for (const item of added) {
      item.setParagraph(this)
      item.setParent(this)
    }
  }

  /** Only for `paragraphItems`, which records it. Answers how many items there were to remove. */
  takeOut(position: number, count: number): number {
    const removed = this.items.splice(position, count)
    for (const item of removed) {
      // The selection is that of the paragraph.
      item.removeSelection()
      item.setParent(undefined)
      item.setParagraph(undefined)
    }
    return removed.length
  }

  /** There is nothing but the end mark. */
  isEmpty(ignored?: IgnoredContent): boolean {
    return this.content.every(item => item.isEmpty({ ...ignored, endMark: true }))
  }

  /** Those of the innermost content control around the paragraph. */
  get typingRules(): TypingRules | undefined {
    return this.controls.at(-1)?.typingRules
  }

  get textForm(): TextForm | undefined {
    return this.parent?.textForm
  }

  onItemChanged(_item: ParagraphItem, line: number): void {
    this.onContentChanged(line)
  }

  /** Follows every change of text or formatting: the paragraph is laid out again from that line on. */
  onContentChanged(line = 0): void {
    this.firstChangedLine = Math.min(this.firstChangedLine, line)
    // What a search has found may read differently now.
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

  // What styles, lists and the history ask

  get styleId(): string | undefined {
    return this.pr.PStyle
  }

  /** The list that the paragraph stands in, by itself or by its style. */
  get numPr(): Readonly<CListRef> | undefined {
    return compiledProps(this).ParaPr.NumPr
  }

  /** The same before a tracked change. */
  get numPrBefore(): Readonly<CListRef> | undefined {
    const { numPr } = this
    const before = this.pr.PrChange && surroundingsOf(this).paragraph(this.pr.PrChange.before).ParaPr.NumPr
    return !this.pr.PrChange || (numPr && before?.isEqual(numPr)) ? numPr : before
  }

  get listLevel(): ListLevel | undefined {
    const { NumId: listId, Lvl: level } = this.numPr ?? {}
    return listId === undefined ? undefined : { listId, level }
  }

  /** How the paragraph was added or removed: its end mark tells. */
  get reviewInfo(): Readonly<CReviewInfo> | undefined {
    const end = this.content.at(-1)
    return end && isTextRun(end) ? end.reviewInfo : undefined
  }

  /** It is there only for the end of a section. */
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

  /** Something under the paragraph's formatting has changed. */
  refreshCompiledProps(): void {
    this.onContentChanged()
  }

  // What other instances get of a new paragraph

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
