import { millimetresPerInch } from '../../../common/base/constants/units'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { CMathOperatorGlyph, fillOutline, type OutlinePoint } from './operator-glyph'

export interface OutlineRequest {
  /** Length of the symbol, in design units. */
  readonly length: number
  /**
   * Whether the symbol is an arc over only a few letters. Such an arc stays thin and can be narrower than its table of
   * points.
   */
  readonly isThin?: boolean | undefined
  /** Height of a symbol that grows in both directions, in design units. Other symbols have a fixed one. */
  readonly height?: number | undefined
}

/**
 * A symbol that grows in one or both directions, usually while its strokes keep their thickness. Points are in design
 * units, with `y` increasing downwards.
 */
export class CStretchyGlyph {
  private readonly pointsFor: (request: OutlineRequest) => readonly OutlinePoint[]
  private readonly path: readonly PathStep[] | undefined

  /**
   * Creates a symbol. `path` says how its points are connected, such as "M0 C0,1,2 L3". By default, they are connected
   * by lines, and a contour ends where its first point is repeated.
   */
  constructor(pointsFor: (request: OutlineRequest) => readonly OutlinePoint[], path?: string) {
    this.pointsFor = pointsFor
    this.path = path === undefined ? undefined : parsePath(path)
  }

  getPoints(request: OutlineRequest): readonly OutlinePoint[] {
    return this.pointsFor(request)
  }

  /** Draws the path of the symbol through `points`, which are already at their final positions. */
  tracePath(renderer: RendererBase, points: readonly OutlinePoint[]): void {
    for (const step of this.path ?? closedContours(points)) traceStep(renderer, points, step)
  }
}

interface PathStep {
  readonly command: string
  /** Indexes of the points. */
  readonly indexes: readonly number[]
}

function parsePath(path: string): readonly PathStep[] {
  return path.split(' ').map(step => ({
    command: step.charAt(0),
    indexes: step.length > 1 ? step.slice(1).split(',').map(Number) : [],
  }))
}

function closedContours(points: readonly OutlinePoint[]): readonly PathStep[] {
  const steps: PathStep[] = []
  let first: OutlinePoint | undefined
  points.forEach((point, index) => {
    if (!first) {
      first = point
      steps.push({ command: 'M', indexes: [index] })
    } else if (point.x === first.x && point.y === first.y) {
      first = undefined
      steps.push({ command: 'Z', indexes: [] })
    } else steps.push({ command: 'L', indexes: [index] })
  })
  return steps
}

function traceStep(renderer: RendererBase, points: readonly OutlinePoint[], { command, indexes }: PathStep): void {
  const [a, b, c] = indexes.map(index => points[index])
  if (command === 'Z') renderer.closePath()
  else if (command === 'M' && a) renderer.moveTo(a.x, a.y)
  else if (command === 'L' && a) renderer.lineTo(a.x, a.y)
  else if (command === 'C' && a && b && c) renderer.curveTo(a.x, a.y, b.x, b.y, c.x, c.y)
}

/** Parses a table of points: "x,y x,y …". */
export function parsePoints(table: string): readonly OutlinePoint[] {
  return table.split(' ').map(point => {
    const [x = 0, y = 0] = point.split(',').map(Number)
    return { x, y }
  })
}

/** How a horizontal symbol that is open at the bottom is turned. */
export interface SignTurn {
  /** Whether the symbol is rotated by a quarter turn, which brings its top to the left. */
  readonly isUpright?: boolean
  readonly isMirrored?: boolean
  readonly isUpsideDown?: boolean
}

/** Returns the length of a design unit in mm, for a font size in points. */
export function designUnit(fontSize: number): number {
  return ((fontSize / 1000) * millimetresPerInch) / (96 * 64)
}

/** Returns a symbol at a size in mm. `unit` is the length of a design unit in mm. */
export function outlineGlyph(
  glyph: CStretchyGlyph,
  { unit, ...request }: OutlineRequest & { readonly unit: number },
  { isUpright, isMirrored, isUpsideDown }: SignTurn = {},
): CMathOperatorGlyph {
  const turned = glyph
    .getPoints({ ...request, length: request.length / unit, height: request.height && request.height / unit })
    .map(({ x, y }) => (isUpright ? { x: y * unit, y: -x * unit } : { x: x * unit, y: y * unit }))
  const [xs, ys] = [turned.map(({ x }) => x), turned.map(({ y }) => y)]
  const [left, top] = [Math.min(...xs), Math.min(...ys)]
  const [width, height] = [Math.max(...xs) - left, Math.max(...ys) - top]
  const points = turned.map(({ x, y }) => ({
    x: isMirrored ? width - x + left : x - left,
    y: isUpsideDown ? height - y + top : y - top,
  }))
  return new CMathOperatorGlyph({ width, height }, (renderer, atX, atY) =>
    fillOutline(renderer, () =>
      glyph.tracePath(
        renderer,
        points.map(({ x, y }) => ({ x: x + atX, y: y + atY })),
      ),
    ),
  )
}
