/*
 * Inserts a diagram as one command: it finds a free frame in the visible area, creates the diagram
 * in that size, then places, selects and shows it.
 */
import '../../../common/binary/smart-art/frame-content'
import { runObjectsCommand } from '../../../common/drawing/control/commands/command-protocol'
import { DrawingAction } from '../../../common/drawing/control/commands/drawing-actions'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { transformFields } from '../../../common/drawing/objects/drawing-props'
import { createSmartArt } from '../../../common/SmartArts/gallery/create-smart-art'
import { frameInView, showSelected, mayInsertDrawings } from './insert-drawings'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** Largest size of a new diagram, in mm, with a ratio of 3 to 2. */
const usualSize = { width: 120, height: 80 }

/** Inserts a diagram in the middle of the visible area. */
export function insertSmartArt(objects: SheetDrawingObjects, id: number): void {
  const { controller } = objects
  if (!mayInsertDrawings(objects)) return
  // The frame may be smaller than the usual size, but keeps its ratio: if at most 90 mm of width
  // fit, 120 x 80 becomes 90 x 60. The diagram is created with this size, so only its offsets are
  // set later.
  const { offX, offY, extX: width, extY: height } = frameInView(objects, usualSize)
  const diagram = createSmartArt(id, { width, height }, objects.colorContext)
  // Up to here the selection is unchanged and no command has run, so an id without a diagram
  // leaves the sheet as it was.
  if (!diagram) return
  const insert = (): void => {
    clearSelection(controller)
    transformFields.offX.set(diagram, offX)
    transformFields.offY.set(diagram, offY)
    objects.insertDrawing(diagram)
    selectDrawing(controller, diagram, 0)
  }
  runObjectsCommand(controller, insert, [], { description: DrawingAction.AddShape })
  // Scrolls to the first selected drawing, so it has to follow the command that selects the
  // diagram.
  showSelected(objects)
}
