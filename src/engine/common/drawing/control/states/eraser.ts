import { nonVisualFields } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { hitDistances } from '../../geometry/hit-distances'
import { hitOutline } from '../../objects/shape/shape-hit-tests'
import type { GraphicObjectsController } from '../controller'
import { DrawingPointerState, EventMode, type DrawingPointer, type PointerAnswer } from '../gestures/pointer-state'

interface Erasing {
  isInk(drawing: GraphicObjectBase): boolean
  /** Removes strokes, as one undo step. */
  erase(strokes: readonly GraphicObjectBase[]): void
}

/**
 * State while the eraser is in use. Ink that the pointer crosses is hidden at once, and removed when the pointer is
 * released.
 */
export class CEraserState extends DrawingPointerState {
  private readonly erasing: Erasing
  /** Strokes hidden by the current drag, with their original properties. */
  private readonly hidden = new Map<GraphicObjectBase, ReturnType<typeof nonVisualFields.cNvPr.get>>()
  private last: { readonly x: number; readonly y: number; readonly page: number } | undefined = undefined

  override get restState(): this {
    return this
  }

  constructor(controller: GraphicObjectsController, erasing: Erasing) {
    super(controller)
    this.erasing = erasing
  }

  override pointerDown(_pointer: DrawingPointer, x: number, y: number, page: number): PointerAnswer {
    if (this.controller.eventMode === EventMode.Cursor) return { objectId: '1', cursor: 'default', isHandle: true }
    this.last = { x, y, page }
    this.eraseAt(x, y, page)
    return true
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { last } = this
    if (!last) return
    if (!pointer.isPressed) return this.pointerUp()
    // A fast finger sends few events, so the line between two positions is erased as well.
    const [dx, dy] = last.page === page ? [x - last.x, y - last.y] : [0, 0]
    const steps = Math.max(1, Math.min(mostSteps, Math.ceil(Math.hypot(dx, dy) / hitDistances.pixel)))
    for (let step = 1; step <= steps; step++) {
      const rest = 1 - step / steps
      this.eraseAt(x - dx * rest, y - dy * rest, page)
    }
    this.last = { x, y, page }
  }

  override pointerUp(): void {
    // Some strokes may no longer exist, because the step that had drawn them was undone during the drag.
    const drawings = new Set(this.controller.owner.getDrawings())
    const strokes = [...this.hidden.keys()].filter(stroke => drawings.has(stroke))
    this.last = undefined
    this.show()
    this.erasing.erase(strokes)
  }

  override cancel(): void {
    this.last = undefined
    this.show()
    this.controller.owner.recalculate()
  }

  private eraseAt(x: number, y: number, page: number): void {
    const { controller, erasing, hidden } = this
    const { owner } = controller
    const stroke = owner
      .getDrawings(page)
      .findLast(drawing => hitOutline(drawing, x, y, { isErasing: true }) && erasing.isInk(drawing))
    if (!stroke || !owner.canEdit) return
    const common = nonVisualFields.cNvPr.get(stroke)
    hidden.set(stroke, common)
    nonVisualFields.cNvPr.put(stroke, Object.assign(common.copy(), { hidden: true }).share())
    owner.recalculate()
  }

  private show(): void {
    for (const [stroke, common] of this.hidden) nonVisualFields.cNvPr.put(stroke, common)
    this.hidden.clear()
  }
}

/** Largest number of positions that are checked between two events. */
const mostSteps = 200
