/*
 * Stacks several text containers as rows of one document element, so that tests can drive the
 * cursor, selection, copying and records through nested texts. Calls go to the container functions
 * for the current row, and the holder steps in when a move or selection crosses from one row to
 * another. `current`, `rows` and `applyToAll` together decide which cells a command reaches.
 * Changes travel the other way, from a cell through its owner to the text around the holder.
 */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { LockCheck, LockCheckKind } from '../../common/base/co-editing/object-lock'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import type { RendererBase } from '../../common/graphics/renderer-base'
import {
  BlockElementType,
  type BlockElement,
  type CursorMove,
  type CursorPlace,
  type DocPos,
  type DocPosEdge,
  type SearchStep,
  type SelectionBounds,
  type SelectionState,
  type SelectionTarget,
} from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { RecalcResult, type Bounds } from '../text/layout/layout-records'
import type { ContentWidth } from '../text/paragraph/content-bounds'
import type { TextMove } from '../text/cursor/cursor-moves'
import { CDocElementBase, type ElementPlacement } from '../text/paragraph/doc-element-base'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { DropPlace } from '../text/cursor/pointer-places'
import type { DeleteDirection, RemovalResult } from '../text/typing/typing'
import type { ReviewRequest, RevisionList } from '../text/revisions/review-request'
import type { CopyOptions } from '../text/run/run-copy'
import { CBlockContainer } from './block-container'
import * as cursor from './container-cursor'
import type { ContainerOwner } from './container-owner'
import * as selection from './container-selection'
import { getSelectionState, setSelectionState } from './container-states'
import { removeSelected } from './enter-and-delete'
import * as lines from './line-cursor'
import { turnSelection } from './pointer-selection'

/** Owner of the texts in a test holder. */
class TestOwner implements ContainerOwner {
  readonly id: string
  /**
   * With this kind, a cell asks the outer text for floating objects, and its list numbers continue
   * those of the outer text.
   */
  readonly containerKind = 'control'
  /**
   * Undefined lets the `holder` getter of a cell fall through to the outer container.
   */
  readonly holder = undefined
  private readonly element: TestHolder

  constructor(element: TestHolder) {
    this.element = element
    this.id = element.id
  }

  get outerContainer(): CBlockContainer | undefined {
    // Looked up on each access, because `putIn` and `takeOut` of the outer container change the
    // parent of the element.
    return containerOf(this.element.parent)
  }

  makeCurrent(container: CBlockContainer): void {
    // A container that isn't among the cells gives index -1, which becomes row 0.
    this.element.current = Math.max(this.element.cells.indexOf(container), 0)
  }

  onContentChanged(): void {
    // The outer container marks the holder as changed and then notifies its own owner, so a change
    // in a cell climbs through all outer texts. A holder without a parent reports nothing.
    this.element.parent?.onElementChanged(this.element)
  }
}

/**
 * Lies outside the range 5,000 to 5,499 of `BlockDFH`, so it can't collide with a number there.
 */
const TestDFH = { Control: 5981 }

/** Content control with several texts, so that tests can use an element other than paragraphs and tables. */
export class TestHolder extends CDocElementBase implements BlockElement, RecordedObject {
  readonly classNumber = TestDFH.Control
  readonly elementType = BlockElementType.BlockContentControl
  /**
   * May be empty only while a copy or a record is being filled. The cursor methods need at least
   * one cell, because `cell` doesn't check the index.
   */
  readonly cells: CBlockContainer[] = []
  readonly owner: TestOwner
  current = 0
  /**
   * Takes precedence over `rows`: while it is set, every cell counts as selected.
   */
  applyToAll = false
  /** Selected rows. Undefined if the selection is inside the current cell. */
  rows: { start: number; end: number } | undefined = undefined

  constructor(rowCount: number, id?: string) {
    super(undefined, id)
    // Must come after `super`, which makes the id available, and before the loop, which passes the
    // owner to each cell.
    this.owner = new TestOwner(this)
    for (let i = 0; i < rowCount; i++) this.cells.push(new CBlockContainer(this.owner))
  }

  private get cell(): CBlockContainer {
    return this.cells[this.current]!
  }

