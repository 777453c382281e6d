import type { Bounds } from '../../../word/text/layout/layout-records'
import type { Point } from '../../graphics/matrix-2d'
import { groupBy } from '../../base/groups'
import { getTypeValue, lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import type { PathStep } from '../layout/shadow-shape'
import { ConstraintType, ParameterId } from '../model/codes'
import { ConnectionSite as Site, parameterWords } from '../model/parameters'
import { contentOf, setNodeSize } from './areas'
import { chooseEndPoints, endsOf, middleOf, padsOf, shortened, type Route } from './connector-ends'

const { bendPt, connRout, dim, endSty, begSty } = parameterWords

/**
 * Draws the connectors between nodes, which must already have their positions in the diagram. A connector with nothing
 * to join is invisible. Block arrows in the same node are all as long as the shortest of them.
 */
export function layOutConnectors(connectors: readonly CSmartArtPresNode[]): void {
  const arrows: (readonly [node: CSmartArtPresNode, ends: readonly [Point, Point]])[] = []
  for (const node of connectors) {
    const [source, target] = endsOf(node)
    const { shape } = node
    shape.type = undefined
    const route = source && target && chooseEndPoints(node, source, target)
    if (!source || !target || !route) continue
    const routing = node.parameter(ParameterId.connRout) ?? connRout.stra
    shape.hasTailArrow = (node.parameter(ParameterId.endSty) ?? endSty.arr) === endSty.arr
    shape.hasHeadArrow = node.parameter(ParameterId.begSty) === begSty.arr
    const isFlat = (node.parameter(ParameterId.dim) ?? dim['2D']) === dim['1D']
    if (routing === connRout.bend) makePath(node, [route.from, ...bendPoints(node, route), route.to])
    else if (routing === connRout.curve || routing === connRout.longCurve) makeArc(node, source, target, isFlat)
    else if (isFlat) makePath(node, shortened(node, route))
    else arrows.push([node, shortened(node, route)])
  }
  for (const group of groupBy(arrows, ([node]) => node.parent).values()) {
    const length = Math.min(...group.map(([, [from, to]]) => Math.hypot(to.x - from.x, to.y - from.y)))
    for (const [node, ends] of group) makeStraightArrow(node, ends, length)
  }
}

/**
 * Returns the corners of a connector that begins and ends at right angles. Between a horizontal and a vertical end, it
 * has one corner. Otherwise it turns halfway, or at the distance `bendDist` from one of its ends.
 */
function bendPoints(node: CSmartArtPresNode, { from, to, fromSite, toSite }: Route): readonly Point[] {
  const isAcross = isAtSide(fromSite)
  if (isAcross ? from.y === to.y : from.x === to.x) return []
  if (isAcross !== isAtSide(toSite)) return [isAcross ? { x: to.x, y: from.y } : { x: from.x, y: to.y }]
  const distance = node.parent && getTypeValue(node.parent, ConstraintType.bendDist)
  const isAtBeginning = node.parameter(ParameterId.bendPt) === bendPt.beg
  const turn = (start: number, end: number): number => {
    if (distance === undefined) return (start + end) / 2
    const bendDistance = Math.min(Math.max(distance, 0), Math.abs(end - start)) * Math.sign(end - start)
    return isAtBeginning ? start + bendDistance : end - bendDistance
  }
  const [x, y] = [turn(from.x, to.x), turn(from.y, to.y)]
  return isAcross
    ? [
        { x, y: from.y },
        { x, y: to.y },
      ]
    : [
        { x: from.x, y },
        { x: to.x, y },
      ]
}

const isAtSide = (site: number): boolean => site === Site.midL || site === Site.midR

function makePath({ shape }: CSmartArtPresNode, points: readonly Point[]): void {
  const [left, top] = [Math.min(...points.map(({ x }) => x)), Math.min(...points.map(({ y }) => y))]
  shape.x = left
  shape.y = top
  shape.setSize(Math.max(...points.map(({ x }) => x)) - left, Math.max(...points.map(({ y }) => y)) - top)
  shape.type = 'path'
  shape.path = points.map(({ x, y }, index): PathStep => ({
    kind: index === 0 ? 'move' : 'line',
    x: x - left,
    y: y - top,
  }))
}

/** Width of a block arrow's shaft, as a share of the arrow's thickness. */
const shaft = 0.6
/** Length of a block arrow's head, as a share of the arrow's thickness. */
const headLength = 0.5

/** Draws a block arrow in the middle between two points. */
function makeStraightArrow(node: CSmartArtPresNode, [from, to]: readonly [Point, Point], length: number): void {
  const { shape } = node
  const thickness = lengthOf(node, ConstraintType.stemThick) || shape.baseHeight || length / 2
  const isBothWays = shape.hasHeadArrow && shape.hasTailArrow
  setNodeSize(node, length, thickness)
  shape.x = (from.x + to.x - shape.width) / 2
  shape.y = (from.y + to.y - shape.height) / 2
  shape.rotation = Math.atan2(to.y - from.y, to.x - from.x)
  shape.type = isBothWays
    ? 'leftRightArrow'
    : shape.hasTailArrow
      ? 'rightArrow'
      : shape.hasHeadArrow
        ? 'leftArrow'
        : 'rect'
  shape.adjustments =
    shape.type === 'rect'
      ? new Map()
      : new Map([
          [1, shaft],
          [2, headLength],
        ])
  shape.hasHeadArrow = shape.hasTailArrow = false
}

const fullTurn = 2 * Math.PI
/** Step in radians in which angles are tried, to find where a circle leaves a box. */
const angleStep = fullTurn / 720

/**
 * Draws a connector along the circle of the nodes, from where the circle leaves `source` to where it enters `target`.
 * It is a line if `isFlat` is set, and otherwise a part of a ring.
 */
function makeArc(node: CSmartArtPresNode, source: CSmartArtPresNode, target: CSmartArtPresNode, isFlat: boolean): void {
  const ring = node.parent ? contentOf(node.parent) : []
  const centre = ringCentre(ring)
  const span = node.parent?.parameter(ParameterId.spanAng)
  // The angles are calculated clockwise, even if the nodes follow each other in the other direction.
  const isReversed = typeof span === 'number' && span < 0
  const [before, after] = isReversed ? [target, source] : [source, target]
  const [start, end] = [before.shape.getBounds(false), after.shape.getBounds(false)]
  const middle = middleOf(start)
  const radius = Math.hypot(middle.x - centre.x, middle.y - centre.y)
  if (radius === 0) return
  const angleOf = ({ x, y }: Point): number => Math.atan2(y - centre.y, x - centre.x)
  const pointAt = (angle: number): Point => ({
    x: centre.x + Math.cos(angle) * radius,
    y: centre.y + Math.sin(angle) * radius,
  })
  const isIn = ({ left, top, right, bottom }: Bounds, { x, y }: Point): boolean =>
    x >= left && x <= right && y >= top && y <= bottom
  let first = angleOf(middle)
  let last = angleOf(middleOf(end))
  if (last <= first) last += fullTurn
  while (first < last && isIn(start, pointAt(first))) first += angleStep
  while (last > first && isIn(end, pointAt(last))) last -= angleStep
  const [fromPad, toPad] = padsOf(node, last - first)
  first += isReversed ? toPad : fromPad
  last -= isReversed ? fromPad : toPad
  if (last - first < angleStep) return
  if (!isFlat) return makeRingPart(node, { centre, radius, first, last, isReversed })
  const { shape } = node
  shape.x = centre.x - radius
  shape.y = centre.y - radius
  shape.setSize(2 * radius, 2 * radius)
  shape.type = 'path'
  const [from, swing] = isReversed ? [last, first - last] : [first, last - first]
  const begin = pointAt(from)
  shape.path = [
    { kind: 'move', x: begin.x - shape.x, y: begin.y - shape.y },
    { kind: 'arc', radius, start: from, swing },
  ]
}

/** A part of a ring. Angles are in radians, clockwise. */
interface RingPart {
  readonly centre: Point
  readonly radius: number
  readonly first: number
  readonly last: number
  /** Whether the connector leads from `last` to `first`. */
  readonly isReversed: boolean
}

/** Draws a part of a ring, with a tip at each end that has an arrow. */
function makeRingPart(node: CSmartArtPresNode, { centre, radius, first, last, isReversed }: RingPart): void {
  const { shape } = node
  const thickness = Math.min(lengthOf(node, ConstraintType.stemThick) || shape.height, radius)
  const size = 2 * radius + thickness
  const degrees = (angle: number): number => (angle * 180) / Math.PI
  const head = Math.min((headLength * thickness) / radius, (last - first) / 2)
  const { hasHeadArrow, hasTailArrow } = shape
  const [isFirstPointed, isLastPointed] = isReversed ? [hasTailArrow, hasHeadArrow] : [hasHeadArrow, hasTailArrow]
  const start = isFirstPointed ? first + head : first
  const end = isLastPointed ? last - head : last
  const isLeftArrow = isFirstPointed && !isLastPointed
  shape.type = isLeftArrow
    ? 'leftCircularArrow'
    : isFirstPointed
      ? 'leftRightCircularArrow'
      : isLastPointed
        ? 'circularArrow'
        : 'blockArc'
  shape.adjustments =
    shape.type === 'blockArc'
      ? new Map([
          [1, degrees(start)],
          [2, degrees(end)],
          [3, thickness / size],
        ])
      : new Map([
          [1, (shaft * thickness) / size],
          [2, degrees(head)],
          // The third adjustment is the end with the tip.
          [3, degrees(isLeftArrow ? start : end)],
          [4, degrees(isLeftArrow ? end : start)],
          [5, thickness / 2 / size],
        ])
  shape.x = centre.x - size / 2
  shape.y = centre.y - size / 2
  shape.setSize(size, size)
  shape.hasHeadArrow = shape.hasTailArrow = false
}

/** Returns the centre of a circle of nodes, which is the mean of their middles. */
function ringCentre(ring: readonly CSmartArtPresNode[]): Point {
  const middles = ring.map(({ shape }) => middleOf(shape.getBounds(false)))
  const sum = middles.reduce((all, { x, y }) => ({ x: all.x + x, y: all.y + y }), { x: 0, y: 0 })
  return { x: sum.x / (middles.length || 1), y: sum.y / (middles.length || 1) }
}
