import { emuPerMillimetre } from '../../../base/constants/units'
import type { Point } from '../../../graphics/matrix-2d'
import { cubicOfQuadratic, type PathPen } from '../../../graphics/path-pen'
import type { CurvePoint } from '../../../graphics/track-drawer'
import { splitCubicAtParams } from '../../geometry/bezier'
import { CalculatedGeometry } from '../../geometry/calculated-geometry'
import type { DrawingBounds } from '../../geometry/drawing-bounds'
import { GeometryBuilder, GuideFormula, type Geometry } from '../../geometry/geometry'
import { PathCommandId, type CPathCommandList, type PathCommand } from '../../geometry/path-commands'
import { distanceToLine } from '../../geometry/path-hit-test'
import type { CurveSegment } from './track'

/**
 * Part of a path that is drawn without lifting the pen, as cubic curves. In mm from the drawing's upper left corner.
 */
interface OutlineLine {
  readonly start: Point
  readonly segments: readonly CurveSegment[]
  /** Whether the last segment ends where the first one begins. */
  readonly isClosed: boolean
}

interface OutlinePath {
  /** Original path, which says how it is filled and stroked. */
  readonly list: Readonly<CPathCommandList>
  readonly lines: readonly OutlineLine[]
}

/** Outline of a shape, in a form whose points can be moved. */
export type EditedOutline = readonly OutlinePath[]

/** Position of a point in an outline. `index` is the index of the segment that begins at the point. */
export interface PointPlace {
  readonly path: number
  readonly line: number
  readonly index: number
}

/** Points closer together than this are treated as the same, in mm. Files only hold whole EMU. */
const tolerance = 1e-3

const isSamePoint = (a: Point, b: Point): boolean => Math.hypot(a.x - b.x, a.y - b.y) < tolerance

const between = (a: Point, b: Point, part: number): Point => ({
  x: a.x + (b.x - a.x) * part,
  y: a.y + (b.y - a.y) * part,
})

export function straight(from: Point, end: Point): CurveSegment {
  return { control1: between(from, end, 1 / 3), control2: between(from, end, 2 / 3), end }
}

function isStraight(from: Point, { control1, control2, end }: CurveSegment): boolean {
  const line = straight(from, end)
  return isSamePoint(control1, line.control1) && isSamePoint(control2, line.control2)
}

// Conversion from and to a geometry

export function outlineOf(geometry: Readonly<Geometry>, width: number, height: number): EditedOutline {
  return new CalculatedGeometry(geometry, width, height).paths.map(path => {
    const pen = new LinePen()
    path.replay(pen)
    return { list: path.list, lines: pen.lines.filter(({ segments }) => segments.length > 0) }
  })
}

/** Collects the lines of a path and converts all segments to cubic curves. */
class LinePen implements PathPen {
  readonly lines: { start: Point; segments: CurveSegment[]; isClosed: boolean }[] = []

  private get line(): LinePen['lines'][number] {
    const last = this.lines.at(-1)
    if (last && !last.isClosed) return last
    // Commands after a closed line continue at the start of that line.
    this.moveTo(last?.start.x ?? 0, last?.start.y ?? 0)
    return this.line
  }

  private get currentPoint(): Point {
    const { segments, start } = this.line
    return segments.at(-1)?.end ?? start
  }

  moveTo(x: number, y: number): void {
    this.lines.push({ start: { x, y }, segments: [], isClosed: false })
  }

  lineTo(x: number, y: number): void {
    this.line.segments.push(straight(this.currentPoint, { x, y }))
  }

  quadTo(x1: number, y1: number, x: number, y: number): void {
    const { currentPoint } = this
    this.curveTo(...cubicOfQuadratic(currentPoint.x, currentPoint.y, x1, y1, x, y))
  }

