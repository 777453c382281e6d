import type { GraphicObjectsController } from '../controller'
import type { DrawingPointerState } from '../gestures/pointer-state'
import { CSplineStartState } from '../states/curves'
import { CPolylineClickStartState, CPolylineStartState, type DrawingTool } from '../states/lines'
import { CNewShapeState } from '../states/new-shape'

/** Tools for lines that aren't preset shapes, by their names in the gallery. */
const freeLines = new Map<
  string,
  new (controller: GraphicObjectsController, tool?: DrawingTool) => DrawingPointerState
>([
  ['spline', CSplineStartState],
  ['polyline1', CPolylineClickStartState],
  ['polyline2', CPolylineStartState],
])

/**
 * Starts the tool for a new drawing, which begins with the next press. `name` is its name in the gallery. `tool` is
 * used only for lines that aren't preset shapes. Call cancelGesture() to put the tool away.
 */
export function startDrawing(controller: GraphicObjectsController, name: string, tool?: DrawingTool): void {
  const Tool = freeLines.get(name)
  controller.setPointerState(Tool ? new Tool(controller, tool) : new CNewShapeState(controller, name))
}

/**
 * Starts the tool for a line that isn't a preset shape, because the user has to draw it. Returns false for all other
 * names.
 */
export function startFreeLine(controller: GraphicObjectsController, name: string): boolean {
  if (!freeLines.has(name)) return false
  startDrawing(controller, name)
  return true
}
