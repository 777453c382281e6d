import type { Point } from '../../common/graphics/matrix-2d'
import {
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

/** Takes mouse, pen and wheel on a page. Fingers go through the touch managers. */
export class StagePointer {
  private readonly stage: SlideStage
  private readonly autoScroll: AutoScroll
  private drag: StageDrag | undefined = undefined
  private last: Point = { x: 0, y: 0 }

  constructor(stage: SlideStage) {
    this.stage = stage
    // Within the page only: a drag never leads to another one.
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

  /** Ends a press where the pointer is, without an event. */
  end(): void {
    const { drag } = this
    this.drag = undefined
    this.autoScroll.stop()
    if (!drag) return
    pointerState.unlockCapture()
    drag.end(this.last)
  }

  /** As with Escape: what is dragged stays as it was. True when there is something. */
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
    if (event.pointerType === 'touch' || event.button !== PointerButton.Left) return
    // The release of the last press was lost.
    this.end()
    onPointerDown(event, true)
    // The focus stays with the text input, which the web view would take it from.
    event.preventDefault()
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

  /** The commands for what is selected, or for the place of the pointer. */
  private onMenu(event: MouseEvent): void {
    const { stage } = this
    const { host } = stage
    if (host.touch?.isTouch) return
    event.preventDefault()
    const point = this.pointOf(event)
    if (!host.hasSelection) stage.pressMouse(point, { isFinger: false, presses: 1 })?.end(point)
    const { x, y } = host.viewToPlace(stage.view, point)
    host.editor.raise('zyl_onShowPopMenu', x, y)
  }

  private onWheel(event: WheelEvent): void {
    // With Ctrl, the browser would zoom the whole page.
    event.preventDefault()
    if (event.ctrlKey || event.metaKey || this.drag) return
    const { from, to } = this.stage.place
    const { x, y } = normalizeWheelDelta(event, { horizontal: to.x > from.x, dominantAxis: true })
    this.stage.turnWheel(x, y)
  }
}
