import { fieldChanges } from '../fields/field-changes'
import { drawingChanges, drawnParagraphs } from './drawn-texts'
import { noteChanges } from './note-references'
import { RunDFH } from './run-dfh'
import './simple-elements'
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { insertAt } from '../../../common/base/history/content-change'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { RecordedObject } from '../../../common/base/object-registry'
import {
  RunElementKind,
  type Direction,
  type IgnoredContent,
  type ParagraphItem,
  type SplitRun,
} from '../item-contract'
import type { CParagraphContentPos } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { CRunProps, type RunPropsRequest } from '../props/run-props'
import type { CCollabMarks } from './collab-marks'
import { elementForm } from './element-registry'
import { CParagraphItemBase } from './paragraph-item-base'
import { copyRun, type CopyOptions } from './run-copy'
import { noRunProps } from './recorded-run-props'
import type { CRunElement } from './run-element'
import { applyRunProps, stepRunFontSize } from './run-formatting'
import { reviewInfoOfNewText } from './run-review'
import { collectText, isRunEmpty, isRunSelectedAll, type TextRequest } from './run-text'

/**
 * Consecutive elements of a text that have the same formatting. All text is stored in runs. Positions are counted from
 * 0, before the first element, to the number of elements.
 */
export class CTextRun extends CParagraphItemBase implements ParagraphItem, RecordedObject {
  readonly itemKind = 'run'
  readonly classNumber = RunDFH.Run
  /** The run's own formatting. The recorded setters replace the whole record. */
  pr: Readonly<CRunProps> = noRunProps
  /** Whether the text was added or removed while changes were tracked, and by whom. Undefined for other text. */
  reviewInfo: Readonly<CReviewInfo> | undefined
  private readonly ownElements: CRunElement[] = []
  /** Elements of the run. Use `runElements` to add and remove them. */
  readonly elements: readonly CRunElement[] = this.ownElements

  cursor = 0
  isSelected = false
  /** Start of the selection. It is after `selectionEnd` if the selection was made backwards. */
  selectionStart = 0
  selectionEnd = 0

  /** Start of the elements that have changed since the last layout, or -1 if none have. */
  changedStart = -1
  /** End of the elements that have changed since the last layout, exclusive. */
  changedEnd = -1
  /** Properties with which the text was last measured. */
  measuredProps: Readonly<CRunProps> | undefined = undefined
  /** Whether the run is in a table of contents, as the last layout found out. */
  isInContents = false
  /** Ranges that other users have changed. */
  collabMarks: CCollabMarks | undefined = undefined
  /** Whether the run contains, or once contained, a reference to a note or the number inside one. */
  holdsNotes = false
  /** Whether the run contains, or once contained, a drawing. */
  holdsDrawings = false
  /** Whether the run contains, or once contained, a field character or a part of a field's instruction. */
  holdsFields = false
  /** Data of a run in an equation. Undefined in ordinary text. */
  math: MathRunPart | undefined = undefined

  constructor(paragraph?: CParagraph, id?: string) {
    super(id)
    this.paragraph = paragraph
    this.reviewInfo = reviewInfoOfNewText(paragraph)
  }

  override setParagraph(paragraph: CParagraph | undefined): void {
    super.setParagraph(paragraph)
    // The text may have been laid out in another paragraph meanwhile.
    this.measuredProps = undefined
    if (this.holdsNotes) noteChanges.count++
    if (this.holdsDrawings) drawingChanges.count++
    if (this.holdsFields) fieldChanges.count++
    if (paragraph && (this.holdsFields || this.holdsDrawings)) paragraph.mayHaveFields = true
  }

  get reviewType(): ReviewType {
    return this.reviewInfo?.Type ?? ReviewType.Common
  }

  /**
   * Called before the run is removed from the paragraph permanently. Prepares the content of its drawings in the same
   * way.
   */
  prepareForDeletion(): void {
    for (const { content } of drawnParagraphs(this)) for (const item of content.slice()) item.prepareForDeletion?.()
  }

