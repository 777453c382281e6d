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

/** The upper left corner of what is selected, before turning; that of the shape whose text is edited. (0, 0) without a selection. */
export function getSelectionOrigin(
  controller: GraphicObjectsController,
  page: number,
): { readonly x: number; readonly y: number; readonly page: number } {
  const { activeGroup } = controller
  const members = activeGroup?.selection.selectedDrawings ?? []
  const drawing = getTextTargetDrawing(controller) ?? activeGroup?.allDrawings.findLast(each => members.includes(each))
  if (drawing) {
    const { extX, extY, transform } = drawing
    const [middleX, middleY] = [extX / 2, extY / 2]
    const x = transform.mapX(middleX, middleY) - middleX
    const y = transform.mapY(middleX, middleY) - middleY
    return { x, y, page: activeGroup?.selectionPage ?? drawing.selectionPage }
  }
  const { union, page: shownOn } = getSelectionBounds(controller, true) ?? {}
  return union ? { x: union.left, y: union.top, page: shownOn ?? page } : { x: 0, y: 0, page }
}
