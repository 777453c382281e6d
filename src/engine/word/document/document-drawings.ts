import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CBlockContainer } from '../blocks/block-container'
import type { FloatingObjects, SelectedDrawings } from '../blocks/container-owner'
import type { AreaStart } from '../blocks/container-column'
import type { BlockElement } from '../text/block-element'
import type { ColumnRecord } from '../layout/page-records'

/** Position of a drawing: in front of the text, in a line of text, or behind the text. */
export type DrawingLayer = 'front' | 'inline' | 'behind'

/**
 * Places drawings while the body is laid out, one column after the other. A page is filled again if its drawings need
 * room that lines already take.
 */
export interface DrawingPlaces extends FloatingObjects {
  /** Whether there is something besides text on the page, so that its columns must be laid out together. */
  hasDrawings(page: number): boolean
  /** Called when drawings on this page and the following ones may have to be placed again. */
  changedFrom(page: number): void
  /** Called before the first column of a page is filled, and before a later column is filled again. */
  beginPage(page: number): void
  /** Called before a column is filled, beginning at `from`. */
  beginColumn(column: ColumnRecord, from: AreaStart): void
  /** Whether floating objects leave no room for the text of a filled column, so that it remains empty. */
  hasNoPlace(column: ColumnRecord): boolean
  /** Whether a floating table has to begin on a later page. */
  refusesTable(element: BlockElement, page: number): boolean
  /** Whether the rest of the text moves to the next page, because a line had to. */
  endsPage(page: number): boolean
  /**
   * Places the drawings of the columns up to an index. Returns the index of the column from which the page must be
   * filled again, or undefined.
   */
  placeDrawings(lastColumn: number): number | undefined
  /** Forgets the pages from an index on. */
  dropFrom(pageCount: number): void
}

/** The drawings of a document, in `Document.drawings`. */
export interface DocumentDrawings extends SelectedDrawings {
  readonly floats: DrawingPlaces
  /**
   * Draws one layer of a page. With `ofHeaders` these are the drawings of header and footer, otherwise those of the
   * body.
   */
  drawLayer(page: number, layer: DrawingLayer, renderer: RendererBase, ofHeaders?: boolean): void
  /**
   * Called at the start of an action. The returned function is called at its end, and keeps text that was typed in the
   * shapes of diagrams.
   */
  watchTexts(): (() => void) | undefined
  /**
   * Returns a text that is formatted like the selected chart or part of it, or undefined if something else is selected.
   */
  getChartText(): CBlockContainer | undefined
  /**
   * Formats the texts of selected drawings that aren't paragraphs of the document, such as those of charts. Does
   * nothing while a text is edited.
   */
  formatOtherTexts(change: (text: CBlockContainer) => void): void
  /** Called at the end of an action. Shapes grow if text in selected drawings has changed. */
  fitText(): void
  /**
   * Places selected drawings that are in notes. Must be called before the selection is shown, because notes get their
   * place only when their page is full.
   */
  followNotes(): void
  /** Returns the layer of the topmost drawing at a point, in mm on the page. */
  layerAt(x: number, y: number, page: number): DrawingLayer | undefined
}
