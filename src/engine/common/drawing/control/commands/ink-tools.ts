import { isTextEmpty } from '../../../../word/blocks/text-queries'
import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { groupBy } from '../../../base/groups'
import type { zyl_CStroke } from '../../format/stroke-conversion'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { PathCommandId } from '../../geometry/path-commands'
import { Shape } from '../../objects/shape/shape'
import { CShapeGroup, leavesOf } from '../../objects/shape/shape-group'
import { outermostOf, runObjectsCommand } from './command-protocol'
import { cancelGesture, type GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { removeDrawing, removeMembers } from './remove-drawings'
import { clearSelection, getOwnerDrawings, isObjectProtected } from '../selection/selection'
import { CEraserState } from '../states/eraser'
import { CPolylineStartState } from '../states/lines'
import { syncTextCursor } from '../text/text-target'

/** Whether a drawing is a pen stroke: an open custom line without fill and text. */
export function isInk(drawing: GraphicObjectBase): boolean {
  if (!(drawing instanceof Shape) || drawing.kind !== 'shape') return false
  const { geometry, fill } = drawing.props.spPr
  const { textContent: text } = drawing
  return (
    geometry !== undefined &&
    geometry.preset === undefined &&
    fill?.type === c_oZylFill.FILL_TYPE_NOFILL &&
    (!text || isTextEmpty(text)) &&
    (geometry.paths ?? []).every(({ commands }) => commands?.every(({ id }) => id !== PathCommandId.close) ?? true)
  )
}

/** Returns all ink strokes on the pages, including those in groups. */
function inkOf(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  return getOwnerDrawings(controller).flatMap(leavesOf).filter(isInk)
}

export function hasInk(controller: GraphicObjectsController): boolean {
  return inkOf(controller).length > 0
}

/** Removes all ink strokes from the pages, as one undo step. */
export function removeAllInk(controller: GraphicObjectsController): void {
  removeInk(controller, inkOf(controller), DrawingAction.RemoveAllInk)
}

function removeInk(
  controller: GraphicObjectsController,
  strokes: readonly GraphicObjectBase[],
  description: number,
): void {
  if (strokes.length === 0 || isObjectProtected(controller, strokes.map(outermostOf))) return
  const remove = (): void => {
    clearSelection(controller)
    const members = groupBy(strokes, outermostOf)
    for (const [outermost, innerStrokes] of members) {
      const isAll = !(outermost instanceof CShapeGroup) || innerStrokes.length === outermost.allDrawings.length
      if (!isAll) removeMembers(controller, outermost, innerStrokes)
      else removeDrawing(controller, outermost)
    }
  }
  runObjectsCommand(controller, remove, strokes, { description })
}

/** Starts the pen: every drag draws an ink stroke until endDrawingTool() is called. */
export function startPen(controller: GraphicObjectsController, stroke: zyl_CStroke): void {
  leaveSelection(controller)
  controller.setPointerState(new CPolylineStartState(controller, { stroke, keepsSelection: true, staysInUse: true }))
}

/** Starts the eraser: every drag removes the ink strokes that it crosses until endDrawingTool() is called. */
export function startEraser(controller: GraphicObjectsController): void {
  leaveSelection(controller)
  const erase = (strokes: readonly GraphicObjectBase[]): void => removeInk(controller, strokes, DrawingAction.EraseInk)
  controller.setPointerState(new CEraserState(controller, { isInk, erase }))
}

function leaveSelection(controller: GraphicObjectsController): void {
  clearSelection(controller)
  syncTextCursor(controller)
  controller.redrawOverlay()
  controller.owner.selectionChanged()
}

/** Puts the current drawing tool away and discards an unfinished stroke. */
export function endDrawingTool(controller: GraphicObjectsController): void {
  cancelGesture(controller)
}
