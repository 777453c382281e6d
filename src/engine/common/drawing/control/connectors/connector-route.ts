import type { Point } from '../../../graphics/matrix-2d'
import { ConnectionDirection } from '../../objects/shape/connection-info'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import type { DrawingFrame } from '../../objects/drawing-transform'

/** One end of a connector, in mm. */
export interface RouteEnd extends Point {
  /** Direction in which the line leaves the end. */
  readonly dir: ConnectionDirection
  /** Bounds of the drawing that the end is attached to. The line goes around them. */
  readonly bounds?: Readonly<DrawingBounds> | undefined
}

/** Course of a connector: a preset shape in a frame between its two ends. */
export interface ConnectorRoute {
  readonly preset: string
  /** Adjustment values of the preset in their order, in 1/100,000 of the frame's width or height. */
  readonly adjustments: readonly number[]
  readonly frame: DrawingFrame
}

/** Connectors with corners or curves. All others are straight. */
export type BentConnector = 'bentConnector' | 'curvedConnector'

/** Distance in mm at which a line passes a drawing. */
const distance = 5
/** Smallest width and height of a frame in mm, because the adjustments are fractions of them. */
const flattest = 0.01
const wholeFrame = 100_000
/** Tolerance that prevents a line along the side of a drawing from counting as crossing it. */
const roundingError = 1e-6

/** Returns the frame of a straight line, which is the frame's diagonal. */
export function straightFrame(start: Point, end: Point): DrawingFrame {
  const [dx, dy] = [end.x - start.x, end.y - start.y]
  return frameBetween(start, end, Math.abs(dx), Math.abs(dy), 0, dx < 0, dy < 0)
}

/** Returns the shortest route around both drawings that has the required directions at its ends. */
export function bentRoute(kind: BentConnector, start: RouteEnd, end: RouteEnd): ConnectorRoute {
  // All coordinates are rotated so that the line leaves to the right.
  const turns = start.dir
  const from = turned(start, -turns)
  const to = turned(end, -turns)
  const levels = shortestRoute(from, to)
  const [dx, dy] = [to.x - from.x, to.y - from.y]
  const [width, height] = [Math.max(Math.abs(dx), flattest), Math.max(Math.abs(dy), flattest)]
  const adjustments = levels.map((level, i) => {
    const isAcross = i % 2 === 0
    const distance = isAcross ? (level - from.x) * (dx < 0 ? -1 : 1) : (level - from.y) * (dy < 0 ? -1 : 1)
    return Math.round((distance / (isAcross ? width : height)) * wholeFrame)
  })
  const rot = (turns * Math.PI) / 2
  return {
    preset: `${kind}${levels.length + 2}`,
    adjustments,
    frame: frameBetween(start, end, width, height, rot, dx < 0, dy < 0),
  }
}

/** Returns the opposite direction. */
export function oppositeDirection(direction: ConnectionDirection): ConnectionDirection {
  return directions[(direction + 2) % 4] ?? direction
}

/** Returns the direction of a vector, rounded to a quarter turn. */
export function directionOf(x: number, y: number): ConnectionDirection {
  if (Math.abs(x) >= Math.abs(y)) return x < 0 ? ConnectionDirection.Left : ConnectionDirection.Right
  return y < 0 ? ConnectionDirection.Up : ConnectionDirection.Down
}

const { Right, Down, Left, Up } = ConnectionDirection
const directions = [Right, Down, Left, Up] as const

function frameBetween(
  start: Point,
  end: Point,
  extX: number,
  extY: number,
  rot: number,
  flipH: boolean,
  flipV: boolean,
): DrawingFrame {
  const [x, y] = [(start.x + end.x - extX) / 2, (start.y + end.y - extY) / 2]
  return { x, y, extX, extY, rot, flipH, flipV }
}

type TurnedEnd = Required<RouteEnd> & { readonly bounds: Readonly<DrawingBounds> }

