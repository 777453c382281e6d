import { LineEndType } from '../base/constants/drawing-codes'
import type { Point } from './matrix-2d'
import { cubicOfQuadratic, type PathPen } from './path-pen'
import type { RendererBase } from './renderer-base'

// Lengths in this file are in mm. A direction is a vector of length 1 from the tip of a line towards its other points.

/** Part of a path in which short lines replace the curves. */
interface FlatPart {
  points: Point[]
  isClosed: boolean
}

/** Default number of lines for each curve. More would make no visible difference at any size. */
const mostPieces = 64

/** Pen that splits a path into its parts and replaces curves with short lines. */
export class FlatteningPen implements PathPen {
  readonly parts: FlatPart[] = []
  /** Number of lines that replace each curve. */
  private readonly piecesOfCurve: number

  constructor(piecesOfCurve = mostPieces) {
    this.piecesOfCurve = piecesOfCurve
  }

  moveTo(x: number, y: number): void {
    this.parts.push({ points: [{ x, y }], isClosed: false })
  }

  lineTo(x: number, y: number): void {
    this.pointsToAddTo(x, y).push({ x, y })
  }

  quadTo(x1: number, y1: number, x2: number, y2: number): void {
    const { x, y } = this.pointsToAddTo(x1, y1).at(-1)!
    this.curveTo(...cubicOfQuadratic(x, y, x1, y1, x2, y2))
  }

  curveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    const points = this.pointsToAddTo(x1, y1)
    const { x, y } = points.at(-1)!
    const { piecesOfCurve } = this
    for (let piece = 1; piece <= piecesOfCurve; piece++) {
      const t = piece / piecesOfCurve
      const s = 1 - t
      const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t]
      points.push({ x: a * x + b * x1 + c * x2 + d * x3, y: a * y + b * y1 + c * y2 + d * y3 })
    }
  }

  closePath(): void {
    const last = this.parts.at(-1)
    if (last) last.isClosed = true
  }

  /** Returns the points of the current part. After a closed part, a new one begins at the same starting point. */
  private pointsToAddTo(x: number, y: number): Point[] {
    const last = this.parts.at(-1)
    if (!last) this.moveTo(x, y)
    else if (last.isClosed) this.moveTo(last.points[0]!.x, last.points[0]!.y)
    return this.parts.at(-1)!.points
  }
}

/** Returns a line without its first `distance`, or an empty list if the line isn't longer than that. */
export function cutStart(points: readonly Point[], distance: number): readonly Point[] {
  let remaining = distance
  for (let i = 1; i < points.length; i++) {
    const [from, to] = [points[i - 1]!, points[i]!]
    const length = Math.hypot(to.x - from.x, to.y - from.y)
    if (length > remaining) {
      const share = remaining / length
      return [{ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }, ...points.slice(i)]
    }
    remaining -= length
  }
  return []
}

/** Arrowhead or other shape at an end of a line. */
export interface LineEnd {
  readonly type: LineEndType
  readonly width: number
  readonly length: number
}

/** Returns the distance from the tip at which the line must end so that it isn't visible beside the tip. */
export function cutAtEnd({ type, length }: LineEnd): number {
  return type === LineEndType.triangle || type === LineEndType.stealth ? length / 2 : 0
}

/**
 * Returns the length of the line that a closed end covers. The line must end there to be invisible through hollow ends.
 */
export function sizeOnLine({ type, length }: LineEnd): number {
  const { triangle, stealth, oval, diamond, square } = LineEndType
  if (type === triangle || type === stealth) return length
  return type === oval ? (ovalScale * length) / 2 : type === diamond || type === square ? length / 2 : 0
}

/** Paints an end: filled with the colour of the line, or stroked with a solid line. */
type PaintEnd = (isFilled: boolean) => void

/**
 * Draws the shape at an end of a line. `tip` is the end point, and `from` is another point of the line, from which the
 * shape points away.
 */
export function drawLineEnd(
  renderer: RendererBase,
  { type, width, length }: LineEnd,
  from: Point,
  tip: Point,
  lineWidth: number,
  paint: PaintEnd,
): void {
  switch (type) {
    case LineEndType.triangle:
    case LineEndType.stealth:
      drawTriangleEnd(renderer, from, tip, { width, length, notch: type === LineEndType.stealth ? 1 / 3 : 0 }, paint)
      break
    case LineEndType.arrow:
      drawTriangleEnd(renderer, from, tip, { width, length, isOpen: true }, paint)
      break
    case LineEndType.oval:
      drawOvalEnd(renderer, from, tip, 0, width, length, paint)
      break
    case LineEndType.diamond:
      drawDiamondEnd(renderer, from, tip, -length / 2, width, length / 2, paint)
      break
    case LineEndType.square:
      drawSquareEnd(renderer, from, tip, width, length, paint)
      break
    case LineEndType.butt:
      drawBarEnd(renderer, from, tip, 0, width, paint)
      break
    case LineEndType.slash:
      drawBarEnd(renderer, from, tip, slashLean, width, paint)
      break
    case LineEndType.reverseTriangle:
      drawTriangleEnd(renderer, from, tip, { width, length: -length }, paint)
      break
    case LineEndType.reverseArrow:
      drawArrowEnd(renderer, from, tip, Math.max(width, lineWidth), paint)
      break
    default:
  }
}

