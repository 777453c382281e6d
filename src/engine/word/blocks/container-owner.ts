import type { RGBA } from '../../common/drawing/format/rgba'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { ViewPort } from '../../common/page/view-port'
import type { CRevisionTracker } from '../revisions/revision-tracker'
import type { BlockElement, SelectionState, TextHolder } from '../text/block-element'
import type { LineInterval, ParagraphContainer, ParagraphItem, TextForm } from '../text/item-contract'
import type { Bounds, ProposedLine } from '../text/layout/layout-records'
import type { CCommentsManager } from '../text/marks/comments-manager'
import type { MarkerNumbers } from '../text/numbering/numbering-calc'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import type { CReviewInfo } from '../text/props/review-info'
import type { TextPlace } from '../text/cursor/text-walk'
import type { CRunElement } from '../text/run/run-element'
import type { CTextRun } from '../text/run/text-run'
import type { CBlockContainer } from './block-container'

/** Area of a page, or of the text on it, in mm. */
export interface PageFrame {
  readonly x: number
  readonly y: number
  readonly xLimit: number
  readonly yLimit: number
}

/** Area of an A4 page, in mm. */
export const pageOfA4: PageFrame = { x: 0, y: 0, xLimit: 210, yLimit: 297 }

/** Kinds of objects that contain text. */
export type ContainerKind = 'cell' | 'header' | 'footer' | 'note' | 'control' | 'shape' | 'comment' | 'field'

/**
 * An object that contains text, as the container of that text sees it: a table cell, a header or footer, a note, a
 * content control, a shape, a comment, or a field of a PDF file. Unless stated otherwise, an owner without an optional
 * member has nothing of that kind.
 */
export interface ContainerOwner {
  readonly id: string
  readonly containerKind: ContainerKind
  /** View that shows the text. By default that of the outer container. */
  readonly viewPort?: ViewPort | undefined
  /** Document that the text belongs to. By default that of the outer container. */
  readonly document?: ContainerDocument | undefined
  /**
   * Container around the owner: the one that contains the table of a cell, the drawing with a text, the content
   * control, or the reference to a note.
   */
  readonly outerContainer?: CBlockContainer | undefined

  /**
   * Returns the page of the document that contains a column of the container. By default, each column is a page,
   * counted from the container's `startPage`.
   */
  pageOfColumn?(column: number): number
  /** Returns the margins of a cell, in mm. */
  getCellMargins?(): Bounds

  /** Called when the cursor has entered the container, so that the outer texts move their cursors to this owner. */
  makeCurrent?(container: CBlockContainer, updatesStates: boolean): void
  /** Called when a part of the text needs a new layout. This includes changes by undo and by other users. */
  onContentChanged(container: CBlockContainer): void
  /** Called when elements were added or removed in a text that is in no other text. */
  onElementsMoved?(): void

  // Information for the text inside. By default it comes from the outer container.

  readonly surroundings?: TextSurroundings | undefined
  /** Whether the text is in the last cell of its row. Only defined for cells. */
  isLastCellOfRow?(): boolean | undefined
  getCellBounds?(page: number): readonly Bounds[]
  readonly rowChange?: Readonly<CReviewInfo> | undefined
  /**
   * Whether the text repeats a table heading on a later page. Its lines are fixed there and make no room for notes and
   * drawings.
   */
  readonly isRepeated?: boolean
  /** Returns the list numbers of a paragraph, if the owner counts them itself. */
  getNumbers?(paragraph: CParagraph, which: keyof MarkerNumbers): readonly number[] | undefined
  /**
   * Area of a rotated cell on the page. Only defined during the layout of its text, whose lines are measured in the
   * text's own coordinates.
   */
  readonly turnedBox?: PageFrame | undefined
  /** Whether the text is a form with a fixed place on the page. */
  readonly isFixedForm?: boolean
  /** Form that the whole text belongs to. */
  readonly textForm?: TextForm | undefined
  /** Run with the drawing that contains the text. */
  readonly holder?: CTextRun | undefined
  readonly docPartGallery?: string | undefined
  /** Background colour of a cell or shape. Undefined if the background behind it is visible. */
  readonly textBackground?: Readonly<RGBA> | undefined
  getNoteReference?(): TextPlace | undefined
  /** Whether the text of a content control can be edited. True by default. */
  readonly isEditable?: boolean
  /** Whether a content control can be deleted. True by default. */
  readonly isDeletable?: boolean
  /** Whether only a placeholder is shown. */
  isPlaceholder?(): boolean
}

/** Layout of headers, footers, text boxes and rotated cells. Their text flows only around their own drawings. */
interface SeparateTextLayout {
  /**
   * Calls `layOut` for the text of a header or footer on a page, and again if the text has to make room for something.
   */
  layOutPart(text: CBlockContainer, page: number, layOut: () => void): void
  /** Moves the drawings of the header and footer, which are shown on many pages, to one of these pages. */
  bringPartsToPage(page: number): void
  /** Calls `layOut` like `layOutPart`, for a text box or a rotated cell. `size` is in mm. */
  layOutBox(text: CBlockContainer, size: { readonly width: number; readonly height: number }, layOut: () => void): void
  /** Draws the floating objects in a text box that are behind its text or in front of it. */
  drawInBox(text: CBlockContainer, layer: 'behind' | 'front', renderer: RendererBase): void
  /** Called when pages of the document have changed, so that their headers and footers may be different. */
  headersChanged(): void
}