/** Rotates an end by quarter turns about the origin. An end that isn't attached to a drawing gets empty bounds. */
function turned({ x, y, dir, bounds = new DrawingBounds(x, y, x, y) }: RouteEnd, turns: number): TurnedEnd {
  const count = (turns + 4) % 4
  const turn = (px: number, py: number): readonly [number, number] => {
    if (count === 1) return [-py, px]
    if (count === 2) return [-px, -py]
    return count === 3 ? [py, -px] : [px, py]
  }
  const [x1, y1] = turn(bounds.left, bounds.top)
  const [x2, y2] = turn(bounds.right, bounds.bottom)
  const [turnedX, turnedY] = turn(x, y)
  return {
    x: turnedX,
    y: turnedY,
    dir: directions[(dir + count) % 4] ?? dir,
    bounds: new DrawingBounds(Math.min(x1, x2), Math.min(y1, y2), Math.max(x1, x2), Math.max(y1, y2)),
  }
}

/**
 * Returns the coordinates at which the line turns: an x, then a y, then an x. A route of n segments has n - 2 of them,
 * because the first and the last segment are at the level of the ends. If no route goes around both drawings, the one
 * with the fewest crossings is returned.
 */
function shortestRoute(from: TurnedEnd, to: TurnedEnd): readonly number[] {
  const across = levelsBetween(from.bounds.left, from.bounds.right, to.bounds.left, to.bounds.right)
  const down = levelsBetween(from.bounds.top, from.bounds.bottom, to.bounds.top, to.bounds.bottom)
  const arrivesLevel = to.dir === Left || to.dir === Right
  let best: readonly number[] = []
  let least = Infinity
  const consider = (levels: readonly number[]): void => {
    const cost = costOf(levels, from, to)
    if (cost >= least - roundingError) return
    least = cost
    best = levels
  }
  // If two routes have the same length, the one with fewer corners is preferred, so it is tried first.
  if (!arrivesLevel) consider([])
  for (const x of across) if (arrivesLevel) consider([x])
  for (const x of across) {
    for (const y of down) {
      if (!arrivesLevel) consider([x, y])
      else for (const last of across) consider([x, y, last])
    }
  }
  return best
}

/** Returns possible levels for a segment: half-way between two separate drawings, and outside each side of both. */
function levelsBetween(start1: number, end1: number, start2: number, end2: number): readonly number[] {
  const outside = [start1 - distance, end1 + distance, start2 - distance, end2 + distance]
  if (end1 < start2) return [(end1 + start2) / 2, ...outside]
  return end2 < start1 ? [(end2 + start1) / 2, ...outside] : outside
}

/** Cost of crossing a drawing. More than the length of any route on a page. */
const costOfCrossing = 1e6
/** Cost of a wrong direction at an end. */
const costOfWrongDirection = 1e9

function costOf(levels: readonly number[], from: TurnedEnd, to: TurnedEnd): number {
  let cost = 0
  let { x, y } = from
  const last = levels.length + 1
  for (let i = 0; i <= last; i++) {
    const isAcross = i % 2 === 0
    const nextX = isAcross ? (levels[i] ?? to.x) : x
    const nextY = isAcross ? y : (levels[i] ?? to.y)
    cost += Math.abs(nextX - x) + Math.abs(nextY - y)
    if (i === 0 && nextX < x) cost += costOfWrongDirection
    if (i === last && comesThrough(to, x, y)) cost += costOfWrongDirection
    // The ends can be inside the bounds of their drawings, so the first and the last segment may cross them.
    if (i > 0 && crosses(from.bounds, x, y, nextX, nextY)) cost += costOfCrossing
    if (i < last && crosses(to.bounds, x, y, nextX, nextY)) cost += costOfCrossing
    x = nextX
    y = nextY
  }
  return cost
}

/** Whether the line reaches the end through the attached drawing, instead of from outside. */
function comesThrough({ dir, x, y }: TurnedEnd, fromX: number, fromY: number): boolean {
  if (dir === Right) return fromX < x
  if (dir === Left) return fromX > x
  return dir === Down ? fromY < y : fromY > y
}

function crosses(
  { left, top, right, bottom }: Readonly<DrawingBounds>,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
): boolean {
  return (
    Math.max(x1, x2) > left + roundingError &&
    Math.min(x1, x2) < right - roundingError &&
    Math.max(y1, y2) > top + roundingError &&
    Math.min(y1, y2) < bottom - roundingError
  )
}
