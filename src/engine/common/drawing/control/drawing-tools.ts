import type { GraphicObjectsController } from './controller'
import { CSplineStartState } from './states/curves'
import { CPolylineClickStartState, CPolylineStartState, type DrawingTool } from './states/lines'
import { CNewShapeState } from './states/new-shape'

/** Lines that are no presets, by the names that galleries have for them. */
const freeLines = {
  spline: CSplineStartState,
  polyline1: CPolylineClickStartState,
  polyline2: CPolylineStartState,
} as const

/**
 * The next press puts down a new drawing, by its name in the gallery. `cancelGesture` puts the tool away. `tool` is only for lines
 * that are no presets.
 */
export function startDrawing(controller: GraphicObjectsController, name: string, tool?: DrawingTool): void {
  const Tool = name in freeLines ? freeLines[name as keyof typeof freeLines] : undefined
  controller.setPointerState(Tool ? new Tool(controller, tool) : new CNewShapeState(controller, name))
}
