/** Converts between positions of annotations, in points, and positions of their drawings, in mm. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import type { CLineSpec } from '../../common/drawing/format/lines'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Point } from '../../common/graphics/matrix-2d'

export const mm = (points: number): number => points * millimetresPerPoint
export const inPoints = (millimetres: number): number => millimetres / millimetresPerPoint

/** Converts a list of alternating x and y values in points to positions in mm. */
export function placesOf(numbers: readonly number[] = []): readonly Point[] {
  return Array.from({ length: numbers.length >> 1 }, (_, index) => ({
    x: mm(numbers[2 * index]!),
    y: mm(numbers[2 * index + 1]!),
  })).filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y))
}

/** Converts positions in mm to a list of alternating x and y values in points. */
export const numbersOf = (points: readonly Point[]): readonly number[] =>
  points.flatMap(({ x, y }) => [inPoints(x), inPoints(y)])

export interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export function boxAround(points: readonly Point[]): Box {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)]
  const least = (values: readonly number[]): number => values.reduce((a, b) => Math.min(a, b), Infinity)
  const most = (values: readonly number[]): number => values.reduce((a, b) => Math.max(a, b), -Infinity)
  const [x, y] = [least(xs), least(ys)]
  return { x, y, width: most(xs) - x, height: most(ys) - y }
}

export const cornersOf = ({ x, y, width, height }: Box): readonly Point[] => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
]

/** Returns the four corners of a drawing on the page, in mm, in their order along its outline. */
export function framePlaces(drawing: GraphicObjectBase): readonly Point[] {
  const { extX, extY, transform } = drawing
  return cornersOf({ x: 0, y: 0, width: extX, height: extY }).map(({ x, y }) => ({
    x: transform.mapX(x, y),
    y: transform.mapY(x, y),
  }))
}

/** Returns the ends of a line on the page, in mm. */
export function endsOf(drawing: GraphicObjectBase): readonly [Point, Point] {
  const [from, , to] = framePlaces(drawing)
  return [from!, to!]
}

/** Sets the position and appearance of a drawing, without undo. */
export function placeDrawing(
  drawing: GraphicObjectBase,
  box: Box,
  look: Partial<CShapeProps>,
  flips: Partial<CTransform2D> = {},
): void {
  const { x: offX, y: offY, width: extX, height: extY } = box
  const xfrm = new CTransform2D({ offX, offY, extX, extY, ...flips })
  drawingFields.spPr.put(drawing, new CShapeProps({ xfrm, ...look }).share())
  drawingFields.deleted.put(drawing, false)
}

export function placeLine(drawing: GraphicObjectBase, from: Point, to: Point, ln: CLineSpec): void {
  const box = boxAround([from, to])
  placeDrawing(drawing, box, { geometry: presetGeometry('line'), ln }, { flipH: to.x < from.x, flipV: to.y < from.y })
}
