import { emuPerMillimetre } from '../../base/constants/units'

import { hitDistances } from '../geometry/hit-distances'
import { distanceToLine } from '../geometry/path-hit-test'
import { canRotate } from './drawing-locks'
import type { GraphicObjectBase } from './graphic-object-base'

/** What lies further away than that from the box of a drawing is beside it, in mm. */
const margin = 3

/**
 * Whether a point of the page can hit the drawing at all: every press asks this of all drawings, before the exact tests. A
 * drawing in a turned frame always can.
 */
export function hitInBounds(drawing: GraphicObjectBase, x: number, y: number): boolean {
  const { parent, bounds, pen } = drawing
  if (parent?.drawingTransform) return true
  const reach = margin + (pen?.w ?? 0) / emuPerMillimetre
  if (x < bounds.left - reach || x > bounds.right + reach || y < bounds.top - reach || y > bounds.bottom + reach)
    return false
  if (isHidden(drawing)) return false
  const clip = parent?.getClipRect?.(drawing)
  return !clip || (x >= clip.left && x <= clip.right && y >= clip.top && y <= clip.bottom)
}

/** By itself, by a group around it, or by what it stands on. */
export function isHidden(drawing: GraphicObjectBase): boolean {
  const { group, parent } = drawing
  return (
    drawing.props.nonVisual.cNvPr.hidden === true ||
    (group ? isHidden(group) : parent?.isDrawingHidden?.(drawing) === true)
  )
}

const linePresets: ReadonlySet<unknown> = new Set(['line', 'lineInv'])

/** Nobody sees a frame around a line. */
function showsFrame(drawing: GraphicObjectBase): boolean {
  return drawing.kind !== 'connector' && !linePresets.has(drawing.getGeometry()?.preset)
}

/** Whether a point of the page lies on the frame, or on the line that leads to the rotation handle. */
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