  /**
   * Creates an empty run of the same kind, formatting and review state in the same paragraph. `hasStart` says that it
   * will have the first element of this run.
   */
  createAlike(hasStart = false): CTextRun {
    const run = new CTextRun(this.paragraph)
    run.pr = this.pr
    run.reviewInfo = this.reviewInfo
    run.math = this.math?.copy(hasStart)
    return run
  }

  /** Whether the runs can be joined, because they have the same formatting and review state. False in equations. */
  looksLike({ pr, reviewInfo, math }: CTextRun): boolean {
    const isSameReview =
      this.reviewInfo && reviewInfo ? this.reviewInfo.isEqual(reviewInfo) : this.reviewInfo === reviewInfo
    const isSameLook = this.pr.isEqual(pr, true) && this.pr.unread === pr.unread
    return isSameReview && isSameLook && !this.math && !math
  }

  /** Whether this is the last run of a paragraph, which contains its end mark. */
  holdsEndMark(): boolean {
    return this.elements.at(-1)?.kind === RunElementKind.ParagraphEnd
  }

  /** Last position at which text can be inserted. */
  get lastPosition(): number {
    return this.holdsEndMark() ? this.elements.length - 1 : this.elements.length
  }

  // Cursor and selection

  canHoldCursor(): boolean {
    return true
  }

  isCursorAtStart(): boolean {
    return this.cursor <= 0
  }

  isCursorAtEnd(): boolean {
    return this.cursor >= this.lastPosition
  }

  moveCursorToStart(): void {
    this.cursor = 0
  }

  moveCursorToEnd(selectFromEnd = false): void {
    this.cursor = this.lastPosition
    if (selectFromEnd) this.select(this.cursor, this.cursor)
  }

  getContentPos(
    which: 'cursor' | 'selectionStart' | 'selectionEnd',
    position: CParagraphContentPos,
    level: number,
  ): void {
    position.update(this[which], level)
  }

  setContentPos(position: CParagraphContentPos, level: number): void {
    this.cursor = Math.max(0, Math.min(position.get(level), this.lastPosition))
  }

  getStartPos(position: CParagraphContentPos, level: number): void {
    position.update(0, level)
  }

  getEndPos(position: CParagraphContentPos, level: number): void {
    position.update(this.lastPosition, level)
  }

  setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void {
    this.select(start.get(level), end.get(level))
  }

  /** Selects the elements between two positions. `start` can be after `end`. */
  select(start: number, end: number): void {
    this.isSelected = true
    this.selectionStart = this.clamp(start)
    this.selectionEnd = this.clamp(end)
  }

  selectAll(direction: Direction): void {
    if (direction > 0) this.select(0, this.elements.length)
    else this.select(this.elements.length, 0)
  }

  removeSelection(): void {
    this.isSelected = false
    this.selectionStart = this.selectionEnd = 0
  }

  isSelectionEmpty(): boolean {
    return !this.isSelected || this.selectionStart === this.selectionEnd
  }

  /**
   * Returns the selected range, with its start first. With `all`, returns the whole run; without a selection, an empty
   * range.
   */
  getSelectedRange(all = false): readonly [start: number, end: number] {
    if (all) return [0, this.elements.length]
    if (!this.isSelected) return [0, 0]
    const { selectionStart, selectionEnd } = this
    return selectionStart <= selectionEnd ? [selectionStart, selectionEnd] : [selectionEnd, selectionStart]
  }

  private clamp(position: number): number {
    return Math.max(0, Math.min(position, this.elements.length))
  }

  // Reactions to changes

  /** Marks a range of elements to be measured again. The range is empty where elements were removed. */
  markChanged(start: number, end: number): void {
    this.changedStart = this.changedStart < 0 ? start : Math.min(this.changedStart, start)
    this.changedEnd = Math.max(this.changedEnd, end)
  }

