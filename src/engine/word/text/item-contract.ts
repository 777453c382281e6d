import type { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { RegisteredObject } from '../../common/base/object-registry'
import type { RGBA } from '../../common/drawing/format/rgba'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { ViewPort } from '../../common/page/view-port'
import type { ContainerDocument } from '../blocks/container-owner'
import type { DocPos, DocPosEdge } from './block-element'
import type {
  Bounds,
  CParagraphEndInfo,
  ContainerRecalcInfo,
  OpenMarks,
  ProposedLine,
  ShadedContainer,
} from './layout/layout-records'
import type { CDocElementBase } from './paragraph/doc-element-base'
import type { CParagraphContentPos } from './cursor/content-pos'
import type { LineNumbers } from './paragraph/line-numbers'
import type { MarkerNumbers } from './numbering/numbering-calc'
import type { CParagraph } from './paragraph/paragraph'
import type { TextSurroundings } from './paragraph/text-surroundings'
import type { TextPlace } from './cursor/text-walk'
import type { CReviewInfo } from './props/review-info'
import type { CRunProps, RunPropsRequest } from './props/run-props'
import type { CShading } from './props/shading-border-measure'
import type { CombForm } from './run/comb-cells'
import type { LineRangeArray } from './run/line-range-array'
import type { CopyOptions } from './run/run-copy'
import type { CRunElement } from './run/run-element'
import type { TypingRules } from './typing/typing-rules'
import type { TextRequest } from './run/run-text'
import type { CTextRun } from './run/text-run'

/**
 * Kinds of elements in a text run. The numbers are stored in streams and must never change. Those of equations begin at
 * 30.
 */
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
  /** Line above notes. */
  NoteSeparator: 15,
  /** Line above notes that continue from the previous page. */
  ContinuationSeparator: 16,
  /** Occurs only directly before a paragraph's end mark. */
  MoveMark: 17,
  /** Unknown record of a file, kept at its place in the text. */
  Kept: 18,
  /** Unknown record of a file, kept at its place in the text of a shape. */
  KeptItem: 19,
  /** Marker of a list. It belongs to the paragraph, not to a run. */
  ListMarker: 20,
  /** Marker of a list in a presentation. It belongs to the paragraph, not to a run. */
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
  | 'mathSlot'
  | 'mathObject'
  | 'commentMark'
  | 'bookmark'
  | 'moveMark'
  | 'rangeMark'

/** Reading direction: 1 from start to end, -1 backwards. */
export type Direction = 1 | -1

/** Interface of a paragraph, or of a container inside it, for the items in it. */
export interface ItemParent extends RegisteredObject {
  readonly content: readonly ParagraphItem[]
  /**
   * Called when the content of an item has changed. The item is then measured and laid out again, from `line` of the
   * paragraph on.
   */
  onItemChanged(item: ParagraphItem, line: number): void
  /** Text form that the content belongs to. Undefined if it belongs to none. */
  readonly textForm?: TextForm | undefined
  /** Rules for typing into the content, such as those of a content control. */
  readonly typingRules?: TypingRules | undefined
  /** Formats that a field sets for the page numbers inside it. */
  readonly resultFormats?: readonly string[]
}

/** A form into which text is typed. */
export interface TextForm {
  /** Largest number of characters, or 0 if there is no limit. */
  readonly maxCharacters: number
  /** Whether each character has a cell of its own. */
  readonly isComb: boolean
  readonly comb?: CombForm | undefined
  /** Whether the text can contain line breaks. */
  readonly isMultiLine?: boolean
  /** Removes the text beyond the limit. */
  trimToLimit(): void
  /** Returns the part of a typed text that the form's format allows at `place`. If missing, everything is allowed. */
  readonly fit?: (typed: string, place: TextPlace) => string
}

/** Parts of a run after run properties were applied to its middle part. `middle` is the run itself or a new one. */
export interface SplitRun {
  readonly left: CTextRun | undefined
  readonly middle: CTextRun
  readonly right: CTextRun | undefined
}

/** Kinds of content that don't count when an item is checked for being empty. */
export interface IgnoredContent {
  readonly anchoredDrawings?: boolean
  readonly drawings?: boolean
  readonly endMark?: boolean
  readonly placeholder?: boolean
  readonly lineBreaks?: boolean
  /** Field characters and instructions. */
  readonly fields?: boolean
  /** Everything in the hidden parts of fields. */
  readonly hidden?: boolean
  readonly spaces?: boolean
  readonly tabs?: boolean
  /** Text that is marked as removed. */
  readonly removed?: boolean
}

/**
 * Interface of everything that a paragraph consists of: text runs, containers, equations and marks. Each item has its
 * own cursor and selection. Methods with a `level` read and write the indexes of a position from that level on.
 */
export interface ParagraphItem extends RegisteredObject, ShadedContainer {
  readonly itemKind: ParagraphItemKind
  readonly parent: ItemParent | undefined
  setParagraph(paragraph: CParagraph | undefined): void
  /** Sets the paragraph, or the container inside it, that holds the item. */
  setParent(parent: ItemParent | undefined): void

  /** Whether the cursor can be inside the item. False for marks and for items without any place for it. */
  canHoldCursor(): boolean
  isCursorAtStart(): boolean
  isCursorAtEnd(): boolean
  moveCursorToStart(): void
  /** Moves the cursor to the end. With `selectFromEnd`, a selection begins there. */
  moveCursorToEnd(selectFromEnd?: boolean): void
  /** Moves the cursor away from places inside the item where it isn't allowed. */
  correctCursorPos?(): void

  /** Writes the position of the cursor, or of one end of the selection, into `position`. */
  getContentPos(
    which: 'cursor' | 'selectionStart' | 'selectionEnd',
    position: CParagraphContentPos,
    level: number,
  ): void
  setContentPos(position: CParagraphContentPos, level: number): void
  /** Moves the cursor along a path through the document, from index `level` on. Missing in runs and marks. */
  setContentPosFromDocPos?(path: DocPos, level: number, edge?: DocPosEdge): void
  /** Writes the first position in the item into `position`. */
  getStartPos(position: CParagraphContentPos, level: number): void
  /** Writes the last position in the item into `position`. It is before the end mark, if there is one. */
  getEndPos(position: CParagraphContentPos, level: number): void

  /** Selects the content between two positions, backwards if `end` comes first. */
  setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void
  selectAll(direction: Direction): void
  removeSelection(): void
  isSelectionEmpty(): boolean
  /** Whether everything except the ignored content is selected. Without a selection, whether there is nothing else. */
  isSelectedAll(ignored?: IgnoredContent): boolean

  isEmpty(ignored?: IgnoredContent): boolean
  /** Whether the item stays in the paragraph even if it is empty. */
  readonly staysWhenEmpty?: boolean
  /** Brings the content into its normal form. Missing if there is only one form. */
  correctContent?(options?: { readonly keepsEmpty?: boolean }): void
  /** Called before the item is removed from the paragraph permanently. */
  prepareForDeletion?(): void

  /**
   * Changes the properties of the selected text, or of all text. If a run is split, the caller has to insert the
   * returned parts.
   */
  applyRunProps(request: RunPropsRequest, toAll?: boolean): SplitRun | undefined
  /** Changes the font size by one step up or down. If a run is split, the caller has to insert the returned parts. */
  stepFontSize(increase: boolean, toAll?: boolean): SplitRun | undefined
  /**
   * Returns the properties set on the text itself, at the cursor or at the start of the selection. Undefined for items
   * without text.
   */
  getDirectRunProps(): Readonly<CRunProps> | undefined

  /**
   * Adds an item at the cursor and moves the cursor to the place after it. Missing in runs, which are split by their
   * containers instead.
   */
  addAtCursor?(added: ParagraphItem): void
  /** Removes all items from a container and returns them, so that they can be used elsewhere. */
  releaseContent?(): readonly ParagraphItem[]
  /** Whether this is a content control that users fill in. */
  readonly isForm?: boolean
  /** Whether the text never wraps. If the item has its own box, the text scrolls sideways in it. */
  readonly hasOneLine?: boolean
  /** Kind of building blocks that a content control shows, such as "Watermarks". */
  readonly docPartGallery?: string | undefined
  /** Whether text in the item can become a hyperlink. Missing means yes. */
  readonly allowsHyperlink?: boolean
  /**
   * Whether the item has a special kind of text, such as an equation. It takes no formatting from the text around it,
   * receives further typing after it was added, and is copied as a whole.
   */
  readonly hasOwnText?: boolean
  /**
   * Tracked insertion or removal of an object in an equation. Missing if the text of the item stores its own changes.
   */
  readonly tracked?: TrackedObject | undefined
  /** Handles the Enter key inside the item. Returns false if the paragraph has to be split there instead. */
  addLineAtCursor?(): boolean
  /**
   * Corrects text that was typed into the item, up to and including the element after `place`. Each change is passed to
   * `run`, which makes it an undo step.
   */
  correctTyped?(place: TextPlace, run: (step: () => void) => void): void
  /**
   * Whether the item forbids this kind of change of its text. `isWhole` means that all of the text and the item itself
   * would change.
   */
  refuses?(kind: LockCheckKind, isWhole: boolean): boolean
  /** Whether a drawing that is dropped on the item is placed next to it instead of inside. */
  readonly refusesDrawings?: boolean
  /** Whether the cursor moves to the neighbouring run when it reaches an edge of the item. */
  readonly leavesCursorAtEdge?: boolean
  /** Moves the content after the cursor into a new item of the same kind. Missing if the item can't be split. */
  splitAtCursor?(): ParagraphItem
  /**
   * Adds the content of `next`, the following item, to this one if both could be parts of one item. The cursor keeps
   * its position. Returns false if nothing has changed.
   */
  joinNext?(next: ParagraphItem): boolean

  // Layout, cursor moves, search and drawing visit the runs of a paragraph themselves, including those in containers.
  // The members below only describe what is special about an item.

  /** Index of the paragraph's line in which the item begins. The layout sets it, for containers too. */
  startLine: number
  /** Index of the range in that line in which the item begins. */
  startRange: number
  readonly lineRanges: LineRangeArray
  /** Whether moves by character and by word stop at the edges of the item. */
  readonly isCursorStop?: boolean
  /** Whether this is a link that has already been opened. */
  readonly isVisited?: boolean
  /** Background of the item's text, in front of the paragraph's own background. */
  readonly ownBackground?: Readonly<CShading> | undefined
  /**
   * Called when a walk in reading order reaches the start or end of the item, which then opens or closes a comment or a
   * shaded field in `open`. A mark gets both calls at the same place.
   */
  updateOpenMarks?(open: OpenMarks, edge: 'start' | 'end'): void

  /** Appends the item's text to the text in `request`. */
  collectText(request: TextRequest): void
  /** Returns a copy, or undefined if nothing is left to copy. */
  copy(options: CopyOptions): ParagraphItem | undefined
}

/** An object whose insertion or removal is tracked as a whole. */
export interface TrackedObject {
  readonly info: Readonly<CReviewInfo> | undefined
  /** Changes the tracked insertion or removal. */
  setInfo(info: Readonly<CReviewInfo> | undefined): void
  /** Element that represents the object in a list of changes. */
  readonly piece: CRunElement | undefined
  readonly isSelected: boolean
}

/** Properties of a section of a document. The section ends with the paragraph that holds them. */
export interface SectionProps extends RegisteredObject {
  readonly isSection: true
}

/** Part of a line that a floating object takes up, in mm. */
export interface LineInterval {
  readonly left: number
  readonly right: number
  /** Bottom edge of the object. If missing, it is the end of the requested band. */
  readonly bottom?: number
}

/** Interface of a container for its paragraphs: a document's body, a cell, a header, a note or the text of a shape. */
export interface ParagraphContainer extends RegisteredObject {
  /** Whether this is a container of the document model and not a stand-in for one. */
  readonly isBlockContainer?: true
  /** View that shows the text. Missing if there is none. */
  readonly viewPort?: ViewPort | undefined
  /** Document that the text belongs to. Missing if there is none. */
  readonly document?: ContainerDocument | undefined
  /** Called when a paragraph has changed. The container then lays it out again. */
  onElementChanged(element: CDocElementBase): void
  /** Returns whether the text is in a header or in a footer, or undefined if it is in neither. */
  getHeaderFooterKind(): 'header' | 'footer' | undefined
  isInNote(): boolean
  isInShape(): boolean
  /** Whether the text belongs to a form with a fixed place on the page, which the cursor never leaves. */
  readonly isFixedForm?: boolean
  /** Text form that all of the text belongs to. Undefined if there is none. */
  readonly textForm?: TextForm | undefined
  /** Run with the drawing that contains the text. Missing if the text is part of the document itself. */
  readonly holder?: CTextRun | undefined
  /**
   * Returns the paragraph's numbers in its list, one for each level, either now or before the tracked changes. Missing
   * if no numbers are kept.
   */
  getNumbers?(paragraph: CParagraph, which?: keyof MarkerNumbers): readonly number[] | undefined
  /** Selects all markers of the paragraph's list. */
  selectListItems?(paragraph: CParagraph): void
  /** Selects only the paragraph's own list marker. */
  selectParagraphListMarker?(paragraph: CParagraph): void
  /**
   * Called when the numbers of these lists are out of date, beginning with the paragraph `from`. Missing if no numbers
   * are kept.
   */
  onListsChanged?(from: CParagraph, listIds: ReadonlySet<string>): void
  /** Source of the formatting that the text doesn't define itself. Missing if there is none. */
  readonly surroundings?: TextSurroundings | undefined
  /** Returns whether a line is allowed at its place, before the layout uses it. If missing, every line is. */
  acceptLine?(line: ProposedLine): boolean
  /** Requests for page breaks during the layout. If missing, no request can be made. */
  readonly recalcInfo?: ContainerRecalcInfo
  /** Returns what is still open where the element begins, such as comments. If missing, nothing is. */
  getPrevElementEndInfo?(element: CDocElementBase): CParagraphEndInfo
  /** A value of `CompatibilityMode`. If missing, the newest one applies. */
  readonly compatibilityMode?: number
  /** Distance between the default tab stops, in mm. Half an inch if missing. */
  readonly defaultTab?: number
  /**
   * Whether the paragraph's section begins on this page. False in the document's first section. Missing if the text has
   * no sections.
   */
  isSectionStart?(paragraph: CParagraph, page: number): boolean
  /** Returns the text for page number fields. If missing, they show the page, counted from the document's start. */
  getPageNumber?(page: number): string
  /** Returns the number for page count fields. If missing, they show 1. */
  getPageCount?(): number
  /** Returns true in the last cell of a table row, false in another cell, and undefined outside tables. */
  isLastCellOfRow(): boolean | undefined
  /** Tracked insertion or removal of the table row that contains the text. */
  readonly rowChange?: Readonly<CReviewInfo> | undefined
  /** Returns how lines are numbered in the paragraph's section. If missing or undefined, they have no numbers. */
  getLineNumbers?(paragraph: CParagraph): LineNumbers | undefined
  /** Returns the previous paragraph whose lines have numbers. With `isInSection`, it has to be in the same section. */
  findPrevCountingParagraph?(paragraph: CParagraph, isInSection: boolean): CParagraph | undefined
  /**
   * Returns the boxes of the table cell that contains the text, in mm on the page. There are several if the table
   * continues in another column of the page, and none outside of tables.
   */
  getCellBounds?(page: number): readonly Bounds[]
  /** Colour behind the text. If missing, it is the white of the page. */
  readonly textBackground?: Readonly<RGBA> | undefined
  /** Transform from the text to its page if the text is vertical and has upright East Asian letters. */
  readonly verticalTransform?: Readonly<Matrix2D> | undefined
  /** Kind of building blocks that a content control around the text shows, such as "Watermarks". */
  readonly docPartGallery?: string | undefined
  /** Returns the place of the reference to the note that consists of this text. */
  getNoteReference?(): TextPlace | undefined
  /**
   * Returns the parts of the band between `top` and `bottom` that floating objects take up, from left to right. Lengths
   * are in mm on the page, and pages are counted from the document's start. Objects anchored in one of the `ignored`
   * texts don't count.
   */
  getFloatIntervals(
    band: { readonly left: number; readonly right: number; readonly top: number; readonly bottom: number },
    page: number,
    ignored?: readonly ParagraphContainer[],
  ): readonly LineInterval[]
}
