import { hitDistances } from '../geometry/hit-distances'
import { moveSelectionBy } from './committed-moves'
import type { GraphicObjectsController } from './controller'
import { DrawingAction } from './drawing-actions'
import { getSelectionBounds } from './selection-bounds'

/** Of a plain step, in mm. */
const plainStep = 1
/** So near, in mm, a side lies on a line of the grid. */
const gridTolerance = 0.01

/**
 * Moves what is selected by a small step along one axis: to the next line of the page's grid, where it keeps to one, or else by a
 * millimetre. A fine step is one pixel of the screen.
 */
export function nudgeSelection(
  controller: GraphicObjectsController,
  axis: 'x' | 'y',
  direction: 1 | -1,
  isFine = false,
): void {
  const toGrid = isFine ? undefined : stepToGrid(controller, axis, direction)
  const step = toGrid ?? direction * (isFine ? hitDistances.pixel : plainStep)
  moveSelectionBy(controller, axis === 'x' ? step : 0, axis === 'y' ? step : 0, DrawingAction.Nudge)
}

/** Undefined without a grid, and while drawings don't keep to it. */
function stepToGrid(controller: GraphicObjectsController, axis: 'x' | 'y', direction: 1 | -1): number | undefined {
  const { owner } = controller
  const { gridSpacing } = owner
  const { left, top, right, bottom } = getSelectionBounds(controller, true)?.union ?? {}
  const side = direction < 0 ? { x: left, y: top } : { x: right, y: bottom }
  const { x, y } = side
  if (gridSpacing === undefined || x === undefined || y === undefined) return undefined
  const snapped = owner.snapToGrid?.({ x, y })
  if (!snapped) return undefined
  const way = snapped[axis] - (axis === 'x' ? x : y)
  return way * direction > gridTolerance ? way : way + direction * gridSpacing
}
