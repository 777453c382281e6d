/**
 * Drawings of stamps. A stamp shows a picture from its file, which can be rotated. Its drawing is a transparent box
 * over the picture.
 */
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import type { DrawingFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields } from '../annotations/annotation-props'
import { cornersOfStamp } from '../annotations/moved-picture'
import { clearFill, noLine } from './annotation-look'
import { boxAround, framePlaces, numbersOf, placeDrawing, placesOf } from './places'

/** Returns the frame, in mm, of a picture whose corners are given in points, or undefined if corners are missing. */
export function frameOf(corners: readonly number[]): DrawingFrame | undefined {
  const [upperLeft, lowerLeft, , upperRight] = placesOf(corners)
  if (!upperLeft || !lowerLeft || !upperRight) return undefined
  const along = { x: upperRight.x - upperLeft.x, y: upperRight.y - upperLeft.y }
  const down = { x: lowerLeft.x - upperLeft.x, y: lowerLeft.y - upperLeft.y }
  const [extX, extY] = [Math.hypot(along.x, along.y), Math.hypot(down.x, down.y)]
  const position = { x: (lowerLeft.x + upperRight.x - extX) / 2, y: (lowerLeft.y + upperRight.y - extY) / 2 }
  const flipV = along.x * down.y - along.y * down.x < 0
  return { ...position, extX, extY, rot: Math.atan2(along.y, along.x), flipH: false, flipV }
}

/** Updates the drawing from the annotation's fields. */
export function fillStamp({ props }: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const frame = frameOf(cornersOfStamp(props))
  if (!frame) return
  const { x, y, extX: width, extY: height, rot, flipV } = frame
  // A shape with a transparent fill can still be pressed.
  const look = { geometry: presetGeometry('rect'), fill: clearFill(), ln: noLine() }
  placeDrawing(drawing, { x, y, width, height }, look, { rot, flipV })
}

/**
 * Applies a new position, size or rotation to the annotation. Must be called in the action that has changed the
 * drawing.
 */
export function applyStamp(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const [upperLeft, upperRight, lowerRight, lowerLeft] = framePlaces(drawing)
  const corners = numbersOf([upperLeft!, lowerLeft!, lowerRight!, upperRight!])
  const { x, y, width, height } = boxAround(framePlaces(drawing))
  const rect = numbersOf([
    { x, y },
    { x: x + width, y: y + height },
  ])
  const upright = cornersOfStamp({ rect })
  const isUpright = corners.every((length, index) => Math.abs(length - upright[index]!) < samePlace)
  annotationFields.rect.set(annotation, rect)
  annotationFields.innerQuad.set(annotation, isUpright ? undefined : corners)
}

/** Largest distance between equal positions, in points. */
const samePlace = 0.01
