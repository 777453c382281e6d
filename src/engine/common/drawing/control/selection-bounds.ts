import { DrawingBounds } from '../geometry/drawing-bounds'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { GraphicObjectsController } from './controller'
import { getTextTargetDrawing } from './text-target'

/** The upright box around the corners of a drawing, in mm on the page. What its outline has outside of them does not count. */
export function getCornerBounds({
  extX,
  extY,
  transform,
}: Pick<GraphicObjectBase, 'extX' | 'extY' | 'transform'>): DrawingBounds {
  return new DrawingBounds(0, 0, extX, extY).transform(transform)
}

interface BoundsOfList {
  /** Around all of them. */
  readonly union: DrawingBounds
  /** In the order of the drawings. */
  readonly single: readonly DrawingBounds[]
  readonly sumOfWidths: number
  readonly sumOfHeights: number
}

/** Undefined for an empty list. */
export function getBoundsOfList(drawings: readonly GraphicObjectBase[]): BoundsOfList | undefined {
  const single = drawings.map(getCornerBounds)
  const [first, ...others] = single
  if (!first) return undefined
  return {
    union: others.reduce((union, bounds) => union.add(bounds), first.copy()),
    single,
    sumOfWidths: single.reduce((sum, { w }) => sum + w, 0),
    sumOfHeights: single.reduce((sum, { h }) => sum + h, 0),
  }
}

export interface SelectionBounds extends BoundsOfList {
  readonly page: number
}

/**
 * Around what is selected on the first page that has any of it. Undefined without a selection, and while a text is edited,
 * unless `ignoresText`.
 */
export function getSelectionBounds(
  controller: GraphicObjectsController,
  ignoresText = false,
): SelectionBounds | undefined {
  if (!ignoresText && getTextTargetDrawing(controller)) return undefined
  const { activeGroup, selectedDrawings } = controller
  const inGroup = activeGroup?.selection.selectedDrawings
  const page = activeGroup
    ? activeGroup.selectionPage
    : Math.min(...selectedDrawings.map(({ selectionPage }) => selectionPage))
  const drawings = inGroup ?? selectedDrawings.filter(({ selectionPage }) => selectionPage === page)
  const bounds = getBoundsOfList(drawings)
  return bounds && { ...bounds, page }
}
