import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { outermostOf, runSelectionCommand } from '../commands/command-protocol'
import type { GraphicObjectsController } from '../controller'
import { untieMoved } from '../connectors/attached-ends'
import { DrawingAction } from '../commands/drawing-actions'
import { refitGroup } from '../commands/grouping'
import type { Placement } from '../owner'
import { getNearDrawings, isObjectProtected } from '../selection/selection'
import { fitShape } from '../text/text-commands'
import type { DrawingTrack } from '../tracks/track'

const descriptions = { move: DrawingAction.Move, resize: DrawingAction.Resize, turn: DrawingAction.Turn } as const

/**
 * Sorts tracks from back to front, by the order of the drawings in their group or in `order`. Tracks without a drawing
 * keep their places.
 */
export function sortTracksByOrder(
  tracks: readonly DrawingTrack[],
  order: readonly GraphicObjectBase[],
): readonly DrawingTrack[] {
  const [first] = tracks
  if (!first || tracks.length < 2) return tracks
  const outermost = first.drawing && outermostOf(first.drawing)
  const drawings = outermost instanceof CShapeGroup && outermost !== first.drawing ? outermost.allDrawings : order
  const positions = new Map(drawings.map((drawing, index) => [drawing, index]))
  const placeOf = ({ drawing }: DrawingTrack): number | undefined => drawing && positions.get(drawing)
  return tracks.toSorted((one, other) => {
    const [position, otherPosition] = [placeOf(one), placeOf(other)]
    return position === undefined || otherPosition === undefined ? 0 : position - otherPosition
  })
}

/** Ends a drag and applies its tracks, as one undo step. Protected drawings stay as they are. */
export function commitTracks(
  controller: GraphicObjectsController,
  placement: Placement,
  description: number = descriptions[placement],
): void {
  const { activeTracks, owner } = controller
  const tracks = sortTracksByOrder(activeTracks, getNearDrawings(controller))
  controller.clearActiveTracks()
  controller.setPointerState()
  const drawings = tracks.flatMap(({ drawing }) => drawing ?? [])
  if (drawings.length > 0 && !isObjectProtected(controller)) {
    const end = (): void => {
      for (const track of tracks) track.end()
      untieMoved(tracks)
      if (placement === 'resize') for (const drawing of drawings) fitShape(controller, drawing)
      for (const group of new Set(drawings.map(drawing => drawing.group))) if (group) refitGroup(group)
      // Changing a member can resize its group, so the group counts as resized.
      const areMembers = drawings.some(drawing => drawing.group)
      owner.placed?.([...new Set(drawings.map(outermostOf))], areMembers ? 'resize' : placement)
    }
    runSelectionCommand(controller, end, { description, extra: drawings })
  }
  controller.redrawOverlay()
}
