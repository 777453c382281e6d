/*
 * Provides a small hyperlink for paragraph tests, a container one level above its runs. Cursor and
 * selection are indices into `content`, and each position method handles its own index at `level`
 * and passes `level + 1` on to the item there. Edits such as adding, splitting and joining go
 * through `linkItems`, which records them and keeps the items' parent in step. Reading a record
 * fills the content directly instead.
 */
import { RecordedList } from '../../../common/base/history/content-change'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../../common/base/object-registry'
import { reference } from '../../../common/base/records/records'
import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import type { CRunProps, RunPropsRequest } from '../props/run-props'
import { CParagraphItemBase } from '../run/paragraph-item-base'
import type { CopyOptions } from '../run/run-copy'
import type { TextRequest } from '../run/run-text'
import { joinRuns, splitRun } from '../run/run-split'
import { CTextRun } from '../run/text-run'
import { isParagraphItem, type CParagraphContentPos } from './content-pos'
import type { CParagraph } from './paragraph'
import { selectBetween } from './paragraph-selection'

/** As much of a hyperlink as tests of paragraphs need: a container of runs with a cursor and a selection. */
export class TestHyperlink extends CParagraphItemBase implements ParagraphItem, ItemParent, RecordedObject {
  /**
   * Has to equal the number given to `registerObjectClass` below, which ties it to the function
   * that creates a link from an id.
   */
  readonly classNumber = 4900
  readonly itemKind = 'hyperlink'
  readonly content: ParagraphItem[] = []
  cursor = 0
  selectionStart = 0
  selectionEnd = 0

  get runs(): readonly CTextRun[] {
    return this.content.filter(item => item instanceof CTextRun)
  }

  add(...items: readonly ParagraphItem[]): this {
    linkItems.insert(this, this.content.length, items)
    return this
  }

  override setParagraph(paragraph: CParagraph | undefined): void {
    super.setParagraph(paragraph)
    for (const item of this.content) item.setParagraph(paragraph)
  }

  /**
   * The parent holds the link and not the run, so the link reports itself as the changed item.
   */
  onItemChanged(_item: ParagraphItem, line: number): void {
    this.parent?.onItemChanged(this, line)
  }

  canHoldCursor(): boolean {
    return true
  }

  /**
   * A link without items counts as being at its start, because `undefined !== false` is true.
   */
  isCursorAtStart(): boolean {
    return this.cursor === 0 && this.content[0]?.isCursorAtStart() !== false
  }

  isCursorAtEnd(): boolean {
    return this.cursor >= this.content.length - 1 && this.content.at(-1)?.isCursorAtEnd() !== false
  }

  moveCursorToStart(): void {
    this.cursor = 0
    this.content[0]?.moveCursorToStart()
  }

  /**
   * For an empty link `length - 1` would be -1, so the index is held at 0.
   */
  moveCursorToEnd(): void {
    this.cursor = Math.max(this.content.length - 1, 0)
    this.content.at(-1)?.moveCursorToEnd()
  }

  /**
   * `which` is also the name of the field with the index. For a cursor in the second run, this
   * writes 1 at `level`, and the run adds its own position one level deeper.
   */
  getContentPos(
    which: 'cursor' | 'selectionStart' | 'selectionEnd',
    position: CParagraphContentPos,
    level: number,
  ): void {
    position.update(this[which], level)
    this.content[this[which]]?.getContentPos(which, position, level + 1)
  }

  setContentPos(position: CParagraphContentPos, level: number): void {
    this.cursor = position.get(level)
    this.content[this.cursor]?.setContentPos(position, level + 1)
  }

  getStartPos(position: CParagraphContentPos, level: number): void {
    position.update(0, level)
    this.content[0]?.getStartPos(position, level + 1)
  }

  getEndPos(position: CParagraphContentPos, level: number): void {
    position.update(Math.max(this.content.length - 1, 0), level)
    this.content.at(-1)?.getEndPos(position, level + 1)
  }

  /**
   * `selectBetween` passes the selection on to the items and returns the indices that the link has
   * to remember.
   */
  setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void {
    const held = selectBetween(this.content, start, end, level)
    this.selectionStart = held.start
    this.selectionEnd = held.end
  }

