import { hitDistances } from '../../geometry/hit-distances'
import { moveSelectionBy } from '../gestures/committed-moves'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { getSelectionBounds } from '../selection/selection-bounds'

/** Length of a normal step, in mm. */
const plainStep = 1
/** Distance in mm within which a side counts as being on a grid line. */
const gridTolerance = 0.01

/**
 * Moves the selected drawings by a small step along one axis: to the next grid line if drawings snap to a grid,
 * otherwise by 1 mm. With `isFine` the step is one screen pixel.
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

/** Returns the distance to the next grid line, or undefined if drawings don't snap to a grid. */
function stepToGrid(controller: GraphicObjectsController, axis: 'x' | 'y', direction: 1 | -1): number | undefined {
  const { owner } = controller
  const { gridSpacing } = owner
  const { left, top, right, bottom } = getSelectionBounds(controller, true)?.union ?? {}
  const side = direction < 0 ? { x: left, y: top } : { x: right, y: bottom }
  const { x, y } = side
  if (gridSpacing === undefined || x === undefined || y === undefined) return undefined
  const snapped = owner.snapToGrid?.({ x, y })
  if (!snapped) return undefined
  const distance = snapped[axis] - (axis === 'x' ? x : y)
  return distance * direction > gridTolerance ? distance : distance + direction * gridSpacing
}
