import type { DrawingView } from '../../common/drawing/control/owner'
import type { ViewPort } from '../../common/page/view-port'
import type { ChangedPart } from '../../word/blocks/typed-lines'
import type { SlidePage } from './slide-page'

/** Who shows a presentation. Everything that it hears is drawn in the next frame. */
export interface PresentationView {
  /** Where the text on a page is shown; undefined while the page is not. */
  getViewPort(page: SlidePage): ViewPort | undefined
  getDrawingView(page: SlidePage): DrawingView | undefined
  /** How wide the text of notes is, in mm. */
  readonly notesWidth: number

  /** These pages look different, as a whole or only in a part. */
  pagesChanged(pages: ReadonlyMap<SlidePage, ChangedPart>): void
  /** Slides, layouts or masters have come, gone or moved, or are another size. */
  pageListChanged(): void
  /** Another page is current. */
  currentPageChanged(): void
  /** Other pages are selected in the list, or the focus is elsewhere. */
  selectedPagesChanged(): void
}
