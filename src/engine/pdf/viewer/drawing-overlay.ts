/*
 * Connects the shared drawing code with the PDF viewer. The drawer asks for the place of a page by
 * its index, and `draw` goes through the visible pages with that same drawer. Positions are read
 * from the viewer on request, so scrolling needs no update here.
 */
import { drawOverlay } from '../../common/drawing/control/overlay'
import type { DrawingView } from '../../common/drawing/control/owner'
import type { Point } from '../../common/graphics/matrix-2d'
import type { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { TrackDrawer } from '../../common/graphics/track-drawer'
import { cornerOf } from '../../common/page/pages-on-screen'
import type { PagePoint, ViewPort } from '../../common/page/view-port'
import { turnInMillimetres } from '../document/page-transforms'
import type { CPdfViewer } from './pdf-viewer'

/** Draws the frames and handles of selected drawings, and drawings that are being dragged, above the pages. */
export class PdfDrawingOverlay implements DrawingView {
  readonly drawer: TrackDrawer
  private readonly viewer: CPdfViewer

  constructor(viewer: CPdfViewer, overlay: OverlayCanvas) {
    this.viewer = viewer
    // Without an index, the first page visible at the time of the call counts. A page without a
    // place gets an empty area, but a width and height of 1, so that dividing by them still works.
    this.drawer = new TrackDrawer(overlay, (index = viewer.visiblePages.first) => {
      const shown = viewer.places.at(index)
      const page = viewer.pageAt(index)
      if (!shown || !page) return { left: 0, top: 0, right: 0, bottom: 0, width: 1, height: 1 }
      const { x, y } = cornerOf(viewer, shown)
      const { pixelWidth, pixelHeight, width, height } = shown
      const turn = page.rotation === 0 ? undefined : turnInMillimetres(page)
      return { left: x, top: y, right: x + pixelWidth, bottom: y + pixelHeight, width, height, turn }
    })
  }

  get viewPort(): ViewPort {
    return this.viewer
  }

  redrawOverlay(): void {
    // Does nothing while the viewer has no pages view.
    this.viewer.pagesView?.overlayChanged()
  }

  /** Returns the point unchanged, because a dragged drawing stays on its page. */
  toPage(point: PagePoint): Point {
    return point
  }

  draw(): void {
    // Read again for each drawing pass, so a replaced document is followed.
    const { controller } = this.viewer.editor.document.pageDrawings
    const { first, last } = this.viewer.visiblePages
    for (let index = first; index <= last; index++) drawOverlay(controller, this.drawer, index)
  }
}
