import { outermostOf, runSelectionCommand } from '../command-protocol'
import type { GraphicObjectsController } from '../controller'
import { untieMoved } from '../tied-ends'
import { DrawingAction } from '../drawing-actions'
import { refitGroup } from '../grouping'
import type { Placement } from '../owner'
import { isObjectProtected } from '../selection'
import { fitShape } from '../text-commands'

const descriptions = { move: DrawingAction.Move, resize: DrawingAction.Resize, turn: DrawingAction.Turn } as const

/** Ends a drag: what the tracks show becomes so, as one step. Where nothing may be changed, the drawings stay as they are. */
export function commitTracks(
  controller: GraphicObjectsController,
  placement: Placement,
  description: number = descriptions[placement],
): void {
  const { activeTracks: tracks, owner } = controller
  controller.clearActiveTracks()
  controller.setPointerState()
  const drawings = tracks.flatMap(({ drawing }) => drawing ?? [])
  if (drawings.length > 0 && !isObjectProtected(controller)) {
    const end = (): void => {
      for (const track of tracks) track.end()
      untieMoved(tracks)
      if (placement === 'resize') for (const drawing of drawings) fitShape(controller, drawing)
      for (const group of new Set(drawings.map(drawing => drawing.group))) if (group) refitGroup(group)
      // A group stays where it is, and is as large as its members need.
      const areMembers = drawings.some(drawing => drawing.group)
      owner.placed?.([...new Set(drawings.map(outermostOf))], areMembers ? 'resize' : placement)
    }
    runSelectionCommand(controller, end, { description, extra: drawings })
  }
  controller.redrawOverlay()
}
