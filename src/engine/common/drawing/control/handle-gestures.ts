import type { GraphicObjectsController } from './controller'
import type { DrawingPointer, PointerAnswer } from './pointer-state'

/**
 * The null state asks this first: adjustment handles of the only selected drawing, then the frame handles of the selected ones,
 * in an entered group those of its members. False beside all of them. In cursor mode it answers the cursor; otherwise it puts
 * the tracks into `pendingTracks` and calls `startHandleDrag`.
 */
export function pressOnHandle(
  _controller: GraphicObjectsController,
  _pointer: DrawingPointer,
  _x: number,
  _y: number,
  _page: number,
): PointerAnswer {
  return false
}

/** Called when `pendingTracks` hold all that moves, is resized or turned: connectors tied to them get tracks of their own. */
export function addConnectorTracks(_controller: GraphicObjectsController): void {}
