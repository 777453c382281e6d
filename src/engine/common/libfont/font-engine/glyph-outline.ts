/**
 * Steps of an outline. Each one uses the next coordinates in the list of points: first the control points, then the end
 * point.
 */
export const OutlineVerb = { Move: 0, Line: 1, Quadratic: 2, Cubic: 3, Close: 4 } as const
export type OutlineVerb = (typeof OutlineVerb)[keyof typeof OutlineVerb]

const coordinatesOf = [2, 2, 4, 6, 0] as const

/** Shape of a glyph in font units, with y upwards and the pen at (0, 0). It is shared and must never be changed. */
export interface GlyphOutline {
  readonly verbs: Uint8Array
  readonly points: Float32Array
}

/** Outline in any kind of list, such as one that is still growing. */
interface OutlineSteps {
  readonly verbs: Iterable<number>
  readonly points: ArrayLike<number>
}

export interface OutlineBox {
  readonly left: number
  readonly bottom: number
  readonly right: number
  readonly top: number
}

/** Target on which an outline is traced, such as a canvas context or a `Path2D`. */
export interface PathPen {
  moveTo(x: number, y: number): void
  lineTo(x: number, y: number): void
  quadraticCurveTo(controlX: number, controlY: number, x: number, y: number): void
  bezierCurveTo(control1X: number, control1Y: number, control2X: number, control2Y: number, x: number, y: number): void
  closePath(): void
}

/** Traces an outline with its pen position at (x, y) and y downwards. `scale` is the length of a font unit. */
export function traceOutline(outline: GlyphOutline, pen: PathPen, x: number, y: number, scale: number): void {
  const { verbs, points } = outline
  const px = (index: number) => x + points[index]! * scale
  const py = (index: number) => y - points[index + 1]! * scale
  let at = 0
  for (const verb of verbs) {
    if (verb === OutlineVerb.Move) pen.moveTo(px(at), py(at))
    else if (verb === OutlineVerb.Line) pen.lineTo(px(at), py(at))
    else if (verb === OutlineVerb.Quadratic) pen.quadraticCurveTo(px(at), py(at), px(at + 2), py(at + 2))
    else if (verb === OutlineVerb.Cubic)
      pen.bezierCurveTo(px(at), py(at), px(at + 2), py(at + 2), px(at + 4), py(at + 4))
    else pen.closePath()
    at += coordinatesOf[verb as OutlineVerb]
  }
}

/**
 * Returns the smallest box around the drawn curve itself, not around its control points. All sides are 0 for an empty
 * outline.
 */
export function outlineBox({ verbs, points }: OutlineSteps): OutlineBox {
  if (points.length === 0) return { left: 0, bottom: 0, right: 0, top: 0 }
  const low = [Infinity, Infinity]
  const high = [-Infinity, -Infinity]
  const extend = (axis: number, value: number) => {
    if (value < low[axis]!) low[axis] = value
    if (value > high[axis]!) high[axis] = value
  }
  let at = 0
  for (const verb of verbs) {
    const count = coordinatesOf[verb as OutlineVerb]
    if (count === 0) continue
    for (const axis of [0, 1]) {
      const end = points[at + count - 2 + axis]!
      extend(axis, end)
      if (count === 2) continue
      const start = points[at - 2 + axis]!
      const control = points[at + axis]!
      if (count === 4) {
        const bend = start - 2 * control + end
        const t = bend === 0 ? 0 : (start - control) / bend
        if (t > 0 && t < 1) extend(axis, start + 2 * t * (control - start) + t * t * bend)
      } else {
        for (const t of cubicExtremes(start, control, points[at + 2 + axis]!, end)) {
          const s = 1 - t
          extend(axis, s * s * s * start + 3 * s * t * (s * control + t * points[at + 2 + axis]!) + t * t * t * end)
        }
      }
    }
    at += count
  }
  return { left: low[0]!, bottom: low[1]!, right: high[0]!, top: high[1]! }
}

/** Largest extent of a pointed corner, as a multiple of half the pen width. Canvases cut off longer corners. */
const miterLimit = 10

/**
 * Returns the smallest box around the line that a pen draws along an outline, including pointed corners. `reach` is
 * half the pen width.
 */
export function strokeBox(outline: OutlineSteps, reach: number): OutlineBox {
  const { verbs, points } = outline
  let { left, bottom, right, top } = outlineBox(outline)
  left -= reach
  bottom -= reach
  right += reach
  top += reach
  let start = 0
  let at = 0
  /** Indexes of the points at which the segments of the current contour meet. */
  let joints: number[] = []
  const endContour = (isClosed: boolean) => {
    for (const joint of isClosed ? joints : joints.slice(1, -1)) {
      const [inX, inY] = direction(points, start, at, joint, -2)
      const [outX, outY] = direction(points, start, at, joint, 2)
      const turn = 1 + inX * outX + inY * outY
      if (turn < 2 / miterLimit ** 2) continue
      for (const side of [reach / turn, -reach / turn]) {
        const x = points[joint]! + (inY + outY) * side
        const y = points[joint + 1]! - (inX + outX) * side
        left = Math.min(left, x)
        bottom = Math.min(bottom, y)
        right = Math.max(right, x)
        top = Math.max(top, y)
      }
    }
    joints = []
    start = at
  }
  for (const verb of verbs) {
    if (verb === OutlineVerb.Move || verb === OutlineVerb.Close) endContour(verb === OutlineVerb.Close)
    const next = at
    at += coordinatesOf[verb as OutlineVerb]
    let hasMoved = verb === OutlineVerb.Move
    for (let i = next; i < at; i += 2) hasMoved ||= !repeatsPoint(points, i)
    if (hasMoved) joints.push(at - 2)
  }
  endContour(false)
  return { left, bottom, right, top }
}

