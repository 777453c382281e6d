import { Matrix2D } from '../../graphics/matrix-2d'
import type { TrackDrawer } from '../../graphics/track-drawer'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { GraphicObjectsController } from './controller'
import { drawSelectionFrames } from './gestures/frame-handles'
import { drawEditedPoints } from './gestures/point-editing'
import { selectionLevel } from './text/text-target'

/**
 * Draws the overlay of a page: the tracks of a drag, or otherwise the frames of the selected drawings. The view must
 * clear the overlay before.
 */
export function drawOverlay(controller: GraphicObjectsController, drawer: TrackDrawer, page: number): void {
  const { activeTracks, selectionRect: rect, connectionTarget } = controller
  // Any access to the canvas would make the browser allocate its memory and display it.
  if (controller.selectedDrawings.length === 0 && controller.isIdle) return
  drawer.setTrackPage(page, { force: true })
  if (activeTracks.length > 0) for (const track of activeTracks.filter(track => track.page === page)) track.draw(drawer)
  else if (!controller.activeGeometry) {
    drawSelectionFrames(controller, drawer, page)
    drawPartFrame(controller, drawer, page)
  }
  drawEditedPoints(controller, drawer, page)
  if (rect) drawer.drawSelectionRect(rect.x, rect.y, rect.width, rect.height)
  if (connectionTarget?.page === page) drawSites(connectionTarget, drawer)
}

/** Draws frames around the selected part of a drawing, such as the title or a series of a chart. */
function drawPartFrame(controller: GraphicObjectsController, drawer: TrackDrawer, page: number): void {
  const { activeChart } = selectionLevel(controller)
  if (!activeChart || activeChart.selectionPage !== page) return
  for (const { x, y, width, height } of activeChart.innerSelection?.frames ?? []) {
    const transform = new Matrix2D(1, 0, 0, 1, x, y).multiply(activeChart.transform)
    drawer.drawFrame(transform, { width, height, hasBox: true, isDashed: true, handles: [] })
  }
}

/** Draws the points where connectors can be attached to the drawing. */
function drawSites({ transform, extX, extY, calculatedGeometry }: GraphicObjectBase, drawer: TrackDrawer): void {
  const handles = calculatedGeometry?.connectionSites ?? []
  drawer.drawFrame(transform, { width: extX, height: extY, hasBox: false, isDashed: false, handles })
}
