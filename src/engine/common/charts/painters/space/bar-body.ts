import type { Point } from '../../../graphics/matrix-2d'
import type { ChartSpace, Point3D } from '../../layout/chart-space'
import { distanceAlong, isFaceVisible } from '../../layout/space/visible-faces'
import type { ChartSeries } from '../../model/parts/series'
import { Light, type ShadedFaces } from './shaded-faces'

/** A bar, or its piece in a stack. Places are those of a flat chart. */
export interface Body {
  readonly series: ChartSeries
  readonly index: number
  readonly isRound: boolean
  /** It lies. */
  readonly isTurned: boolean
  /** Across the categories. */
  readonly start: number
  readonly end: number
  /** Along the value axis. */
  readonly base: number
  readonly tip: number
  readonly front: number
  readonly back: number
  /** Of pointed bodies: where they are as thick as their place, and where they would end. */
  readonly foot: number
  readonly apex: number | undefined
}

/** Where a bar stands. */
export type BodyPlace = Pick<Body, 'start' | 'end' | 'base' | 'tip' | 'front' | 'back'>

/**
 * In the order in which bars are painted. They stand on a grid: rows into the depth, bars side by side in a row, pieces of a stack on
 * each other. What is farther away in one of these directions never covers what is nearer.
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

/** An outline around the middle of a body, from −1 to 1 across and into the depth. */
type Section = readonly (readonly [across: number, deep: number])[]

const square: Section = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
]
/** Of the sides that begin at these corners. */
const lights = [Light.full, Light.side, Light.full, Light.side]

const corners = 32
const circle: Section = Array.from({ length: corners }, (_, index) => {
  const angle = (index / corners) * 2 * Math.PI
  return [Math.cos(angle), Math.sin(angle)]
})

/** Adds the faces that turn towards the viewer. */
export function addBody(faces: ShadedFaces, space: ChartSpace, body: Body): void {
  const { apex, back, base, end, foot, front, index, isRound, isTurned, series, start, tip } = body
  const { viewer } = space
  const [middle, half] = [(start + end) / 2, (end - start) / 2]
  const [deepMiddle, deepHalf] = [(front + back) / 2, (back - front) / 2]
  const thicknessAt = (along: number): number =>
    apex === undefined || apex === foot ? 1 : Math.max(0, 1 - (along - foot) / (apex - foot))
  const at = (across: number, along: number, z: number): Point3D =>
    isTurned ? { x: along, y: across, z } : { x: across, y: along, z }
  const ringAt = (along: number): readonly Point3D[] => {
    const thickness = thicknessAt(along)
    const section = isRound ? circle : square
    return section.map(([across, deep]) =>
      at(middle + across * half * thickness, along, deepMiddle + deep * deepHalf * thickness),
    )
  }
  const inside = at(middle, (base + tip) / 2, deepMiddle)
  const [low, high] = [ringAt(base), ringAt(tip)]
  const see = ({ x, y, z }: Point3D): Point => space.project(x, y, z)
  const [seenLow, seenHigh] = [low.map(see), high.map(see)]

  for (const [ring, seen, along] of [
    [low, seenLow, base],
    [high, seenHigh, tip],
  ] as const) {
    const [a, b, c] = [ring[0]!, ring[1]!, ring[2]!]
    if (thicknessAt(along) > 0 && isFaceVisible([a, b, c], inside, viewer)) faces.add(series, index, Light.end, seen)
  }
  // At a point, the corner of the other end says which way a side turns.
  const isPointed = thicknessAt(tip) === 0
  const count = low.length
  const visible = low.map((corner, i) => {
    const next = (i + 1) % count
    return isFaceVisible([corner, low[next]!, isPointed ? high[0]! : high[i]!], inside, viewer)
  })
  if (base === tip) return
  if (!isRound) {
    visible.forEach((isSeen, i) => {
      const next = (i + 1) % count
      if (isSeen) {
        faces.add(series, index, lights[i] ?? Light.full, [seenLow[i]!, seenLow[next]!, seenHigh[next]!, seenHigh[i]!])
      }
    })
    return
  }
  // The near half of a round body is one face.
  const first = visible.findIndex((isSeen, i) => isSeen && !visible[(i + count - 1) % count])
  const seenSides = visible.filter(isSeen => isSeen).length
  if (seenSides === 0) return
  const run = Array.from({ length: seenSides + 1 }, (_, i) => (Math.max(first, 0) + i) % count)
  faces.add(series, index, Light.full, [...run.map(i => seenLow[i]!), ...run.toReversed().map(i => seenHigh[i]!)])
}
