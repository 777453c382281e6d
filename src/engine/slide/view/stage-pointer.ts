import type { Point } from '../../common/graphics/matrix-2d'
import { listenForMouse } from '../../common/input/mouse-listeners'
import { onMenuPress, onPointerDown, pointerState } from '../../common/input/pointer-state'
import { normalizeWheelDelta } from '../../common/input/wheel-delta'
import { AutoScroll, quietArea } from '../../common/page/auto-scroll'
import { cursorValue } from '../../common/page/cursor-registry'
import type { SlideStage } from './slide-stage'
import type { StageDrag } from './stage-press'

/** Handles the mouse, pens and the wheel on a page. Touches are handled by the touch managers. */
export class StagePointer {
  private readonly stage: SlideStage
  private readonly autoScroll: AutoScroll
  private drag: StageDrag | undefined = undefined
  private last: Point = { x: 0, y: 0 }

  constructor(stage: SlideStage) {
    this.stage = stage
    // Scrolls within the page only, because a drag never leads to another page.
    this.autoScroll = new AutoScroll(({ x, y }) => {
      const isMoved = stage.scrollBy(x, y)
      if (isMoved) this.drag?.move(this.last)
      return isMoved
    })
    listenForMouse(stage.view, {
      down: (event, point) => this.down(event, point),
      move: (event, point) => this.move(event, point),
      up: (_event, point) => this.up(point),
      end: () => this.end(),
      menu: (event, point) => this.openMenu(event, point),
      wheel: event => this.turnWheel(event),
    })
  }

  get isPressed(): boolean {
    return this.drag !== undefined
  }

  /** Ends a press at the last position of the pointer, without an event. */
  end(): void {
    const { drag } = this
    this.drag = undefined
    this.autoScroll.stop()
    if (!drag) return
    pointerState.unlockCapture()
    drag.end(this.last)
  }

  /** Cancels a drag, as with Escape: what is dragged returns to its place. Returns whether there was a drag. */
  cancel(): boolean {
    const { drag } = this
    this.drag = undefined
    this.autoScroll.stop()
    drag?.cancel()
    return drag !== undefined
  }

  private down(event: PointerEvent, point: Point): void {
    const { stage } = this
    // Ends the last press, in case its release was lost.
    this.end()
    onPointerDown(event, true)
    this.last = point
    this.drag = stage.pressMouse(point, { isFinger: false, presses: pointerState.clickCount })
    if (this.drag) stage.view.setPointerCapture(event.pointerId)
    stage.host.textInput.focusAsNeeded()
  }

  private move(event: PointerEvent, point: Point): void {
    this.last = point
    const { stage, drag } = this
    if (!drag) {
      stage.view.style.cursor = cursorValue(stage.cursorAt(point))
      return
    }
    drag.move(point)
    this.autoScroll.follow(point, quietArea(event, point, stage.size))
  }

  private up(point: Point): void {
    if (!this.drag) return
    this.last = point
    this.end()
    this.stage.host.textInput.focusAsNeeded()
  }

  /** Opens the context menu for what is under the pointer, which is selected first if necessary. */
  private openMenu(event: MouseEvent, point: Point): void {
    const { stage } = this
    const { host } = stage
    if (host.touch?.isTouch) return
    event.preventDefault()
    if (onMenuPress(event)) stage.press(point, { isFinger: false, presses: 1 })?.end(point)
    host.textInput.focusAsNeeded()
    const { x, y } = host.viewToPlace(stage.view, point)
    host.editor.raise('zyl_onShowPopMenu', x, y)
  }

  private turnWheel(event: WheelEvent): void {
    if (this.drag) return
    const { from, to } = this.stage.place
    const { x, y } = normalizeWheelDelta(event, { horizontal: to.x > from.x, dominantAxis: true })
    this.stage.turnWheel(x, y)
  }
}
