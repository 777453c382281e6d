import type { Matrix2D } from '../../graphics/matrix-2d'

/** The handles of a frame: 0 at the upper left, then clockwise to 7 on the left. */
export type HandleIndex = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7

/** The handle that turns the drawing. */
export const rotationHandleIndex = 8

/**
 * Where a handle looks on the page, in steps of 45°, with the numbers that the handles of an upright drawing have. Drawings that
 * are resized together are dragged by the handles that look the same way.
 */
export type CardDirection = HandleIndex

/** On which side of the frame a handle stands: -1 left or above, 1 right or below, 0 in the middle. */
export const handleSides = [
  [-1, -1],
  [0, -1],
  [1, -1],
  [1, 0],
  [1, 1],
  [0, 1],
  [-1, 1],
  [-1, 0],
] as const

const indexes = [0, 1, 2, 3, 4, 5, 6, 7] as const
const top = 1

interface Placed {
  readonly transform: Readonly<Matrix2D>
}

/** Where the upper middle handle looks, and whether the others follow clockwise. */
function orientationOf({ transform: { a, b, c, d } }: Placed): readonly [top: number, step: 1 | -1] {
  const eighths = Math.round((4 * Math.atan2(-d, -c)) / Math.PI)
  return [eighths + 3, a * d - b * c < 0 ? -1 : 1]
}

const wrapped = (index: number): HandleIndex => indexes[((index % 8) + 8) % 8] ?? 0

export function getCardDirection(drawing: Placed, handle: HandleIndex): CardDirection {
  const [start, step] = orientationOf(drawing)
  return wrapped(start + step * (handle - top))
}

/** The handle that looks there. */
export function getHandleByDirection(drawing: Placed, direction: CardDirection): HandleIndex {
  const [start, step] = orientationOf(drawing)
  return wrapped(top + step * (direction - start))
}

const cursors = ['nw-resize', 'n-resize', 'ne-resize', 'e-resize', 'se-resize', 's-resize', 'sw-resize', 'w-resize']

export function getResizeCursor(direction: CardDirection): string {
  return cursors[direction] ?? 'default'
}
