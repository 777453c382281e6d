import { moveCursorToStart } from '../../../../word/blocks/container-cursor'
import { TextAutofit } from '../../../base/constants/drawing-codes'
import { getBodyProps } from '../../shape-text/body-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { Shape } from '../../objects/shape/shape'
import { addTextContent } from '../../objects/shape/shape-factory'
import { runObjectsCommand } from '../commands/command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from '../commands/drawing-actions'
import { clearSelection, isObjectProtected, selectDrawing } from '../selection/selection'
import type { DrawingTrack } from '../tracks/track'

interface CreationOptions {
  readonly page: number
  /** Whether the selection is kept, for example while drawing with a pen. */
  readonly keepsSelection?: boolean
  readonly description?: number
}

/**
 * Adds the drawings created by tracks to the page, as one undo step, and selects them. A text box can be typed into at
 * once.
 */
export function createDrawings(
  controller: GraphicObjectsController,
  tracks: readonly DrawingTrack[],
  { page, keepsSelection = false, description = DrawingAction.AddShape }: CreationOptions,
): void {
  controller.clearPendingTracks()
  controller.clearActiveTracks()
  controller.redrawOverlay()
  if (isObjectProtected(controller, [])) return
  const create = (): void => {
    const created = tracks.flatMap(track => track.createDrawing?.() ?? [])
    if (created.length > 0 && !keepsSelection) clearSelection(controller)
    for (const drawing of created) {
      controller.owner.insertDrawing(drawing, page)
      if (keepsSelection) continue
      selectDrawing(controller, drawing, page)
      if (isTextBox(drawing)) {
        moveCursorToStart(addTextContent(drawing))
        controller.activeText = drawing
      }
    }
  }
  runObjectsCommand(controller, create, [], { description })
}

/** Whether a drawing is a text box, whose size adapts to its text. */
function isTextBox(drawing: GraphicObjectBase): drawing is Shape {
  return (
    drawing instanceof Shape &&
    drawing.kind === 'shape' &&
    getBodyProps(drawing).textFit?.type === TextAutofit.spAutoFit
  )
}
