import { emuPerMillimetre } from '../../base/constants/units'

import { hitDistances } from '../geometry/hit-distances'
import { distanceToLine } from '../geometry/path-hit-test'
import { canRotate } from './drawing-locks'
import type { GraphicObjectBase } from './graphic-object-base'

/**
 * Largest distance from the bounding box at which a drawing can still be hit, in mm. The width of its line is added.
 */
const margin = 3

/**
 * Whether a point of the page can hit the drawing at all. Every press runs this quick test on all drawings before the
 * exact tests. It always succeeds for drawings in a rotated frame.
 */
export function hitInBounds(drawing: GraphicObjectBase, x: number, y: number): boolean {
  const { parent, boundsWithText: bounds, pen } = drawing
  if (parent?.drawingTransform) return true
  const reach = margin + (pen?.w ?? 0) / emuPerMillimetre
  if (x < bounds.left - reach || x > bounds.right + reach || y < bounds.top - reach || y > bounds.bottom + reach)
    return false
  if (isHidden(drawing)) return false
  const clip = parent?.getClipRect?.(drawing)
  return !clip || (x >= clip.left && x <= clip.right && y >= clip.top && y <= clip.bottom)
}

/** Whether the drawing, a group around it or the parent hides it. */
export function isHidden(drawing: GraphicObjectBase): boolean {
  const { group, parent } = drawing
  return (
    drawing.props.nonVisual.cNvPr.hidden === true ||
    (group ? isHidden(group) : parent?.isDrawingHidden?.(drawing) === true)
  )
}

const linePresets: ReadonlySet<unknown> = new Set(['line', 'lineInv'])

/** Whether the drawing has a selection frame. Lines have none. */
export function showsFrame(drawing: GraphicObjectBase): boolean {
  return drawing.kind !== 'connector' && !linePresets.has(drawing.getGeometry()?.preset)
}

/** Whether a point of the page is on the selection frame, or on the line that leads to the rotation handle. */
export function hitInBoundingRect(drawing: GraphicObjectBase, x: number, y: number): boolean {
  const { parent, invertTransform, extX, extY } = drawing
  if (!invertTransform || parent?.drawingParentKind === 'notes' || isHidden(drawing) || !showsFrame(drawing))
    return false
  const ownX = invertTransform.mapX(x, y)
  const ownY = invertTransform.mapY(x, y)
  const isNear = (x0: number, y0: number, x1: number, y1: number): boolean =>
    distanceToLine(ownX, ownY, x0, y0, x1, y1) <= hitDistances.outline
  return (
    isNear(0, 0, extX, 0) ||
    isNear(extX, 0, extX, extY) ||
    isNear(extX, extY, 0, extY) ||
    isNear(0, extY, 0, 0) ||
    (canRotate(drawing) && isNear(extX / 2, 0, extX / 2, -hitDistances.rotationHandle))
  )
}
