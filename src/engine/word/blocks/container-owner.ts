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

/** The box of a page or of the text on it, in mm. */
export interface PageFrame {
  readonly x: number
  readonly y: number
  readonly xLimit: number
  readonly yLimit: number
}

/** In mm. */
export const pageOfA4: PageFrame = { x: 0, y: 0, xLimit: 210, yLimit: 297 }

/** What holds text. */
export type ContainerKind = 'cell' | 'header' | 'footer' | 'note' | 'control' | 'shape' | 'comment' | 'field'

/**
 * What a container asks of whoever holds it: a table cell, a header or footer, a note, a content control, a shape, a comment, a field
 * of a PDF file.
 * Pages of the container are counted from its own first page. Members that are missing mean "nothing of that kind".
 */
export interface ContainerOwner {
  readonly id: string
  readonly containerKind: ContainerKind
  /** Where the text is shown, and the document that it belongs to. Missing: those of the container around it. */
  readonly viewPort?: ViewPort | undefined
  readonly document?: ContainerDocument | undefined
  /** The container that the owner stands in: that of a cell's table, of a content control, of the text with a note. */
  readonly outerContainer?: CBlockContainer | undefined

  /** The page of the document on which a page of the container stands. Missing: `startPage` of the container and on. */
  absolutePage?(page: number): number
  /** Of a cell: the box of its text on that page without the margins, and the margins. */
  getCellFrame?(page: number): PageFrame | undefined
  getCellMargins?(): Bounds

  /** The cursor has come into the container: the holders up to the document make it theirs. */
  makeCurrent?(container: CBlockContainer, updatesStates: boolean): void
  /** Something in the text has to be laid out again. Called by changes, also by undo and by those of others. */
  onContentChanged(container: CBlockContainer): void
  /** Of a text that stands in no other: elements have come or gone in it. */
  onElementsMoved?(): void

  // What the text inside asks through its container; missing: what the container around answers.

  readonly surroundings?: TextSurroundings | undefined
  /** Only of cells. */
  isLastCellOfRow?(): boolean | undefined
  getCellBounds?(page: number): readonly Bounds[]
  readonly rowChange?: Readonly<CReviewInfo> | undefined
  /** The text is shown once more, where its lines stand in any case: it takes no room for notes and drawings. */
  readonly isRepeated?: boolean
  /** The numbers of lists, where nobody else counts them. */
  getNumbers?(paragraph: CParagraph, which: keyof MarkerNumbers): readonly number[] | undefined
  /** While turned text is laid out, whose lines are measured in the text: the box of the cell on the page. */
  readonly turnedBox?: PageFrame | undefined
  /** The text is a form with a fixed place on the page. */
  readonly isFixedForm?: boolean
  /** All of the text is typed into this form. */
  readonly textForm?: TextForm | undefined
  /** The run with the drawing that the text stands in. */
  readonly holder?: CTextRun | undefined
  readonly docPartGallery?: string | undefined
  /** The colour of a cell or a shape behind its text; undefined where what is around it shows. */
  readonly textBackground?: Readonly<RGBA> | undefined
  getNoteReference?(): TextPlace | undefined
  /** A content control that may not be edited keeps its text, and one that may not be deleted stays. */
  readonly isEditable?: boolean
  readonly isDeletable?: boolean
  /** Nothing but a placeholder is shown. */
  isPlaceholder?(): boolean
}

/** Lays out headers, footers, text boxes and turned cells, whose text flows around their own drawings only. */
interface SeparateTextLayout {
  /** Calls `layOut` for the text of a header or footer on a page: a second time when it has to make room for something. */
  layOutPart(text: CBlockContainer, page: number, layOut: () => void): void
  /** The drawings of header and footer stand on many pages: they go to one of them. */
  bringPartsToPage(page: number): void
  /** The same for a text box or a turned cell. Its size is in mm. */
  layOutBox(text: CBlockContainer, size: { readonly width: number; readonly height: number }, layOut: () => void): void
  /** Draws what floats in a text box, behind its text or in front of that. */
  drawInBox(text: CBlockContainer, layer: 'behind' | 'front', renderer: RendererBase): void
  /** Headers or footers of the document's changed pages are others now. */
  headersChanged(): void
}

