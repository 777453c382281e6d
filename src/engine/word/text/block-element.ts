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

/** The kinds of blocks that text is made of. */
export const BlockElementType = { Paragraph: 1, Table: 2, BlockContentControl: 3 } as const
export type BlockElementType = (typeof BlockElementType)[keyof typeof BlockElementType]

/** The part of a document that holds the cursor. Containers inside it know `Content` and `DrawingObjects` only. */
export const DocPosType = { Content: 0, HdrFtr: 2, DrawingObjects: 3, Footnotes: 4, Endnotes: 5 } as const
export type DocPosType = (typeof DocPosType)[keyof typeof DocPosType]

/** One level of a path through a document, from the outermost object inwards. */
export interface DocPosLevel {
  readonly object: RegisteredObject
  /** Index in that object. */
  readonly position: number
  /** What stood there has been deleted: the place is now the start of what stands at the index. */
  readonly isRemoved?: boolean
}
export type DocPos = readonly DocPosLevel[]

/** Which end of an element a path goes to when it does not lead into it. */
export type DocPosEdge = 'start' | 'end'

/** In millimetres on a page, which is counted from the document's start. */
export interface PageRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  readonly page: number
}

/** Where a selection begins and ends, in reading order. */
export interface SelectionBounds {
  readonly start: PageRect
  readonly end: PageRect
  /** -1 when the selection was made backwards. */
  readonly direction: Direction
}

/** A cursor's place on a page, in millimetres. */
export interface CursorPlace {
  readonly x: number
  readonly y: number
  readonly height: number
  readonly page: number
}

/** Shows what is selected. */
export interface SelectionTarget {
  /** `transform` is that of turned text, and leads to the page. */
  addSelectionRect(rect: PageRect, transform?: Readonly<Matrix2D>): void
}

export interface CursorMove {
  /** The selection grows to the new place, or begins at the old one. */
  readonly extend?: boolean
}

/** How a search goes on: from the cursor or the selection, or else from the element's edge. */
export interface SearchStep {
  readonly forward: boolean
  readonly fromCursor: boolean
}

/**
 * Where cursor and selection of an element were, as the history keeps it: a record for each level from the innermost to
 * the outermost. Who reads it knows its own.
 */
export type SelectionState = readonly unknown[]

/**
 * What holds a cursor and a selection of its own in a container: its elements, and the drawings of a document. Pages are
 * counted from the element's first page, x and y are millimetres on that page.
 */
export interface TextHolder {
  /** While it is set, commands apply to the whole element, whatever is selected. */
  applyToAll: boolean

  /** The innermost container with the cursor: there text is typed, parted and removed. */
  getCurrentContainer(): CBlockContainer | undefined
  /**
   * Calls `visit` with each paragraph that a command is about: those with a part of the selection, the one with the cursor,
   * or all under `applyToAll`. Where a paragraph is meant as a whole, its `applyToAll` is set for the call.
   */
  visitMeant(visit: (paragraph: CParagraph) => void): void

  drawSelectionOnPage(page: number, target: SelectionTarget): void

  /** Computes where the cursor is shown; undefined when it is not on a page. */
  refreshCursorPosition(): CursorPlace | undefined
  isCursorAtStart(): boolean
  isCursorAtEnd(): boolean
  moveCursorToStart(move?: CursorMove): void
  /** With `selectFromEnd`, a selection begins there. */
  moveCursorToEnd(move?: CursorMove & { readonly selectFromEnd?: boolean }): void
  /** False when the move goes on in the neighbour; a selection has then grown to the element's edge. */
  moveCursorLeft(move?: TextMove): boolean
  moveCursorRight(move?: TextMove): boolean
  moveCursorUp(move?: CursorMove): boolean
  moveCursorDown(move?: CursorMove): boolean
  moveCursorToStartOfLine(move?: CursorMove): void
  moveCursorToEndOfLine(move?: CursorMove): void
  /** The cursor comes from the element before, at the place nearest to x. */
  moveCursorIntoFirstLine(x: number, move?: CursorMove): void
  /** The cursor comes from the element behind, at the place nearest to x. */
  moveCursorIntoLastLine(x: number, move?: CursorMove): void
  moveCursorToPoint(x: number, y: number, page: number, move?: CursorMove): void
  /** Goes on with the levels of the path from `level` on, or to an edge where it ends. */
  setContentPosition(path: DocPos, level: number, edge?: DocPosEdge): void

