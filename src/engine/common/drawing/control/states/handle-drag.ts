import type { GraphicObjectsController } from '../controller'
import { DrawingPointerState, type DrawingPointer } from '../pointer-state'
import type { HandleDrag } from '../tracks/track'

/** Handles are pressed: `pendingTracks` are there, and the first movement brings them to life. */
export function startHandleDrag(controller: GraphicObjectsController, drag: HandleDrag): void {
  controller.setPointerState(new CPreTransformState(controller, drag))
}

class CPreTransformState extends DrawingPointerState {
  private readonly drag: HandleDrag

  constructor(controller: GraphicObjectsController, drag: HandleDrag) {
    super(controller)
    this.drag = drag
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number): void {
    this.drag.dragTo(pointer, x, y)
  }
}
