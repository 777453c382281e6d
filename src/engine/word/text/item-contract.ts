import type { FieldRecord } from '../../common/base/records/records'
import type { RegisteredObject } from '../../common/base/object-registry'
import type { BlockElement } from './block-element'

/** What stands in a text run. The numbers stand in streams and never change; those of equations begin at 30. */
export const RunElementKind = {
  Text: 1,
  Space: 2,
  Tab: 3,
  Break: 4,
  ParagraphEnd: 5,
  Drawing: 6,
  PageNumber: 7,
  PageCount: 8,
  FootnoteReference: 9,
  FootnoteMark: 10,
  EndnoteReference: 11,
  EndnoteMark: 12,
  FieldChar: 13,
  InstructionText: 14,
  /** List markers are held by paragraphs, not by runs. */
  ListMarker: 20,
  PresentationListMarker: 21,
} as const
export type RunElementKind = (typeof RunElementKind)[keyof typeof RunElementKind]

export const BreakKind = { Line: 1, Page: 2, Column: 3 } as const
export type BreakKind = (typeof BreakKind)[keyof typeof BreakKind]

export type ParagraphItemKind =
  | 'run'
  | 'hyperlink'
  | 'simpleField'
  | 'contentControl'
  | 'equation'
  | 'commentMark'
  | 'bookmark'
  | 'moveMark'

/** 1 from the start to the end, -1 backwards. */
export type Direction = 1 | -1

/**
 * A place in a paragraph: the index of an item at level 0, the index inside that item at level 1, and so on down to an
 * element of a run.
 */
export interface ContentPos {
  /** Index of the deepest level; 0 when only an item is named, -1 for an empty position. */
  readonly depth: number
  get(level: number): number
  /** Sets the index at the level, and drops the levels below it. */
  update(index: number, level: number): void
  /** Sets the index at the level; the levels below it stay. */
  setAtLevel(index: number, level: number): void
  /** Adds a level below the deepest one. */
  append(index: number): void
  copy(): ContentPos
  /** Below 0 when this position comes first. The start of an item comes before the places inside it. */
  compare(other: ContentPos): number
}

/** A paragraph or a container inside it, as its items know it. */
export interface ItemParent extends RegisteredObject {
  /** The item's content has changed: it has to be measured and laid out again. */
  onItemChanged(item: ParagraphItem): void
}

/** What applying run properties to a part of a run splits off; the middle part has the new properties. */
export interface SplitRun {
  readonly left: ParagraphItem | undefined
  readonly middle: ParagraphItem | undefined
  readonly right: ParagraphItem | undefined
}

/**
 * What a paragraph asks of each of its items: text runs, the containers inside a paragraph, equations and marks. An item
 * keeps its own cursor and selection; positions are read and written from `level` on, which is the item's own.
 */
export interface ParagraphItem extends RegisteredObject {
  readonly itemKind: ParagraphItemKind
  setParagraph(paragraph: ItemParent | undefined): void
  /** The paragraph itself, or the container in it that holds the item. */
  setParent(parent: ItemParent | undefined): void

  /** False for marks, and for what holds nothing that a cursor could stand in. */
  canHoldCursor(): boolean
  isCursorAtStart(): boolean
  isCursorAtEnd(): boolean
  moveCursorToStart(): void
  /** With `selectFromEnd`, a selection begins there. */
  moveCursorToEnd(selectFromEnd?: boolean): void
  /** Moves the cursor out of places inside the item where it cannot stand. */
  correctCursorPos(): void

  /** Writes the cursor's place, or that of an end of the selection, into `position`. */
  getContentPos(which: 'cursor' | 'selectionStart' | 'selectionEnd', position: ContentPos, level: number): void
  setContentPos(position: ContentPos, level: number): void
  /** Writes the item's first or last place into `position`. */
  getStartPos(position: ContentPos, level: number): void
  getEndPos(position: ContentPos, level: number): void

  /** An end that is missing lies at the item's own end on that side. */
  setSelection(start: ContentPos | undefined, end: ContentPos | undefined, level: number): void
  selectAll(direction: Direction): void
  removeSelection(): void
  isSelectionEmpty(): boolean

  /** True when correcting the paragraph may remove the item. */
  isEmpty(): boolean
  /** Brings what the item holds into its normal form; missing where there is only one. */
  correctContent?(): void
  /** Called before the item leaves the paragraph. */
  prepareForDeletion?(): void

  /**
   * Applies the set fields of run properties to the selection, or to everything. A run may split; whoever holds it puts
   * the parts in place.
   */
  applyRunProps(props: Readonly<FieldRecord>, toAll?: boolean): SplitRun | undefined
  /** Moves the font size one step up or down, with the same answer. */
  stepFontSize(increase: boolean, toAll?: boolean): SplitRun | undefined
}

/** A stretch of a line, in millimetres. */
export interface LineInterval {
  readonly left: number
  readonly right: number
}

/** What a paragraph asks of the container that holds it: a document's body, a cell, a header, a note, a shape's text. */
export interface ParagraphContainer extends RegisteredObject {
  /** The paragraph has changed; its container lays it out again. */
  onElementChanged(element: BlockElement): void
  /** Whether the container is, or lies in, a header or a footer. */
  getHeaderFooterKind(): 'header' | 'footer' | undefined
  isInNote(): boolean
  isInShape(): boolean
  /** True for the last cell of a table row, false for another cell, undefined outside tables. */
  isLastCellOfRow(): boolean | undefined
  /**
   * What floating objects take from the band between `top` and `bottom`, from left to right. All in millimetres on the
   * page, which is counted from the document's start.
   */
  getFloatIntervals(
    band: { readonly left: number; readonly right: number; readonly top: number; readonly bottom: number },
    page: number,
  ): readonly LineInterval[]
}
