import type { LockCheck, LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { RegisteredObject } from '../../common/base/object-registry'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CBlockContainer } from '../blocks/block-container'
import type { Direction, IgnoredContent, ParagraphContainer } from './item-contract'
import type { Bounds, RecalcResult } from './layout/layout-records'
import type { ContentWidth } from './paragraph/content-bounds'
import type { TextMove } from './cursor/cursor-moves'
import type { CDocElementBase, ElementPlacement } from './paragraph/doc-element-base'
import type { CParagraph } from './paragraph/paragraph'
import type { DropPlace } from './cursor/pointer-places'
import type { DeleteDirection, RemovalResult } from './typing/typing'
import type { CTableProps } from './props/table-props'
import type { ReviewRequest, RevisionList } from './revisions/review-request'
import type { CopyOptions } from './run/run-copy'

/** Kinds of blocks that a text consists of. */
export const BlockElementType = { Paragraph: 1, Table: 2, BlockContentControl: 3 } as const
export type BlockElementType = (typeof BlockElementType)[keyof typeof BlockElementType]

/**
 * Part of a document that contains the cursor. Containers inside the document use only `Content` and `DrawingObjects`.
 */
export const DocPosType = { Content: 0, HdrFtr: 2, DrawingObjects: 3, Footnotes: 4, Endnotes: 5 } as const
export type DocPosType = (typeof DocPosType)[keyof typeof DocPosType]

/** One level of a path through a document. Paths go from the outermost object inwards. */
export interface DocPosLevel {
  readonly object: RegisteredObject
  /** Index in `object`. */
  readonly position: number
  /**
   * Whether the content at this position has been deleted. The position then means the start of what is at the index
   * now.
   */
  readonly isRemoved?: boolean
}
export type DocPos = readonly DocPosLevel[]

/** Edge of an element at which a path ends if it doesn't lead into the element. */
export type DocPosEdge = 'start' | 'end'

/** A rectangle on a page, in mm. Pages are counted from the start of the document. */
export interface PageRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  readonly page: number
  /** Of a caret: whether the text before it is on its right. It is then drawn on the left of its position. */
  readonly isLeftOfText?: boolean | undefined
}

/** Start and end of a selection, in reading order. */
export interface SelectionBounds {
  readonly start: PageRect
  readonly end: PageRect
  /** Direction in which the selection was made: 1 for forwards, -1 for backwards. */
  readonly direction: Direction
}

/** Position and height of the cursor on a page, in mm. */
export interface CursorPlace {
  readonly x: number
  readonly y: number
  readonly height: number
  readonly page: number
  /** Whether the text before the cursor is on its right, as in Hebrew. */
  readonly isLeftOfText?: boolean | undefined
}

/** Receives the rectangles of a selection in order to show them. */
export interface SelectionTarget {
  /** Adds a rectangle of the selection. For rotated text, `transform` maps it to the page. */
  addSelectionRect(rect: PageRect, transform?: Readonly<Matrix2D>): void
}

export interface CursorMove {
  /** Whether to extend the selection to the new position. A new selection begins at the old position. */
  readonly extend?: boolean
}

/**
 * Direction and start of a search. Without `fromCursor`, it begins at the element's edge and not at the cursor or
 * selection.
 */
export interface SearchStep {
  readonly forward: boolean
  readonly fromCursor: boolean
}

/**
 * Cursor and selection of an element, as stored in the history: one record for each level, from the innermost to the
 * outermost. Each element reads only its own record.
 */
export type SelectionState = readonly unknown[]

/**
 * An object with its own cursor and selection: a block in a container, or the drawings of a document. For a block,
 * `page` is the index of one of its parts. `x` and `y` are in mm on the page.
 */
export interface TextHolder {
  /** Whether commands currently apply to the whole element, regardless of the selection. */
  applyToAll: boolean

  /** Returns the innermost container with the cursor, in which text is typed, split and removed. */
  getCurrentContainer(): CBlockContainer | undefined
  /**
   * Calls `visit` for each paragraph that a command applies to: those in the selection, the one with the cursor, or all
   * if `applyToAll` is set. If a command applies to a whole paragraph, its `applyToAll` is set during the call.
   */
  visitTargets(visit: (paragraph: CParagraph) => void): void

  drawSelectionOnPage(page: number, target: SelectionTarget): void

