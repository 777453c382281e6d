import { splitCubicAtParams } from '../../../common/drawing/geometry/bezier'
import type { CalculatedGeometry } from '../../../common/drawing/geometry/calculated-geometry'
import { cubicOfQuadratic, type PathPen } from '../../../common/graphics/path-pen'
import type { PaintedPath } from '../../../common/graphics/shape-painter'
import { interpolate, type Frame } from './object-state'

/** Largest number of curves in an outline that is morphed. More would take longer than a frame. */
const mostCurves = 2000

/** Line without gaps. `numbers` has its start, and then two control points and the end of each curve. */
interface Contour {
  readonly numbers: readonly number[]
  readonly isClosed: boolean
}

interface ContourPath {
  readonly list: PaintedPath['list']
  readonly contours: readonly Contour[]
}

const numbersOfCurve = 6

/** Pen that records a path as curves. */
class CurvePen implements PathPen {
  readonly contours: { numbers: number[]; isClosed: boolean }[] = []
  private current: { numbers: number[]; isClosed: boolean } | undefined = undefined

  moveTo(x: number, y: number): void {
    this.current = { numbers: [x, y], isClosed: false }
    this.contours.push(this.current)
  }

  lineTo(x: number, y: number): void {
    const [fromX, fromY] = this.end
    const third = (from: number, to: number): number => interpolate(from, to, 1 / 3)
    this.curveTo(third(fromX, x), third(fromY, y), third(x, fromX), third(y, fromY), x, y)
  }

  quadTo(controlX: number, controlY: number, x: number, y: number): void {
    const [fromX, fromY] = this.end
    this.curveTo(...cubicOfQuadratic(fromX, fromY, controlX, controlY, x, y))
  }

  curveTo(...curve: Parameters<PathPen['curveTo']>): void {
    if (!this.current || this.current.isClosed) this.moveTo(...this.end)
    this.current?.numbers.push(...curve)
  }

  closePath(): void {
    const { current } = this
    if (!current) return
    const [x = 0, y = 0] = current.numbers
    const [endX, endY] = this.end
    if (Math.hypot(endX - x, endY - y) > 1e-6) this.lineTo(x, y)
    current.isClosed = true
  }

  private get end(): [x: number, y: number] {
    const { numbers = [], isClosed = false } = this.current ?? {}
    const [x = 0, y = 0] = isClosed ? numbers : numbers.slice(-2)
    return [x, y]
  }
}

/** Returns the outline in mm from the middle of its frame, before the rotation. */
function contoursOf({ paths, width, height }: CalculatedGeometry, frame: Frame): readonly ContourPath[] {
  const across = (width === 0 ? 1 : frame.width / width) * (frame.isMirrored ? -1 : 1)
  const down = height === 0 ? 1 : frame.height / height
  return paths.map(path => {
    const pen = new CurvePen()
    path.replay(pen)
    const contours = pen.contours.map(({ numbers, isClosed }) => ({
      numbers: numbers.map((value, i) => (i % 2 === 0 ? (value - width / 2) * across : (value - height / 2) * down)),
      isClosed,
    }))
    return { list: path.list, contours }
  })
}

/** Whether both outlines are equal. They usually are, because most drawings only move. */
function isSameOutline(one: CalculatedGeometry, oneFrame: Frame, other: CalculatedGeometry, frame: Frame): boolean {
  const isSameSize = one.width === other.width && one.height === other.height
  const isSameFrame = oneFrame.width === frame.width && oneFrame.height === frame.height
  return isSameSize && isSameFrame && oneFrame.isMirrored === frame.isMirrored && one.geometry.isEqual(other.geometry)
}

interface ContourPair {
  readonly from: readonly number[]
  readonly to: readonly number[]
  readonly isClosed: boolean
}

/** Outlines between those of two shapes. */
export class OutlineMorph {
  private readonly paths: readonly { readonly list: PaintedPath['list']; readonly pairs: readonly ContourPair[] }[]

  private constructor(paths: OutlineMorph['paths']) {
    this.paths = paths
  }

  /** Prepares the outlines between those of two shapes. Returns undefined if one of them has too many curves. */
  static create(
    from: CalculatedGeometry,
    fromFrame: Frame,
    to: CalculatedGeometry,
    toFrame: Frame,
  ): OutlineMorph | undefined {
    const before = contoursOf(from, fromFrame)
    const after = isSameOutline(from, fromFrame, to, toFrame) ? before : contoursOf(to, toFrame)
    if (Math.max(countCurves(before), countCurves(after)) > mostCurves) return undefined
    const count = Math.max(before.length, after.length)
    const paths = Array.from({ length: count }, (_, i) => {
      const [one, other] = [before[i], after[i]]
      const contours = Math.max(one?.contours.length ?? 0, other?.contours.length ?? 0)
      const pairs = Array.from({ length: contours }, (_each, k) => pairOf(one?.contours[k], other?.contours[k]))
      return { list: (other ?? one)?.list ?? { isFilled: true, isStroked: true }, pairs }
    })
    return new OutlineMorph(paths)
  }

