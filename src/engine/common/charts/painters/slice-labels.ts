import type { Point } from '../../graphics/matrix-2d'

/** A slice of a pie. Angles are in radians, clockwise on the screen. */
export interface Slice {
  readonly center: Point
  readonly radius: number
  readonly start: number
  readonly sweep: number
}

interface Size {
  readonly width: number
  readonly height: number
}

const fullTurn = 2 * Math.PI

const normalised = (angle: number): number => ((angle % fullTurn) + fullTurn) % fullTurn

/** Returns the real solutions of a·t² + b·t + c = 0 for a positive `a`, the greater one first. */
export function solveQuadratic(a: number, b: number, c: number): readonly number[] {
  const discriminant = b * b - 4 * a * c
  if (a === 0 || !(discriminant >= 0)) return []
  const root = Math.sqrt(discriminant)
  return [(-b + root) / (2 * a), (-b - root) / (2 * a)]
}

/**
 * Places a label as far out in the slice as possible, with its outer corner on the arc. Returns the upper left corner,
 * or undefined if there is no room.
 */
export function placeOnOuterArc({ center, radius, start, sweep }: Slice, { width, height }: Size): Point | undefined {
  const middle = normalised(start + sweep / 2)
  const quadrant = Math.floor(middle / (Math.PI / 2))
  const corner = {
    x: quadrant === 1 || quadrant === 2 ? -width / 2 : width / 2,
    y: quadrant === 2 || quadrant === 3 ? -height / 2 : height / 2,
  }
  const [across, down] = [radius * Math.cos(middle), radius * Math.sin(middle)]
  const b = 2 * (across * corner.x + down * corner.y)
  const share = solveQuadratic(radius * radius, b, corner.x ** 2 + corner.y ** 2 - radius * radius).find(
    root => root > 0 && root < 1,
  )
  if (share === undefined) return undefined
  return { x: center.x + share * across - width / 2, y: center.y + share * down - height / 2 }
}

/** Places a label like `placeOnOuterArc`, but returns undefined if an edge of the slice would cross the label. */
export function placeInSlice(slice: Slice, size: Size): Point | undefined {
  const corner = placeOnOuterArc(slice, size)
  const { center, radius, start, sweep } = slice
  const isCrossed = (angle: number): boolean => {
    const end = { x: center.x + radius * Math.cos(angle), y: center.y + radius * Math.sin(angle) }
    return corner !== undefined && crossesBox(center, end, corner, size)
  }
  const isWhole = Math.abs(sweep) > fullTurn - 1e-9
  return corner && (isWhole || !(isCrossed(start) || isCrossed(start + sweep))) ? corner : undefined
}

/** Whether a line crosses a box with the given upper left corner and size. */
function crossesBox(from: Point, to: Point, { x, y }: Point, { width, height }: Size): boolean {
  let [enter, leave] = [0, 1]
  const [across, down] = [to.x - from.x, to.y - from.y]
  const sides = [
    [-across, from.x - x],
    [across, x + width - from.x],
    [-down, from.y - y],
    [down, y + height - from.y],
  ] as const
  for (const [direction, distance] of sides) {
    if (direction === 0 && distance < 0) return false
    if (direction < 0) enter = Math.max(enter, distance / direction)
    if (direction > 0) leave = Math.min(leave, distance / direction)
  }
  return enter <= leave
}

/** Places a label beside the slice. The nearest point of the label is `gap` away from the arc. */
export function placeOutside({ center, radius, start, sweep }: Slice, { width, height }: Size, gap: number): Point {
  const middle = start + sweep / 2
  const [cos, sin] = [Math.cos(middle), Math.sin(middle)]
  // Whether the label is too close to the pie if its middle is at this distance from the centre.
  const isNear = (distance: number): boolean => {
    const [x, y] = [Math.abs(cos * distance), Math.abs(sin * distance)]
    return Math.hypot(Math.max(0, x - width / 2), Math.max(0, y - height / 2)) < radius + gap
  }
  let [near, far] = [radius, radius + gap + Math.hypot(width, height) / 2]
  for (let step = 0; step < 20; step++) {
    const distance = (near + far) / 2
    if (isNear(distance)) near = distance
    else far = distance
  }
  return { x: center.x + cos * far - width / 2, y: center.y + sin * far - height / 2 }
}

/** Returns how far a slice can move along its bisector before its arc leaves the box from 0 to `width` and `height`. */
export function getExplosionBound({ center, radius, start, sweep }: Slice, { width, height }: Size): number {
  const quarter = Math.PI / 2
  const angles = [start, start + sweep]
  for (let turn = Math.ceil(start / quarter); turn * quarter <= start + sweep; turn++) angles.push(turn * quarter)
  const across = angles.map(angle => radius * Math.cos(angle))
  const down = angles.map(angle => radius * Math.sin(angle))
  const middle = start + sweep / 2
  const [cos, sin] = [Math.cos(middle), Math.sin(middle)]
  // Smaller values are rounding errors, which would hold back a slice that moves along an axis.
  const least = 1e-9
  const bounds = [
    cos > least ? (width - center.x - Math.max(...across)) / cos : Infinity,
    cos < -least ? (-center.x - Math.min(...across)) / cos : Infinity,
    sin > least ? (height - center.y - Math.max(...down)) / sin : Infinity,
    sin < -least ? (-center.y - Math.min(...down)) / sin : Infinity,
  ]
  return Math.max(0, Math.min(...bounds))
}

/** Angle by which touching labels move apart in one step, in radians. */
const slideStep = Math.PI / 90
/** Largest number of steps in which labels move apart. */
const mostSlides = 100

/** Largest number of labels that can move apart. More have no room around a pie anyway. */
const mostSpread = 60

interface OutsideLabel extends Size {
  readonly slice: Slice
}

/** Places labels beside their slices, in the same order. Neighbours that would touch move apart along the pie. */
export function spreadOutside(labels: readonly OutsideLabel[], gap: number): readonly Point[] {
  const placed = labels.map(({ slice, width, height }) => ({
    width,
    height,
    middle: slice.start + slice.sweep / 2,
    ...placeOutside(slice, { width, height }, gap),
  }))
  const slide = (index: number, by: number): void => {
    const [label, at] = [labels[index], placed[index]]
    if (!label || !at) return
    at.middle += by
    Object.assign(at, placeOutside({ ...label.slice, start: at.middle, sweep: 0 }, label, gap))
  }
  const { length } = labels
  for (let slides = 0, isMoved = length > 1 && length <= mostSpread; isMoved && slides < mostSlides; slides++) {
    isMoved = false
    placed.forEach((label, index) => {
      const next = placed[(index + 1) % length]
      if (!next || !doTouch(label, next)) return
      const away = normalised(next.middle - label.middle) < Math.PI ? slideStep : -slideStep
      slide(index, -away)
      slide((index + 1) % length, away)
      isMoved = true
    })
  }
  return placed
}

const doTouch = (a: Point & Size, b: Point & Size): boolean =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height