  /** Calculates and returns the position at which the cursor is shown. Undefined if it isn't on a page. */
  refreshCursorPosition(): CursorPlace | undefined
  isCursorAtStart(): boolean
  isCursorAtEnd(): boolean
  moveCursorToStart(move?: CursorMove): void
  /** Moves the cursor to the end. With `selectFromEnd`, a selection begins there. */
  moveCursorToEnd(move?: CursorMove & { readonly selectFromEnd?: boolean }): void
  /**
   * Returns false if the cursor has to move on into the previous element. An extended selection then reaches the start
   * of this one.
   */
  moveCursorLeft(move?: TextMove): boolean
  /**
   * Returns false if the cursor has to move on into the next element. An extended selection then reaches the end of
   * this one.
   */
  moveCursorRight(move?: TextMove): boolean
  /** Returns false if the cursor has to move on into the element above. */
  moveCursorUp(move?: CursorMove): boolean
  /** Returns false if the cursor has to move on into the element below. */
  moveCursorDown(move?: CursorMove): boolean
  moveCursorToStartOfLine(move?: CursorMove): void
  moveCursorToEndOfLine(move?: CursorMove): void
  /** Moves the cursor from the previous element into the first line, to the position nearest to `x`. */
  moveCursorIntoFirstLine(x: number, move?: CursorMove): void
  /** Moves the cursor from the next element into the last line, to the position nearest to `x`. */
  moveCursorIntoLastLine(x: number, move?: CursorMove): void
  moveCursorToPoint(x: number, y: number, page: number, move?: CursorMove): void
  /** Moves the cursor along the levels of the path from index `level` on. Where the path ends, it moves to `edge`. */
  setContentPosition(path: DocPos, level: number, edge?: DocPosEdge): void

  isSelectionUse(): boolean
  isSelectionEmpty(): boolean
  /** Whether everything is selected, including the mark of a paragraph or all rows of a table. */
  isSelectedAll(): boolean
  selectAll(direction: Direction): void
  /** Swaps the fixed and the moving end of the selection. */
  turnSelection(): void
  removeSelection(): void
  /** Moves one end of the selection to the element's start or end. */
  extendSelectionToEdge(end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void
  isPointInSelection(x: number, y: number, page: number): boolean
  getSelectionBounds(): SelectionBounds | undefined
  getSelectionState(): SelectionState
  /** Restores the cursor and selection. The element's own record is at `index`, by default the last one. */
  setSelectionState(state: SelectionState, index?: number): void

  /** Returns the paragraph with the cursor or with the start of the selection. A paragraph returns itself. */
  getCurrentParagraph(): BlockElement | undefined
  /**
   * Removes the selection, or the content next to the cursor. With `keepsLastMark`, new text will be typed there, so
   * only the first of several selected cells loses its text.
   */
  removeSelected(direction: DeleteDirection, options?: { readonly keepsLastMark?: boolean }): RemovalResult
  /** Adds everything that a command of this kind would change to `check`. */
  checkLock(check: LockCheck, kind: LockCheckKind): void
  /** Returns the id of the next search result, or undefined if there is none. */
  nextSearchResult(step: SearchStep): string | undefined
}

/** Interface of paragraphs, tables and block content controls for the container that holds them. */
export interface BlockElement extends CDocElementBase, TextHolder {
  readonly elementType: BlockElementType
  /** Whether this is a table with its own position on the page, which takes up no space in the text. */
  readonly isFloating?: boolean

  /** Returns the containers inside a table or content control, in reading order. Empty for a paragraph. */
  getContainers(): readonly CBlockContainer[]
  isEmpty(ignored?: IgnoredContent): boolean

  /**
   * Lays out the part of the element that is in one column. The result says whether the element continues in the next
   * one.
   */
  recalculatePart(partIndex: number, placement: ElementPlacement): RecalcResult
  /** Returns the number of columns with a part of the element, or 0 before its first layout. */
  getPartCount(): number
  getPartBounds(partIndex: number): Bounds
  /** Moves a part that is already laid out by `dx` and `dy`, in mm. */
  shiftPart(partIndex: number, dx: number, dy: number): void
  /** Returns the smallest and largest width of the content. `isRotated` is for text that is rotated by 90 degrees. */
  getMinMaxContentWidth(isRotated?: boolean): ContentWidth
  drawPart(partIndex: number, renderer: RendererBase): void
  /** Returns the position in the text at which something dropped at this point is inserted. */
  getDropPlace(
    partIndex: number,
    x: number,
    y: number,
    options?: { readonly isDrawing?: boolean },
  ): DropPlace | undefined

  /** Returns a new element, or undefined if only the selected part is to be copied and nothing is selected. */
  copy(options?: CopyOptions, parent?: ParagraphContainer): BlockElement | undefined
  acceptRevisions(request?: ReviewRequest): void
  rejectRevisions(request?: ReviewRequest): void
  collectRevisions(revisions: RevisionList): void
  /** Returns the properties of a table. Other elements don't have this method. */
  getTableProps?(): Readonly<CTableProps>
  /**
   * Replaces the cells of a table, from the one with the cursor on, with those of another table. Returns false if that
   * isn't possible.
   */
  replaceCells?(table: BlockElement): boolean
  /**
   * Marks all rows of a table as removed while changes are tracked. Returns false if the table has to be deleted
   * instead.
   */
  markRemoved?(): boolean
  /** Called before the element is removed from the text for good. */
  prepareForDeletion(): void
}
