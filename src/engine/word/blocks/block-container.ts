import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { insertAt } from '../../common/base/history/content-change'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject, type RegisteredObject } from '../../common/base/object-registry'
import type { RGBA } from '../../common/drawing/format/rgba'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { ViewPort } from '../../common/page/view-port'
import type { BlockElement } from '../text/block-element'
import type { LineInterval, ParagraphContainer, TextForm } from '../text/item-contract'
import { noEndInfo, type Bounds, type CParagraphEndInfo, type ProposedLine } from '../text/layout/layout-records'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import type { TextPlace } from '../text/cursor/text-walk'
import type { CReviewInfo } from '../text/props/review-info'
import { CompatibilityMode } from '../text/props/text-constants'
import type { CTextRun } from '../text/run/text-run'
import { BlockDFH } from './block-dfh'
import { BulletNumbers } from './bullet-numbers'
import { pageOfA4, type ContainerDocument, type ContainerOwner, type NoteRoom, type PageFrame } from './container-owner'
import type { ContainerColumn, ColumnClip } from './container-column'
import { selectMarkers } from './container-selection'
import { ContainerCursor, ContainerSelection } from './cursor-records'
import { frameIntervals } from './frame-groups'
import { ContainerListNumbers } from './list-numbers'
import { transformOf } from './text-transform'
import type { MarkerNumbers } from '../text/numbering/numbering-calc'

export interface ContainerOptions {
  /** Area of the text, in mm. If a value isn't finite, an A4 page is used. */
  readonly frame?: PageFrame
  /** Stored in records and copies of the container, but without any effect here. */
  readonly split?: boolean
  /** Whether text in the container ignores floating objects instead of flowing around them. */
  readonly noInnerWrap?: boolean
  /**
   * Whether this is the text of a slide, a sheet, or a shape on one, or of a diagram or chart anywhere. It contains
   * only paragraphs, except that the text of a table frame is its table.
   */
  readonly presentation?: boolean
  /** Id of a container that is read from a stream. Such a container has no elements at first. */
  readonly id?: string
  /** Whether the container has no paragraph at first, because the caller adds its elements. */
  readonly isEmpty?: boolean
}

/**
 * Text of a document, a cell, a header, a note, a shape or a comment. It consists of one or more paragraphs and tables,
 * one below the other. The container stores its cursor and selection as indexes of elements; each element stores the
 * position inside itself. Most functions are in the other modules of this folder, and take the container as their first
 * parameter.
 */
export class CBlockContainer implements ParagraphContainer, RecordedObject {
  readonly classNumber: number = BlockDFH.Container
  readonly isBlockContainer = true
  readonly id: string
  owner: ContainerOwner | undefined
  x: number
  y: number
  xLimit: number
  yLimit: number
  /** Page of the document on which the container begins. */
  startPage = 0
  startColumn = 0
  columnsCount = 1
  /** Stored in records and copies, but without any effect here. */
  split: boolean
  noInnerWrap: boolean
  presentation: boolean

  private readonly elements: BlockElement[]
  /** Elements of the text. Use `addElements` and `removeElements` to change them. */
  readonly content: readonly BlockElement[]
  readonly cursor = new ContainerCursor()
  readonly selection = new ContainerSelection()
  /** Whether commands apply to the whole text, regardless of the selection. */
  applyToAll = false
  /** Transformation from the text of a rotated cell to the text that contains its table. Undefined for other texts. */
  cellTransform: Matrix2D | undefined = undefined
  /** Transformation from the text of a drawing to the page. Undefined for all other texts. */
  private drawingTransform: Matrix2D | undefined = undefined
  /** Whether `transform` makes the text vertical, with East Asian letters that stay upright. */
  hasUprightLetters = false
  /** Index of the column with the cursor. */
  currentColumn = 0

  /** Result of the layout. Empty before the first layout. */
  columns: ContainerColumn[] = noColumns
  /** Visible area of each column, if it is smaller than the column. Undefined if no column is cut off. */
  columnClips: readonly (ColumnClip | undefined)[] | undefined = undefined
  /** Whether the layout is up to date. */
  isRecalculated = false
  /** Index of the first element that needs a new layout, or `Infinity` if none does. */
  firstChanged = 0
  /** Number of elements after the last changed one whose layout is still valid. They can only move up or down. */
  unchangedAtEnd = 0
  /** Whether the text of a frame is being laid out, which has no objects beside it. */
  isFillingFrame = false
  /** Elements that have reported a change. Undefined if there are none. */
  changedElements: Set<CDocElementBase> | undefined = undefined

