import { DrawingPointerState, type DrawingPointer, type PointerAnswer } from '../pointer-state'
import { pressOnHandle } from '../handle-gestures'

/** No gesture is under way. */
export class CNullState extends DrawingPointerState {
  override pointerDown(pointer: DrawingPointer, x: number, y: number, page: number): PointerAnswer {
    return pressOnHandle(this.controller, pointer, x, y, page)
  }
}
