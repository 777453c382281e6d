import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { insertAt } from '../../../common/base/history/content-change'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../../common/base/object-registry'
import type { DocPos, DocPosEdge } from '../block-element'
import type {
  Direction,
  IgnoredContent,
  ItemParent,
  ParagraphItem,
  ParagraphItemKind,
  TextForm,
} from '../item-contract'
import { isParagraphItem, type CParagraphContentPos } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import type { CRunProps, RunPropsRequest } from '../props/run-props'
import { CParagraphItemBase } from '../run/paragraph-item-base'
import type { CopyOptions } from '../run/run-copy'
import type { TextRequest } from '../run/run-text'
import { CTextRun } from '../run/text-run'
import type { TypingRules } from '../typing/typing-rules'
import { addItemAtCursor, correctItems } from './container-editing'
import { applyRunProps, stepFontSize } from './container-formatting'
import { copyContainer, removeFromContent, withoutTooDeep } from './container-items'
import { correctCursorPos, selectContent, setContentPosFromDocPos } from './container-selection'

/**
 * Base class of the items in a paragraph that hold other items: hyperlinks, simple fields, content controls, and
 * equations with their parts. Most of its work is done in the modules next to this one. Layout, cursor moves and
 * drawing find the runs inside by themselves.
 */
export abstract class CInlineContainer extends CParagraphItemBase implements ParagraphItem, ItemParent, RecordedObject {
  abstract readonly itemKind: ParagraphItemKind
  abstract readonly classNumber: number
  private readonly items: ParagraphItem[] = []
  /** Items in the container. Only `containerItems` adds and removes them. */
  readonly content: readonly ParagraphItem[] = this.items
  /** Place of the cursor: `index` belongs to the item that contains it. */
  readonly cursor = { index: 0 }
  /**
   * Indexes of the items that contain the ends of the selection. `start` is the larger one if the selection was made
   * backwards.
   */
  readonly selection = { isUsed: false, start: 0, end: 0 }

  /** Creates a container of the same class with the same fields, but without content. */
  abstract createAlike(): CInlineContainer
  /** Writes all fields of the container except its content. */
  protected abstract writeOwn(stream: MemoryStream): void
  /** Reads the fields that `writeOwn` has written. */
  protected abstract readOwn(stream: BinaryStreamReader): void

  // Content

  /** Creates an empty run of the kind that the container holds. */
  createRun(): CTextRun {
    return new CTextRun(this.paragraph)
  }

  /**
   * Adds new items to a new container, before any recorded change refers to it. Items that were used elsewhere have to
   * be added with `addToContent`.
   */
  fill(items: readonly ParagraphItem[]): this {
    this.putIn(
      this.content.length,
      runWithoutHistory(() => withoutTooDeep(this, items)),
    )
    return this
  }

  /**
   * Inserts items without recording the change. Only for `containerItems`, which records it, and for new containers.
   */
  putIn(position: number, added: readonly ParagraphItem[]): void {
    insertAt(this.items, position, added)
    for (const item of added) {
      item.setParagraph(this.paragraph)
      item.setParent(this)
    }
  }

  /**
   * Removes items without recording the change, and returns their number. Only for `containerItems`, which records it,
   * and for new containers.
   */
  takeOut(position: number, count: number): number {
    const removed = this.items.splice(position, count)
    for (const item of removed) {
      item.removeSelection()
      item.setParent(undefined)
      item.setParagraph(undefined)
    }
    return removed.length
  }

  override setParagraph(paragraph: CParagraph | undefined): void {
    super.setParagraph(paragraph)
    for (const item of this.content) item.setParagraph(paragraph)
  }

  onItemChanged(_item: ParagraphItem, line: number): void {
    this.parent?.onItemChanged(this, line)
  }

  /** Called after every change of the content. */
  onContentChanged(): void {
    this.parent?.onItemChanged(this, Math.max(this.startLine, 0))
  }

  /** Fills the container with its placeholder text. Only content controls have one. */
  fillWithPlaceholder(): void {}

  /** Called when tracked changes inside were accepted or rejected. The text can be different now. */
  onReviewed(): void {}

  get textForm(): TextForm | undefined {
    return this.parent?.textForm
  }

  get typingRules(): TypingRules | undefined {
    return this.parent?.typingRules
  }

  isEmpty(ignored?: IgnoredContent): boolean {
    return this.content.every(item => item.isEmpty(ignored))
  }

  /** Whether the container holds marks, which have a meaning even without text. */
  get staysWhenEmpty(): boolean {
    return this.content.some(item => !item.canHoldCursor())
  }

  correctContent(options?: { readonly keepsEmpty?: boolean }): void {
    correctItems(this, options)
  }

