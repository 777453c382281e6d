import type { Point } from '../../../graphics/matrix-2d'

interface CurvePart {
  readonly start: number
  readonly end: number
  /** Difference between the greatest and the smallest value of the points that the curve fits. */
  readonly height: number
  /** Base of a logarithmic value axis, which only shows positive values. */
  readonly logBase?: number | undefined
}

type Curve = (x: number) => number

const firstIntervals = 16
const mostHalvings = 10
const uniformSamples = 100
/** Value at which numbers that aren't positive are shown on a logarithmic axis. */
const leastValue = 0.01

interface Accuracy {
  /** Largest distance between a line and the curve, as a share of the curve's height. */
  readonly tolerance?: number
  /** Angle in radians above which the curve is steep. A branch ends where it is steep and beyond `limit`. */
  readonly angle?: number
  /** Distance from 0 beyond which a steep curve ends its branch, in multiples of its height. */
  readonly limit?: number
}

/**
 * Returns the curve as one or two lines, because it can have a gap where it goes to infinity. Undefined if it has no
 * value at all.
 */
export function sampleAdaptive(
  evaluate: Curve,
  { start, end, height, logBase }: CurvePart,
  { tolerance = 0.01, angle = 1.56, limit = logBase ? Math.log(1000) / Math.log(logBase) : 1000 }: Accuracy = {},
): readonly (readonly Point[])[] | undefined {
  const width = end - start || 1
  const branches: Point[][] = [[]]
  const at = (x: number): Point => {
    const y = evaluate(x)
    return { x, y: logBase && y <= 0 ? NaN : y }
  }
  const isLost = (from: Point, to: Point): boolean => {
    const slope = Math.abs((to.y - from.y) / height / ((to.x - from.x) / width))
    return !Number.isFinite(to.y) || (slope > Math.tan(angle) && Math.abs(to.y) > limit * height)
  }
  const add = (from: Point, to: Point, halvings: number): void => {
    const middle = at((from.x + to.x) / 2)
    const isFlat = Math.abs(middle.y - (from.y + to.y) / 2) <= tolerance * height
    if (!isFlat && halvings < mostHalvings) {
      add(from, middle, halvings + 1)
      add(middle, to, halvings + 1)
      return
    }
    const branch = branches.at(-1)
    if (!isLost(from, to)) branch?.push(to)
    else if (branch && branch.length > 0 && branches.length < 2) branches.push([])
  }
  let before = at(start)
  if (Number.isFinite(before.y)) branches[0]?.push(before)
  for (let i = 1; i <= firstIntervals; i++) {
    const next = at(start + ((end - start) * i) / firstIntervals)
    add(before, next, 0)
    before = next
  }
  const found = branches.filter(({ length }) => length > 1)
  return found.length > 0 ? found : undefined
}

/**
 * Returns points at equal horizontal distances. On a logarithmic axis, they only cover the range in which the curve is
 * not negative.
 */
export function sampleUniform(
  evaluate: Curve,
  { start, end, logBase }: CurvePart,
  count = uniformSamples,
  least = leastValue,
): readonly Point[] {
  const evenly = (from: number, to: number, samples: number): readonly number[] =>
    Array.from({ length: samples }, (_, i) => from + ((to - from) * i) / Math.max(samples - 1, 1))
  if (!logBase) return evenly(start, end, count).map(x => ({ x, y: evaluate(x) }))
  const shown = evenly(start, end, count).filter(x => evaluate(x) >= 0)
  const [first, last] = [shown[0], shown.at(-1)]
  if (first === undefined || last === undefined || first === last) return []
  const floor = logBase ** Math.floor(Math.log(least) / Math.log(logBase))
  return evenly(first, last, shown.length).map(x => {
    const y = evaluate(x)
    return { x, y: y > 0 ? y : floor }
  })
}
