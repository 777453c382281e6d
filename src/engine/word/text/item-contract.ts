import type { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { RegisteredObject } from '../../common/base/object-registry'
import type { RGBA } from '../../common/drawing/format/rgba'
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
import type { LineNumberRestart } from './paragraph/line-numbers'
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
  /** The lines above notes, and above notes that go on from the page before. */
  NoteSeparator: 15,
  ContinuationSeparator: 16,
  /** Only in front of a paragraph's end mark. */
  MoveMark: 17,
  /** What a file holds and nobody reads yet. */
  Kept: 18,
  /** The same in the text of a shape. */
  KeptItem: 19,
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
  | 'mathSlot'
  | 'mathObject'
  | 'commentMark'
  | 'bookmark'
  | 'moveMark'
  | 'rangeMark'

/** 1 from the start to the end, -1 backwards. */
export type Direction = 1 | -1

/** A paragraph or a container inside it, as its items know it. */
export interface ItemParent extends RegisteredObject {
  readonly content: readonly ParagraphItem[]
  /** The item's content has changed: it has to be measured and laid out again, from that line of the paragraph on. */
  onItemChanged(item: ParagraphItem, line: number): void
  /** Where text is typed into a form: the form that holds the content. */
  readonly textForm?: TextForm | undefined
  /** Who has a say in what is typed into the content. */
  readonly typingRules?: TypingRules | undefined
  /** How a field wants the numbers of pages in it written. */
  readonly resultFormats?: readonly string[]
}

/** A form that text is typed into. */
export interface TextForm {
  /** 0 when there is no limit. */
  readonly maxCharacters: number
  /** Every character stands in a cell of its own. */
  readonly isComb: boolean
  readonly comb?: CombForm | undefined
  /** Line ends can stand in it. */
  readonly isMultiLine?: boolean
  /** Cuts what goes beyond the limit. */
  trimToLimit(): void
  /** What of a typed text the format of the form lets in at a place of its text. Missing: everything. */
  readonly fit?: (typed: string, place: TextPlace) => string
}

/** What applying run properties to a part of a run splits off; the middle part is the run itself or a new one. */
export interface SplitRun {
  readonly left: CTextRun | undefined
  readonly middle: CTextRun
  readonly right: CTextRun | undefined
}

/** What does not count when an item is asked whether it is empty. */
export interface IgnoredContent {
  readonly anchoredDrawings?: boolean
  readonly drawings?: boolean
  readonly endMark?: boolean
  readonly placeholder?: boolean
  readonly lineBreaks?: boolean
  /** Field characters and instructions. */
  readonly fields?: boolean
  readonly spaces?: boolean
  readonly tabs?: boolean
}

/**
 * What a paragraph asks of each of its items: text runs, the containers inside a paragraph, equations and marks. An item
 * keeps its own cursor and selection; positions are read and written from `level` on, which is the item's own.
 */
export interface ParagraphItem extends RegisteredObject, ShadedContainer {
  readonly itemKind: ParagraphItemKind
  readonly parent: ItemParent | undefined
  setParagraph(paragraph: CParagraph | undefined): void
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
  correctCursorPos?(): void

  /** Writes the cursor's place, or that of an end of the selection, into `position`. */
  getContentPos(
    which: 'cursor' | 'selectionStart' | 'selectionEnd',
    position: CParagraphContentPos,
    level: number,
  ): void
  setContentPos(position: CParagraphContentPos, level: number): void
  /** Goes on with a path through the document from `level` on, which is the item's own. Missing in runs. */
  setContentPosFromDocPos?(path: DocPos, level: number, edge?: DocPosEdge): void
  /** Writes the item's first or last place into `position`. The last one stands before the end mark, if there is one. */
  getStartPos(position: CParagraphContentPos, level: number): void
  getEndPos(position: CParagraphContentPos, level: number): void

  /** Selects what lies between the positions, backwards when `end` comes first. */
  setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void
  selectAll(direction: Direction): void
  removeSelection(): void
  isSelectionEmpty(): boolean
  /** Everything is selected but what is ignored. Without a selection: there is nothing else. */
  isSelectedAll(ignored?: IgnoredContent): boolean

  isEmpty(ignored?: IgnoredContent): boolean
  /** Correcting the paragraph leaves the item in it, also without content. */
  readonly staysWhenEmpty?: boolean
  /** Brings what the item holds into its normal form; missing where there is only one. */
  correctContent?(options?: { readonly keepsEmpty?: boolean }): void
  /** Called before the item leaves the paragraph for good. */
  prepareForDeletion?(): void

  /**
   * Changes the properties of the selection, or of everything. A run may split; whoever holds it puts the parts in
   * place.
   */
  applyRunProps(request: RunPropsRequest, toAll?: boolean): SplitRun | undefined
  /** Moves the font size one step up or down, with the same answer. */
  stepFontSize(increase: boolean, toAll?: boolean): SplitRun | undefined
  /** The properties that the text at the cursor or in the selection has itself; undefined for items without text. */
  getDirectRunProps(): Readonly<CRunProps> | undefined

  /** Adds an item where the cursor stands, and puts the cursor behind it. Missing in runs: who holds them parts them. */
  addAtCursor?(added: ParagraphItem): void
  /** Gives the items that a container holds away, so that they can stand elsewhere. */
  releaseContent?(): readonly ParagraphItem[]
  /** A content control that is filled in. */
  readonly isForm?: boolean
  /** In a box of its own, the text of the item moves sideways rather than begin a new line. */
  readonly hasOneLine?: boolean
  /** Of a content control: the kind of building blocks that it shows, such as "Watermarks". */
  readonly docPartGallery?: string | undefined
  /** False when text in the item can't become a hyperlink. */
  readonly allowsHyperlink?: boolean
  /**
   * The item's text is of its own kind, such as an equation: it takes no formatting from the text around it, typing goes on
   * in it once it stands there, and it is copied whole.
   */
  readonly hasOwnText?: boolean
  /** Of an object in an equation: how it came or went while changes were tracked. Missing: its text knows. */
  readonly tracked?: TrackedObject | undefined
  /** Enter was pressed in the item. False: the paragraph ends there. */
  addLineAtCursor?(): boolean
  /** Corrects what was typed into the item, up to the element behind `place`. `run` makes an undo step of a change. */
  correctTyped?(place: TextPlace, run: (step: () => void) => void): void
  /** The item forbids such a change of its text; `isWhole`: all of it is meant, and the item with it. */
  refuses?(kind: LockCheckKind, isWhole: boolean): boolean
  /** A drawing that is dropped on the item comes to stand beside it. */
  readonly refusesDrawings?: boolean
  /** At the item's edges, the cursor stands in the run beside it. */
  readonly leavesCursorAtEdge?: boolean
  /** Moves what stands behind the cursor into a new item of the same kind. Missing where an item stays whole. */
  splitAtCursor?(): ParagraphItem
  /**
   * Takes over what `next` holds, which stands behind the item, when both could be halves of one. The cursor stays where it
   * is. False: nothing has changed.
   */
  joinNext?(next: ParagraphItem): boolean

  // Layout, moves, search and drawing go through the runs of a paragraph, those in containers included, by themselves. An
  // item only says what is special about it.

  /** The item's place in the lines of the paragraph. Layout writes it, for containers too. */
  startLine: number
  startRange: number
  readonly lineRanges: LineRangeArray
  /** Moves by character and by word end at the item's edges. */
  readonly isCursorStop?: boolean
  /** A link that was opened already. */
  readonly isVisited?: boolean
  /** What lies behind its text, and in front of what is behind the paragraph. */
  readonly ownBackground?: Readonly<CShading> | undefined
  /**
   * A walk in reading order has come to the item's start or end, and what goes on from there opens or closes: a comment, a
   * shaded field. A mark has both edges at one place.
   */
  updateOpenMarks?(open: OpenMarks, edge: 'start' | 'end'): void

  /** Adds the item's text to what the request has collected. */
  collectText(request: TextRequest): void
  /** Undefined when nothing is left to copy. */
  copy(options: CopyOptions): ParagraphItem | undefined
}

/** Comes and goes as a whole. */
export interface TrackedObject {
  readonly info: Readonly<CReviewInfo> | undefined
  /** Only where the changes of a text are reviewed. */
  setInfo(info: Readonly<CReviewInfo> | undefined): void
  /** Shows it in a list of changes. */
  readonly piece: CRunElement | undefined
  readonly isSelected: boolean
}

/** The properties of a section of a document, which ends with the paragraph that holds them. */
export interface SectionProps extends RegisteredObject {
  readonly isSection: true
}

/** What a floating object takes of a line, in millimetres. */
export interface LineInterval {
  readonly left: number
  readonly right: number
  /** Where the object ends; missing: at the end of the band that was asked for. */
  readonly bottom?: number
}

/** What a paragraph asks of the container that holds it: a document's body, a cell, a header, a note, a shape's text. */
export interface ParagraphContainer extends RegisteredObject {
  /** The paragraph stands in a container of the model, and not in a stand-in. */
  readonly isBlockContainer?: true
  /** Where the text is shown, and the document that it belongs to. Missing where there is none. */
  readonly viewPort?: ViewPort | undefined
  readonly document?: ContainerDocument | undefined
  /** The paragraph has changed; its container lays it out again. */
  onElementChanged(element: CDocElementBase): void
  /** Whether the container is, or lies in, a header or a footer. */
  getHeaderFooterKind(): 'header' | 'footer' | undefined
  isInNote(): boolean
  isInShape(): boolean
  /** Of a form with a fixed place on the page: the cursor never leaves the form in it. */
  readonly isFixedForm?: boolean
  /** All of the text is typed into this form. */
  readonly textForm?: TextForm | undefined
  /** The run with the drawing that the text stands in; missing where the text is part of the document itself. */
  readonly holder?: CTextRun | undefined
  /**
   * The numbers of the paragraph in its list, by level, or those that it had before the tracked changes. Missing where no
   * numbers are kept.
   */
  getNumbers?(paragraph: CParagraph, which?: keyof MarkerNumbers): readonly number[] | undefined
  /** Selects all markers of the paragraph's list, or that of the paragraph alone. */
  selectListItems?(paragraph: CParagraph): void
  selectParagraphListMarker?(paragraph: CParagraph): void
  /** The numbers of these lists are out of date from the paragraph on. Missing where no numbers are kept. */
  onListsChanged?(from: CParagraph, listIds: ReadonlySet<string>): void
  /** Where the text finds formatting that it doesn't have itself; missing: nowhere. */
  readonly surroundings?: TextSurroundings | undefined
  /** Whether a line may stand there, asked before it is taken. Missing: yes. */
  acceptLine?(line: ProposedLine): boolean
  /** Missing: no request can be made. */
  readonly recalcInfo?: ContainerRecalcInfo
  /** What is open where the element begins. Missing: nothing. */
  getPrevElementEndInfo?(element: CDocElementBase): CParagraphEndInfo
  /** A `CompatibilityMode`. Missing: the newest. */
  readonly compatibilityMode?: number
  /** Between the default tab stops of the document, in mm. Missing: half an inch. */
  readonly defaultTab?: number
  /** Whether the section of the paragraph begins on that page. Missing: the text has no sections. */
  isSectionStart?(paragraph: CParagraph, page: number): boolean
  /** A paragraph has ended its page with a break. */
  onPageBreak?(paragraph: CParagraph, page: number): void
  /** What page fields show. Missing: the page, counted from the document's start, of one. */
  getPageNumber?(page: number): string
  getPageCount?(): number
  /** True for the last cell of a table row, false for another cell, undefined outside tables. */
  isLastCellOfRow(): boolean | undefined
  /** Who has added or removed the table row that holds the text, while changes were tracked. */
  readonly rowChange?: Readonly<CReviewInfo> | undefined
  /** When the numbers of lines begin anew in the section of the paragraph. Missing: lines have no numbers. */
  getLineNumberRestart?(paragraph: CParagraph): LineNumberRestart | undefined
  /** The paragraph before, in the same section if that is asked for, whose lines have numbers. */
  findPrevCountingParagraph?(paragraph: CParagraph, isInSection: boolean): CParagraph | undefined
  /** Where the cell stands that holds the text, in mm on the page. Missing outside tables. */
  getCellBounds?(page: number): readonly Bounds[]
  /** The colour that lies behind the text. Missing: the page, which is white. */
  readonly textBackground?: Readonly<RGBA> | undefined
  /** Of text in a content control: the kind of building blocks that it shows, such as "Watermarks". */
  readonly docPartGallery?: string | undefined
  /** Of a note: where the text refers to it. */
  getNoteReference?(): TextPlace | undefined
  /**
   * What floating objects take from the band between `top` and `bottom`, from left to right. All in millimetres on the
   * page, which is counted from the document's start. What is anchored in one of the `ignored` texts does not count.
   */
  getFloatIntervals(
    band: { readonly left: number; readonly right: number; readonly top: number; readonly bottom: number },
    page: number,
    ignored?: readonly ParagraphContainer[],
  ): readonly LineInterval[]
}
