import type { Point } from '../../common/graphics/matrix-2d'
import {
  onMenuPress,
  onPointerDown,
  onPointerMove,
  onPointerUp,
  PointerButton,
  pointerState,
} from '../../common/input/pointer-state'
import { normalizeWheelDelta } from '../../common/input/wheel-delta'
import { AutoScroll } from '../../common/page/auto-scroll'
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
    const { view } = stage
    view.addEventListener('pointerdown', event => this.onDown(event))
    view.addEventListener('pointermove', event => this.onMove(event))
    view.addEventListener('pointerup', event => this.onUp(event))
    view.addEventListener('pointercancel', event => event.pointerType !== 'touch' && this.end())
    view.addEventListener('lostpointercapture', event => event.pointerType !== 'touch' && this.end())
    view.addEventListener('contextmenu', event => this.onMenu(event))
    view.addEventListener('wheel', event => this.onWheel(event), { passive: false })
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

  private pointOf({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = this.stage.view.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  private onDown(event: PointerEvent): void {
    const { stage } = this
    if (event.pointerType === 'touch') return
    // With any button, the web view would move the focus away from the text input.
    event.preventDefault()
    if (event.button !== PointerButton.Left) return
    // Ends the last press, in case its release was lost.
    this.end()
    onPointerDown(event, true)
    this.last = this.pointOf(event)
    this.drag = stage.pressMouse(this.last, { isFinger: false, presses: pointerState.clickCount })
    if (this.drag) stage.view.setPointerCapture(event.pointerId)
    stage.host.textInput.focusAsNeeded()
  }

  private onMove(event: PointerEvent): void {
    if (event.pointerType === 'touch') return
    onPointerMove(event)
    this.last = this.pointOf(event)
    const { stage, drag, last } = this
    if (!drag) {
      stage.view.style.cursor = cursorValue(stage.cursorAt(last))
      return
    }
    drag.move(last)
    const { width, height } = stage.size
    this.autoScroll.follow(last, { left: 0, top: 0, right: width, bottom: height })
  }

  private onUp(event: PointerEvent): void {
    if (event.pointerType === 'touch') return
    onPointerUp(event)
    if (!this.drag) return
    this.last = this.pointOf(event)
    this.end()
    this.stage.host.textInput.focusAsNeeded()
  }

  /** Opens the context menu for what is under the pointer, which is selected first if necessary. */
  private onMenu(event: MouseEvent): void {
    const { stage } = this
    const { host } = stage
    if (host.touch?.isTouch) return
    event.preventDefault()
    const point = this.pointOf(event)
    if (onMenuPress(event)) stage.press(point, { isFinger: false, presses: 1 })?.end(point)
    host.textInput.focusAsNeeded()
    const { x, y } = host.viewToPlace(stage.view, point)
    host.editor.raise('zyl_onShowPopMenu', x, y)
  }

  private onWheel(event: WheelEvent): void {
    // The browser would zoom the whole page if Ctrl is pressed.
    event.preventDefault()
    if (event.ctrlKey || event.metaKey || this.drag) return
    const { from, to } = this.stage.place
    const { x, y } = normalizeWheelDelta(event, { horizontal: to.x > from.x, dominantAxis: true })
    this.stage.turnWheel(x, y)
  }
}
