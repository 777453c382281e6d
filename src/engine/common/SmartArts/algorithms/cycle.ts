import { lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import type { CSmartArtShadowShape } from '../layout/shadow-shape'
import { ConstraintType, ParameterId } from '../model/codes'
import { parameterWords } from '../model/parameters'
import { contentOf, fitToParent } from './areas'

const { ctrShpMap, rotPath } = parameterWords
const radiansPerDegree = Math.PI / 180
const fullTurn = 360

/**
 * Returns the direction of the first node on a circle and the angle between nodes, in radians, clockwise from the
 * right.
 */
function initAngles(node: CSmartArtPresNode, count: number): { readonly start: number; readonly step: number } {
  const numberOf = (id: number, fallback: number): number => {
    const value = node.parameter(id)
    return typeof value === 'number' ? value : fallback
  }
  const span = numberOf(ParameterId.spanAng, fullTurn)
  const parts = Math.abs(span) === fullTurn ? count : count - 1
  // 0 degrees is at the top.
  const start = numberOf(ParameterId.stAng, 0) * radiansPerDegree - Math.PI / 2
  return { start, step: parts > 0 ? (span / parts) * radiansPerDegree : 0 }
}

/** Places nodes on a circle, optionally with the first one in the middle. */
export function layOutCycle(node: CSmartArtPresNode): void {
  const content = contentOf(node)
  const hasCentre = node.parameter(ParameterId.ctrShpMap) === ctrShpMap.fNode
  const centre = hasCentre ? content[0] : undefined
  const ring = hasCentre ? content.slice(1) : content
  const { start, step } = initAngles(node, ring.length)
  const radius = radiusFor(
    node,
    ring.map(({ shape }) => shape),
    centre?.shape,
    { start, step },
  )
  if (centre) centreAt(centre.shape, 0, 0)
  ring.forEach((child, index) => {
    const { custRadScaleRad, custRadScaleInc = 0 } = child.known?.prSet ?? {}
    const angle = start + (index + custRadScaleInc) * step
    const distance = radius * (custRadScaleRad || 1)
    centreAt(child.shape, Math.cos(angle) * distance, Math.sin(angle) * distance)
    if (node.parameter(ParameterId.rotPath) === rotPath.alongPath) child.shape.rotation = angle + Math.PI / 2
  })
  fitToParent(node)
}

function centreAt(shape: CSmartArtShadowShape, x: number, y: number): void {
  shape.x = x - shape.width / 2
  shape.y = y - shape.height / 2
}

/**
 * Returns the given radius, or otherwise the smallest one at which nodes keep their distance from each other and from
 * the middle.
 */
function radiusFor(
  node: CSmartArtPresNode,
  ring: readonly CSmartArtShadowShape[],
  centre: CSmartArtShadowShape | undefined,
  { start, step }: { readonly start: number; readonly step: number },
): number {
  const diameter = node.values.get(ConstraintType.diam)
  if (diameter !== undefined) return diameter / 2
  const spacing = lengthOf(node, ConstraintType.sibSp)
  const toCentre = lengthOf(node, ConstraintType.sp) || spacing
  let radius = 0
  ring.forEach((shape, index) => {
    const angle = start + index * step
    const [x, y] = [Math.cos(angle), Math.sin(angle)]
    if (centre) radius = Math.max(radius, distanceFor(shape, centre, x, y, toCentre))
    const next = ring[(index + 1) % ring.length]
    if (!next || next === shape) return
    const [nextX, nextY] = [Math.cos(angle + step), Math.sin(angle + step)]
    radius = Math.max(radius, distanceFor(shape, next, nextX - x, nextY - y, spacing))
  })
  return radius
}

/**
 * Returns the factor by which to multiply the vector (x, y), so that two boxes whose centres are that far apart have
 * `spacing` between them.
 */
function distanceFor(
  one: CSmartArtShadowShape,
  other: CSmartArtShadowShape,
  x: number,
  y: number,
  spacing: number,
): number {
  const across = ((one.width + other.width) / 2 + spacing) / Math.abs(x)
  const down = ((one.height + other.height) / 2 + spacing) / Math.abs(y)
  const distance = Math.min(across, down)
  return Number.isFinite(distance) ? distance : 0
}
