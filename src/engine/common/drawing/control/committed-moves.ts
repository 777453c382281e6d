import type { Point } from '../../graphics/matrix-2d'
import type { GraphicObjectsController } from './controller'
import { getBoundsOfList } from './selection-bounds'
import { getSelectedDrawings } from './selection'
import { commitTracks } from './states/commit-tracks'
import { keptOnSheet, startMoveTracks } from './states/move-objects'
import type { CMoveTrack } from './tracks/move'

/**
 * Moves what is selected as a drag would: locked, recorded and undone alike, with the connectors. `offsetOf` tells how far each
 * drawing goes, in mm on its page. A gesture that is under way goes on afterwards.
 */
export function commitMoves(
  controller: GraphicObjectsController,
  offsetOf: (track: CMoveTrack) => Point,
  description?: number,
): void {
  const { pointerState } = controller
  const tracks = startMoveTracks(controller)
  for (const track of tracks) {
    const { x, y } = offsetOf(track)
    track.track(x, y, track.page)
  }
  for (const track of controller.activeTracks) track.follow?.()
  commitTracks(controller, 'move', description)
  controller.setPointerState(pointerState)
}

/** In mm, all together. */
export function moveSelectionBy(
  controller: GraphicObjectsController,
  dx: number,
  dy: number,
  description?: number,
): void {
  const bounds = getBoundsOfList(getSelectedDrawings(controller))?.union
  if (!bounds) return
  const way = keptOnSheet(controller.owner, bounds, { x: dx, y: dy })
  commitMoves(controller, () => way, description)
}
