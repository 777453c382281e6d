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
 * The elements of a text that stand in a row and have the same formatting. Every text ends in runs. Positions are
 * counted from 0, in front of the first element, to the number of elements.
 */
export class CTextRun extends CParagraphItemBase implements ParagraphItem, RecordedObject {
  readonly itemKind = 'run'
  readonly classNumber = RunDFH.Run
  /** The run's own formatting. The recorded setters put another record here. */
  pr: Readonly<CRunProps> = noRunProps
  /** Undefined for text that nobody added or removed while changes were tracked. */
  reviewInfo: Readonly<CReviewInfo> | undefined
  private readonly ownElements: CRunElement[] = []
  /** `runElements` adds and removes them. */
  readonly elements: readonly CRunElement[] = this.ownElements

  cursor = 0
  isSelected = false
  /** Behind `selectionEnd` when the selection was made backwards. */
  selectionStart = 0
  selectionEnd = 0

  /** What has changed since the last layout: the elements from here to `changedEnd`. -1: nothing has. */
  changedStart = -1
  changedEnd = -1
  /** What holds for the text as it was measured last. */
  measuredProps: Readonly<CRunProps> | undefined = undefined
  /** As layout has found it last: the run stands in a table of contents. */
  isInContents = false
  /** Where other users have changed the text. */
  collabMarks: CCollabMarks | undefined = undefined
  /** The sign of a note stands in it, or stood there. */
  holdsNotes = false
  /** A drawing stands in it, or stood there. */
  holdsDrawings = false
  /** What the run has as part of an equation; undefined in ordinary text. */
  math: MathRunPart | undefined = undefined

  constructor(paragraph?: CParagraph, id?: string) {
    super(id)
    this.paragraph = paragraph
    this.reviewInfo = reviewInfoOfNewText(paragraph)
  }

  override setParagraph(paragraph: CParagraph | undefined): void {
    super.setParagraph(paragraph)
    // Another paragraph may have put the text into lines of its own meanwhile.
    this.measuredProps = undefined
    if (this.holdsNotes) noteChanges.count++
    if (this.holdsDrawings) drawingChanges.count++
  }

  get reviewType(): ReviewType {
    return this.reviewInfo?.Type ?? ReviewType.Common
  }

  /** What stands in the texts of its drawings goes too. */
  prepareForDeletion(): void {
    for (const { content } of drawnParagraphs(this)) for (const item of content.slice()) item.prepareForDeletion?.()
  }

  /** An empty run of the same kind, with the same formatting and review state, in the same paragraph. */
  createAlike(): CTextRun {
    const run = new CTextRun(this.paragraph)
    run.pr = this.pr
    run.reviewInfo = this.reviewInfo
    run.math = this.math?.copy()
    return run
  }

  /** Both runs could be one. */
  looksLike({ pr, reviewInfo, math }: CTextRun): boolean {
    const isSameReview =
      this.reviewInfo && reviewInfo ? this.reviewInfo.isEqual(reviewInfo) : this.reviewInfo === reviewInfo
    return isSameReview && this.pr.isEqual(pr, true) && !this.math && !math
  }

  /** The last run of a paragraph. */
  holdsEndMark(): boolean {
    return this.elements.at(-1)?.kind === RunElementKind.ParagraphEnd
  }

  /** The last place where text can stand. */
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

  /** From one position to the other, which may come first. */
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

  /** The selection with its start first; everything with `all`, and nothing without a selection. */
  getSelectedRange(all = false): readonly [start: number, end: number] {
    if (all) return [0, this.elements.length]
    if (!this.isSelected) return [0, 0]
    const { selectionStart, selectionEnd } = this
    return selectionStart <= selectionEnd ? [selectionStart, selectionEnd] : [selectionEnd, selectionStart]
  }

  private clamp(position: number): number {
    return Math.max(0, Math.min(position, this.elements.length))
  }

  // What changes tell

  /** The elements of that range have to be measured again; an empty one is where some were removed. */
  markChanged(start: number, end: number): void {
    this.changedStart = this.changedStart < 0 ? start : Math.min(this.changedStart, start)
    this.changedEnd = Math.max(this.changedEnd, end)
  }

  /** Follows every change of the elements. */
  onContentChanged(): void {
    // In a comb, every character can push the others.
    if (this.parent?.textForm?.isComb) this.markChanged(0, this.elements.length)
    this.parent?.onItemChanged(this, Math.max(this.startLine, 0) + this.lineRanges.changedLineOf(this.changedStart))
  }

  /** Follows every change of the formatting. */
  onFormattingChanged(): void {
    this.markChanged(0, this.elements.length)
    this.onContentChanged()
  }

  // Content and formatting

  /** Gives a new run its elements, before any change names it. */
  fill(elements: readonly CRunElement[]): void {
    this.putIn(this.elements.length, elements)
    this.markChanged(0, this.elements.length)
  }

  /** Only for `runElements`, which records it. */
  putIn(position: number, added: readonly CRunElement[]): void {
    insertAt(this.ownElements, position, added)
    for (const element of added) element.onInserted?.(this)
  }

  /** Only for `runElements`, which records it. Answers how many elements there were to remove. */
  takeOut(position: number, count: number): number {
    const removed = this.ownElements.slice(position, position + count)
    for (const element of removed) element.onRemoved?.()
    this.ownElements.splice(position, removed.length)
    return removed.length
  }

  /** What layout has made of an element takes its place. Nothing is recorded: it is the same text. */
  putLook(position: number, element: CRunElement): void {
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

  // What other instances get of a new run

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

/** What a run has only as part of an equation. */
export interface MathRunPart {
  copy(): MathRunPart
  /** The element that stands for a character; undefined for what equations don't hold. */
  createText(codePoint: number): CRunElement | undefined
  /** What stands for an element of ordinary text; undefined where nothing does. */
  convert(element: CRunElement): CRunElement | undefined
  write(stream: MemoryStream): void
  /** Answers itself. */
  read(stream: BinaryStreamReader): MathRunPart
}

/** For a run that is read; undefined as long as there are no equations. */
let createMathPart: () => MathRunPart | undefined = () => undefined

/** The equations register here. */
export function registerMathRuns(create: () => MathRunPart): void {
  createMathPart = create
}