/** Floating objects of a document, which text flows around. */
export interface FloatingObjects {
  /**
   * Returns the parts of a line that floating objects cover, from left to right, in mm on that page of the document.
   */
  getIntervals(
    line: Bounds,
    page: number,
    container: CBlockContainer,
    ignored?: readonly ParagraphContainer[],
  ): readonly LineInterval[]
  /**
   * Returns the lower edge of the drawings that the text of a cell flows around, in mm on the page. -Infinity if there
   * are none.
   */
  getBottomInCell(text: CBlockContainer, page: number): number
  /**
   * Whether text on the page flows around something or did so in the last layout, or whether an object without room
   * there has moved to the next page.
   */
  isBesideText(page: number): boolean
  /** Whether the line with these drawings has to move to a later page. */
  refusesLine(drawings: readonly CRunElement[], page: number): boolean
  /**
   * Returns the position of a floating table that is already placed, in mm on the page, while the text around it makes
   * room.
   */
  getTablePlace(table: BlockElement, page: number): Point | undefined
  readonly texts: SeparateTextLayout
}

/** Space that the notes of a page leave for the text above them during the layout. Lengths are in mm on the page. */
export interface NoteRoom {
  /** Returns how far down text can reach between the edges `left` and `right`. */
  limitBetween(page: number, left: number, right: number): number
  /** Keeps the space between the edges down to `y` for text, so that later notes stay below it. */
  keepFree(page: number, left: number, right: number, y: number): void
  /** Returns the current state, so that it can be restored if accepted lines move to another page after all. */
  saveState(page: number): unknown
  restoreState(page: number, state: unknown): void
  /** Whether there was no room for the note of one of the references. */
  hasRefused(references: readonly CRunElement[]): boolean
}

/** Drawings of a document. While some are selected, commands apply to them and not to the element with the cursor. */
export interface SelectedDrawings extends TextHolder {
  /** Text of a drawing that is being edited. Undefined if drawings are selected as a whole. */
  readonly text: CBlockContainer | undefined
  /** Whether text inside a drawing is being edited. */
  isEditingText(): boolean
  /** Returns the paragraph that contains the selected drawing. */
  getHoldingParagraph(): CParagraph | undefined
  /** Selects a drawing on a page. Returns false if there is none with this id. */
  selectById(id: string, page: number): boolean
  /**
   * Prepares for typed text. If the only selected drawing can have text, the cursor is put there. The selected part of
   * the edited text is removed. Otherwise does the same as `makePlaceAround`.
   */
  makePlace(): void
  /**
   * Prepares for an inserted picture or table. If the text of a shape is being edited, its selected part is removed.
   * Otherwise the drawing is deselected, with the cursor after an inline drawing or at the anchor of a floating one.
   * This includes diagrams and charts, whose texts can't contain pictures.
   */
  makePlaceAround(): void
  /** Ends the selection of drawings, and moves the cursor to the drawing's place in the text. */
  leave(): void
  /** Moves the cursor into the text of a shape, if it isn't there already. */
  moveCursorToText(text: CBlockContainer): void
}

/** Document as the containers in it see it. A container without a document uses defaults. */
export interface ContainerDocument extends Pick<
  ParagraphContainer,
  'compatibilityMode' | 'defaultTab' | 'getPageNumber' | 'getPageCount'
> {
  readonly viewPort?: ViewPort | undefined
  readonly surroundings?: TextSurroundings | undefined
  /** Colour of the pages. Undefined for white. */
  readonly pageColor?: Readonly<RGBA> | undefined
  /** Whether the number shown on a page is even. `page` is its index. If the method is missing, the index decides. */
  isEvenPage?(page: number): boolean
  /** Returns the area of a whole page, counted from the document's start. */
  getPageFrame(page: number): PageFrame
  /** Returns the area for the main text on a page. `section` is the index of the section, if it is known. */
  getContentFrame(page: number, section?: number): PageFrame
  /** Whether a line of the main text can stay in its place. If the method is missing, every line can. */
  acceptLine?(line: ProposedLine): boolean

  readonly comments?: CCommentsManager | undefined
  readonly revisions?: CRevisionTracker | undefined
  readonly drawings?: SelectedDrawings | undefined
  readonly floats?: FloatingObjects | undefined
  /** Room for footnotes. Undefined in a document without footnotes, and when no page is being filled. */
  readonly noteRoom?: NoteRoom | undefined
  /** Whether shading a part of a paragraph shades its text instead. */
  readonly shadesText?: boolean
  /**
   * Whether the user can't edit the text at the cursor or in the selection. Saved selection states then leave out a
   * selected drawing.
   */
  readonly isRestricted?: boolean
  /** Whether the user can fill in forms, but change nothing else. */
  readonly isFillingForms?: boolean
  /** Whether a selected content control that nobody has filled in can be removed, as by the menu, but not by keys. */
  readonly isEditingControls?: boolean
  /** Called when a form contains as many characters as it can, and the cursor is after them. */
  onFormFilled?(form: ParagraphItem): void

  /**
   * Runs a command of the user as one undo step. Checks rights and locks, updates the layout and notifies the screens.
   * Returns false if the command was refused.
   */
  runAction(description: number, step: () => void): boolean
  getSelectionState?(): SelectionState
  removeSelection?(): void
  /** Makes the drawings that are selected in the container the selection of the document. */
  selectDrawings?(container: CBlockContainer): void
}
