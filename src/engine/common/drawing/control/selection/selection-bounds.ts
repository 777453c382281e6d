import { DrawingBounds } from '../../geometry/drawing-bounds'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { GraphicObjectsController } from '../controller'
import { getTextTargetDrawing } from '../text/text-target'

/**
 * Returns the upright box around the corners of a drawing, in mm on the page. Parts of its outline beyond the corners
 * are ignored.
 */
export function getCornerBounds({
  extX,
  extY,
  transform,
}: Pick<GraphicObjectBase, 'extX' | 'extY' | 'transform'>): DrawingBounds {
  return new DrawingBounds(0, 0, extX, extY).transform(transform)
}

interface BoundsOfList {
  /** Box around all drawings. */
  readonly union: DrawingBounds
  /** Box of each drawing, in the same order. */
  readonly single: readonly DrawingBounds[]
  readonly sumOfWidths: number
  readonly sumOfHeights: number
}

/** Returns the bounds of several drawings, or undefined for an empty list. */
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
 * Returns the bounds of the selected drawings on the first page that contains any. Undefined if none is selected, and
 * while text is edited, unless `ignoresText` is set.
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

/**
 * Returns the upper left corner of the selection, without rotation. While text is edited, it is the corner of its
 * shape. If drawings inside a group are selected, it is the corner of the frontmost one. Returns (0, 0) if nothing is
 * selected.
 */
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
