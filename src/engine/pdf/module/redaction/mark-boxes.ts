import { Matrix2D, type Point } from '../../../common/graphics/matrix-2d'

/** An upright rectangle in the coordinates of the file, with y upwards. */
export interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Largest difference, in points, between the ends of a line that counts as horizontal or vertical. */
export const straight = 0.05
/** Number of upright boxes that fit into the height of a rotated mark. */
const boxesInHeight = 3
const mostBoxes = 500

export const overlaps = (one: Box, other: Box): boolean =>
  one.left < other.right && one.right > other.left && one.bottom < other.top && one.top > other.bottom

/** Returns the common part of two boxes. If there is none, its edges are in the wrong order. */
export const commonPart = (one: Box, other: Box): Box => ({
  left: Math.max(one.left, other.left),
  top: Math.min(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.max(one.bottom, other.bottom),
})

/** Returns a box whose edges are `distance` points further out. */
export const widened = ({ left, top, right, bottom }: Box, distance: number): Box => ({
  left: left - distance,
  top: top + distance,
  right: right + distance,
  bottom: bottom - distance,
})

/** Returns boxes that cover the part of `whole` outside of all others. */
export const boxesBeside = (whole: Box, others: readonly Box[]): readonly Box[] =>
  others.reduce<readonly Box[]>(
    (parts, other) =>
      parts.flatMap(part => {
        if (!overlaps(part, other)) return [part]
        const [top, bottom] = [Math.min(part.top, other.top), Math.max(part.bottom, other.bottom)]
        return [
          { ...part, bottom: top },
          { ...part, top: bottom },
          { ...part, top, bottom, right: other.left },
          { ...part, top, bottom, left: other.right },
        ].filter(rest => rest.left < rest.right && rest.bottom < rest.top)
      }),
    [whole],
  )

/** Returns the smallest upright rectangle that contains all points. `points` contains x and y alternately. */
export function boxAround(points: readonly number[]): Box {
  const xs = points.filter((_, index) => index % 2 === 0)
  const ys = points.filter((_, index) => index % 2 === 1)
  return { left: Math.min(...xs), right: Math.max(...xs), top: Math.max(...ys), bottom: Math.min(...ys) }
}

/** Whether the edges of a quad are horizontal and vertical. */
const isUpright = ([x1 = 0, y1 = 0, x2 = 0, y2 = 0]: readonly number[]): boolean =>
  Math.abs(y1 - y2) < straight || Math.abs(x1 - x2) < straight

export function isInQuad({ x, y }: Point, quad: readonly number[]): boolean {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] = quad
  if (isUpright(quad)) {
    // This runs for every letter and every mark, so it creates no objects.
    const isBeside = x < Math.min(x1, x2, x3, x4) || x > Math.max(x1, x2, x3, x4)
    return !isBeside && y >= Math.min(y1, y2, y3, y4) && y <= Math.max(y1, y2, y3, y4)
  }
  const toQuad = new Matrix2D(x2 - x1, y2 - y1, x3 - x1, y3 - y1, x1, y1).inverse()
  const [along, down] = toQuad ? [toQuad.mapX(x, y), toQuad.mapY(x, y)] : []
  return along !== undefined && down !== undefined && along >= 0 && along <= 1 && down >= 0 && down <= 1
}

/** Covers a quad with upright boxes: a single one if the quad is upright, otherwise many small ones. */
export function boxesOf(quad: readonly number[]): readonly Box[] {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] = quad
  if (isUpright(quad)) return [boxAround(quad)]
  const [length, height] = [Math.hypot(x2 - x1, y2 - y1), Math.hypot(x3 - x1, y3 - y1)]
  const side = Math.max(height / boxesInHeight, Math.sqrt((length * height) / mostBoxes), straight)
  const [columns, rows] = [Math.ceil(length / side), Math.ceil(height / side)]
  const at = (column: number, row: number): readonly [number, number] => {
    const [along, down] = [column / columns, row / rows]
    return [x1 + (x2 - x1) * along + (x3 - x1) * down, y1 + (y2 - y1) * along + (y3 - y1) * down]
  }
  return Array.from({ length: columns * rows }, (_, index) => {
    const [column, row] = [index % columns, Math.floor(index / columns)]
    return boxAround([...at(column, row), ...at(column + 1, row), ...at(column, row + 1), ...at(column + 1, row + 1)])
  })
}
