import type { Point } from '../../../graphics/matrix-2d'
import type { FollowingLines } from '../connectors/attached-ends'
import type { GraphicObjectsController } from '../controller'
import { getSelectedDrawings } from '../selection/selection'
import { commitTracks } from '../states/commit-tracks'
import { getMovementLimit, startMoveTracks } from '../states/move-objects'
import type { CMoveTrack } from '../tracks/move'

interface MoveOptions {
  /** Name of the undo step. */
  readonly description?: number | undefined
  /** Selected connectors that follow the other drawings instead of being moved. */
  readonly lines?: FollowingLines
}

/**
 * Moves the selected drawings like a drag, including locks, undo and connectors. `offsetOf` returns the distance for
 * each drawing, in mm on its page. A running gesture continues afterwards.
 */
export function commitMoves(
  controller: GraphicObjectsController,
  offsetOf: (track: CMoveTrack) => Point,
  { description, lines }: MoveOptions,
): void {
  const { pointerState } = controller
  const tracks = startMoveTracks(controller, lines)
  for (const track of tracks) {
    const { x, y } = offsetOf(track)
    track.track(x, y, track.page)
  }
  for (const track of controller.activeTracks) track.follow?.()
  commitTracks(controller, 'move', description)
  controller.setPointerState(pointerState)
}

/** Moves all selected drawings by the same distance, in mm. They stop at the edges of a sheet or PDF page. */
export function moveSelectionBy(
  controller: GraphicObjectsController,
  dx: number,
  dy: number,
  description?: number,
): void {
  const drawings = getSelectedDrawings(controller)
  if (drawings.length === 0) return
  const movement = getMovementLimit(controller.owner, drawings)({ x: dx, y: dy })
  commitMoves(controller, () => movement, { description })
}