  /** Counts the list numbers of this text, unless its owner or an outer text does so. */
  private listNumbers: ContainerListNumbers | BulletNumbers | undefined = undefined

  constructor(owner?: ContainerOwner, options: ContainerOptions = {}) {
    const {
      frame = pageOfA4,
      split = false,
      noInnerWrap = false,
      presentation = false,
      id,
      isEmpty = id !== undefined,
    } = options
    this.id = id ?? objectRegistry.newId()
    this.owner = owner
    const { x, y, xLimit, yLimit } = hasFiniteEdges(frame) ? frame : pageOfA4
    this.x = x
    this.y = y
    this.xLimit = xLimit
    this.yLimit = yLimit
    this.split = split
    this.noInnerWrap = noInnerWrap
    this.presentation = presentation
    // An array literal has no spare capacity. This saves memory, because a table has one array for each cell.
    this.content = this.elements = isEmpty ? [] : [this.createOnlyParagraph()]
    this.link(0, this.elements.length)
    objectRegistry.register(this)
  }

  /** Creates the paragraph of a new text. Its mark is no tracked change, because no text is without one. */
  private createOnlyParagraph(): CParagraph {
    const paragraph = this.createParagraph()
    const markRun = endRunOf(paragraph)
    if (markRun) markRun.reviewInfo = undefined
    return paragraph
  }

  /** Creates an empty paragraph for this container, without inserting it. */
  createParagraph(): CParagraph {
    return new CParagraph(this, { isInDocument: !this.presentation })
  }

  /**
   * Inserts elements and updates their neighbours. Only for the recorded list in `container-content`, and for new
   * containers that no change refers to yet.
   */
  putIn(position: number, added: readonly BlockElement[]): void {
    insertAt(this.elements, position, added)
    const { revisions } = this.document ?? {}
    for (const element of added) {
      element.parent = this
      revisions?.elementChanged(element)
    }
    this.link(position, added.length)
  }

  /** Removes elements and returns them. */
  takeOut(position: number, count: number): readonly BlockElement[] {
    const removed = this.elements.splice(position, count)
    // Removed elements keep their index, so that cursors can return to their former place.
    for (const element of removed) element.previous = element.next = element.parent = undefined
    this.link(position, 0)
    return removed
  }

  private link(position: number, count: number): void {
    const { elements } = this
    for (let i = position; i < elements.length; i++) elements[i]!.index = i
    for (let i = Math.max(position - 1, 0); i <= Math.min(position + count, elements.length - 1); i++) {
      const element = elements[i]!
      element.previous = elements[i - 1]
      element.next = elements[i + 1]
    }
  }

  // Place of the container

  get outerContainer(): CBlockContainer | undefined {
    return this.owner?.outerContainer
  }

  get viewPort(): ViewPort | undefined {
    return this.owner?.viewPort ?? this.outerContainer?.viewPort ?? this.document?.viewPort
  }

  get document(): ContainerDocument | undefined {
    return this.owner?.document ?? this.outerContainer?.document
  }

  get surroundings(): TextSurroundings | undefined {
    return this.owner?.surroundings ?? this.outerContainer?.surroundings ?? this.document?.surroundings
  }

  /** Returns the page of the document that contains a column of the container. */
  pageOfColumn(column: number): number {
    return this.owner?.pageOfColumn?.(column) ?? this.startPage + column
  }

  getHeaderFooterKind(): 'header' | 'footer' | undefined {
    const kind = this.owner?.containerKind
    return kind === 'header' || kind === 'footer' ? kind : this.outerContainer?.getHeaderFooterKind()
  }

  isInNote(): boolean {
    return this.owner?.containerKind === 'note' || this.outerContainer?.isInNote() === true
  }

  isInShape(): boolean {
    return this.owner?.containerKind === 'shape' || this.outerContainer?.isInShape() === true
  }

  isLastCellOfRow(): boolean | undefined {
    if (this.owner?.isLastCellOfRow) return this.owner.isLastCellOfRow()
    return this.owner?.containerKind === 'control' ? this.outerContainer?.isLastCellOfRow() : undefined
  }

  getCellBounds(page: number): readonly Bounds[] {
    return this.owner?.getCellBounds?.(page) ?? this.outerContainer?.getCellBounds(page) ?? []
  }

  get rowChange(): Readonly<CReviewInfo> | undefined {
    return this.outerContainer?.rowChange ?? this.owner?.rowChange
  }

  get isFixedForm(): boolean {
    return this.owner?.isFixedForm === true
  }

