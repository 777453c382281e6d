import type { PagePoint } from '../../../page/view-port'
import type { zyl_CStroke } from '../../format/stroke-conversion'
import { hitDistances } from '../../geometry/hit-distances'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from '../commands/drawing-actions'
import { DrawingPointerState, EventMode, type DrawingPointer, type PointerAnswer } from '../gestures/pointer-state'
import { clearSelection } from '../selection/selection'
import type { FreePath } from '../tracks/free-path'
import { CPolylineTrack } from '../tracks/freehand'
import type { DrawingTrack } from '../tracks/track'
import { createDrawings } from './create-drawing'
import { drawingCursor } from './new-shape'

/** Settings for drawing a line by hand. */
export interface DrawingTool {
  /** Whether the selection is kept. */
  readonly keepsSelection?: boolean
  /** Pen for ink. If missing, the line becomes a shape with the usual appearance. */
  readonly stroke?: zyl_CStroke
  /** Whether another line can be drawn immediately afterwards. */
  readonly staysInUse?: boolean
  /** Receives the finished line, in mm on its page. If missing, the line is added to the page as a shape. */
  readonly receive?: (line: FreePath) => void
}

interface FinishedLine {
  readonly track: DrawingTrack & FreePath
  readonly tool: DrawingTool
  readonly page: number
  readonly description?: number
}

/** Completes a line: passes it to the tool, or adds it to the page as a shape. */
export function finishLine(
  controller: GraphicObjectsController,
  { track, tool, page, description }: FinishedLine,
): void {
  const { receive, keepsSelection = false } = tool
  if (!receive)
    return createDrawings(controller, [track], { page, keepsSelection, ...(description && { description }) })
  controller.clearActiveTracks()
  controller.redrawOverlay()
  receive(track)
}

/** The line that a press has begun, and the state in which it grows. */
export interface BegunLine {
  readonly track: DrawingTrack
  readonly state: DrawingPointerState
}

/** Base class of the states before the first press, which begins a line. */
export abstract class LineStartState extends DrawingPointerState {
  protected readonly tool: DrawingTool

  constructor(controller: GraphicObjectsController, tool: DrawingTool = {}) {
    super(controller)
    this.tool = tool
  }

  protected abstract begin(start: PagePoint): BegunLine

  override pointerDown(_pointer: DrawingPointer, x: number, y: number, page: number): PointerAnswer {
    const { controller, tool } = this
    if (controller.eventMode === EventMode.Cursor) return drawingCursor
    if (!tool.keepsSelection) clearSelection(controller)
    const { track, state } = this.begin({ x, y, page })
    controller.activeTracks = [track]
    controller.setPointerState(state)
    controller.redrawOverlay()
    return true
  }
}

/** State before the first press, which begins a freehand line. */
export class CPolylineStartState extends LineStartState {
  override get restState(): this {
    return this
  }

  protected begin(start: PagePoint): BegunLine {
    const { controller, tool } = this
    const track = new CPolylineTrack(controller, start, tool.stroke)
    const stroke = { tool, track, page: start.page, distance: hitDistances.pixel }
    return { track, state: new CPolylineDrawState(controller, stroke) }
  }
}

interface Stroke {
  readonly tool: DrawingTool
  readonly track: CPolylineTrack
  readonly page: number
  /** Smallest distance between two points, in mm. */
  readonly distance: number
}

/** State while a freehand line follows the pointer, until it is released. */
class CPolylineDrawState extends DrawingPointerState {
  private readonly stroke: Stroke

  override get restState(): DrawingPointerState {
    return new CPolylineStartState(this.controller, this.stroke.tool)
  }

  constructor(controller: GraphicObjectsController, stroke: Stroke) {
    super(controller)
    this.stroke = stroke
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, stroke } = this
    const { track, distance } = stroke
    if (!pointer.isPressed) return this.pointerUp()
    const point = onPage(controller, x, y, page, stroke.page)
    const last = track.points.at(-1)
    if (last && Math.hypot(point.x - last.x, point.y - last.y) < distance) return
    track.addPoint(point.x, point.y)
    controller.redrawOverlay()
  }

  override pointerUp(): void {
    const { controller, stroke } = this
    const { tool } = stroke
    controller.setPointerState(tool.staysInUse ? new CPolylineStartState(controller, tool) : undefined)
    finishLine(controller, { ...stroke, description: tool.stroke ? DrawingAction.AddInk : DrawingAction.AddShape })
  }
}

/** Converts a point to the coordinates of the page on which the line began. */
export function onPage({ owner }: GraphicObjectsController, x: number, y: number, page: number, startPage: number) {
  return page === startPage || !owner.view ? { x, y } : owner.view.toPage({ x, y, page }, startPage)
}

/** State before the first press, which begins a line of straight segments. */
export class CPolylineClickStartState extends LineStartState {
  protected begin(start: PagePoint): BegunLine {
    const { controller, tool } = this
    const track = new CPolylineTrack(controller, start, tool.stroke)
    return { track, state: new CPolylineClickState(controller, { tool, track, page: start.page }) }
  }
}

/** State while a line of straight segments is drawn. Each press adds a point, and a double click ends the line. */
class CPolylineClickState extends DrawingPointerState {
  private readonly line: Omit<Stroke, 'distance'>

  constructor(controller: GraphicObjectsController, line: Omit<Stroke, 'distance'>) {
    super(controller)
    this.line = line
  }

  override pointerDown(pointer: DrawingPointer, x: number, y: number, page: number): PointerAnswer {
    const { controller, line } = this
    if (controller.eventMode === EventMode.Cursor) return drawingCursor
    const { track } = line
    const point = onPage(controller, x, y, page, line.page)
    if (track.points.length > 1) track.replaceLastPoint(point.x, point.y)
    else track.addPoint(point.x, point.y)
    if (pointer.clickCount > 1) this.finish()
    else track.addPoint(point.x, point.y)
    controller.redrawOverlay()
    return true
  }

  /** Moves the last point, which isn't fixed yet. */
  override pointerMove(_pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, line } = this
    const { track } = line
    const point = onPage(controller, x, y, page, line.page)
    if (track.points.length > 1) track.replaceLastPoint(point.x, point.y)
    else track.addPoint(point.x, point.y)
    controller.redrawOverlay()
  }

  override finish(): void {
    const { controller, line } = this
    controller.setPointerState()
    finishLine(controller, line)
  }
}
