import type { RegisteredObject } from '../../common/base/object-registry'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { Direction } from './item-contract'
import type { CDocElementBase } from './paragraph/doc-element-base'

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
  addSelectionRect(rect: PageRect): void
}

export interface CursorMove {
  /** The selection grows to the new place, or begins at the old one. */
  readonly extend?: boolean
}

/**
 * What a container asks of a paragraph, a table or a block content control that it holds. An element keeps its own cursor
 * and selection. Pages are counted from the element's first page, x and y are millimetres on that page.
 */
export interface BlockElement extends CDocElementBase {
  readonly elementType: BlockElementType
  /** While it is set, commands apply to the whole element, whatever is selected. */
  applyToAll: boolean

  /** Pages that the element takes; 0 before its first layout. */
  getPagesCount(): number
  drawPage(page: number, renderer: RendererBase): void
  drawSelectionOnPage(page: number, target: SelectionTarget): void

  /** Computes where the cursor is shown; undefined when it is not on a page. */
  refreshCursorPosition(): CursorPlace | undefined
  isCursorAtStart(): boolean
  isCursorAtEnd(): boolean
  moveCursorToStart(move?: CursorMove): void
  /** With `selectFromEnd`, a selection begins there. */
  moveCursorToEnd(move?: CursorMove & { readonly selectFromEnd?: boolean }): void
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
  selectAll(direction: Direction): void
  removeSelection(): void
  /** Moves one end of the selection to the element's start or end. */
  extendSelectionToEdge(end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void
  isPointInSelection(x: number, y: number, page: number): boolean
  getSelectionBounds(): SelectionBounds | undefined

  /** The paragraph with the cursor, or at the start of the selection; itself for a paragraph. */
  getCurrentParagraph(): BlockElement | undefined
}
