import type { Bounds } from '../../../word/text/layout/layout-records'
import type { Point } from '../../graphics/matrix-2d'
import { groupBy } from '../../base/groups'
import { getTypeValue, lengthOf } from '../layout/constraints'
import type { CSmartArtTreeNode } from '../layout/data-tree'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import type { PathStep } from '../layout/shadow-shape'
import { AlgorithmType, ConstraintType, ParameterId, PointType } from '../model/codes'
import { ConnectionSite as Site, parameterWords } from '../model/parameters'
import { contentOf, takeSize } from './areas'

const { bendPt, connRout, dim, endSty, begSty } = parameterWords

/** Both ends of a connector, and the sites of the shapes at which it begins and ends. */
interface Route {
  readonly from: Point
  readonly to: Point
  readonly fromSite: number
  readonly toSite: number
}

/**
 * Draws the connectors between nodes, which must have their positions on the graphic. A connector with nothing to join
 * is invisible. Block arrows in the same node are all as long as the shortest of them.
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

// Joined shapes

const mainShape = (node: CSmartArtPresNode): CSmartArtPresNode | undefined =>
  node.subtree.find(({ shape, type }) => shape.type !== undefined && type !== AlgorithmType.conn)

/**
 * Returns the shapes that a connector joins. It leads from its own node to the next one, or from the parent to its own
 * node. After the last node it leads to the first. A shape that doesn't exist is undefined.
 */
function endsOf(node: CSmartArtPresNode): readonly [CSmartArtPresNode | undefined, CSmartArtPresNode | undefined] {
  const { data } = node
  const owner = data.owner ?? data
  const siblings = owner.parent?.children ?? []
  const isFromParent = data.point.type === PointType.parTrans
  const next = siblings[(siblings.indexOf(owner) + 1) % siblings.length]
  const [from, to] = isFromParent ? [owner.parent, owner] : [owner, next]
  if (!from || !to || from === to) return [undefined, undefined]
  return [shapeOf(node, from, ParameterId.srcNode), shapeOf(node, to, ParameterId.dstNode)]
}

/** Returns the shape that represents a point and is nearest to the connector, or undefined if there is none. */
function shapeOf(
  connector: CSmartArtPresNode,
  data: CSmartArtTreeNode,
  named: ParameterId,
): CSmartArtPresNode | undefined {
  const name = connector.parameter(named)
  for (let around = connector.parent; around; around = around.parent) {
    const candidates = around.subtree.filter(node => node.data === data && !node.isConnector)
    const found =
      candidates.find(node => node.name === name) ?? candidates.map(mainShape).find(shape => shape?.data === data)
    if (found) return mainShape(found) ?? found
  }
  return undefined
}

// Ends of a connector

const pointsOf = (node: CSmartArtPresNode, id: ParameterId): readonly number[] => {
  const sites = node.parameter(id)
  return Array.isArray(sites) && sites.length > 0 ? (sites as readonly number[]) : [Site.auto]
}

/** Returns the two sites that are nearest to each other, out of all that are allowed. */
function chooseEndPoints(
  node: CSmartArtPresNode,
  source: CSmartArtPresNode,
  target: CSmartArtPresNode,
): Route | undefined {
  let [best, shortest]: [Route | undefined, number] = [undefined, Infinity]
  const [start, end] = [outlineOf(source), outlineOf(target)]
  for (const fromSite of pointsOf(node, ParameterId.begPts)) {
    for (const toSite of pointsOf(node, ParameterId.endPts)) {
      const [from, to] = [siteOn(start, fromSite, middleOf(end)), siteOn(end, toSite, middleOf(start))]
      const distance = Math.hypot(to.x - from.x, to.y - from.y)
      if (distance < shortest) [best, shortest] = [{ from, to, fromSite, toSite }, distance]
    }
  }
  return best
}

const middleOf = ({ left, top, right, bottom }: Bounds): Point => ({ x: (left + right) / 2, y: (top + bottom) / 2 })

interface Outline extends Bounds {
  readonly isRound: boolean
}

