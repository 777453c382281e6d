import { hitDistances, withOutlineDistance } from '../../geometry/hit-distances'
import { hitInBounds, showsFrame } from '../../objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { Shape } from '../../objects/shape/shape'
import { hitFillArea, hitOutline } from '../../objects/shape/shape-hit-tests'
import { hitTextArea } from '../../shape-text/shape-text-hits'
import { CTableFrame } from '../../objects/table-frame'
import type { GraphicObjectsController } from '../controller'
import type { PointerAnswer, PressPlace } from './pointer-state'
import { handleBodyHit, handleTextHit, hitSelectedFrame } from './press-on-drawing'
import { maySelect } from '../selection/selection'
import { getTextTargetDrawing } from '../text/text-target'

/** Handles a press with the frontmost drawing that reacts to it. Returns false if none does. */
export function handleHitList(
  controller: GraphicObjectsController,
  drawings: readonly GraphicObjectBase[],
  place: PressPlace,
): PointerAnswer {
  return firstAnswer(drawings, place, drawing => maySelect(drawing) && handleHit(controller, drawing, place))
}

/**
 * Asks the drawings near a press from front to back, until one reacts. Lines that are only near a finger on a small
 * shape are only asked if nothing behind them reacts, unless they show a selection frame.
 */
function firstAnswer(
  drawings: readonly GraphicObjectBase[],
  place: PressPlace,
  ask: (drawing: GraphicObjectBase) => PointerAnswer,
): PointerAnswer {
  const { x, y } = place
  const passed: GraphicObjectBase[] = []
  const touched = place.pointer.isFinger ? findTouched(drawings, x, y) : undefined
  for (let index = drawings.length - 1; index >= 0; index--) {
    const drawing = drawings[index]
    if (!drawing || !hitInBounds(drawing, x, y)) continue
    const isFrameShown = drawing.selected && showsFrame(drawing)
    const isPassed = !isFrameShown && touched && isBeside(drawing, touched, x, y)
    if (isPassed) passed.push(drawing)
    const answer = !isPassed && ask(drawing)
    if (answer) return answer
  }
  for (const drawing of passed) {
    const answer = ask(drawing)
    if (answer) return answer
  }
  return false
}

/** Returns the frontmost shape whose fill or text is under a finger, and not only its line near it. */
function findTouched(drawings: readonly GraphicObjectBase[], x: number, y: number): GraphicObjectBase | undefined {
  for (const drawing of drawings.toReversed()) {
    if (drawing instanceof CShapeGroup) {
      const member = findTouched(drawing.allDrawings, x, y)
      if (member) return member
    } else if (hitInBounds(drawing, x, y)) {
      if (hitFillArea(drawing, x, y) || (drawing instanceof Shape && hitTextArea(drawing, x, y))) return drawing
    }
  }
  return undefined
}

/**
 * Whether a finger that touches another shape is too far from the line of a drawing to mean it. The smaller the touched
 * shape, the nearer the line has to be. Otherwise, the connectors of a small shape would cover it.
 */
function isBeside(drawing: GraphicObjectBase, touched: GraphicObjectBase, x: number, y: number): boolean {
  if (drawing instanceof CShapeGroup) return drawing.allDrawings.every(member => isBeside(member, touched, x, y))
  if (!(drawing instanceof Shape) || findTouched([drawing], x, y)) return false
  const reach = Math.min(hitDistances.outline, Math.min(touched.extX, touched.extY) / 4)
  return !withOutlineDistance(reach, () => hitOutline(drawing, x, y))
}

function handleHit(controller: GraphicObjectsController, drawing: GraphicObjectBase, place: PressPlace): PointerAnswer {
  if (drawing instanceof CShapeGroup) return handleGroupHit(controller, drawing, place)
  if (drawing instanceof CTableFrame) return handleTableFrameHit(controller, drawing, place)
  return drawing.press?.(controller, place) ?? handleShapeHit(controller, drawing, place)
}

/** Parts of a drawing at a pressed point. */
interface Hits {
  readonly isOnBody: boolean
  readonly isOnLine: boolean
  readonly isOnText: boolean
}

