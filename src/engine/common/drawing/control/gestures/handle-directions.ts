import type { Matrix2D } from '../../../graphics/matrix-2d'

/** Index of a handle on a frame: 0 is the upper left corner, the others follow clockwise up to 7 on the left. */
export type HandleIndex = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7

/** Index of the handle that rotates the drawing. */
export const rotationHandleIndex = 8

/**
 * Direction in which a handle points on the page, in steps of 45°. The numbers are those of the handles of a drawing
 * that isn't rotated. If several drawings are resized together, their handles with the same direction move.
 */
export type CardDirection = HandleIndex

/** Position of each handle on the frame: -1 is left or top, 1 is right or bottom, 0 is the middle. */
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

/** Returns the direction of the upper middle handle, and 1 if the other handles follow clockwise, or -1. */
function orientationOf({ transform: { a, b, c, d } }: Placed): readonly [top: number, step: 1 | -1] {
  const eighths = Math.round((4 * Math.atan2(-d, -c)) / Math.PI)
  return [eighths + 3, a * d - b * c < 0 ? -1 : 1]
}

const wrapped = (index: number): HandleIndex => indexes[((index % 8) + 8) % 8] ?? 0

export function getCardDirection(drawing: Placed, handle: HandleIndex): CardDirection {
  const [start, step] = orientationOf(drawing)
  return wrapped(start + step * (handle - top))
}

/** Returns the handle of a drawing that points in the given direction. */
export function getHandleByDirection(drawing: Placed, direction: CardDirection): HandleIndex {
  const [start, step] = orientationOf(drawing)
  return wrapped(top + step * (direction - start))
}

const cursors = ['nw-resize', 'n-resize', 'ne-resize', 'e-resize', 'se-resize', 's-resize', 'sw-resize', 'w-resize']

export function getResizeCursor(direction: CardDirection): string {
  return cursors[direction] ?? 'default'
}
