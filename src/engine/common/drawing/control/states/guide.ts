import type { GraphicObjectsController } from '../controller'
import { DrawingPointerState, type DrawingPointer } from '../gestures/pointer-state'
import type { CGuideTrack } from '../tracks/guide'

declare module '../../../editor/event-registry' {
  interface EngineEvents {
    /**
     * Called while a guide is dragged. `value` is its position in the unit of the rulers; `x` and `y` are the point on
     * the screen where that can be displayed.
     */
    zyl_onTrackGuide: [value: number, x: number, y: number]
  }
}

/** Distance, in mm, up to which the guide counts as not moved. */
const leastMovement = 1e-5

/** State while a guide of a slide is dragged. */
export class CTrackGuideState extends DrawingPointerState {
  private readonly track: CGuideTrack
  private readonly start: number
  private isStarted = false

  constructor(controller: GraphicObjectsController, track: CGuideTrack, x: number, y: number) {
    super(controller)
    this.track = track
    this.start = track.isHorizontal ? y : x
    controller.pendingTracks = [track]
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, track, start } = this
    const { owner } = controller
    if (!pointer.isPressed) return this.pointerUp()
    if (!this.isStarted) {
      if (Math.abs((track.isHorizontal ? y : x) - start) <= leastMovement) return
      this.isStarted = true
      controller.startPendingTracks()
    }
    const snapped = owner.snapToGrid?.({ x, y }) ?? { x, y }
    track.track(snapped.x, snapped.y)
    const point = track.isHorizontal ? { x, y: snapped.y, page } : { x: snapped.x, y, page }
    const screen = owner.view?.viewPort.toScreen(point) ?? point
    const value = owner.guideValue?.(track.position, track.isHorizontal) ?? track.position
    owner.events?.raise('zyl_onTrackGuide', rounded(value), screen.x, screen.y)
    controller.redrawOverlay()
  }

  override pointerUp(): void {
    const { controller, track, isStarted } = this
    controller.endGesture()
    if (isStarted) track.end()
    controller.redrawOverlay()
  }
}

/** Rounds to one decimal. */
const rounded = (value: number): number => Math.trunc(10 * value + 0.5) / 10
