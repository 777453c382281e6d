import type { Point } from '../../../graphics/matrix-2d'
import type { ChartSpace, Point3D } from '../../layout/chart-space'
import { distanceAlong, isFaceVisible } from '../../layout/three-d/visible-faces'
import type { ChartSeries } from '../../model/parts/series'
import { Light, type BodyFace } from './shaded-faces'

/** A bar of a 3-D chart, or its piece in a stack. Positions are those in a flat chart. */
export interface Body {
  readonly series: ChartSeries
  readonly index: number
  readonly isRound: boolean
  /** Whether the bar is horizontal. */
  readonly isTurned: boolean
  /** Beginning of the bar on the category axis. */
  readonly start: number
  /** End of the bar on the category axis. */
  readonly end: number
  /** Beginning of the bar on the value axis. */
  readonly base: number
  /** End of the bar on the value axis. */
  readonly tip: number
  readonly front: number
  readonly back: number
  /** Position on the value axis at which a pointed body has its full thickness. */
  readonly foot: number
  /** Position on the value axis at which a pointed body would end. Undefined for other bodies. */
  readonly apex: number | undefined
}

/** Position of a bar in all three directions. */
export type BodyPlace = Pick<Body, 'start' | 'end' | 'base' | 'tip' | 'front' | 'back'>

/**
 * Sorts bars in the order in which they are painted, the farthest first. Bars are on a grid: rows behind each other,
 * bars side by side in a row, and pieces of a stack. A bar that is farther away in one of these directions never covers
 * a nearer one.
 */
export function farthestFirst<Place extends BodyPlace>(
  bodies: readonly Place[],
  viewer: Point3D,
  isTurned: boolean,
): readonly Place[] {
  const [across, along] = isTurned ? [viewer.y, viewer.x] : [viewer.x, viewer.y]
  return bodies
    .map(body => ({
      body,
      row: distanceAlong(body.front, body.back, viewer.z),
      place: distanceAlong(body.start, body.end, across),
      piece: distanceAlong(body.base, body.tip, along),
    }))
    .sort((a, b) => b.row - a.row || b.place - a.place || b.piece - a.piece)
    .map(({ body }) => body)
}

/** Cross section of a body, relative to its middle. Coordinates are from −1 to 1. */
type Section = readonly (readonly [across: number, deep: number])[]

const square: Section = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
]
/** Light on the side that begins at each corner. */
const lights = [Light.full, Light.side, Light.full, Light.side]

const roundCorners = 32
const circle: Section = Array.from({ length: roundCorners }, (_, index) => {
  const angle = (index / roundCorners) * 2 * Math.PI
  return [Math.cos(angle), Math.sin(angle)]
})

/** Returns the faces that are turned towards the viewer or, with `isHidden`, those that are turned away. */
export function facesOf(space: ChartSpace, body: Body, isHidden = false): readonly BodyFace[] {
  const { apex, back, base, end, foot, front, isRound, isTurned, start, tip } = body
  const [middle, half] = [(start + end) / 2, (end - start) / 2]
  const [deepMiddle, deepHalf] = [(front + back) / 2, (back - front) / 2]
  const thicknessAt = (along: number): number =>
    apex === undefined || apex === foot ? 1 : Math.max(0, 1 - (along - foot) / (apex - foot))
  const at = (across: number, along: number, z: number): Point3D =>
    isTurned ? { x: along, y: across, z } : { x: across, y: along, z }
  const ringAt = (along: number): Ring => {
    const thickness = thicknessAt(along)
    const corners = (isRound ? circle : square).map(([across, deep]) =>
      at(middle + across * half * thickness, along, deepMiddle + deep * deepHalf * thickness),
    )
    return { corners, seen: corners.map(({ x, y, z }) => space.project(x, y, z)), isPoint: thickness === 0 }
  }
  const inside = at(middle, (base + tip) / 2, deepMiddle)
  const [low, high] = [ringAt(base), ringAt(tip)]
  const isSeen = (a?: Point3D, b?: Point3D, c?: Point3D): boolean =>
    a !== undefined && b !== undefined && c !== undefined && isFaceVisible([a, b, c], inside, space.viewer) !== isHidden
  const ends = [low, high]
    .filter(({ corners: [a, b, c], isPoint }) => !isPoint && isSeen(a, b, c))
    .map(({ seen }): BodyFace => ({ light: Light.end, points: seen }))
  if (base === tip) return ends

  const nextOf = (corner: number): number => (corner + 1) % low.corners.length
  const sides = low.corners.flatMap((corner, index) =>
    isSeen(corner, low.corners[nextOf(index)], high.corners[index]) ? [index] : [],
  )
  const sideAt = (from: number, count = 1): readonly Point[] => {
    const run = Array.from({ length: count + 1 }, (_, i) => (from + i) % low.corners.length)
    const along = ({ seen }: Ring): readonly Point[] => run.flatMap(index => seen[index] ?? [])
    return [...along(low), ...along(high).toReversed()]
  }
  if (!isRound) return [...ends, ...sides.map(index => ({ light: lights[index] ?? Light.full, points: sideAt(index) }))]
  // The near half of a round body is one face.
  const first = sides.find(index => !sides.includes((index + circle.length - 1) % circle.length)) ?? 0
  return sides.length > 0 ? [...ends, { light: Light.full, points: sideAt(first, sides.length) }] : ends
}

/** One end of a body. */
interface Ring {
  readonly corners: readonly Point3D[]
  readonly seen: readonly Point[]
  readonly isPoint: boolean
}
