import { copyStep, isSamePlace } from '../../common/drawing/control/commands/pasted-copies'
import type { Document } from '../document/document'
import type { CDrawingPositionH, CDrawingPositionV } from '../text/floating/drawing-position'
import { anchorFields, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { bringToFront, floatingOrder } from './drawing-order'
import { heightOf } from './page-drawing-lists'

/**
 * Brings pasted floating drawings to the front if others have the same stacking height, and shifts them if they would
 * exactly cover another drawing. Part of the caller's undo step.
 */
export function showCopies(document: Document, copies: readonly CParagraphDrawing[]): void {
  if (copies.every(({ isInline }) => isInline)) return
  const order = floatingOrder(document)
  const orderedCopies = order.filter(drawing => copies.includes(drawing))
  const others = order.filter(drawing => !copies.includes(drawing))
  const heights = new Set(others.map(heightOf))
  if (orderedCopies.some(drawing => heights.has(heightOf(drawing)))) bringToFront(document, new Set(orderedCopies))
  const last = orderedCopies.at(-1)
  let distance = 0
  const isCovered = (other: CParagraphDrawing): boolean => last !== undefined && isBeside(other, last, distance)
  // Aligned drawings aren't shifted and would stay covered, so each drawing counts only once.
  for (let left = others; left.some(isCovered); distance += copyStep) left = left.filter(other => !isCovered(other))
  if (distance > 0) for (const drawing of orderedCopies) moveBy(drawing, distance)
}

/** Whether the drawing has the size of `copy` and lies at the given distance from it, both across and down. */
function isBeside(drawing: CParagraphDrawing, copy: CParagraphDrawing, distance: number): boolean {
  const [{ placement, extent }, { placement: ofCopy, extent: extentOfCopy }] = [drawing, copy]
  return (
    drawing.paragraph === copy.paragraph &&
    placement.PositionH?.RelativeFrom === ofCopy.PositionH?.RelativeFrom &&
    placement.PositionV?.RelativeFrom === ofCopy.PositionV?.RelativeFrom &&
    isSamePlace(placement.PositionH?.Value, valueAt(ofCopy.PositionH, distance)) &&
    isSamePlace(placement.PositionV?.Value, valueAt(ofCopy.PositionV, distance)) &&
    isSamePlace(extent?.Width, extentOfCopy?.Width) &&
    isSamePlace(extent?.Height, extentOfCopy?.Height)
  )
}

/** Returns the shifted position. Aligned and relative positions are not shifted. */
function valueAt(position: Readonly<CDrawingPositionH | CDrawingPositionV> | undefined, distance: number): number {
  const { Value = 0, Align, Percent } = position ?? {}
  return Align || Percent ? Value : Value + distance
}

function moveBy(drawing: CParagraphDrawing, distance: number): void {
  const { PositionH, PositionV } = drawing.placement
  if (PositionH) anchorFields.PositionH.set(drawing, withValue(PositionH.copy(), valueAt(PositionH, distance)))
  if (PositionV) anchorFields.PositionV.set(drawing, withValue(PositionV.copy(), valueAt(PositionV, distance)))
}

const withValue = <Position extends { Value?: number | undefined }>(position: Position, Value: number): Position =>
  Object.assign(position, { Value })
