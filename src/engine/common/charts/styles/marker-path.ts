import type { Point } from '../../graphics/matrix-2d'
import type { PathPen } from '../../graphics/path-pen'
import { MarkerSymbol } from '../model/chart-codes'

/** Distance between the control points of a quarter circle and its ends, as a share of the radius. */
const roundness = 0.5523

function traceCircle(pen: PathPen, { x, y }: Point, radius: number): void {
  const [right, bottom, left, top] = [x + radius, y + radius, x - radius, y - radius]
  const control = radius * roundness
  pen.moveTo(right, y)
  pen.curveTo(right, y + control, x + control, bottom, x, bottom)
  pen.curveTo(x - control, bottom, left, y + control, left, y)
  pen.curveTo(left, y - control, x - control, top, x, top)
  pen.curveTo(x + control, top, right, y - control, right, y)
  pen.closePath()
}

/**
 * Corners of marker outlines, relative to the middle, in halves of the marker size. The numbers are alternately x and
 * y.
 */
const outlines: ReadonlyMap<MarkerSymbol, readonly number[]> = new Map([
  [MarkerSymbol.diamond, [0, -1, 1, 0, 0, 1, -1, 0]],
  [MarkerSymbol.triangle, [0, -1, 1, 1, -1, 1]],
  [MarkerSymbol.dash, [-1, -0.25, 1, -0.25, 1, 0.25, -1, 0.25]],
  [MarkerSymbol.dot, [-0.5, -0.25, 0.5, -0.25, 0.5, 0.25, -0.5, 0.25]],
])
const square = [-1, -1, 1, -1, 1, 1, -1, 1]

/** Markers that consist of lines through the middle. Each line is given by one of its ends, as x and y. */
const crosses: ReadonlyMap<MarkerSymbol, readonly number[]> = new Map([
  [MarkerSymbol.plus, [0, -1, -1, 0]],
  [MarkerSymbol.x, [-1, -1, 1, -1]],
  [MarkerSymbol.star, [0, -1, -1, -1, 1, -1]],
])

/** Whether the marker has an area to fill. Plus, x and star only consist of lines. */
export function hasInside(symbol: MarkerSymbol): boolean {
  return !crosses.has(symbol)
}

/** Draws the outline of a marker with the pen. Markers with a picture are squares. */
export function traceMarker(pen: PathPen, symbol: MarkerSymbol, middle: Point, size: number): void {
  const half = size / 2
  if (symbol === MarkerSymbol.circle) return traceCircle(pen, middle, half)
  const ends = crosses.get(symbol)
  const points = ends ?? outlines.get(symbol) ?? square
  for (let i = 0; i < points.length; i += 2) {
    const [right, down] = [(points[i] ?? 0) * half, (points[i + 1] ?? 0) * half]
    if (ends || i === 0) pen.moveTo(middle.x + right, middle.y + down)
    else pen.lineTo(middle.x + right, middle.y + down)
    if (ends) pen.lineTo(middle.x - right, middle.y - down)
  }
  if (!ends) pen.closePath()
}
