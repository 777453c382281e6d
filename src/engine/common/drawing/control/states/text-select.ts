/*
 * Adjusts a text selection while the pointer is dragged and ends it on release. Moves pass the
 * pointer's position and column to the `PointerSelection` that came with the press, then bring the
 * text cursor and the owner up to date. On release the controller leaves this state, and a right
 * click may then open a link.
 */
import type { PointerSelection } from '../../../../word/blocks/pointer-selection'
import { openTarget } from '../../../base/links'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { movementTolerance } from '../../geometry/hit-distances'
import { columnAt } from '../../shape-text/shape-text-hits'
import type { GraphicObjectsController } from '../controller'
import { askCursor, DrawingPointerState, type DrawingPointer } from '../gestures/pointer-state'
import { syncTextCursor, textOf } from '../text/text-target'

interface TextPress {
  readonly drawing: GraphicObjectBase
  /** Undefined if the press doesn't change the selection, for example when it opens the menu. */
  readonly selection: PointerSelection | undefined
  readonly x: number
  readonly y: number
  readonly button: 'left' | 'right'
}

/** State while the pointer selects text in a drawing. */
export class CTextSelectState extends DrawingPointerState {
  private readonly press: TextPress
  private isResting = true

  constructor(controller: GraphicObjectsController, press: TextPress) {
    super(controller)
    this.press = press
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, press } = this
    if (!pointer.isPressed) return this.pointerUp(pointer, x, y, page)
    // Small shifts along both axes count as resting. Once the pointer has gone further,
    // `isResting` stays false, so coming back near the start still moves the selection.
    if (this.isResting && Math.abs(x - press.x) < movementTolerance && Math.abs(y - press.y) < movementTolerance) return
    this.isResting = false
    const text = textOf(press.drawing)
    if (!text || press.button === 'right') return
    press.selection?.move(x, y, columnAt(text, x, y))
    syncTextCursor(controller)
    controller.owner.selectionChanged()
  }

  override pointerUp(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, press } = this
    press.selection?.release()
    syncTextCursor(controller)
    // Comes before `askCursor`, so that this state is no longer the current one when the question
    // is answered.
    controller.setPointerState()
    controller.owner.selectionChanged()
    if (press.button !== 'right') return
    // Asks at the place of the release, which may differ from that of the press.
    const answer = askCursor(controller, pointer, x, y, page)
    const link = typeof answer === 'object' ? answer.hyperlink : undefined
    // Restricted users have no menu for the link, so a right click opens it.
    if (link && controller.owner.isRestricted) {
      link.isVisited = true
      openTarget(link)
    }
  }
}
