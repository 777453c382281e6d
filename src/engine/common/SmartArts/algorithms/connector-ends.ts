/** Finds the shapes that a connector joins, and the points where it begins and ends. */
import type { Bounds } from '../../../word/text/layout/layout-records'
import type { Point } from '../../graphics/matrix-2d'
import { lengthOf } from '../layout/constraints'
import type { CSmartArtTreeNode } from '../layout/data-tree'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import { AlgorithmType, ConstraintType, ParameterId, PointType } from '../model/codes'
import { ConnectionSite as Site } from '../model/parameters'

/** Both ends of a connector, and the sites of the shapes at which it begins and ends. */
export interface Route {
  readonly from: Point
  readonly to: Point
  readonly fromSite: number
  readonly toSite: number
}

// Joined shapes

const mainShape = (node: CSmartArtPresNode): CSmartArtPresNode | undefined =>
  node.subtree.find(({ shape, type }) => shape.type !== undefined && type !== AlgorithmType.conn)

/**
 * Returns the shapes that a connector joins. It leads from its own node to the next one, or from the parent to its own
 * node. After the last node it leads to the first. A shape that doesn't exist is undefined.
 */
export function endsOf(
  node: CSmartArtPresNode,
): readonly [CSmartArtPresNode | undefined, CSmartArtPresNode | undefined] {
  const { data } = node
  const owner = data.owner ?? data
  const siblings = owner.parent?.children ?? []
  const isFromParent = data.point.type === PointType.parTrans
  const next = siblings[(siblings.indexOf(owner) + 1) % siblings.length]
  const [from, to] = isFromParent ? [owner.parent, owner] : [owner, next]
  if (!from || !to || from === to) return [undefined, undefined]
  return [shapeOf(node, from, ParameterId.srcNode), shapeOf(node, to, ParameterId.dstNode)]
}

/**
 * Returns the shape that represents a node of the data and is nearest to the connector, or undefined if there is none.
 */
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
export function chooseEndPoints(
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

export const middleOf = ({ left, top, right, bottom }: Bounds): Point => ({
  x: (left + right) / 2,
  y: (top + bottom) / 2,
})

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
export function shortened(node: CSmartArtPresNode, { from, to }: Route): readonly [Point, Point] {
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
 * Returns the distances between a connector and the shapes that it joins, in the unit of `length`. The constraints give
 * them as shares of `length`, the whole distance between the shapes.
 */
export function padsOf(node: CSmartArtPresNode, length: number): readonly [number, number] {
  const part = (type: ConstraintType): number => Math.min(Math.max(lengthOf(node, type), 0), 0.45) * length
  return [part(ConstraintType.begPad), part(ConstraintType.endPad)]
}