  /**
   * A backward selection starts at the last item, so `selectionStart` can be greater than
   * `selectionEnd`.
   */
  selectAll(direction: Direction): void {
    const last = this.content.length - 1
    this.selectionStart = direction > 0 ? 0 : last
    this.selectionEnd = direction > 0 ? last : 0
    for (const item of this.content) item.selectAll(direction)
  }

  /**
   * The link's own indices stay as they are, since the items alone decide whether anything is
   * selected.
   */
  removeSelection(): void {
    for (const item of this.content) item.removeSelection()
  }

  isSelectionEmpty(): boolean {
    return this.content.every(item => item.isSelectionEmpty())
  }

  isSelectedAll(): boolean {
    return this.content.every(item => item.isSelectedAll())
  }

  isEmpty(): boolean {
    return this.content.every(item => item.isEmpty())
  }

  applyRunProps(request: RunPropsRequest, toAll?: boolean): undefined {
    for (const item of this.content) if (toAll || !item.isSelectionEmpty()) item.applyRunProps(request, true)
  }

  stepFontSize(increase: boolean): undefined {
    for (const item of this.content) item.stepFontSize(increase, true)
  }

  getDirectRunProps(): Readonly<CRunProps> | undefined {
    return this.content[this.cursor]?.getDirectRunProps()
  }

  collectText(request: TextRequest): void {
    for (const item of this.content) item.collectText(request)
  }

  /**
   * The options are passed to each item, so a limit to the selection applies inside the link too.
   * An item that returns no copy is left out.
   */
  copy(options: CopyOptions): TestHyperlink {
    return new TestHyperlink().add(...this.content.flatMap(item => item.copy(options) ?? []))
  }

  /**
   * The new item goes behind the one at the cursor, and the cursor index moves on to it.
   */
  addAtCursor(added: ParagraphItem): void {
    linkItems.insert(this, ++this.cursor, [added])
  }

  /**
   * Hands over the same objects, now without a parent, so that the caller can put them into
   * another container and positions noted by run stay valid.
   */
  releaseContent(): readonly ParagraphItem[] {
    return linkItems.remove(this, 0, this.content.length)
  }

  splitAtCursor(): TestHyperlink {
    const run = this.runs[this.cursor]
    // With the cursor in the second of three runs, the third is taken out here, and the second is
    // then split at its own cursor. The items leave this link first, because `accepts` wants them
    // without a parent.
    const behind = linkItems.remove(this, this.cursor + 1, this.content.length)
    return new TestHyperlink().add(...(run ? [splitRun(run, run.cursor)] : []), ...behind)
  }

  joinNext(next: ParagraphItem): boolean {
    if (!(next instanceof TestHyperlink)) return false
    const { length } = this.content
    linkItems.insert(this, length, next.releaseContent())
    // `length` is still the old count, so these are the two items at the seam: with two items
    // before, those at 1 and 2. If the runs can be joined, the right one is left over and is
    // removed.
    const [left, right] = this.content.slice(length - 1, length + 1)
    if (left instanceof CTextRun && right instanceof CTextRun && joinRuns(left, right)) linkItems.remove(this, length)
    return true
  }

  writeRecord(stream: MemoryStream): void {
    objectRegistry.writeReferences(stream, this.content)
  }

  readRecord(stream: BinaryStreamReader): void {
    for (const item of objectRegistry.readReferences(stream)) {
      // An item that already has a parent is skipped, so that it can't end up in two containers.
      if (!isParagraphItem(item) || item.parent) continue
      item.setParent(this)
      this.content.push(item)
    }
  }
}

registerObjectClass(4900, id => new TestHyperlink(id))

/**
 * Each change goes through the two functions below, which must change `content` in place and keep
 * the parents in line with it.
 */
const linkItems = new RecordedList<TestHyperlink, ParagraphItem>({
  addType: 4901,
  removeType: 4902,
  form: reference(isParagraphItem),
  items: link => link.content,
  accepts: (_link, item) => item.parent === undefined,
  insert(link, position, items) {
    link.content.splice(position, 0, ...items)
    for (const item of items) {
      item.setParagraph(link.paragraph)
      item.setParent(link)
    }
  },
  remove(link, position, count) {
    // `splice` returns the removed items, and clearing their parent lets `accepts` admit them
    // again, here or in another link.
    for (const item of link.content.splice(position, count)) item.setParent(undefined)
  },
})
