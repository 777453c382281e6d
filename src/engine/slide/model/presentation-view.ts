import type { DrawingView } from '../../common/drawing/control/owner'
import type { ViewPort } from '../../common/page/view-port'
import type { ChangedPart } from '../../word/blocks/typed-lines'
import type { SlidePage } from './slide-page'

/** The view that shows a presentation. It draws all reported changes in the next frame. */
export interface PresentationView {
  /** Returns where the text of a page is shown, or undefined if the page is not visible. */
  getViewPort(page: SlidePage): ViewPort | undefined
  getDrawingView(page: SlidePage): DrawingView | undefined
  /** Width of the notes text, in mm. */
  readonly notesWidth: number

  /** Called when pages look different, as a whole or in part. */
  pagesChanged(pages: ReadonlyMap<SlidePage, ChangedPart>): void
  /** Called when slides, layouts or masters were added, removed, moved or resized. */
  pageListChanged(): void
  /** Called when another page has become current. */
  currentPageChanged(): void
  /** Called when the selection of pages in the list has changed. */
  selectedPagesChanged(): void
}
