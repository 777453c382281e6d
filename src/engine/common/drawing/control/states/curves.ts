import type { PagePoint } from '../../../page/view-port'
import type { Point } from '../../../graphics/matrix-2d'
import { hitDistances } from '../../geometry/hit-distances'
import type { GraphicObjectsController } from '../controller'
import { DrawingPointerState, EventMode, type DrawingPointer, type PointerAnswer } from '../gestures/pointer-state'
import { CSplineTrack } from '../tracks/curve'
import type { CurveSegment } from '../tracks/track'
import { finishLine, LineStartState, onPage, type BegunLine, type DrawingTool } from './lines'
import { drawingCursor } from './new-shape'

/** State before the first press, which begins a curve. */
export class CSplineStartState extends LineStartState {
  protected begin(start: PagePoint): BegunLine {
    const { controller, tool } = this
    const track = new CSplineTrack(controller, start)
    return { track, state: new CSplineFirstPointState(controller, { tool, track, page: start.page }) }
  }
}

interface Curve {
  readonly tool: DrawingTool
  readonly track: CSplineTrack
  readonly page: number
}

/** Base class for the states while a curve is drawn. A press adds a point, a double click ends the curve. */
abstract class SplineState extends DrawingPointerState {
  protected readonly curve: Curve

  constructor(controller: GraphicObjectsController, curve: Curve) {
    super(controller)
    this.curve = curve
  }

  override pointerDown(pointer: DrawingPointer, x: number, y: number, page: number): PointerAnswer {
    const { controller, curve } = this
    if (controller.eventMode === EventMode.Cursor) return drawingCursor
    if (pointer.clickCount > 1) this.finish()
    else {
      this.extend(onPage(controller, x, y, page, curve.page))
      this.fix()
    }
    controller.redrawOverlay()
    return true
  }

  override pointerMove(_pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, curve } = this
    this.extend(onPage(controller, x, y, page, curve.page))
    controller.redrawOverlay()
  }

  /** Moves the end of the curve to the pointer. */
  protected abstract extend(point: Point): void
  /** Makes the current end a fixed point. */
  protected abstract fix(): void

  override finish(): void {
    const { controller, curve } = this
    const { track } = curve
    // The pointer can have moved slightly between the two presses of the double click.
    const [last, before] = [track.segments.at(-1), track.segments.at(-2)?.end ?? track.start]
    if (last && Math.hypot(last.end.x - before.x, last.end.y - before.y) < 2 * hitDistances.pixel) {
      track.segments = track.segments.slice(0, -1)
    }
    controller.setPointerState()
    finishLine(controller, curve)
  }
}

const between = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** Returns the control points before and after a fixed point, so that the curve is smooth there. */
function controlsAt(fixed: Point, before: Point, behind: Point): readonly [first: Point, second: Point] {
  const [dx, dy] = [(behind.x - before.x) / 6, (behind.y - before.y) / 6]
  return [
    { x: fixed.x - dx, y: fixed.y - dy },
    { x: fixed.x + dx, y: fixed.y + dy },
  ]
}

/** State with only a start point. The curve is still straight. */
class CSplineFirstPointState extends SplineState {
  protected extend(end: Point): void {
    const { track } = this.curve
    track.segments = [{ control1: track.start, control2: end, end }]
  }

  protected fix(): void {
    this.controller.setPointerState(new CSplineSecondPointState(this.controller, this.curve))
  }
}

/** State after the second point was added, until the pointer moves. */
class CSplineSecondPointState extends SplineState {
  protected extend(end: Point): void {
    const { controller, curve } = this
    const { track } = curve
    const fixed = track.segments[0]?.end ?? track.start
    if (end.x === fixed.x && end.y === fixed.y) return
    const [first, second] = controlsAt(fixed, track.start, end)
    track.segments = [
      { control1: between(track.start, first), control2: first, end: fixed },
      { control1: second, control2: between(second, end), end },
    ]
    controller.setPointerState(new CSplineTrackState(controller, curve))
  }

  protected fix(): void {
    if (this.controller.pointerState !== this) fixLast(this.controller, this.curve)
  }
}

function fixLast(controller: GraphicObjectsController, curve: Curve): void {
  controller.setPointerState(new CSplineAddPointState(controller, curve))
}

/** State while the last segment follows the pointer. The segment before it bends accordingly. */
class CSplineTrackState extends SplineState {
  protected extend(end: Point): void {
    const { track } = this.curve
    const { segments, start } = track
    const bent = segments.at(-2)
    if (!bent) return
    const isFirst = segments.length === 2
    const before = isFirst ? start : (segments.at(-3)?.end ?? start)
    const [first, second] = controlsAt(bent.end, before, end)
    const control1 = isFirst ? between(start, first) : bent.control1
    track.segments = [
      ...segments.slice(0, -2),
      { control1, control2: first, end: bent.end },
      { control1: second, control2: between(second, end), end },
    ]
  }

  protected fix(): void {
    fixLast(this.controller, this.curve)
  }
}

/** State after a further point was added, until the pointer moves. */
class CSplineAddPointState extends SplineState {
  protected extend(end: Point): void {
    const { controller, curve } = this
    const { track } = curve
    const { segments, start } = track
    const last = segments.at(-1)
    if (!last || (end.x === last.end.x && end.y === last.end.y)) return
    const isFirst = segments.length === 1
    const [first, second] = controlsAt(last.end, segments.at(-2)?.end ?? start, end)
    const bent: CurveSegment = {
      control1: isFirst ? between(start, first) : last.control1,
      control2: first,
      end: last.end,
    }
    track.segments = [...segments.slice(0, -1), bent, { control1: second, control2: between(second, end), end }]
    controller.setPointerState(new CSplineTrackState(controller, curve))
  }

  protected fix(): void {
    if (this.controller.pointerState !== this) fixLast(this.controller, this.curve)
  }
}
