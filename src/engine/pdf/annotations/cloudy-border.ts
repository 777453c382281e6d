import { millimetresPerPoint } from '../../common/base/constants/units'
import { GeometryBuilder, type Geometry } from '../../common/drawing/geometry/geometry'
import { PathCommandId } from '../../common/drawing/geometry/path-commands'
import type { Point } from '../../common/graphics/matrix-2d'

/** Width of a half circle for each step of intensity, in points. */
const bowWidth = 8
/** Distance from the end of a quarter circle to its control point, in radii. */
const roundness = 0.5523
/** Width and height of the box around the border, in units of the path. */
const pathSize = 1_000_000
/** Largest number of half circles around a polygon. */
const mostBows = 2000

/**
 * Returns how far the half circles extend beyond the polygon, in points. Stretching makes them at most half as large
 * again.
 */
export const cloudReach = (intensity: number): number => (bowWidth / 2) * intensity * 1.5

/**
 * Returns a border of half circles along the outer sides of a polygon. All lengths are in mm.
 * The half circles are stretched so that a whole number fits each side.
 */
export function cloudyBorder(
  corners: readonly Point[],
  box: { readonly x: number; readonly y: number; readonly width: number; readonly height: number },
  intensity: number,
): Readonly<Geometry> {
  const builder = new GeometryBuilder()
  builder.startPath({ pathW: pathSize, pathH: pathSize })
  const at = ({ x, y }: Point): readonly number[] => [
    box.width > 0 ? Math.round(((x - box.x) * pathSize) / box.width) : 0,
    box.height > 0 ? Math.round(((y - box.y) * pathSize) / box.height) : 0,
  ]
  const [first] = corners
  if (first) builder.addCommand({ id: PathCommandId.moveTo, values: at(first) })
  const outwards = areaOf(corners) > 0 ? 1 : -1
  const width = bowWidth * intensity * millimetresPerPoint
  corners.forEach((from, index) => {
    const to = corners[(index + 1) % corners.length]!
    const length = Math.hypot(to.x - from.x, to.y - from.y)
    if (length === 0) return
    const count = Math.ceil(Math.min(Math.max(1, Math.round(length / width)), mostBows / corners.length))
    const radius = length / count / 2
    const along = { x: (to.x - from.x) / length, y: (to.y - from.y) / length }
    const out = { x: along.y * outwards, y: -along.x * outwards }
    const pointAt = (distance: number, height: number): readonly number[] =>
      at({ x: from.x + along.x * distance + out.x * height, y: from.y + along.y * distance + out.y * height })
    for (let bow = 0; bow < count; bow++) {
      const [start, middle, end] = [2 * bow * radius, (2 * bow + 1) * radius, (2 * bow + 2) * radius]
      const bend = roundness * radius
      builder.addCommand({
        id: PathCommandId.cubicBezTo,
        values: [...pointAt(start, bend), ...pointAt(middle - bend, radius), ...pointAt(middle, radius)],
      })
      builder.addCommand({
        id: PathCommandId.cubicBezTo,
        values: [...pointAt(middle + bend, radius), ...pointAt(end, bend), ...pointAt(end, 0)],
      })
    }
  })
  builder.addCommand({ id: PathCommandId.close, values: [] })
  return builder.build()
}

/** Returns a positive number if the corners are in clockwise order, with y downwards. */
function areaOf(corners: readonly Point[]): number {
  return corners.reduce((sum, { x, y }, index) => {
    const next = corners[(index + 1) % corners.length]!
    return sum + x * next.y - next.x * y
  }, 0)
}