  isSelectionUse(): boolean
  isSelectionEmpty(): boolean
  /** Everything is selected: of a paragraph its mark too, of a table all rows. */
  isSelectedAll(): boolean
  selectAll(direction: Direction): void
  /** The end of the selection that moves becomes the other one; the same is selected. */
  turnSelection(): void
  removeSelection(): void
  /** Moves one end of the selection to the element's start or end. */
  extendSelectionToEdge(end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void
  isPointInSelection(x: number, y: number, page: number): boolean
  getSelectionBounds(): SelectionBounds | undefined
  getSelectionState(): SelectionState
  /** The element's own record stands at `index`; missing: it is the last one. */
  setSelectionState(state: SelectionState, index?: number): void

  /** The paragraph with the cursor, or at the start of the selection; itself for a paragraph. */
  getCurrentParagraph(): BlockElement | undefined
  /**
   * Removes the selection, or what stands beside the cursor. With `keepsLastMark`, something is typed in its place: of selected
   * cells, only the first one loses its text.
   */
  removeSelected(direction: DeleteDirection, options?: { readonly keepsLastMark?: boolean }): RemovalResult
  /** Names everything that a command of this kind would change. */
  checkLock(check: LockCheck, kind: LockCheckKind): void
  /** The id of the next result of the search; undefined when none follows. */
  nextSearchResult(step: SearchStep): string | undefined
}

/** What a container asks of a paragraph, a table or a block content control that it holds. */
export interface BlockElement extends CDocElementBase, TextHolder {
  readonly elementType: BlockElementType
  /** A table that stands at a place of its own on the page and takes no room in the text. */
  readonly isFloating?: boolean

  /** What stands inside of a table or a content control, in reading order. None in a paragraph. */
  getContainers(): readonly CBlockContainer[]
  isEmpty(ignored?: IgnoredContent): boolean

  /** Lays out one page; the next one follows while the result asks for it. */
  recalculatePage(page: number, placement: ElementPlacement): RecalcResult
  /** Pages that the element takes; 0 before its first layout. */
  getPagesCount(): number
  getPageBounds(page: number): Bounds
  /** Moves a page that has been laid out. */
  shiftPage(page: number, dx: number, dy: number): void
  /** With `isRotated`, for text that is turned by 90 degrees. */
  getMinMaxContentWidth(isRotated?: boolean): ContentWidth
  drawPage(page: number, renderer: RendererBase): void
  /** Where something would come into the text that is dropped at the point. */
  getDropPlace(page: number, x: number, y: number, options?: { readonly isDrawing?: boolean }): DropPlace | undefined

  /** A new element; undefined when nothing is selected of what is to be copied. */
  copy(options?: CopyOptions, parent?: ParagraphContainer): BlockElement | undefined
  acceptRevisions(request?: ReviewRequest): void
  rejectRevisions(request?: ReviewRequest): void
  collectRevisions(revisions: RevisionList): void
  /** Only of tables. */
  getTableProps?(): Readonly<CTableProps>
  /** Only of tables: the cells of another one take the place of those from the one with the cursor on. False: they can't. */
  replaceCells?(table: BlockElement): boolean
  /** Only of tables, while changes are tracked: all rows are marked as removed. False when they really have to go. */
  markRemoved?(): boolean
  /** Called before the element leaves the text for good. */
  prepareForDeletion(): void
}
