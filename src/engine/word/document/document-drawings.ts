import type { RendererBase } from '../../common/graphics/renderer-base'
import type { FloatingObjects, SelectedDrawings } from '../blocks/container-owner'
import type { AreaStart } from '../blocks/container-page'
import type { BlockElement } from '../text/block-element'
import type { ColumnRecord } from '../layout/page-records'

/** Where drawings lie: above the text, in its lines, or under it. */
export type DrawingLayer = 'front' | 'inline' | 'behind'

/**
 * What the layout of the body tells whoever places drawings. Columns are filled one after the other; a page whose drawings take
 * room from lines that stand already is filled again.
 */
export interface DrawingPlaces extends FloatingObjects {
  /** Something stands on the page besides text: its columns are laid out together. */
  hasDrawings(page: number): boolean
  /** What stands there, and on later pages, is placed anew. */
  changedFrom(page: number): void
  /** The first column of a page is about to be filled, or a later one once more. */
  beginPage(page: number): void
  /** The column is about to be filled from there on. */
  beginColumn(column: ColumnRecord, from: AreaStart): void
  /** Nothing of the column that has been filled can stand beside what floats there: it stays empty. */
  hasNoPlace(column: ColumnRecord): boolean
  /** The floating table has to begin a later page. */
  refusesTable(element: BlockElement, page: number): boolean
  /** A line had to go to the next page: what follows it goes there, too. */
  endsPage(page: number): boolean
  /** The columns up to that index are filled. Answers the one from which on the page has to be filled again. */
  placeDrawings(lastColumn: number): number | undefined
  dropFrom(pageCount: number): void
}

/** The drawings of a document. Whoever keeps them puts them into `Document.drawings`. */
export interface DocumentDrawings extends SelectedDrawings {
  readonly floats: DrawingPlaces
  /** `ofHeaders`: what belongs to header and footer, or else to the body. */
  drawLayer(page: number, layer: DrawingLayer, renderer: RendererBase, ofHeaders?: boolean): void
  /** Called at the start of a step. What it answers is called at its end: diagrams keep what was written in their shapes. */
  watchTexts(): (() => void) | undefined
  /** Called at the end of a step: where text in selected drawings has changed, shapes grow with it. */
  fitText(): void
  /** To be called before the selection is shown: a page that is full has moved the drawings of its notes. */
  followNotes(): void
  /** The topmost drawing at a point, in mm on the page. */
  layerAt(x: number, y: number, page: number): DrawingLayer | undefined
}