  /**
   * A selection made upwards has its start below its end, so the bounds are sorted first. With
   * start 2 and end 0, `slice(0, 3)` returns rows 0, 1 and 2.
   */
  private selectedCells(): readonly CBlockContainer[] {
    const { rows, cells } = this
    if (this.applyToAll) return cells
    return rows ? cells.slice(Math.min(rows.start, rows.end), Math.max(rows.start, rows.end) + 1) : [this.cell]
  }

  getContainers(): readonly CBlockContainer[] {
    return this.cells
  }
  isEmpty(): boolean {
    return false
  }
  getCurrentContainer(): CBlockContainer {
    return cursor.getCurrentContainer(this.cell)
  }
  visitTargets(visit: (paragraph: CParagraph) => void): void {
    // Whole cells are visited as if everything in them were selected. Otherwise the selection
    // inside the current cell decides.
    const isWhole = this.applyToAll || this.rows !== undefined
    for (const cell of this.selectedCells()) {
      if (isWhole) selection.applyingToAll(cell, text => selection.visitTargets(text, visit))
      else selection.visitTargets(cell, visit)
    }
  }

  /**
   * Only stores the placement and finishes at once. The cells aren't laid out here.
   */
  recalculatePart(_page: number, placement: ElementPlacement): RecalcResult {
    this.placement = placement
    return RecalcResult.Finished
  }
  getPartCount(): number {
    return 1
  }
  getPartBounds(): Bounds {
    const { x, y, xLimit } = this.placement
    // The height is zero: with y = 30, both top and bottom are 30.
    return { left: x, top: y, right: xLimit, bottom: y }
  }
  shiftPart(_page: number, dx: number, dy: number): void {
    const { x, y, xLimit, yLimit } = this.placement
    // The limits move along with the origin, so the size stays the same. With dx = 5, x = 20 and
    // xLimit = 190 become 25 and 195. A new object is made because the stored placement is the one
    // the caller passed.
    this.placement = { ...this.placement, x: x + dx, y: y + dy, xLimit: xLimit + dx, yLimit: yLimit + dy }
  }
  getMinMaxContentWidth(): ContentWidth {
    return { minimum: 0, maximum: 0 }
  }
  drawPart(_page: number, _renderer: RendererBase): void {}
  drawSelectionOnPage(_page: number, _target: SelectionTarget): void {}
  getDropPlace(): DropPlace | undefined {
    return undefined
  }

  refreshCursorPosition(): CursorPlace | undefined {
    return cursor.refreshCursorPosition(this.cell)
  }
  isCursorAtStart(): boolean {
    return this.current === 0 && !this.rows && cursor.isCursorAtStart(this.cell)
  }
  isCursorAtEnd(): boolean {
    return this.current === this.cells.length - 1 && !this.rows && cursor.isCursorAtEnd(this.cell)
  }
  moveCursorToStart({ extend = false }: CursorMove = {}): void {
    // The start of the rows is the fixed end. With the cursor in row 2 and no rows selected, this
    // gives start 2 and end 0.
    if (extend) this.selectRows(this.rows?.start ?? this.current, 0)
    else this.enter(0, text => cursor.moveCursorToStart(text))
  }
  moveCursorToEnd({ extend = false, selectFromEnd = false }: CursorMove & { selectFromEnd?: boolean } = {}): void {
    const last = this.cells.length - 1
    if (extend) this.selectRows(this.rows?.start ?? this.current, last)
    else this.enter(last, text => cursor.moveCursorToEnd(text, { selectFromEnd }))
  }
  /**
   * The selection must be removed before `current` changes, because `selectedCells` uses the old
   * index to find the cell to clear.
   */
  private enter(index: number, move: (cell: CBlockContainer) => void): void {
    this.removeSelection()
    this.current = index
    move(this.cell)
  }
  /**
   * `start` stays fixed and `end` moves, so `start` can be the larger one. Callers may pass values
   * from `this.rows`, since arguments are evaluated before `removeSelection` clears it.
   */
  private selectRows(start: number, end: number): void {
    this.removeSelection()
    this.rows = { start, end }
    this.current = end
    for (const cell of this.selectedCells()) selection.selectAll(cell)
  }

