import type { GraphicObjectsController } from './controller'
import type { DrawingPointerState } from './pointer-state'
import { CSplineStartState } from './states/curves'
import { CPolylineClickStartState, CPolylineStartState, type DrawingTool } from './states/lines'
import { CNewShapeState } from './states/new-shape'

/** Lines that are no presets, by the names that galleries have for them. */
const freeLines = new Map<
  string,
  new (controller: GraphicObjectsController, tool?: DrawingTool) => DrawingPointerState
>([
  ['spline', CSplineStartState],
  ['polyline1', CPolylineClickStartState],
  ['polyline2', CPolylineStartState],
])

/**
 * The next press puts down a new drawing, by its name in the gallery. `cancelGesture` puts the tool away. `tool` is only for lines
 * that are no presets.
 */
export function startDrawing(controller: GraphicObjectsController, name: string, tool?: DrawingTool): void {
  const Tool = freeLines.get(name)
  controller.setPointerState(Tool ? new Tool(controller, tool) : new CNewShapeState(controller, name))
}

/** For commands that put something down by its name: free lines are drawn by the user. Answers whether the next press begins one. */
export function startFreeLine(controller: GraphicObjectsController, name: string): boolean {
  if (!freeLines.has(name)) return false
  startDrawing(controller, name)
  return true
}