const outlineOf = ({ shape }: CSmartArtPresNode): Outline => ({
  ...shape.getBounds(false),
  isRound: shape.type === 'ellipse',
})

function siteOn(bounds: Outline, site: number, other: Point): Point {
  const { left, top, right, bottom } = bounds
  const { x, y } = middleOf(bounds)
  switch (site) {
    case Site.bCtr:
      return { x, y: bottom }
    case Site.tCtr:
      return { x, y: top }
    case Site.midL:
      return { x: left, y }
    case Site.midR:
      return { x: right, y }
    case Site.bL:
      return { x: left, y: bottom }
    case Site.bR:
      return { x: right, y: bottom }
    case Site.tL:
      return { x: left, y: top }
    case Site.tR:
      return { x: right, y: top }
    case Site.ctr:
      return { x, y }
    default:
      return exitTowards(bounds, other)
  }
}

/** Returns where a line from the middle of the shape to another point leaves the shape. */
function exitTowards(bounds: Outline, other: Point): Point {
  const { x, y } = middleOf(bounds)
  const [dx, dy] = [other.x - x, other.y - y]
  // Distance of the other point, in halves of the width and height
  const [across, down] = [(2 * dx) / (bounds.right - bounds.left), (2 * dy) / (bounds.bottom - bounds.top)]
  const scale = 1 / (bounds.isRound ? Math.hypot(across, down) : Math.max(Math.abs(across), Math.abs(down)))
  return Number.isFinite(scale) ? { x: x + dx * scale, y: y + dy * scale } : { x, y }
}

/** Returns the ends of a connector, with some distance from the shapes that it joins. */
function shortened(node: CSmartArtPresNode, { from, to }: Route): readonly [Point, Point] {
  const length = Math.hypot(to.x - from.x, to.y - from.y)
  if (length === 0) return [from, to]
  const [before, behind] = padsOf(node, length)
  const [dx, dy] = [(to.x - from.x) / length, (to.y - from.y) / length]
  return [
    { x: from.x + dx * before, y: from.y + dy * before },
    { x: to.x - dx * behind, y: to.y - dy * behind },
  ]
}

/**
 * Returns the distances between a connector and the shapes that it joins, in mm. The constraints give them as a share
 * of the whole length.
 */
function padsOf(node: CSmartArtPresNode, length: number): readonly [number, number] {
  const part = (type: ConstraintType): number => Math.min(Math.max(lengthOf(node, type), 0), 0.45) * length
  return [part(ConstraintType.begPad), part(ConstraintType.endPad)]
}

// Paths and arrows

/**
 * Returns the corners of a connector that begins and ends at right angles. It turns halfway, or at the distance
 * `bendDist` from one of its ends.
 */
function bendPoints(node: CSmartArtPresNode, { from, to, fromSite }: Route): readonly Point[] {
  const isAcross = fromSite === Site.midL || fromSite === Site.midR
  if (isAcross ? from.y === to.y : from.x === to.x) return []
  const distance = node.parent && getTypeValue(node.parent, ConstraintType.bendDist)
  const isAtBeginning = node.parameter(ParameterId.bendPt) === bendPt.beg
  const turn = (start: number, end: number): number => {
    if (distance === undefined) return (start + end) / 2
    const way = Math.min(Math.max(distance, 0), Math.abs(end - start)) * Math.sign(end - start)
    return isAtBeginning ? start + way : end - way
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
  takeSize(node, length, thickness)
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
 * Draws a connector along the circle of the nodes, from where the circle leaves `source` to where it enters `target`. It
 * is a line if `isFlat` is set, and otherwise a part of a ring.
 */
function makeArc(node: CSmartArtPresNode, source: CSmartArtPresNode, target: CSmartArtPresNode, isFlat: boolean): void {
  const ring = node.parent ? contentOf(node.parent) : []
  const centre = ringCentre(ring)
  const span = node.parent?.parameter(ParameterId.spanAng)
  // The angles are calculated clockwise, also if the nodes follow each other in the other direction.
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
