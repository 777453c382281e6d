/*
 * Selects drawings with a rectangle that is pulled out with the pointer. The rectangle is kept in
 * the controller's `selectionRect`: the constructor sets it without a size, moves with a pressed
 * button stretch it, and the release takes it away and replaces the selection by the drawings
 * whose corners all lie in it.
 */
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { GraphicObjectsController } from '../controller'
import { DrawingPointerState, type DrawingPointer } from '../gestures/pointer-state'
import { clearSelection, maySelect, selectDrawing } from '../selection/selection'

/** State while a rectangle is drawn over a slide. It selects the drawings that are completely inside. */
export class CMarqueeSelectState extends DrawingPointerState {
  constructor(controller: GraphicObjectsController, x: number, y: number) {
    super(controller)
    controller.selectionRect = { x, y, width: 0, height: 0 }
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller } = this
    const { selectionRect: rect } = controller
    // A move without a pressed button ends the gesture. The rectangle keeps its last size, as
    // `pointerUp` ignores the coordinates.
    if (!pointer.isPressed) return this.pointerUp(pointer, x, y, page)
    if (rect) controller.selectionRect = { ...rect, width: x - rect.x, height: y - rect.y }
    controller.redrawOverlay()
  }

  override pointerUp(_pointer: DrawingPointer, _x: number, _y: number, page: number): void {
    const { controller } = this
    const { selectionRect: rect, owner } = controller
    controller.setPointerState()
    controller.selectionRect = undefined
    if (rect) {
      // Width and height are negative after a drag to the left or up: from x 50 to x 20 the width
      // is -30, which gives left 20 and right 50.
      const [left, right] = [Math.min(rect.x, rect.x + rect.width), Math.max(rect.x, rect.x + rect.width)]
      const [top, bottom] = [Math.min(rect.y, rect.y + rect.height), Math.max(rect.y, rect.y + rect.height)]
      clearSelection(controller)
      for (const drawing of owner.getDrawings(page)) {
        const isInside = cornersOf(drawing).every(([x, y]) => x >= left && x <= right && y >= top && y <= bottom)
        if (isInside && maySelect(drawing)) selectDrawing(controller, drawing, page)
      }
    }
    controller.redrawOverlay()
    owner.selectionChanged()
  }
}

/** Returns the corners of a drawing on its page. */
export function cornersOf({ transform, extX, extY }: GraphicObjectBase): readonly (readonly [x: number, y: number])[] {
  // These are in the drawing's own coordinates. The transform maps each one, so a turned drawing
  // is tested by its turned corners.
  const corners = [
    [0, 0],
    [extX, 0],
    [extX, extY],
    [0, extY],
  ] as const
  return corners.map(([x, y]) => [transform.mapX(x, y), transform.mapY(x, y)] as const)
}
