import { objectRegistry } from '../../../base/object-registry'
import { GraphicObjectBase } from '../../objects/graphic-object-base'
import { isConnectorPreset } from '../../objects/shape/shape-factory'
import { canBeConnected } from '../connectors/connection-sites'
import type { GraphicObjectsController } from '../controller'
import {
  askCursor,
  DrawingPointerState,
  EventMode,
  type DrawingPointer,
  type PointerAnswer,
} from '../gestures/pointer-state'
import { CNewShapeTrack } from '../tracks/new-shape'
import { createDrawings } from './create-drawing'

/** Distance, in mm, up to which the pointer counts as not moved. The shape then gets its default size. */
const leastMovement = 1e-5

/**
 * State while the tool for a new shape or line is in use. A press sets the position of the shape and a drag its size.
 * `name` is its name in the gallery.
 */
export class CNewShapeState extends DrawingPointerState {
  private readonly name: string
  private track: CNewShapeTrack | undefined = undefined
  private start = { x: 0, y: 0, page: 0 }
  private isMoved = false

  override get restState(): DrawingPointerState {
    return new CNewShapeState(this.controller, this.name)
  }

  constructor(controller: GraphicObjectsController, name: string) {
    super(controller)
    this.name = name
  }

  override pointerDown(_pointer: DrawingPointer, x: number, y: number, page: number): PointerAnswer {
    const { controller, name } = this
    if (controller.eventMode === EventMode.Cursor) return drawingCursor
    this.start = { ...(controller.owner.snapToGrid?.({ x, y }) ?? { x, y }), page }
    this.isMoved = false
    this.track = new CNewShapeTrack(controller, name, this.start)
    controller.pendingTracks = [this.track]
    controller.startPendingTracks()
    return true
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, track, start } = this
    if (!track || !pointer.isPressed) return this.findTarget(pointer, x, y, page)
    const { view, snapToGrid } = controller.owner
    const pagePoint = view && page !== start.page ? view.toPage({ x, y, page }, start.page) : { x, y }
    const point = snapToGrid?.call(controller.owner, pagePoint) ?? pagePoint
    this.isMoved ||= Math.max(Math.abs(point.x - start.x), Math.abs(point.y - start.y)) > leastMovement
    if (this.isMoved) track.track(pointer, point.x, point.y)
    controller.redrawOverlay()
  }

  override pointerUp(): void {
    const { controller, track, start } = this
    controller.setPointerState()
    controller.connectionTarget = undefined
    if (track) createDrawings(controller, [track], { page: start.page })
  }

  /**
   * Finds the drawing under the pointer to which a new line would be attached. Its connection sites are then displayed.
   */
  private findTarget(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, name } = this
    if (!isConnectorPreset(name)) return
    const before = controller.connectionTarget
    controller.setPointerState()
    const answer = askCursor(controller, pointer, x, y, page)
    controller.setPointerState(this)
    const found = typeof answer === 'object' ? objectRegistry.get(answer.objectId) : undefined
    controller.connectionTarget = found instanceof GraphicObjectBase && canBeConnected(found) ? found : undefined
    if (controller.connectionTarget !== before) controller.redrawOverlay()
  }
}

/** Result of a press in cursor mode, for all drawing tools. */
export const drawingCursor = { objectId: '1', cursor: 'crosshair', isHandle: true } as const