/** Floating objects of a document, which text flows around. */
export interface FloatingObjects {
  /** What they take of a line, in mm on that page of the document, from left to right. */
  getIntervals(
    line: Bounds,
    page: number,
    container: CBlockContainer,
    ignored?: readonly ParagraphContainer[],
  ): readonly LineInterval[]
  /** How far down on the page the drawings reach that text of a cell flows around; -Infinity without any. */
  getBottomInCell(text: CBlockContainer, page: number): number
  /** Text on the page makes room for something, or did so when it was laid out last. */
  isBesideText(page: number): boolean
  /** The line with these drawings has to begin a later page. */
  refusesLine(drawings: readonly CRunElement[], page: number): boolean
  /** Where a floating table stands already, in mm on the page, while the text around it makes room. */
  getTablePlace(table: BlockElement, page: number): Point | undefined
  readonly texts: SeparateTextLayout
}

/** What the notes of a page leave to the text above them while that is laid out. Lengths are in mm on the page. */
export interface NoteRoom {
  /** How far down text may reach between these edges. */
  limitBetween(page: number, left: number, right: number): number
  /** Text reaches down to `y` there: notes that come later stay below. */
  keepFree(page: number, left: number, right: number, y: number): void
  /** For lines that were accepted and move on after all. */
  saveState(page: number): unknown
  restoreState(page: number, state: unknown): void
  /** There was no room for the notes of one of these. */
  hasRefused(references: readonly CRunElement[]): boolean
}

/** The drawings of a document. While one is selected, it stands in the place of the current element. */
export interface SelectedDrawings extends TextHolder {
  /** Text inside of a drawing is edited. */
  isEditingText(): boolean
  /** The paragraph that holds the selected drawing. */
  getHoldingParagraph(): CParagraph | undefined
  /** Selects a drawing on a page; false when there is none with this id. */
  selectById(id: string, page: number): boolean
  /** Something is typed: in the text of the only selected drawing, or else as `makePlaceAround` says. */
  makePlace(): void
  /**
   * A picture or a table is inserted: in the text that is edited, in the place of an inline drawing, or else where the drawing
   * stands in its text.
   */
  makePlaceAround(): void
  /** Nothing is selected any more. The cursor goes to where the drawing stands in its text. */
  leave(): void
  /** The cursor comes into the text of a shape, if it is not there already. */
  enterText(text: CBlockContainer): void
}

/** What containers ask of the document that they stand in. Without one they answer by themselves. */
export interface ContainerDocument extends Pick<
  ParagraphContainer,
  'compatibilityMode' | 'defaultTab' | 'getPageNumber' | 'getPageCount'
> {
  readonly viewPort?: ViewPort | undefined
  readonly surroundings?: TextSurroundings | undefined
  /** Missing: pages are white. */
  readonly pageColor?: Readonly<RGBA> | undefined
  /** The whole page, counted from the document's start. */
  getPageFrame(page: number): PageFrame
  /** Where the text of the body stands on it. `section` is the index of the section that is meant, if it is known. */
  getContentFrame(page: number, section?: number): PageFrame
  /** A line of the body or of what stands in it. Missing: every line may stand. */
  acceptLine?(line: ProposedLine): boolean

  readonly comments?: CCommentsManager | undefined
  readonly revisions?: CRevisionTracker | undefined
  readonly drawings?: SelectedDrawings | undefined
  readonly floats?: FloatingObjects | undefined
  /** Undefined without footnotes, and while no page is filled. */
  readonly noteRoom?: NoteRoom | undefined
  /** Shading a part of a paragraph shades its text. */
  readonly shadesText?: boolean
  /** The user can read, or fill in forms, and nothing else: a selected drawing is not remembered. */
  readonly isRestricted?: boolean
  /** The user may fill in forms, and change nothing else. */
  readonly isFillingForms?: boolean
  /** Content controls themselves are edited: an empty one goes. */
  readonly isEditingControls?: boolean
  /** A form has as many characters as it takes, and the cursor stands behind them. */
  onFormFilled?(form: ParagraphItem): void

  /**
   * Does something that the user has asked for: with its rights and locks, as one step of the history, then layout and news
   * for the screens. False when it was refused.
   */
  runAction(description: number, step: () => void): boolean
  getSelectionState?(): SelectionState
  removeSelection?(): void
  /** The document takes the selection of its drawings for its own. */
  selectDrawings?(container: CBlockContainer): void
}