  moveCursorLeft(move: TextMove = {}): boolean {
    return this.step(-1, move, text => cursor.moveCursorLeft(text, move))
  }
  moveCursorRight(move: TextMove = {}): boolean {
    return this.step(1, move, text => cursor.moveCursorRight(text, move))
  }
  /**
   * A move that leaves the cell upwards continues at the end of the row above, whatever the
   * horizontal position was.
   */
  moveCursorUp(move: CursorMove = {}): boolean {
    return this.step(-1, move, text => lines.moveCursorUp(text, move))
  }
  moveCursorDown(move: CursorMove = {}): boolean {
    return this.step(1, move, text => lines.moveCursorDown(text, move))
  }
  /**
   * Tries the move inside the current cell first, then goes to the next row in that direction.
   * Returns false if there is no such row, so that the caller can continue outside the holder.
   */
  private step(
    direction: Direction,
    { extend = false }: CursorMove,
    move: (cell: CBlockContainer) => boolean,
  ): boolean {
    const { rows } = this
    if (extend) {
      // Whole rows are selected if the selection comes from outside, or if it leaves a cell.
      if (!rows && !this.isEntered() && move(this.cell)) return true
      // If the selection comes from outside, the current row itself is selected first. Otherwise
      // it has just left the cell, and the neighbour is added: from row 1 downwards, `next` is 1
      // in the first case and 2 in the second.
      const next = rows ? rows.end + direction : this.current + (this.isEntered() ? 0 : direction)
      if (next < 0 || next >= this.cells.length) {
        // At the edge of the holder, the rows selected so far stay selected, or the current cell
        // becomes a whole row.
        this.selectRows(rows?.start ?? this.current, rows?.end ?? this.current)
        return false
      }
      if (rows && rows.start === next - direction && rows.start !== rows.end) this.selectRows(next, next)
      else this.selectRows(rows?.start ?? this.current, next)
      return true
    }
    if (rows) {
      // Without extending, the selection collapses to its edge in the direction of the move. With
      // start 3 and end 1, a move forwards goes to the end of row 3, a move backwards to the start
      // of row 1.
      this.enter(direction < 0 ? Math.min(rows.start, rows.end) : Math.max(rows.start, rows.end), text =>
        direction < 0 ? cursor.moveCursorToStart(text) : cursor.moveCursorToEnd(text),
      )
      return true
    }
    if (move(this.cell)) return true
    const next = this.current + direction
    if (next < 0 || next >= this.cells.length) return false
    // Going backwards enters the neighbour at its end, going forwards at its start, so that no
    // position is skipped.
    this.enter(next, text => (direction < 0 ? cursor.moveCursorToEnd(text) : cursor.moveCursorToStart(text)))
    return true
  }
  /**
   * Whether the selection of the outer text spans more than one element. The holder can then only
   * be selected by whole rows.
   */
  private isEntered(): boolean {
    const outer = containerOf(this.parent)
    return outer !== undefined && outer.selection.isUsed && outer.selection.start !== outer.selection.end
  }
  moveCursorToStartOfLine(move?: CursorMove): void {
    lines.moveCursorToStartOfLine(this.cell, move)
  }
  moveCursorToEndOfLine(move?: CursorMove): void {
    lines.moveCursorToEndOfLine(this.cell, move)
  }
  moveCursorIntoFirstLine(x: number, { extend = false }: CursorMove = {}): void {
    // Without selected rows, the fixed end is row 0 and not the current row, unlike in
    // `moveCursorToStart`.
    if (extend) this.selectRows(this.rows?.start ?? 0, 0)
    else this.enter(0, text => lines.moveCursorIntoFirstLine(text, x))
  }
  moveCursorIntoLastLine(x: number, { extend = false }: CursorMove = {}): void {
    const last = this.cells.length - 1
    if (extend) this.selectRows(this.rows?.start ?? last, last)
    else this.enter(last, text => lines.moveCursorIntoLastLine(text, x))
  }
  moveCursorToPoint(): void {}
  setContentPosition(path: DocPos, level: number, edge?: DocPosEdge): void {
    // An edge takes precedence over the path. Without one, the current cell reads the path from
    // the next level on.
    if (edge === 'end') this.moveCursorToEnd()
    else if (edge) this.moveCursorToStart()
    else cursor.setContentPosition(this.cell, path, level + 1)
  }

