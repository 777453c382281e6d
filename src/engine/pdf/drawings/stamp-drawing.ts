/** Stamps are pictures of their file, which can be turned. Their drawing is a clear box over the picture. */
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields } from '../annotations/annotation-props'
import { cornersOfStamp } from '../annotations/moved-picture'
import { clearFill, noLine } from './annotation-look'
import { boxAround, framePlaces, numbersOf, place, placesOf } from './places'

/** From the fields to the drawing. */
export function fillStamp({ props }: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const [upperLeft, lowerLeft, , upperRight] = placesOf(cornersOfStamp(props))
  if (!upperLeft || !lowerLeft || !upperRight) return
  const along = { x: upperRight.x - upperLeft.x, y: upperRight.y - upperLeft.y }
  const down = { x: lowerLeft.x - upperLeft.x, y: lowerLeft.y - upperLeft.y }
  const [width, height] = [Math.hypot(along.x, along.y), Math.hypot(down.x, down.y)]
  const middle = { x: (lowerLeft.x + upperRight.x) / 2, y: (lowerLeft.y + upperRight.y) / 2 }
  const box = { x: middle.x - width / 2, y: middle.y - height / 2, width, height }
  const flipV = along.x * down.y - along.y * down.x < 0
  const turn = { rot: Math.atan2(along.y, along.x), flipV }
  // What is clear can be touched all the same.
  place(drawing, box, { geometry: presetGeometry('rect'), fill: clearFill(), ln: noLine() }, turn)
}

/** A step has moved, sized or turned it. Part of that step. */
export function takeStamp(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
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

/** In points. */
const samePlace = 0.01
