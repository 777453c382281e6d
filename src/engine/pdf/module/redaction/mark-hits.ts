/**
 * Decides whether a redaction mark hits an object. Lines of text stand so close that their marks, links and fields
 * always overlap a little. All areas are quads in the order of annotations.
 */
import type { PointRect } from '../rendering-module'

type Quad = readonly number[]

/** Width of the rim of an area, in points. It is narrower in small areas. */
const rim = 4
/** Largest part of an area's width and height that the rim takes on each side. */
const largestRim = 1 / 4

/** Whether two areas overlap. They don't if a line along an edge of one of them separates them. */
export function quadsOverlap(one: Quad, other: Quad): boolean {
  return [one, other].every(([x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0]) =>
    [[x2 - x1, y2 - y1] as const, [x3 - x1, y3 - y1] as const].every(([across, down]) => {
      const distances = (quad: Quad): readonly number[] =>
        [0, 2, 4, 6].map(index => quad[index]! * down - quad[index + 1]! * across)
      const [these, those] = [distances(one), distances(other)]
      const isPoint = across === 0 && down === 0
      return isPoint || (Math.max(...these) > Math.min(...those) && Math.max(...those) > Math.min(...these))
    }),
  )
}

/**
 * Returns an area whose edges are `distance` points further out, or further in if it is negative. They never move
 * further in than the rim. Both ends of the line can move by another distance, `alongLine`.
 */
function resized(
  [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0]: Quad,
  distance: number,
  alongLine = distance,
): Quad {
  const share = (x: number, y: number, added: number): number => Math.max(added / (Math.hypot(x, y) || 1), -largestRim)
  const [along, down] = [share(x2 - x1, y2 - y1, alongLine), share(x3 - x1, y3 - y1, distance)]
  const [alongX, alongY] = [(x2 - x1) * along, (y2 - y1) * along]
  const [downX, downY] = [(x3 - x1) * down, (y3 - y1) * down]
  return [
    x1 - alongX - downX,
    y1 - alongY - downY,
    x2 + alongX - downX,
    y2 + alongY - downY,
    x3 - alongX + downX,
    y3 - alongY + downY,
    x4 + alongX + downX,
    y4 + alongY + downY,
  ]
}

/**
 * Whether a mark covers more of an object than its rim. It also hits the object if the object covers more of the mark
 * than its rim, because the mark of a narrow letter is within the rim of a whole line.
 */
export const hits = (mark: Quad, area: Quad): boolean =>
  quadsOverlap(mark, resized(area, -rim)) || quadsOverlap(area, resized(mark, -rim))

/** Largest distance, in points, between a mark and an object in the next line, even if the text is widely spaced. */
const toNextLine = 12

/** Length in points that no page exceeds. */
const longestLine = 14_400

/** Whether an object is in the same line as a mark or in the next one, however far along the line. */
export const isNear = (mark: Quad, area: Quad): boolean => quadsOverlap(resized(mark, toNextLine, longestLine), area)

export const quadOfRect = ({ left, top, right, bottom }: PointRect): Quad => [
  left,
  top,
  right,
  top,
  left,
  bottom,
  right,
  bottom,
]