  /** Called after every change of the elements. */
  onContentChanged(): void {
    // In a comb, every character can move the others.
    if (this.parent?.textForm?.isComb) this.markChanged(0, this.elements.length)
    this.parent?.onItemChanged(this, Math.max(this.startLine, 0) + this.lineRanges.changedLineOf(this.changedStart))
  }

  /** Called after every change of the formatting. */
  onFormattingChanged(): void {
    this.markChanged(0, this.elements.length)
    this.onContentChanged()
  }

  // Content and formatting

  /** Adds elements to a new run. Nothing is recorded, because no change refers to the run yet. */
  fill(elements: readonly CRunElement[]): void {
    this.putIn(this.elements.length, elements)
    this.markChanged(0, this.elements.length)
  }

  /** Inserts elements. Only for `runElements`, which records the change. */
  putIn(position: number, added: readonly CRunElement[]): void {
    insertAt(this.ownElements, position, added)
    for (const element of added) element.onInserted?.(this)
  }

  /** Removes elements and returns their number. Only for `runElements`, which records the change. */
  takeOut(position: number, count: number): number {
    const removed = this.ownElements.slice(position, position + count)
    for (const element of removed) element.onRemoved?.()
    this.ownElements.splice(position, removed.length)
    return removed.length
  }

  /** Replaces an element with its layout result. Nothing is recorded, because the text stays the same. */
  putLaidOut(position: number, element: CRunElement): void {
    this.ownElements[position] = element
  }

  isEmpty(ignored?: IgnoredContent): boolean {
    return isRunEmpty(this, ignored)
  }

  isSelectedAll(ignored?: IgnoredContent): boolean {
    return isRunSelectedAll(this, ignored)
  }

  applyRunProps(request: RunPropsRequest, toAll = false): SplitRun | undefined {
    return applyRunProps(this, request, toAll)
  }

  stepFontSize(increase: boolean, toAll = false): SplitRun | undefined {
    return stepRunFontSize(this, increase, toAll)
  }

  getDirectRunProps(): Readonly<CRunProps> {
    return this.pr
  }

  collectText(request: TextRequest): void {
    collectText(this, request)
  }

  copy(options: CopyOptions): CTextRun | undefined {
    return copyRun(this, options)
  }

  // What is sent to other users for a new run

  writeRecord(stream: MemoryStream): void {
    stream.writeBool(this.math !== undefined)
    this.math?.write(stream)
    this.pr.write(stream)
    stream.writeBool(this.reviewInfo === undefined)
    this.reviewInfo?.write(stream)
    stream.writeInt32(this.elements.length)
    for (const element of this.elements) elementForm.write(stream, element)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.math = stream.readBool() ? createMathPart()?.read(stream) : undefined
    this.pr = new CRunProps().read(stream).share()
    this.reviewInfo = stream.readBool() ? undefined : new CReviewInfo().read(stream).share()
    const elements: CRunElement[] = []
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const element = elementForm.read(stream)
      if (element) elements.push(element)
    }
    this.fill(elements)
  }
}

registerObjectClass(RunDFH.Run, id => new CTextRun(undefined, id))

/** Data of a run in an equation. */
export interface MathRunPart {
  /** Returns a copy for another run. Only the run with the start of the text has a line break before it. */
  copy(hasStart: boolean): MathRunPart
  /** Removes what belongs to the start of the run, because the start was removed or is in another run now. */
  releaseStart(run: CTextRun): void
  /** Returns the element for a character, or undefined if equations can't contain it. */
  createText(codePoint: number): CRunElement | undefined
  /** Returns the equation's element for an element of ordinary text, or undefined if there is none. */
  convert(element: CRunElement): CRunElement | undefined
  write(stream: MemoryStream): void
  /** Reads the data into this object and returns it. */
  read(stream: BinaryStreamReader): MathRunPart
}

/**
 * Creates the data of a run in an equation, into which the stored data is then read. Returns undefined if equations
 * aren't supported.
 */
let createMathPart: () => MathRunPart | undefined = () => undefined

/** Registers how the data of runs in equations is created. */
export function registerMathRuns(create: () => MathRunPart): void {
  createMathPart = create
}
