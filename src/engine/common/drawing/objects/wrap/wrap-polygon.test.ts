/*
 * Checks that wrap polygons survive the round trip between page positions in mm and coordinates
 * relative to the drawing, where 21,600 is its full width or height. The tests give a polygon its
 * page points, either directly or through `calculate`, then let a track write the edited points
 * back with `commit`. Further tests cover the span that a polygon takes up in a band of text, and
 * the link between a drawing in text and its picture.
 */
import { beforeEach, expect, test } from 'vitest'
import { CParagraphDrawing } from '../../../../word/text/floating/paragraph-drawing'
import { History, useHistory } from '../../../base/history/history'
import { resetEngine } from '../../../base/reset-engine'
import { CTextWrapPolygon, spanInBand, toRelativePoints } from '../../format/text-wrap-polygon'
import { transformFields } from '../drawing-props'
import { placedPicture } from '../drawings.test-model'
import { TrackNewPointWrapPolygon, TrackPointWrapPointWrapPolygon } from './wrap-polygon-tracks'

beforeEach(resetEngine)

const corners = (polygon: CTextWrapPolygon) => polygon.relativePoints.map(({ x, y }) => [x, y])
const whole = [
  [0, 0],
  [21_600, 0],
  [21_600, 21_600],
  [0, 21_600],
]

test('an edited wrap polygon keeps the corners of its rotated drawing', () => {
  const picture = placedPicture({ x: 7.1, y: 3.3, width: 33.3, height: 12.7, rot: 0.7 })
  const { transform, extX, extY } = picture
  const polygon = new CTextWrapPolygon()
  const points = whole.map(([x = 0, y = 0]) => [(x / 21_600) * extX, (y / 21_600) * extY] as const)
  polygon.calculatedPoints = points.map(([x, y]) => ({ x: transform.mapX(x, y), y: transform.mapY(x, y) }))
  // Repeating the edit must not change anything.
  for (let round = 0; round < 3; round++) {
    // Without a call of `track`, the point stays where it was, so the commit writes back the same
    // corners. Because coordinates are rounded down, an error just below 21,600 would show up as
    // 21,599.
    new TrackPointWrapPointWrapPolygon(picture, polygon, 0).commit()
    expect([corners(polygon), polygon.edited]).toEqual([whole, true])
    polygon.calculate(picture)
  }
})

test('relative coordinates are rounded down, and are 0 along a side without length', () => {
  const inverse = placedPicture().invertTransform!
  // 9.9999 / 10 × 21,600 is 21,599.784, which becomes 21,599. The height of 0 must not lead to a
  // division by zero.
  const [point] = toRelativePoints({ extX: 10, extY: 0 }, inverse, [{ x: 9.9999, y: 5 }]) ?? []
  expect([point?.x, point?.y]).toEqual([21_599, 0])
  expect(toRelativePoints({ extX: 10, extY: 10 }, inverse, [])).toBeUndefined()
})

test('points can be moved and added between their neighbours, and undo removes the edit', () => {
  const history = useHistory(new History())
  const picture = placedPicture({ width: 10, height: 10 })
  const polygon = new CTextWrapPolygon()
  polygon.calculate(picture)
  const [first, second, , last] = polygon.calculatedPoints
  const moved = new TrackPointWrapPointWrapPolygon(picture, polygon, 0)
  // Neighbours wrap around: index -1 is the last point, and index 4 of four points is the first.
  expect([moved.previous, moved.next]).toEqual([last, second])
  const added = new TrackNewPointWrapPolygon(picture, polygon, 3)
  expect(added.next).toEqual(first)
  added.track(-5, 5)
  history.createPoint()
  added.commit()
  // The new point at (-5, 5) lies left of the 10 mm picture, so its x is negative: -5 / 10 ×
  // 21,600 = -10,800.
  expect(corners(polygon)).toEqual([...whole, [-10_800, 10_800]])
  history.undo()
  expect([corners(polygon), polygon.edited]).toEqual([[], false])
})

test('the polygon takes up its whole width in a line of text that crosses it, and nothing in other lines', () => {
  const polygon = new CTextWrapPolygon()
  polygon.calculate(placedPicture({ width: 10, height: 5 }))
  // The band has no height, so it tests a single horizontal line.
  const spanAt = (y: number) => spanInBand(polygon.calculatedPoints, y, y)
  expect([spanAt(0), spanAt(6), spanInBand([], 0, 0)]).toEqual([{ min: 0, max: 10 }, undefined, undefined])
})

test('a drawing in text takes over the new size of its picture', () => {
  const drawing = new CParagraphDrawing()
  const picture = placedPicture({ width: 20, height: 10 })
  drawing.graphic = picture
  drawing.wrapPolygon = new CTextWrapPolygon()
  expect(picture.parent).toBe(drawing)
  transformFields.extX.set(picture, 30)
  expect(drawing.width).toBe(30)
  drawing.graphic = undefined
  expect(picture.parent).toBeUndefined()
})
