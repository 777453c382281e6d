import type { Point } from '../../graphics/matrix-2d'
import { cubicOfQuadratic, type PathPen } from '../../graphics/path-pen'
import { replayNumbers, type PathNumbers } from './path-numbers'

/** Point on a path, with the direction of the path at that point. */
export interface PathPoint extends Point {
  /** Horizontal part of the direction, which has length 1. Both parts are 0 if the path is a single point. */
  readonly tangentX: number
  /** Vertical part of the direction. */
  readonly tangentY: number
}

/** Path along which things can be placed, such as text on a curve or the points of a warped outline. */
export interface MeasuredPath {
  readonly length: number
  /**
   * Returns the point at `share` of the length, from 0 to 1. Beyond the ends, the path continues in a straight line.
   */
  pointAt(share: number): PathPoint
}

/** Measures the calculated commands from `start` to `end`. Gaps between subpaths have no length. */
export function measurePath(numbers: PathNumbers, start?: number, end?: number): MeasuredPath {
  const pen = new MeasuringPen()
  replayNumbers(numbers, pen, start, end)
  return new MeasuredLines(pen.lines, pen.start)
}

/** Short straight piece of a path. `from` and `to` are the directions of the path itself at both ends. */
interface Line {
  readonly x: number
  readonly y: number
  readonly toX: number
  readonly toY: number
  readonly from: Point
  readonly to: Point
  readonly length: number
  /** Total length of all lines before this one. */
  readonly before: number
}

class MeasuredLines implements MeasuredPath {
  readonly length: number
  private readonly lines: readonly Line[]
  private readonly start: Point

  constructor(lines: readonly Line[], start: Point) {
    const last = lines.at(-1)
    this.lines = lines
    this.start = start
    this.length = last ? last.before + last.length : 0
  }

  pointAt(share: number): PathPoint {
    const distance = share * this.length
    const line = this.lineAt(distance)
    if (!line) return { ...this.start, tangentX: 0, tangentY: 0 }
    const part = (distance - line.before) / line.length
    const turn = Math.max(0, Math.min(1, part))
    const tangentX = line.from.x + (line.to.x - line.from.x) * turn
    const tangentY = line.from.y + (line.to.y - line.from.y) * turn
    const size = Math.hypot(tangentX, tangentY) || 1
    return {
      x: line.x + (line.toX - line.x) * part,
      y: line.y + (line.toY - line.y) * part,
      tangentX: tangentX / size,
      tangentY: tangentY / size,
    }
  }

  private lineAt(distance: number): Line | undefined {
    let low = 0
    let high = this.lines.length - 1
    while (low < high) {
      const middle = (low + high + 1) >> 1
      if ((this.lines[middle]?.before ?? 0) <= distance) low = middle
      else high = middle - 1
    }
    return this.lines[low]
  }
}

/** Number of lines into which each curve is divided. */
const piecesOfCurve = 32

class MeasuringPen implements PathPen {
  readonly lines: Line[] = []
  start: Point = { x: 0, y: 0 }
  private x = 0
  private y = 0
  private partX = 0
  private partY = 0
  private length = 0

  moveTo(x: number, y: number): void {
    if (this.lines.length === 0) this.start = { x, y }
    this.x = this.partX = x
    this.y = this.partY = y
  }

  lineTo(x: number, y: number): void {
    const direction = { x: x - this.x, y: y - this.y }
    this.add(x, y, direction, direction)
  }

  quadTo(x1: number, y1: number, x2: number, y2: number): void {
    this.curveTo(...cubicOfQuadratic(this.x, this.y, x1, y1, x2, y2))
  }

  curveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    const { x: x0, y: y0 } = this
    const directionAt = (t: number): Point => {
      const s = 1 - t
      return {
        x: s * s * (x1 - x0) + 2 * s * t * (x2 - x1) + t * t * (x3 - x2),
        y: s * s * (y1 - y0) + 2 * s * t * (y2 - y1) + t * t * (y3 - y2),
      }
    }
    let from = directionAt(0)
    for (let piece = 1; piece <= piecesOfCurve; piece++) {
      const t = piece / piecesOfCurve
      const s = 1 - t
      const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t]
      const to = directionAt(t)
      this.add(a * x0 + b * x1 + c * x2 + d * x3, a * y0 + b * y1 + c * y2 + d * y3, from, to)
      from = to
    }
  }

  closePath(): void {
    this.lineTo(this.partX, this.partY)
  }

  private add(toX: number, toY: number, from: Point, to: Point): void {
    const { x, y, length: before } = this
    const length = Math.hypot(toX - x, toY - y)
    this.x = toX
    this.y = toY
    // Lines without length are skipped because they have no direction.
    if (!(length > 0)) return
    const along = { x: (toX - x) / length, y: (toY - y) / length }
    this.lines.push({ x, y, toX, toY, from: unit(from) ?? along, to: unit(to) ?? along, length, before })
    this.length += length
  }
}

function unit({ x, y }: Point): Point | undefined {
  const length = Math.hypot(x, y)
  return length > 0 ? { x: x / length, y: y / length } : undefined
}