  /** Returns the outline at `progress`, in mm from the middle of the frame that the shape has at that moment. */
  at(progress: number): readonly PaintedPath[] {
    return this.paths.map(({ list, pairs }) => ({
      list,
      replay(pen: PathPen): boolean {
        for (const { from, to, isClosed } of pairs) {
          const value = (i: number): number => interpolate(from[i] ?? 0, to[i] ?? 0, progress)
          pen.moveTo(value(0), value(1))
          for (let i = 2; i < from.length; i += numbersOfCurve) {
            pen.curveTo(value(i), value(i + 1), value(i + 2), value(i + 3), value(i + 4), value(i + 5))
          }
          if (isClosed) pen.closePath()
        }
        return pairs.length > 0
      },
    }))
  }
}

const countCurves = (paths: readonly ContourPath[]): number =>
  paths.flatMap(({ contours }) => contours).reduce((sum, { numbers }) => sum + (numbers.length - 2) / numbersOfCurve, 0)

/**
 * Gives two contours the same number of curves, and makes closed ones begin at points in the same direction from their
 * middles.
 * If one is missing, the other grows from its own middle or shrinks to it.
 */
function pairOf(from: Contour | undefined, to: Contour | undefined): ContourPair {
  if (from && from === to) return { from: from.numbers, to: from.numbers, isClosed: from.isClosed }
  if (!from || !to) {
    const { numbers, isClosed } = from ?? to ?? { numbers: [0, 0], isClosed: false }
    const [x, y] = middleOf(numbers)
    const point = numbers.map((_, i) => (i % 2 === 0 ? x : y))
    return from ? { from: numbers, to: point, isClosed } : { from: point, to: numbers, isClosed }
  }
  const count = Math.max(from.numbers.length, to.numbers.length)
  const [one, other] = [withCurves(from.numbers, count), withCurves(to.numbers, count)]
  const isClosed = from.isClosed && to.isClosed
  return { from: one, to: isClosed ? beginningLike(one, other) : other, isClosed: from.isClosed || to.isClosed }
}

function middleOf(numbers: readonly number[]): readonly [x: number, y: number] {
  const ends = numbers.filter((_, i) => i % numbersOfCurve < 2)
  const mean = (first: number): number =>
    ends.reduce((sum, value, i) => (i % 2 === first ? sum + value : sum), 0) / Math.max(ends.length / 2, 1)
  return [mean(0), mean(1)]
}

/** Splits the longest curves until there are `count` numbers. */
function withCurves(numbers: readonly number[], count: number): readonly number[] {
  const missing = (count - numbers.length) / numbersOfCurve
  if (missing <= 0) return numbers
  const curves = Array.from({ length: (numbers.length - 2) / numbersOfCurve }, (_, i) => {
    const at = i * numbersOfCurve
    const [x0 = 0, y0 = 0, x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] = numbers.slice(at, at + 8)
    const length = Math.hypot(x1 - x0, y1 - y0) + Math.hypot(x2 - x1, y2 - y1) + Math.hypot(x3 - x2, y3 - y2)
    return { curve: [x0, y0, x1, y1, x2, y2, x3, y3] as const, length, parts: 1 }
  })
  const [x = 0, y = 0] = numbers
  if (curves.length === 0) return [x, y, ...Array.from({ length: count - 2 }, (_, i) => (i % 2 === 0 ? x : y))]
  const whole = curves.reduce((sum, { length }) => sum + length, 0) || 1
  for (const each of curves) each.parts += Math.floor((missing * each.length) / whole)
  const rest = missing - curves.reduce((sum, { parts }) => sum + parts - 1, 0)
  const longest = curves.toSorted((a, b) => b.length / b.parts - a.length / a.parts)
  for (let i = 0; i < rest; i++) longest[i % longest.length]!.parts++
  const pieces = curves.flatMap(({ curve, parts }) =>
    splitCubicAtParams(
      ...curve,
      Array.from({ length: parts - 1 }, (_, i) => (i + 1) / parts),
    ),
  )
  return [x, y, ...pieces.flatMap(piece => piece.slice(2))]
}

/**
 * Returns the same closed line with another start: the point whose direction from the middle is most like that of the
 * start of `model`.
 */
function beginningLike(model: readonly number[], numbers: readonly number[]): readonly number[] {
  const [modelX, modelY] = middleOf(model)
  const modelAngle = Math.atan2((model[1] ?? 0) - modelY, (model[0] ?? 0) - modelX)
  const curves = numbers.slice(2)
  const [x, y] = middleOf(numbers)
  let [best, smallest] = [0, Number.POSITIVE_INFINITY]
  for (let at = 0; at < curves.length; at += numbersOfCurve) {
    const turn = Math.atan2((numbers[at + 1] ?? 0) - y, (numbers[at] ?? 0) - x) - modelAngle
    const distance = Math.abs(Math.atan2(Math.sin(turn), Math.cos(turn)))
    // The tolerance makes the first of several equal points win, because angles aren't exact.
    if (distance < smallest - 1e-6) [best, smallest] = [at, distance]
  }
  if (best === 0) return numbers
  return [...numbers.slice(best, best + 2), ...curves.slice(best), ...curves.slice(0, best)]
}
