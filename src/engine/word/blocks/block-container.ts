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
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import type { TextPlace } from '../text/cursor/text-walk'
import type { CReviewInfo } from '../text/props/review-info'
import { CompatibilityMode } from '../text/props/text-constants'
import type { CTextRun } from '../text/run/text-run'
import { BlockDFH } from './block-dfh'
import { BulletNumbers } from './bullet-numbers'
import { pageOfA4, type ContainerDocument, type ContainerOwner, type NoteRoom, type PageFrame } from './container-owner'
import type { ContainerPage, PageClip } from './container-page'
import { selectMarkers } from './container-selection'
import { ContainerCursor, ContainerSelection } from './cursor-records'
import { frameIntervals } from './frame-groups'
import { ContainerListNumbers } from './list-numbers'
import type { MarkerNumbers } from '../text/numbering/numbering-calc'

export interface ContainerOptions {
  /** In mm. What is not finite counts as a page of A4. */
  readonly frame?: PageFrame
  readonly split?: boolean
  /** Text in the container does not flow around floating objects. */
  readonly noInnerWrap?: boolean
  /** The text of slides and sheets, and of their shapes. */
  readonly presentation?: boolean
  /** Of a container that is read and gets its elements then. */
  readonly id?: string
}

/**
 * The text of a cell, a header, a note, a shape, a content control or a comment: paragraphs, tables and content controls one
 * below the other. There is always at least one. A container keeps indexes only; the place inside an element is the
 * element's own. The work stands in the modules beside this one, as functions that take the container first.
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
  /** The page of the document on which the container begins. */
  startPage = 0
  startColumn = 0
  columnsCount = 1
  split: boolean
  noInnerWrap: boolean
  presentation: boolean

  private readonly elements: BlockElement[]
  /** `addElement` and `removeElements` change it. */
  readonly content: readonly BlockElement[]
  readonly cursor = new ContainerCursor()
  readonly selection = new ContainerSelection()
  /** While it is set, commands apply to the whole text, whatever is selected. */
  applyToAll = false
  /** Leads from the text to the page when it is turned or moved as a whole. */
  transform: Matrix2D | undefined = undefined
  /** The container's page with the cursor. */
  currentPage = 0

  /** What layout has made of the text; empty before. */
  pages: ContainerPage[] = noPages
  pageClips: readonly (PageClip | undefined)[] | undefined = undefined
  /** Everything is laid out as it stands. */
  isRecalculated = false
  /** The first element that has to be laid out again; `Infinity` when none has. */
  firstChanged = 0
  /** So many elements behind the last changed one stand as they were laid out, at most higher or lower. */
  unchangedAtEnd = 0
  /** The text of a frame is being laid out: nothing stands beside it. */
  isFillingFrame = false
  /** Elements that say that they have changed. Undefined while there are none. */
  changedElements: Set<CDocElementBase> | undefined = undefined

  /** Only of a text that belongs to no document. */
  private listNumbers: ContainerListNumbers | BulletNumbers | undefined = undefined

  constructor(owner?: ContainerOwner, options: ContainerOptions = {}) {
    const { frame = pageOfA4, split = false, noInnerWrap = false, presentation = false, id } = options
    this.id = id ?? objectRegistry.newId()
    this.owner = owner
    const { x, y, xLimit, yLimit } = isFinite(frame) ? frame : pageOfA4
    this.x = x
    this.y = y
    this.xLimit = xLimit
    this.yLimit = yLimit
    this.split = split
    this.noInnerWrap = noInnerWrap
    this.presentation = presentation
    // Written as one, the array has no room to spare: a table has as many as cells.
    this.content = this.elements = id === undefined ? [this.createParagraph()] : []
    this.link(0, this.elements.length)
    objectRegistry.register(this)
  }

  /** An empty paragraph as they stand in this container; it stands nowhere yet. */
  createParagraph(): CParagraph {
    return new CParagraph(this, { isInDocument: !this.presentation })
  }

  /** Only for the recorded list in `container-content`, and for what no change knows yet. Keeps the neighbours right. */
  putIn(position: number, added: readonly BlockElement[]): void {
    insertAt(this.elements, position, added)
    const { revisions } = this.document ?? {}
    for (const element of added) {
      element.parent = this
      revisions?.elementChanged(element)
    }
    this.link(position, added.length)
  }

  /** Answers what was there to take out. */
  takeOut(position: number, count: number): readonly BlockElement[] {
    const removed = this.elements.splice(position, count)
    // The index stays: cursors that come back to a removed element go where it was.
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

  // Where the container stands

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

  /** The page of the document on which a page of the container stands. */
  absolutePage(page: number): number {
    return this.owner?.absolutePage?.(page) ?? this.startPage + page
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

  getNoteReference(): TextPlace | undefined {
    return this.owner?.getNoteReference?.() ?? this.outerContainer?.getNoteReference()
  }

  // What layout asks for a paragraph

  get compatibilityMode(): number | undefined {
    return this.document?.compatibilityMode
  }

  get defaultTab(): number | undefined {
    return this.document?.defaultTab
  }

  getFloatIntervals(line: Bounds, page: number, ignored?: readonly ParagraphContainer[]): readonly LineInterval[] {
    if (this.isFillingFrame) return []
    const frames = frameIntervals(this.pages.find(filled => filled.page === page)?.frames ?? [], line)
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
    // Documents with the older rules have nothing beside the text of headers.
    const isOld = (this.compatibilityMode ?? CompatibilityMode.Newest) < CompatibilityMode.Newest
    if (!owner || !document?.floats || this.noInnerWrap || (isOld && this.getHeaderFooterKind())) return []
    const holder = owner.containerKind === 'control' ? outerContainer : undefined
    return holder
      ? holder.getFloatsBeside(line, page, ignored)
      : document.floats.getIntervals(line, page, this, ignored)
  }

  acceptLine(line: ProposedLine): boolean {
    if (!this.standsInFlow) return true
    const { turnedBox: box, document } = this
    if (!box) return document?.acceptLine?.(line) ?? true
    // Its lines stand side by side, and all reach down the cell: none can move on, but their notes have to be placed.
    if (line.notes.length > 0) document?.acceptLine?.({ ...line, left: box.x, right: box.xLimit, bottom: box.yLimit })
    return true
  }

  get noteRoom(): NoteRoom | undefined {
    const { noteRoom } = this.document ?? {}
    return noteRoom && this.standsInFlow && !this.turnedBox ? noteRoom : undefined
  }

  /** Headers, notes, repeated headings and the text of shapes have places of their own. */
  private get standsInFlow(): boolean {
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

  /** The text around goes on with the lists in this one. Headers, notes and shapes count for themselves. */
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

  /** The paragraph has changed, perhaps in a way that counts for the numbers of lists. */
  noticeParagraph(paragraph: CParagraph): void {
    const { countingText, listNumbers } = this
    if (countingText) countingText.noticeParagraph(paragraph)
    else listNumbers?.notice(paragraph)
  }

  /** Paragraphs have come or gone; in a container inside of this one, unless that is missing. */
  forgetListNumbers(_inner?: CBlockContainer): void {
    this.listNumbers?.forget()
    if (this.outerContainer) return this.outerContainer.forgetListNumbers(this)
    this.owner?.onElementsMoved?.()
  }

  /** To be called before layout: paragraphs can have other numbers through a change of another one. */
  updateListNumbers(): void {
    this.listNumbers?.update(this)
  }

  /** The markers of all paragraphs that stand at the same level of the list. */
  selectListItems(paragraph: CParagraph): void {
    selectMarkers(this, paragraph)
  }

  selectParagraphListMarker(paragraph: CParagraph): void {
    selectMarkers(this, paragraph, { isAlone: true })
  }

  // Changes

  /** The element has to be laid out again. */
  onElementChanged(element: CDocElementBase): void {
    // One that is made for this container counts from when it comes in.
    if (this.content[element.index] !== element) return
    this.document?.revisions?.elementChanged(element)
    ;(this.changedElements ??= new Set()).add(element)
    if (element instanceof CParagraph) this.noticeParagraph(element)
    this.markChanged(element.index)
  }

  /** Elements from the index on have changed, or have gone from there. Everybody above hears of it. */
  markChanged(index: number, count = 1): void {
    this.isRecalculated = false
    this.firstChanged = Math.min(this.firstChanged, Math.max(index, 0))
    this.unchangedAtEnd = Math.min(this.unchangedAtEnd, Math.max(this.content.length - index - count, 0))
    this.owner?.onContentChanged(this)
  }

  // What other instances get of a new container

  writeRecord(stream: MemoryStream): void {
    const { startPage, owner, noInnerWrap, split, presentation, content } = this
    stream.writeInt32(startPage)
    // The owner names its text itself.
    stream.writeString(owner?.id ?? '')
    stream.writeBool(noInnerWrap)
    stream.writeBool(split)
    stream.writeBool(presentation)
    objectRegistry.writeReferences(stream, content)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.startPage = stream.readInt32()
    const owner = objectRegistry.get(stream.readString())
    if (owner && takesContent(owner)) owner.takeContent(this)
    this.noInnerWrap = stream.readBool()
    this.split = stream.readBool()
    this.presentation = stream.readBool()
    const elements = objectRegistry.readReferences(stream).filter(isBlockElement)
    const free = [...new Set(elements)].filter(element => !isPlaced(element))
    this.putIn(0, free.length > 0 ? free : [this.createParagraph()])
  }
}

const noPages: ContainerPage[] = []

function isFinite({ x, y, xLimit, yLimit }: PageFrame): boolean {
  return [x, y, xLimit, yLimit].every(Number.isFinite)
}

/** An owner that was there before its text. */
interface ContentTaker extends RegisteredObject {
  takeContent(container: CBlockContainer): void
}

function takesContent(object: RegisteredObject): object is ContentTaker {
  return 'takeContent' in object
}

export function isBlockElement(object: object): object is BlockElement {
  return 'elementType' in object
}

/** The element stands in a container. */
export function isPlaced(element: BlockElement): boolean {
  return containerOf(element.parent)?.content[element.index] === element
}

registerObjectClass(BlockDFH.Container, id => new CBlockContainer(undefined, { id }))
