import { cubicOfQuadratic, type PathPen } from '../../graphics/path-pen'
import { PathCommandId } from './path-commands'
import { commandLengths, replayNumbers, type PathNumbers } from './path-numbers'

/** Part of a canvas context that is used to test whether a point is inside a path. */
export type HitContext = Pick<
  CanvasRenderingContext2D,
  'beginPath' | 'moveTo' | 'lineTo' | 'quadraticCurveTo' | 'bezierCurveTo' | 'closePath' | 'isPointInPath'
>

/** Curve that a press has hit, used when the points of an outline are edited. */
export interface HitInfo {
  pathIndex?: number
  commandIndex?: number
}

/** Whether a command takes part in hit tests. Commands that never occur in files are drawn but not tested. */
const isTested = (id: number): boolean => id !== PathCommandId.secondArc && id !== PathCommandId.segment

/** Whether a point is inside the path. Overlapping parts that run in the same direction don't form holes. */
export function hitInFill(
  numbers: PathNumbers,
  context: HitContext,
  x: number,
  y: number,
  start = 0,
  end = numbers.length,
): boolean {
  context.beginPath()
  const pen: PathPen = {
    moveTo: (toX, toY) => context.moveTo(toX, toY),
    lineTo: (toX, toY) => context.lineTo(toX, toY),
    quadTo: (x1, y1, x2, y2) => context.quadraticCurveTo(x1, y1, x2, y2),
    curveTo: (x1, y1, x2, y2, x3, y3) => context.bezierCurveTo(x1, y1, x2, y2, x3, y3),
    closePath: () => context.closePath(),
  }
  replayNumbers(numbers, pen, start, end, isTested)
  return context.isPointInPath(x, y)
}

/**
 * Returns the index of the first command that passes within `reach` of the point, or undefined if none does. All
 * lengths are in mm.
 */
export function hitInStroke(numbers: PathNumbers, x: number, y: number, reach: number): number | undefined {
  const pen = new NearbyPen(x, y, reach)
  let at = 0
  for (let index = 0; at < numbers.length; index++) {
    const next = at + (commandLengths[numbers[at] ?? 0] ?? numbers.length)
    replayNumbers(numbers, pen, at, next, isTested)
    if (pen.isHit) return index
    at = next
  }
  return undefined
}

/**
 * Follows a path and detects whether it passes within `reach` of a point. Curves are divided into lines that deviate
 * from them by at most a tenth of `reach`.
 */
class NearbyPen implements PathPen {
  isHit = false
  private x = 0
  private y = 0
  private startX = 0
  private startY = 0
  private readonly pointX: number
  private readonly pointY: number
  private readonly reach: number

  constructor(pointX: number, pointY: number, reach: number) {
    this.pointX = pointX
    this.pointY = pointY
    this.reach = reach
  }

  moveTo(x: number, y: number): void {
    this.x = this.startX = x
    this.y = this.startY = y
  }

  lineTo(x: number, y: number): void {
    if (distanceToLine(this.pointX, this.pointY, this.x, this.y, x, y) <= this.reach) this.isHit = true
    this.x = x
    this.y = y
  }

  quadTo(x1: number, y1: number, x2: number, y2: number): void {
    this.curveTo(...cubicOfQuadratic(this.x, this.y, x1, y1, x2, y2))
  }

  curveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    const { x, y, pointX, pointY, reach } = this
    const isBeside = (point: number, a: number, b: number, c: number, d: number): boolean =>
      point < Math.min(a, b, c, d) - reach || point > Math.max(a, b, c, d) + reach
    if (!isBeside(pointX, x, x1, x2, x3) && !isBeside(pointY, y, y1, y2, y3)) {
      const bend = Math.max(
        Math.hypot(x - 2 * x1 + x2, y - 2 * y1 + y2),
        Math.hypot(x1 - 2 * x2 + x3, y1 - 2 * y2 + y3),
      )
      const pieces = Math.min(mostPieces, Math.ceil(Math.sqrt((0.75 * bend) / (reach / 10))) || 1)
      for (let piece = 1; piece < pieces; piece++) {
        const t = piece / pieces
        const s = 1 - t
        const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t]
        this.lineTo(a * x + b * x1 + c * x2 + d * x3, a * y + b * y1 + c * y2 + d * y3)
      }
      this.lineTo(x3, y3)
    }
    this.x = x3
    this.y = y3
  }

  closePath(): void {
    this.lineTo(this.startX, this.startY)
  }
}

const mostPieces = 1000

/** Returns the distance from the point (x, y) to the closest point of the line segment between the two ends. */
export function distanceToLine(x: number, y: number, x0: number, y0: number, x1: number, y1: number): number {
  const dx = x1 - x0
  const dy = y1 - y0
  const length = dx * dx + dy * dy
  const share = length === 0 ? 0 : Math.max(0, Math.min(1, ((x - x0) * dx + (y - y0) * dy) / length))
  return Math.hypot(x - x0 - share * dx, y - y0 - share * dy)
}