function hitsOn(controller: GraphicObjectsController, drawing: GraphicObjectBase, place: PressPlace): Hits {
  const { x, y, pointer } = place
  const isOnText = drawing instanceof Shape && drawing.textContent !== undefined && hitTextArea(drawing, x, y)
  // In read-only mode a press on text never means the frame, because the shape can't be dragged.
  if (isOnText && !controller.owner.canEdit) return { isOnBody: false, isOnLine: false, isOnText }
  const isFilled = hitFillArea(drawing, x, y)
  const isOnFrame = !place.ignoresFrames && hitSelectedFrame(drawing, x, y)
  if (getTextTargetDrawing(controller) === drawing) {
    // While its text is edited, a shape can be dragged only by its frame. A finger near the frame still hits the text,
    // because text has little space around it.
    const isOnLine = (isOnFrame || hitOutline(drawing, x, y)) && !(isOnText && pointer.isFinger)
    return { isOnBody: false, isOnLine, isOnText: isOnText || isFilled }
  }
  const isInFrame = drawing.selected && pointer.isFinger && showsFrame(drawing) && isInBox(drawing, x, y)
  const isOnBody = isFilled || isOnFrame || isInFrame
  return { isOnBody, isOnLine: hitOutline(drawing, x, y), isOnText }
}

function isInBox({ invertTransform, extX, extY }: GraphicObjectBase, x: number, y: number): boolean {
  if (!invertTransform) return false
  const [ownX, ownY] = [invertTransform.mapX(x, y), invertTransform.mapY(x, y)]
  return ownX >= 0 && ownX <= extX && ownY >= 0 && ownY <= extY
}

/** Handles a press on a shape, picture, embedded object or connector. */
function handleShapeHit(
  controller: GraphicObjectsController,
  drawing: GraphicObjectBase,
  place: PressPlace,
): PointerAnswer {
  const { isOnBody, isOnLine, isOnText } = hitsOn(controller, drawing, place)
  if (!isOnBody && !isOnLine && !isOnText) return false
  if (!isOnText || isOnLine) return handleBodyHit(controller, drawing, place)
  const { ctrl, shift } = place.pointer
  const joinsOthers =
    (ctrl || shift) && controller.selectedDrawings.length > 0 && getTextTargetDrawing(controller) !== drawing
  return joinsOthers ? handleBodyHit(controller, drawing, place) : handleTextHit(controller, drawing, place)
}

/** Handles a press on the members of a group, from front to back, or on the frame around them. */
function handleGroupHit(controller: GraphicObjectsController, group: CShapeGroup, place: PressPlace): PointerAnswer {
  const { x, y, pointer } = place
  const answer = firstAnswer(group.allDrawings, place, member => handleGroupChildHit(controller, group, member, place))
  if (answer) return answer
  const isEntered = controller.activeGroup === group
  const isOnGroup =
    (!place.ignoresFrames && hitSelectedFrame(group, x, y)) ||
    (group.selected && !isEntered && pointer.isFinger && isInBox(group, x, y))
  return isOnGroup && handleBodyHit(controller, group, place)
}

function handleGroupChildHit(
  controller: GraphicObjectsController,
  group: CShapeGroup,
  drawing: GraphicObjectBase,
  place: PressPlace,
): PointerAnswer {
  if (!drawing.group || drawing.deleted) return false
  if (drawing instanceof CTableFrame) return handleTableFrameHit(controller, drawing, place)
  const answer = drawing.press?.(controller, place)
  if (answer !== undefined) return answer
  const { isOnBody, isOnLine, isOnText } = hitsOn(controller, drawing, place)
  if (!isOnBody && !isOnLine && !isOnText) return false
  const { isRestricted = false } = controller.owner
  if (!isOnText) return !isRestricted && handleBodyHit(controller, drawing, place)
  if (isRestricted) return false
  const { ctrl, shift } = place.pointer
  const isTarget = controller.activeGroup === group && getTextTargetDrawing(controller) !== undefined
  if ((ctrl || shift) && !isTarget) return handleBodyHit(controller, drawing, place)
  return handleTextHit(controller, drawing, place)
}

function handleTableFrameHit(
  controller: GraphicObjectsController,
  frame: CTableFrame,
  place: PressPlace,
): PointerAnswer {
  const { x, y, pointer } = place
  const isInside = isInBox(frame, x, y)
  if (controller.owner.isRestricted) return false
  // A finger near the frame still hits the text, because its reach covers whole cells.
  const isWriting = isInside && pointer.isFinger && getTextTargetDrawing(controller) === frame
  if (!isWriting && hitOutline(frame, x, y)) return handleBodyHit(controller, frame, place)
  return isInside && handleTextHit(controller, frame, place)
}