function cubicExtremes(p0: number, p1: number, p2: number, p3: number): number[] {
  const a = p3 - 3 * p2 + 3 * p1 - p0
  const b = 2 * (p2 - 2 * p1 + p0)
  const c = p1 - p0
  const inside = (t: number) => t > 0 && t < 1
  if (Math.abs(a) < 1e-9) return b === 0 ? [] : [-c / b].filter(inside)
  const root = b * b - 4 * a * c
  if (root < 0) return []
  return [(-b + Math.sqrt(root)) / (2 * a), (-b - Math.sqrt(root)) / (2 * a)].filter(inside)
}

/** Linear map: x = xx · X + xy · Y, y = yx · X + yy · Y, with y upwards on both sides. */
export interface OutlineMatrix {
  readonly xx: number
  readonly xy: number
  readonly yx: number
  readonly yy: number
}

export function transformOutline(outline: GlyphOutline, { xx, xy, yx, yy }: OutlineMatrix): GlyphOutline {
  const points = new Float32Array(outline.points.length)
  for (let i = 0; i < points.length; i += 2) {
    const x = outline.points[i]!
    const y = outline.points[i + 1]!
    points[i] = xx * x + xy * y
    points[i + 1] = yx * x + yy * y
  }
  return { verbs: outline.verbs, points }
}

/**
 * Returns the outline with every stroke thicker by `strength` font units. Each point is moved by half of that along its
 * normal. The shape is then moved right and up by the same distance, so that it keeps its left edge and its baseline.
 */
export function emboldenOutline(outline: GlyphOutline, strength: number): GlyphOutline {
  const { verbs, points } = outline
  const result = new Float32Array(points.length)
  const contours = contoursOf(verbs)
  let area = 0
  for (const [start, end] of contours) area += signedArea(points, start, end)
  const half = strength / 2
  // If the filled area is on the left of the drawing direction, the outside is on the right.
  const outward = area >= 0 ? half : -half
  for (const [start, end] of contours) {
    const closesOnStart = end - start > 2 && points[start] === points[end - 2] && points[start + 1] === points[end - 1]
    const last = closesOnStart ? end - 2 : end
    for (let i = start; i < last; i += 2) {
      if (i > start && repeatsPoint(points, i)) {
        result[i] = result[i - 2]!
        result[i + 1] = result[i - 1]!
        continue
      }
      const [dx, dy] = offsetAt(points, start, last, i, outward)
      result[i] = points[i]! + dx + half
      result[i + 1] = points[i + 1]! + dy + half
    }
    if (closesOnStart) {
      result[end - 2] = result[start]!
      result[end - 1] = result[start + 1]!
    }
  }
  return { verbs, points: result }
}

/** Returns the start and end indexes in `points` of each contour. */
function contoursOf(verbs: Uint8Array): [number, number][] {
  const contours: [number, number][] = []
  let at = 0
  let start = 0
  for (const verb of verbs) {
    if (verb === OutlineVerb.Move && at > start) contours.push([start, at])
    if (verb === OutlineVerb.Move) start = at
    at += coordinatesOf[verb as OutlineVerb]
  }
  if (at > start) contours.push([start, at])
  return contours
}

function signedArea(points: Float32Array, start: number, end: number): number {
  let area = 0
  for (let i = start, previous = end - 2; i < end; previous = i, i += 2)
    area += points[previous]! * points[i + 1]! - points[i]! * points[previous + 1]!
  return area
}

/** Returns the offset of point `at` in a closed contour if both neighbouring edges are moved outwards by `distance`. */
function offsetAt(points: Float32Array, start: number, end: number, at: number, distance: number): [number, number] {
  const [inX, inY] = direction(points, start, end, at, -2)
  const [outX, outY] = direction(points, start, end, at, 2)
  // Both are unit vectors along the contour. (y, -x) is the normal on their right.
  const turn = 1 + inX * outX + inY * outY
  // The limit prevents very sharp corners from becoming long spikes.
  const reach = distance / Math.max(turn, 0.4)
  return [(inY + outY) * reach, -(inX + outX) * reach]
}

/**
 * Whether a point is at the same position as the previous one. If there are many such points, searching all of them for
 * a direction would be slow.
 */
function repeatsPoint(points: ArrayLike<number>, at: number): boolean {
  const dx = points[at]! - points[at - 2]!
  const dy = points[at + 1]! - points[at - 1]!
  return !(dx * dx + dy * dy > 0)
}

/**
 * Returns the drawing direction between the point at `at` and the nearest point with another position: after it if
 * `step` is 2, before it if `step` is -2. Returns (0, 0) if there is none.
 */
function direction(points: ArrayLike<number>, start: number, end: number, at: number, step: 2 | -2): [number, number] {
  for (let other = at + step; ; other += step) {
    if (other >= end) other = start
    else if (other < start) other = end - 2
    if (other === at) return [0, 0]
    const dx = (points[other]! - points[at]!) * Math.sign(step)
    const dy = (points[other + 1]! - points[at + 1]!) * Math.sign(step)
    const length = Math.sqrt(dx * dx + dy * dy)
    if (length > 0) return [dx / length, dy / length]
  }
}