function directionFrom(tip: Point, from: Point): Point {
  const [x, y] = [from.x - tip.x, from.y - tip.y]
  const length = Math.hypot(x, y) || 1
  return { x: x / length, y: y / length }
}

/**
 * Returns the point at the distance `along` from the tip in the given direction, and at the distance `across` beside
 * it.
 */
const beside = (tip: Point, direction: Point, along: number, across: number): Point => ({
  x: tip.x + direction.x * along + direction.y * across,
  y: tip.y + direction.y * along - direction.x * across,
})

function trace(renderer: RendererBase, points: readonly Point[], isClosed: boolean): void {
  renderer.beginPath()
  points.forEach(({ x, y }, i) => (i === 0 ? renderer.moveTo(x, y) : renderer.lineTo(x, y)))
  if (isClosed) renderer.closePath()
}

interface TriangleShape {
  readonly width: number
  readonly length: number
  /** Distance of the tip from the end of the line. */
  readonly offset?: number
  /** Whether the shape consists of two strokes without a base. */
  readonly isOpen?: boolean
  /** Part of the length by which the base is indented, from 0 to 1. */
  readonly notch?: number
}

function drawTriangleEnd(
  renderer: RendererBase,
  from: Point,
  end: Point,
  { width, length, offset = 0, isOpen = false, notch = 0 }: TriangleShape,
  paint: PaintEnd,
): void {
  const direction = directionFrom(end, from)
  const at = (along: number, across: number): Point => beside(end, direction, offset + along, across)
  const points = [at(length, width / 2), at(0, 0), at(length, -width / 2)]
  if (notch > 0) points.push(at(length * (1 - notch), 0))
  trace(renderer, points, !isOpen)
  paint(!isOpen)
  renderer.endPath()
}

/** Draws a diamond. `length` is half of its extent along the line. */
function drawDiamondEnd(
  renderer: RendererBase,
  from: Point,
  end: Point,
  offset: number,
  width: number,
  length: number,
  paint: PaintEnd,
): void {
  const direction = directionFrom(end, from)
  const at = (along: number, across: number): Point => beside(end, direction, offset + along, across)
  trace(renderer, [at(0, 0), at(length, width / 2), at(2 * length, 0), at(length, -width / 2)], true)
  paint(true)
  renderer.endPath()
}

/** Size of ovals relative to the other ends. */
const ovalScale = 0.75

function drawOvalEnd(
  renderer: RendererBase,
  from: Point,
  end: Point,
  offset: number,
  width: number,
  length: number,
  paint: PaintEnd,
): void {
  const direction = directionFrom(end, from)
  const half = (ovalScale * length) / 2
  const bulge = ovalScale * ovalScale * width
  const at = (along: number, across: number): Point => beside(end, direction, offset + along, across)
  const [near, far] = [at(half, 0), at(-half, 0)]
  renderer.beginPath()
  renderer.moveTo(near.x, near.y)
  for (const [side, start, target] of [
    [bulge, half, far],
    [-bulge, -half, near],
  ] as const) {
    const [first, second] = [at(start, side), at(-start, side)]
    renderer.curveTo(first.x, first.y, second.x, second.y, target.x, target.y)
  }
  paint(true)
  renderer.endPath()
}

/** Draws two strokes that open towards the end of the line. */
function drawArrowEnd(renderer: RendererBase, from: Point, end: Point, width: number, paint: PaintEnd): void {
  const direction = directionFrom(end, from)
  trace(
    renderer,
    [
      beside(end, direction, 0, width / 2),
      beside(end, direction, 0.75 * width, 0),
      beside(end, direction, 0, -width / 2),
    ],
    false,
  )
  paint(false)
  renderer.endPath()
}

/** Draws a square with its middle on the end of the line. */
function drawSquareEnd(
  renderer: RendererBase,
  from: Point,
  end: Point,
  width: number,
  length: number,
  paint: PaintEnd,
): void {
  const direction = directionFrom(end, from)
  const at = (along: number, across: number): Point =>
    beside(end, direction, (along * length) / 2, (across * width) / 2)
  trace(renderer, [at(1, 1), at(-1, 1), at(-1, -1), at(1, -1)], true)
  paint(true)
  renderer.endPath()
}

/** Angle of a slash in radians: 30°. */
const slashLean = Math.PI / 6

/** Draws a stroke across the end of the line, inclined by `lean` radians. */
function drawBarEnd(
  renderer: RendererBase,
  from: Point,
  end: Point,
  lean: number,
  width: number,
  paint: PaintEnd,
): void {
  const direction = directionFrom(end, from)
  const [along, across] = [(Math.sin(lean) * width) / 2, (Math.cos(lean) * width) / 2]
  trace(renderer, [beside(end, direction, along, across), beside(end, direction, -along, -across)], false)
  paint(false)
  renderer.endPath()
}
