/*
 * Paints the selection frames and handles of drawings on the overlay canvas. On each pass, `draw`
 * looks up the drawings of the current document, registers this object as their view and paints
 * page by page through `drawer`. The drawer gets page rectangles from a callback that reads the
 * view whenever it runs, so scrolling needs no update here. `redrawOverlay` paints nothing itself
 * and only marks the overlay.
 */
import { drawOverlay } from '../../common/drawing/control/overlay'
import type { DrawingView } from '../../common/drawing/control/owner'
import type { Point } from '../../common/graphics/matrix-2d'
import type { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { TrackDrawer } from '../../common/graphics/track-drawer'
import type { PagePoint, ViewPort } from '../../common/page/view-port'
import { drawingsOf } from '../drawings/drawings-manager'
import { drawWrapPolygon } from '../drawings/wrap-polygon-states'
import type { WordEditorPage } from './word-editor-page'

/** Shows frames and handles of selected drawings, and what is being dragged, above the pages. */
export class DrawingOverlay implements DrawingView {
  readonly drawer: TrackDrawer
  private readonly page: WordEditorPage

  constructor(page: WordEditorPage, overlay: OverlayCanvas) {
    this.page = page
    // The edges are in pixels of the view, while `width` and `height` are the page's own size. For
    // a page without a place, the size of 1 by 1 keeps a division by it finite.
    this.drawer = new TrackDrawer(overlay, (index = page.view.visiblePages.first) => {
      const { view } = page
      const shown = view.places.at(index)
      if (!shown) return { left: 0, top: 0, right: 0, bottom: 0, width: 1, height: 1 }
      const { x, y } = view.cornerOf(shown)
      const { pixelWidth, pixelHeight, width, height } = shown
      return { left: x, top: y, right: x + pixelWidth, bottom: y + pixelHeight, width, height }
    })
  }

  get viewPort(): ViewPort {
    return this.page.view
  }

  redrawOverlay(): void {
    this.page.mark('overlay')
  }

  /**
   * Goes by way of the screen, because two pages share no other coordinates. With a page corner at
   * x 100, a `scaleX` of 4 and a screen x of 300, the result is (300 - 100) / 4 = 50.
   */
  toPage(point: PagePoint, page: number): Point {
    const { view } = this.page
    const shown = view.places.at(page)
    if (!shown || point.page === page) return point
    const { x, y } = view.toScreen(point)
    const corner = view.cornerOf(shown)
    return { x: (x - corner.x) / shown.scaleX, y: (y - corner.y) / shown.scaleY }
  }

  draw(): void {
    const { page, drawer } = this
    const manager = drawingsOf(page.editor.document)
    if (!manager) return
    manager.owner.view = this
    const { first, last } = page.view.visiblePages
    for (let index = first; index <= last; index++) {
      drawOverlay(manager, drawer, index)
      drawWrapPolygon(manager, drawer, index)
    }
  }
}
