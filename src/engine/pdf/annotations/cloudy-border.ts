import { millimetresPerPoint } from '../../common/base/constants/units'
import { GeometryBuilder, type Geometry } from '../../common/drawing/geometry/geometry'
import { PathCommandId } from '../../common/drawing/geometry/path-commands'
import type { Point } from '../../common/graphics/matrix-2d'

/** The width of a half circle for each step of intensity, in points. */
const bowWidth = 8
/** From the end of a quarter circle to its control point, in radii. */
const roundness = 0.5523
/** In files, of the box that the border goes around. */
const pathSize = 1_000_000
/** Around all of the polygon. */
const mostBows = 2000

/** So far do the half circles reach out of the polygon, in points: they are stretched to half as much again at most. */
export const cloudReach = (intensity: number): number => (bowWidth / 2) * intensity * 1.5

/** Half circles along the sides of a polygon, outwards. They are stretched so that a whole number fits each side. All in mm. */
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
    const place = (way: number, height: number): readonly number[] =>
      at({ x: from.x + along.x * way + out.x * height, y: from.y + along.y * way + out.y * height })
    for (let bow = 0; bow < count; bow++) {
      const [start, middle, end] = [2 * bow * radius, (2 * bow + 1) * radius, (2 * bow + 2) * radius]
      const bend = roundness * radius
      builder.addCommand({
        id: PathCommandId.cubicBezTo,
        values: [...place(start, bend), ...place(middle - bend, radius), ...place(middle, radius)],
      })
      builder.addCommand({
        id: PathCommandId.cubicBezTo,
        values: [...place(middle + bend, radius), ...place(end, bend), ...place(end, 0)],
      })
    }
  })
  builder.addCommand({ id: PathCommandId.close, values: [] })
  return builder.build()
}

/** Above 0 for corners that follow each other clockwise, y downwards. */
function areaOf(corners: readonly Point[]): number {
  return corners.reduce((sum, { x, y }, index) => {
    const next = corners[(index + 1) % corners.length]!
    return sum + x * next.y - next.x * y
  }, 0)
}