  prepareForDeletion(): void {
    for (const item of this.content) item.prepareForDeletion?.()
  }

  addAtCursor(added: ParagraphItem): void {
    addItemAtCursor(this, added)
  }

  releaseContent(): readonly ParagraphItem[] {
    return removeFromContent(this, 0)
  }

  collectText(request: TextRequest): void {
    for (const item of this.content) item.collectText(request)
  }

  copy(options: CopyOptions): CInlineContainer | undefined {
    return copyContainer(this, options)
  }

  // Formatting

  applyRunProps(request: RunPropsRequest, toAll = false): undefined {
    applyRunProps(this, request, toAll)
  }

  stepFontSize(increase: boolean, toAll = false): undefined {
    stepFontSize(this, increase, toAll)
  }

  getDirectRunProps(): Readonly<CRunProps> | undefined {
    const { isUsed, start, end } = this.selection
    return this.content[isUsed ? Math.min(start, end) : this.cursor.index]?.getDirectRunProps()
  }

  // Cursor

  canHoldCursor(): boolean {
    return true
  }

  isCursorAtStart(): boolean {
    const { content, cursor } = this
    const isFirst = content.slice(0, cursor.index).every(item => item.isEmpty())
    return isFirst && content[cursor.index]?.isCursorAtStart() !== false
  }

  isCursorAtEnd(): boolean {
    const { content, cursor } = this
    const isLast = content.slice(cursor.index + 1).every(item => item.isEmpty())
    return isLast && content[cursor.index]?.isCursorAtEnd() !== false
  }

  moveCursorToStart(): void {
    this.cursor.index = Math.max(
      this.content.findIndex(item => item.canHoldCursor()),
      0,
    )
    this.content[this.cursor.index]?.moveCursorToStart()
  }

  moveCursorToEnd(selectFromEnd = false): void {
    const { content, cursor, selection } = this
    cursor.index = Math.max(
      content.findLastIndex(item => item.canHoldCursor()),
      0,
    )
    content[cursor.index]?.moveCursorToEnd(selectFromEnd)
    if (selectFromEnd) Object.assign(selection, { isUsed: true, start: cursor.index, end: cursor.index })
  }

  correctCursorPos(): void {
    correctCursorPos(this)
  }

  getContentPos(
    which: 'cursor' | 'selectionStart' | 'selectionEnd',
    position: CParagraphContentPos,
    level: number,
  ): void {
    const { cursor, selection } = this
    const index = which === 'cursor' ? cursor.index : which === 'selectionStart' ? selection.start : selection.end
    position.update(index, level)
    this.content[index]?.getContentPos(which, position, level + 1)
  }

  setContentPos(position: CParagraphContentPos, level: number): void {
    this.cursor.index = Math.max(0, Math.min(position.get(level), this.content.length - 1))
    this.content[this.cursor.index]?.setContentPos(position, level + 1)
  }

  setContentPosFromDocPos(path: DocPos, level: number, edge?: DocPosEdge): void {
    setContentPosFromDocPos(this, path, level, edge)
  }

  getStartPos(position: CParagraphContentPos, level: number): void {
    position.update(0, level)
    this.content[0]?.getStartPos(position, level + 1)
  }

  getEndPos(position: CParagraphContentPos, level: number): void {
    position.update(Math.max(this.content.length - 1, 0), level)
    this.content.at(-1)?.getEndPos(position, level + 1)
  }

  // Selection

  /** Whether only the whole container can be selected. No selection can begin or end inside then. */
  get isSelectedWhole(): boolean {
    return false
  }

  setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void {
    selectContent(this, start, end, level)
  }

  selectAll(direction: Direction): void {
    const last = Math.max(this.content.length - 1, 0)
    const [start, end] = direction > 0 ? [0, last] : [last, 0]
    Object.assign(this.selection, { isUsed: true, start, end })
    for (const item of this.content) item.selectAll(direction)
  }

  removeSelection(): void {
    Object.assign(this.selection, { isUsed: false, start: 0, end: 0 })
    for (const item of this.content) item.removeSelection()
  }

  isSelectionEmpty(): boolean {
    return this.content.every(item => item.isSelectionEmpty())
  }

  isSelectedAll(ignored?: IgnoredContent): boolean {
    return this.content.every(item => item.isSelectedAll(ignored))
  }

  // Data of a new container that other users receive

  writeRecord(stream: MemoryStream): void {
    this.writeOwn(stream)
    objectRegistry.writeReferences(stream, this.content)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.readOwn(stream)
    for (const item of objectRegistry.readReferences(stream)) {
      if (isParagraphItem(item) && !item.parent && item !== this) this.fill([item])
    }
  }
}
