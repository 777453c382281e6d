import type { CSmartArtPresNode } from '../layout/presentation-tree'
import type { CSmartArtShadowShape } from '../layout/shadow-shape'
import { ParameterId } from '../model/codes'
import { parameterWords } from '../model/parameters'
import { fitToParent, uniformScale, type Scale } from './areas'

const { linDir, nodeHorzAlign, nodeVertAlign } = parameterWords

/** Places the children of a node one after the other. */
export function layOutLinear(node: CSmartArtPresNode): void {
  const direction = node.parameter(ParameterId.linDir) ?? linDir.fromL
  const isVertical = direction === linDir.fromT || direction === linDir.fromB
  const isBackwards = direction === linDir.fromR || direction === linDir.fromB
  const children = isBackwards ? node.children.toReversed() : node.children
  const across = Math.max(0, ...children.map(({ shape }) => (isVertical ? shape.width : shape.height)))
  let position = 0
  for (const child of children) {
    const { shape } = child
    if (isVertical) {
      shape.x =
        (across - shape.width) * shareOf(node.parameter(ParameterId.nodeHorzAlign), nodeHorzAlign.l, nodeHorzAlign.r)
      shape.y = position
      position += shape.height
    } else {
      shape.x = position
      shape.y =
        (across - shape.height) * shareOf(node.parameter(ParameterId.nodeVertAlign), nodeVertAlign.t, nodeVertAlign.b)
      position += shape.width
    }
  }
  fitToParent(node, (width, height, area) => scaleOf(node, width, height, area))
}

/** Returns the share of the free space that is before the child. */
function shareOf(alignment: unknown, start: number, end: number): number {
  return alignment === start ? 0 : alignment === end ? 1 : 0.5
}

/**
 * Returns the scale at which children that are too large fit into an area. It is the same in both directions if the
 * width and height of any child depend on each other.
 */
function scaleOf({ children }: CSmartArtPresNode, width: number, height: number, area: CSmartArtShadowShape): Scale {
  if (children.some(child => child.hasAspectRatio)) return uniformScale(width, height, area)
  const [x, y] = [Math.min(1, area.width / width), Math.min(1, area.height / height)]
  return { x: Number.isFinite(x) ? x : 1, y: Number.isFinite(y) ? y : 1 }
}