  isSelectionUse(): boolean {
    return this.rows !== undefined || selection.isSelectionUse(this.cell)
  }
  isSelectionEmpty(): boolean {
    return !this.applyToAll && !this.rows && selection.isSelectionEmpty(this.cell)
  }
  isSelectedAll(): boolean {
    // The second condition matters for a holder with one cell, where `selectedCells` has the full
    // length even if there is just a cursor.
    return this.selectedCells().length === this.cells.length && (this.applyToAll || this.rows !== undefined)
  }
  selectAll(direction: Direction): void {
    const last = this.cells.length - 1
    if (direction > 0) this.selectRows(0, last)
    else this.selectRows(last, 0)
  }
  turnSelection(): void {
    if (this.rows) this.selectRows(this.rows.end, this.rows.start)
    else turnSelection(this.cell)
  }
  removeSelection(): void {
    for (const cell of this.selectedCells()) selection.removeSelection(cell)
    // Cleared after the loop, which still needs the rows to find the selected cells.
    this.rows = undefined
  }
  extendSelectionToEdge(_end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void {
    this.selectRows(this.rows?.start ?? this.current, edge === 'start' ? 0 : this.cells.length - 1)
  }
  isPointInSelection(): boolean {
    return false
  }
  getSelectionBounds(): SelectionBounds | undefined {
    return selection.getSelectionBounds(this.cell)
  }
  getSelectionState(): SelectionState {
    const { rows, current } = this
    // The holder's entry comes after those of its cell, so `setSelectionState` reads the list from
    // the end.
    return [...getSelectionState(this.cell), { rows: rows && { ...rows }, current }]
  }
  /**
   * `index` points to the holder's own entry, and the cell continues with the one before it.
   * Without an entry, row 0 becomes current.
   */
  setSelectionState(state: SelectionState, index = state.length - 1): void {
    const holderState = state[index] as Pick<TestHolder, 'rows' | 'current'> | undefined
    this.removeSelection()
    if (holderState?.rows) this.selectRows(holderState.rows.start, holderState.rows.end)
    // Set after `selectRows`, which changes `current` too, and limited in case there are fewer
    // cells than when the state was stored.
    this.current = Math.min(holderState?.current ?? 0, this.cells.length - 1)
    if (!holderState?.rows) setSelectionState(this.cell, state, index - 1)
  }
  getCurrentParagraph(): CParagraph | undefined {
    return cursor.getCurrentParagraph(this.cell)
  }

  removeSelected(direction: DeleteDirection): RemovalResult {
    const { rows } = this
    if (!rows && !this.applyToAll) return removeSelected(this.cell, direction)
    // Whole rows lose their content, but the cells themselves remain.
    for (const cell of this.selectedCells()) selection.applyingToAll(cell, text => removeSelected(text, direction))
    this.removeSelection()
    return 'changed'
  }
  copy(options: CopyOptions = {}): BlockElement | undefined {
    // With `applyToAll`, everything is copied, even if only the selection was requested.
    const isPart = options.isSelectedOnly === true && !this.applyToAll
    const copied = isPart ? this.selectedCells() : this.cells
    const copy = new TestHolder(0)
    for (const cell of copied) {
      const next = new CBlockContainer(copy.owner)
      // A new container starts with one paragraph, which has to make way for the copied elements.
      next.takeOut(0, 1)
      const elements = cell.content.flatMap(
        element => element.copy({ ...options, isSelectedOnly: isPart && !this.rows }, next) ?? [],
      )
      // A text needs at least one element, so a cell from which nothing was copied gets an empty
      // paragraph.
      next.putIn(0, elements.length > 0 ? elements : [next.createParagraph()])
      copy.cells.push(next)
    }
    return copy
  }
  checkLock(_check: LockCheck, _kind: LockCheckKind): void {}
  nextSearchResult(_step: SearchStep): string | undefined {
    return undefined
  }
  acceptRevisions(_request?: ReviewRequest): void {}
  rejectRevisions(_request?: ReviewRequest): void {}
  collectRevisions(_revisions: RevisionList): void {}
  prepareForDeletion(): void {
    for (const { content } of this.cells) for (const element of content) element.prepareForDeletion()
  }

  writeRecord(stream: MemoryStream): void {
    objectRegistry.writeReferences(stream, this.cells)
  }
  readRecord(stream: BinaryStreamReader): void {
    for (const cell of objectRegistry.readReferences(stream)) {
      if (!(cell instanceof CBlockContainer)) continue
      // A container created from its id has no owner. Without this line, its changes wouldn't
      // reach the holder.
      cell.owner = this.owner
      this.cells.push(cell)
    }
  }
}

// Created without rows, because `readRecord` appends the cells to those that exist.
registerObjectClass(TestDFH.Control, id => new TestHolder(0, id))