  get textForm(): TextForm | undefined {
    return this.owner?.textForm
  }

  get holder(): CTextRun | undefined {
    return this.owner?.holder ?? this.outerContainer?.holder
  }

  get docPartGallery(): string | undefined {
    return this.owner?.docPartGallery ?? this.outerContainer?.docPartGallery
  }

  get textBackground(): Readonly<RGBA> | undefined {
    return this.owner?.textBackground ?? this.outerContainer?.textBackground ?? this.document?.pageColor
  }

  /** Transformation from the text to the page, if the text is rotated or moved as a whole. */
  get transform(): Matrix2D | undefined {
    const { cellTransform, drawingTransform } = this
    const outer = cellTransform && transformOf(this.outerContainer)
    return outer ? cellTransform.copy().multiply(outer) : (cellTransform ?? drawingTransform)
  }

  set transform(transform: Matrix2D | undefined) {
    this.drawingTransform = transform
  }

  get verticalTransform(): Readonly<Matrix2D> | undefined {
    if (!this.transform) return this.outerContainer?.verticalTransform
    return this.hasUprightLetters ? this.transform : undefined
  }

  getNoteReference(): TextPlace | undefined {
    return this.owner?.getNoteReference?.() ?? this.outerContainer?.getNoteReference()
  }

  // Information for the layout of paragraphs

  get compatibilityMode(): number | undefined {
    return this.document?.compatibilityMode
  }

  get defaultTab(): number | undefined {
    return this.document?.defaultTab
  }

  getFloatIntervals(line: Bounds, page: number, ignored?: readonly ParagraphContainer[]): readonly LineInterval[] {
    if (this.isFillingFrame) return []
    const frames = frameIntervals(this.columns.find(column => column.page === page)?.frames ?? [], line)
    const floating = this.getFloatsBeside(line, page, ignored)
    if (frames.length === 0) return floating
    return [...frames, ...floating].toSorted((a, b) => a.left - b.left)
  }

  private getFloatsBeside(
    line: Bounds,
    page: number,
    ignored?: readonly ParagraphContainer[],
  ): readonly LineInterval[] {
    const { owner, document, outerContainer } = this
    // With the older layout rules, nothing floats beside the text of headers.
    const isOld = (this.compatibilityMode ?? CompatibilityMode.Newest) < CompatibilityMode.Newest
    if (!owner || !document?.floats || this.noInnerWrap || (isOld && this.getHeaderFooterKind())) return []
    const holder = owner.containerKind === 'control' ? outerContainer : undefined
    return holder
      ? holder.getFloatsBeside(line, page, ignored)
      : document.floats.getIntervals(line, page, this, ignored)
  }

  acceptLine(line: ProposedLine): boolean {
    if (!this.isInMainText) return true
    const { turnedBox: box, document } = this
    if (!box) return document?.acceptLine?.(line) ?? true
    // In a rotated cell, the lines are side by side and all as long as the cell is high. None can move to the next
    // page, but their notes need space.
    if (line.notes.length > 0) document?.acceptLine?.({ ...line, left: box.x, right: box.xLimit, bottom: box.yLimit })
    return true
  }

  get noteRoom(): NoteRoom | undefined {
    const { noteRoom } = this.document ?? {}
    return noteRoom && this.isInMainText && !this.turnedBox ? noteRoom : undefined
  }

  /**
   * Whether the text is part of the document's main text. Headers, notes, repeated headings and text in shapes have
   * their own places.
   */
  private get isInMainText(): boolean {
    return !this.isRepeated && !this.isInNote() && !this.isInShape() && !this.getHeaderFooterKind()
  }

  private get turnedBox(): PageFrame | undefined {
    return this.owner?.turnedBox ?? this.outerContainer?.turnedBox
  }

  private get isRepeated(): boolean {
    return this.owner?.isRepeated ?? this.outerContainer?.isRepeated ?? false
  }

  getPrevElementEndInfo(_element: CDocElementBase): CParagraphEndInfo {
    return noEndInfo
  }

  getPageNumber(page: number): string {
    return this.document?.getPageNumber?.(page) ?? String(page + 1)
  }

  getPageCount(): number {
    return this.document?.getPageCount?.() ?? 1
  }

  /** Outer text whose list numbers continue in this one. Headers, notes and shapes have their own numbers. */
  private get countingText(): CBlockContainer | undefined {
    const { outerContainer, owner } = this
    const kind = owner?.containerKind
    return this.presentation || kind === 'shape' || kind === 'note' ? undefined : outerContainer
  }