  curveTo(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void {
    this.line.segments.push({ control1: { x: x1, y: y1 }, control2: { x: x2, y: y2 }, end: { x, y } })
  }

  closePath(): void {
    const { line, currentPoint } = this
    const { start, segments } = line
    const last = segments.at(-1)
    if (last && isSamePoint(currentPoint, start)) segments[segments.length - 1] = { ...last, end: start }
    else segments.push(straight(currentPoint, start))
    line.isClosed = true
  }
}

/** Converts mm to EMU. Lengths in geometries are whole EMU. */
const emu = (length: number): number => Math.round(length * emuPerMillimetre)

/** Returns the bounding box of the outline, or undefined if it is empty. */
export function boundsOfOutline(outline: EditedOutline): DrawingBounds | undefined {
  return new CalculatedGeometry(toGeometry(outline), 0, 0).getBounds()
}

/**
 * Converts an outline to a geometry. With `box`, the geometry is for a drawing whose new frame is `box`, otherwise for
 * its current frame. `source` is the geometry before the change: its connection sites and text rectangle keep their
 * places.
 */
export function toGeometry(
  outline: EditedOutline,
  box?: DrawingBounds,
  source?: CalculatedGeometry,
): Readonly<Geometry> {
  const { left = 0, top = 0, w, h } = box ?? {}
  const builder = new GeometryBuilder()
  const values = (...points: readonly Point[]): readonly number[] =>
    points.flatMap(({ x, y }) => [emu(x - left), emu(y - top)])
  for (const { list, lines } of outline) {
    const { extrusionOk, fill, stroke } = list
    builder.startPath({ extrusionOk, fill, stroke, pathW: w && emu(w), pathH: h && emu(h) })
    for (const line of lines) for (const command of commandsOf(line, values)) builder.addCommand(command)
  }
  const share = (name: string, side: 'w' | 'h', position: number, length = 0): string => {
    builder.addGuide(name, GuideFormula['*/'], side, String(emu(position)), String(emu(length) || 1))
    return name
  }
  source?.connectionSites.forEach(({ ang, x, y }, index) => {
    builder.addCnx(String(ang), share(`siteX${index}`, 'w', x - left, w), share(`siteY${index}`, 'h', y - top, h))
  })
  const { l = 0, t = 0, r = 0, b = 0 } = source?.rect ?? {}
  if (source) {
    builder.addRect(
      ...[share('textLeft', 'w', l - left, w), share('textTop', 'h', t - top, h)],
      ...[share('textRight', 'w', r - left, w), share('textBottom', 'h', b - top, h)],
    )
  }
  return builder.build()
}

function commandsOf(
  { start, segments, isClosed }: OutlineLine,
  values: (...points: readonly Point[]) => readonly number[],
): readonly PathCommand[] {
  const commands: PathCommand[] = [{ id: PathCommandId.moveTo, values: values(start) }]
  let from = start
  for (const segment of segments) {
    const { control1, control2, end } = segment
    commands.push(
      isStraight(from, segment)
        ? { id: PathCommandId.lnTo, values: values(end) }
        : { id: PathCommandId.cubicBezTo, values: values(control1, control2, end) },
    )
    from = end
  }
  if (isClosed) commands.push({ id: PathCommandId.close, values: [] })
  return commands
}

// Points

/** Returns the start of each segment, and also the end of an open line. */
export function pointsOf({ start, segments, isClosed }: OutlineLine): readonly Point[] {
  const ends = segments.map(({ end }) => end)
  return [start, ...(isClosed ? ends.slice(0, -1) : ends)]
}

function lineAt(outline: EditedOutline, { path, line }: PointPlace): OutlineLine | undefined {
  return outline[path]?.lines[line]
}

/**
 * Returns the indexes of the segments before and after a point. At the ends of an open line, one of them doesn't exist.
 */
function segmentsAt({ segments, isClosed }: OutlineLine, index: number): readonly [before: number, after: number] {
  return [index === 0 && isClosed ? segments.length - 1 : index - 1, index]
}

export function curvePointAt(outline: EditedOutline, place: PointPlace): CurvePoint | undefined {
  const line = lineAt(outline, place)
  const point = line && pointsOf(line)[place.index]
  if (!line || !point) return undefined
  const [before, after] = segmentsAt(line, place.index).map(index => line.segments[index])
  return { ...point, ...(before && { before: before.control2 }), ...(after && { after: after.control1 }) }
}

/**
 * Returns the outline with the line at `place` replaced by the result of `change`, or `outline` itself if nothing
 * changes.
 */
function withLine(
  outline: EditedOutline,
  place: PointPlace,
  change: (line: OutlineLine) => OutlineLine,
): EditedOutline {
  const [path, line] = [outline[place.path], lineAt(outline, place)]
  const changed = line && change(line)
  if (!path || !changed || changed === line) return outline
  return outline.with(place.path, { ...path, lines: path.lines.with(place.line, changed) })
}

/**
 * Returns the places in other paths that have the same point. Fill and line can be separate paths, which must change
 * together.
 */
function twinsOf(outline: EditedOutline, place: PointPlace): readonly PointPlace[] {
  const point = curvePointAt(outline, place)
  if (!point) return []
  return outline.flatMap(({ lines }, path) =>
    path === place.path
      ? []
      : lines.flatMap((outlineLine, line) =>
          pointsOf(outlineLine).flatMap((other, index) => (isSamePoint(other, point) ? { path, line, index } : [])),
        ),
  )
}

/** Moves a point along with its control points. Straight segments stay straight. */
export function movePoint(outline: EditedOutline, place: PointPlace, to: Point): EditedOutline {
  return [place, ...twinsOf(outline, place)].reduce((moved, next) => moveOnePoint(moved, next, to), outline)
}

function moveOnePoint(outline: EditedOutline, place: PointPlace, to: Point): EditedOutline {
  return withLine(outline, place, line => {
    const { start, segments, isClosed } = line
    const points = pointsOf(line)
    const old = points[place.index]
    if (!old) return line
    const moved = points.with(place.index, to)
    const [before, after] = segmentsAt(line, place.index)
    const along = ({ x, y }: Point): Point => ({ x: x + to.x - old.x, y: y + to.y - old.y })
    return {
      start: moved[0] ?? start,
      isClosed,
      segments: segments.map((segment, index) => {
        if (index !== before && index !== after) return segment
        const { control1, control2 } = segment
        const end = moved[(index + 1) % moved.length] ?? segment.end
        if (isStraight(points[index] ?? start, segment)) return straight(moved[index] ?? start, end)
        return {
          control1: index === after ? along(control1) : control1,
          control2: index === before ? along(control2) : control2,
          end,
        }
      }),
    }
  })
}

type HandleSide = 'before' | 'after'

/** Moves a control point of the curve before or after a point. */
export function moveHandle(outline: EditedOutline, place: PointPlace, side: HandleSide, to: Point): EditedOutline {
  const handle = curvePointAt(outline, place)?.[side]
  if (!handle) return outline
  let moved = moveOneHandle(outline, place, side, to)
  for (const twin of twinsOf(outline, place)) {
    const curvePoint = curvePointAt(outline, twin)
    // The other path can run in the opposite direction.
    const same = ([side, side === 'before' ? 'after' : 'before'] as const).find(
      other => curvePoint?.[other] && isSamePoint(curvePoint[other], handle),
    )
    if (same) moved = moveOneHandle(moved, twin, same, to)
  }
  return moved
}

function moveOneHandle(outline: EditedOutline, place: PointPlace, side: HandleSide, to: Point): EditedOutline {
  return withLine(outline, place, line => {
    const [before, after] = segmentsAt(line, place.index)
    const index = side === 'before' ? before : after
    const segment = line.segments[index]
    if (!segment) return line
    const bent = side === 'before' ? { ...segment, control2: to } : { ...segment, control1: to }
    return { ...line, segments: line.segments.with(index, bent) }
  })
}

/**
 * Removes a point and joins the segments on both sides. The joined segment is straight if the second one was. A line
 * with only two segments keeps its points.
 */
export function removePoint(outline: EditedOutline, place: PointPlace): EditedOutline {
  const removed = removeOnePoint(outline, place)
  if (removed === outline) return outline
  // Removes the last twins first, so that the indexes of the others stay valid.
  return twinsOf(outline, place).toReversed().reduce(removeOnePoint, removed)
}

function removeOnePoint(outline: EditedOutline, place: PointPlace): EditedOutline {
  return withLine(outline, place, line => {
    const { start, segments, isClosed } = line
    const { index } = place
    const [before, after] = segmentsAt(line, index)
    const [first, second] = [segments[before], segments[after]]
    if (segments.length <= 2 || (!first && !second)) return line
    if (!first) return { ...line, start: segments[0]?.end ?? start, segments: segments.slice(1) }
    if (!second) return { ...line, segments: segments.slice(0, -1) }
    const from = pointsOf(line)[before] ?? start
    const joined = isStraight(first.end, second)
      ? straight(from, second.end)
      : { control1: first.control1, control2: second.control2, end: second.end }
    // The first point of a closed line is removed, so the next point becomes its start.
    if (index === 0) return { start: second.end, isClosed, segments: [...segments.slice(1, -1), joined] }
    return { ...line, segments: segments.toSpliced(before, 2, joined) }
  })
}

// Places on the curves

interface CurvePlace extends PointPlace {
  /** Position along the segment that begins at the point, from 0 to 1. */
  readonly part: number
}

/** Number of straight pieces into which a curve is divided to measure distances. */
const pieces = 32

/** Returns the place on the outline closest to a point, or undefined if none is closer than `reach`, in mm. */
export function findOnOutline(outline: EditedOutline, { x, y }: Point, reach: number): CurvePlace | undefined {
  let found: CurvePlace | undefined
  let nearest = reach
  outline.forEach(({ lines }, path) =>
    lines.forEach(({ start, segments }, line) => {
      let from = start
      segments.forEach((segment, index) => {
        let last = from
        for (let piece = 1; piece <= pieces; piece++) {
          const next = pointOn(from, segment, piece / pieces)
          const distance = distanceToLine(x, y, last.x, last.y, next.x, next.y)
          if (distance < nearest) {
            nearest = distance
            const [toPoint, length] = [Math.hypot(x - last.x, y - last.y), Math.hypot(next.x - last.x, next.y - last.y)]
            const share = length > 0 ? Math.min(1, Math.sqrt(Math.max(0, toPoint ** 2 - distance ** 2)) / length) : 0
            found = { path, line, index, part: (piece - 1 + share) / pieces }
          }
          last = next
        }
        from = segment.end
      })
    }),
  )
  return found
}

function pointOn(from: Point, { control1, control2, end }: CurveSegment, part: number): Point {
  const [a, b, c] = [between(from, control1, part), between(control1, control2, part), between(control2, end, part)]
  return between(between(a, b, part), between(b, c, part), part)
}

/** Inserts a point at `place` without changing the curve. The new point has the index after that of `place`. */
export function insertPoint(outline: EditedOutline, place: CurvePlace): EditedOutline {
  const curve = curveAt(lineAt(outline, place), place.index)
  const twins = outline.flatMap(({ lines }, path) =>
    path === place.path
      ? []
      : lines.flatMap((outlineLine, line) =>
          outlineLine.segments.flatMap((_, index): CurvePlace | readonly [] => {
            const other = curveAt(outlineLine, index)
            if (isSameCurve(other, curve)) return { path, line, index, part: place.part }
            return isSameCurve(other.toReversed(), curve) ? { path, line, index, part: 1 - place.part } : []
          }),
        ),
  )
  return twins.toReversed().reduce(insertOnePoint, insertOnePoint(outline, place))
}

/** Returns the start, the two control points and the end of a segment, or an empty list if it doesn't exist. */
function curveAt(line: OutlineLine | undefined, index: number): readonly Point[] {
  const [from, segment] = [line && pointsOf(line)[index], line?.segments[index]]
  return from && segment ? [from, segment.control1, segment.control2, segment.end] : []
}

const isSameCurve = (a: readonly Point[], b: readonly Point[]): boolean =>
  a.length === b.length && a.every((point, index) => isSamePoint(point, b[index]!))

function insertOnePoint(outline: EditedOutline, place: CurvePlace): EditedOutline {
  return withLine(outline, place, line => {
    const { segments } = line
    const points = curveAt(line, place.index)
    if (points.length === 0) return line
    const curve = points.flatMap(({ x, y }) => [x, y])
    const [x0 = 0, y0 = 0, x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] = curve
    const halves = splitCubicAtParams(x0, y0, x1, y1, x2, y2, x3, y3, [place.part])
    const parts = halves.map(([, , ax, ay, bx, by, x, y]) => ({
      control1: { x: ax, y: ay },
      control2: { x: bx, y: by },
      end: { x, y },
    }))
    return { ...line, segments: segments.toSpliced(place.index, 1, ...parts) }
  })
}