  getNumbers(paragraph: CParagraph, which: keyof MarkerNumbers = 'current'): readonly number[] | undefined {
    const { countingText, owner } = this
    if (owner?.getNumbers) return owner.getNumbers(paragraph, which)
    if (countingText) return countingText.getNumbers(paragraph, which)
    this.listNumbers ??= this.presentation ? new BulletNumbers() : new ContainerListNumbers()
    return this.listNumbers.getNumbers(this, paragraph, which)
  }

  onListsChanged(from: CParagraph, listIds: ReadonlySet<string>): void {
    const { countingText, listNumbers } = this
    if (countingText) countingText.onListsChanged(from, listIds)
    else listNumbers?.forget(from)
  }

  /** Called when a paragraph has changed, perhaps in a way that affects list numbers. */
  noticeParagraph(paragraph: CParagraph): void {
    const { countingText, listNumbers } = this
    if (countingText) countingText.noticeParagraph(paragraph)
    else listNumbers?.notice(paragraph)
  }

  /**
   * Called when paragraphs were added or removed. `_inner` is the container inside this one where that happened, or
   * undefined if it happened in this one.
   */
  forgetListNumbers(_inner?: CBlockContainer): void {
    this.listNumbers?.forget()
    if (this.outerContainer) return this.outerContainer.forgetListNumbers(this)
    this.owner?.onElementsMoved?.()
  }

  /** Updates the list numbers before the layout, because changing one paragraph can affect the numbers of others. */
  updateListNumbers(): void {
    this.listNumbers?.update(this)
  }

  /** Selects the markers of all paragraphs at the same level of the list. */
  selectListItems(paragraph: CParagraph): void {
    selectMarkers(this, paragraph)
  }

  selectParagraphListMarker(paragraph: CParagraph): void {
    selectMarkers(this, paragraph, { isAlone: true })
  }

  // Changes

  /** Called when an element needs a new layout. */
  onElementChanged(element: CDocElementBase): void {
    // An element that was created for this container counts only when it has been inserted.
    if (this.content[element.index] !== element) return
    this.document?.revisions?.elementChanged(element)
    ;(this.changedElements ??= new Set()).add(element)
    if (element instanceof CParagraph) this.noticeParagraph(element)
    this.markChanged(element.index)
  }

  /**
   * Marks `count` elements from an index on as changed or removed. Notifies the owner, and through it all outer texts.
   */
  markChanged(index: number, count = 1): void {
    this.isRecalculated = false
    this.firstChanged = Math.min(this.firstChanged, Math.max(index, 0))
    this.unchangedAtEnd = Math.min(this.unchangedAtEnd, Math.max(this.content.length - index - count, 0))
    this.owner?.onContentChanged(this)
  }

  // What is sent to other users for a new container

  writeRecord(stream: MemoryStream): void {
    const { startPage, owner, noInnerWrap, split, presentation, content } = this
    stream.writeInt32(startPage)
    // The id of the owner is for owners that can exist before their text. Most others refer to their text themselves.
    stream.writeString(owner?.id ?? '')
    stream.writeBool(noInnerWrap)
    stream.writeBool(split)
    stream.writeBool(presentation)
    objectRegistry.writeReferences(stream, content)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.startPage = stream.readInt32()
    const owner = objectRegistry.get(stream.readString())
    if (owner && claimsContent(owner)) owner.claimContent(this)
    this.noInnerWrap = stream.readBool()
    this.split = stream.readBool()
    this.presentation = stream.readBool()
    const elements = objectRegistry.readReferences(stream).filter(isBlockElement)
    const free = [...new Set(elements)].filter(element => !isInText(element))
    this.putIn(0, free.length > 0 ? free : [this.createParagraph()])
  }
}

const noColumns: ContainerColumn[] = []

function hasFiniteEdges({ x, y, xLimit, yLimit }: PageFrame): boolean {
  return [x, y, xLimit, yLimit].every(Number.isFinite)
}

/** Owner that can exist before its text. */
interface ClaimingOwner extends RegisteredObject {
  claimContent(container: CBlockContainer): void
}

function claimsContent(object: RegisteredObject): object is ClaimingOwner {
  return 'claimContent' in object
}

export function isBlockElement(object: object): object is BlockElement {
  return 'elementType' in object
}

/** Whether a paragraph or table is in a text. A new one refers to a text before it is added. */
export function isInText(element: BlockElement): boolean {
  return containerOf(element.parent)?.content[element.index] === element
}

registerObjectClass(BlockDFH.Container, id => new CBlockContainer(undefined, { id }))
