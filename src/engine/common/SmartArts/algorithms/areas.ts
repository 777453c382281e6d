/**
 * Common functions of the layout algorithms. Positions of children are relative to the upper left corner of their node.
 */
import { emuPerMillimetre } from '../../base/constants/units'
import type { Bounds } from '../../../word/text/layout/layout-records'
import { lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import { unionOf } from '../layout/shadow-shape'
import { AlgorithmType, ConstraintType, ParameterId } from '../model/codes'
import { parameterWords } from '../model/parameters'

const { horzAlign, vertAlign } = parameterWords

/** Places the children of a node, whose sizes are known, and sets the size of the node itself. */
export type Algorithm = (node: CSmartArtPresNode) => void

/** Returns the children that take up space. Connectors are placed after all other nodes. */
export function contentOf({ children }: CSmartArtPresNode): readonly CSmartArtPresNode[] {
  return children.filter(child => !child.isConnector)
}

/** Whether the size of a node is fixed before anything is placed in it. Other nodes are as large as their content. */
export function hasArea({ parent }: CSmartArtPresNode): boolean {
  return !parent || parent.type === AlgorithmType.composite
}

/** Sets the size of a node as given by its constraints, with the changes that the user has made. */
export function setNodeSize({ shape, known }: CSmartArtPresNode, width: number, height: number): void {
  const { custSzX, custSzY, custScaleX, custScaleY } = known?.prSet ?? {}
  shape.setSize(width, height)
  shape.width = (custSzX ? custSzX / emuPerMillimetre : width) * (custScaleX || 1)
  shape.height = (custSzY ? custSzY / emuPerMillimetre : height) * (custScaleY || 1)
}

/** Whether the node is only between others, as a connector or as empty space. */
export function isBetween({ type }: CSmartArtPresNode): boolean {
  return type === AlgorithmType.conn || type === AlgorithmType.sp
}

/** Returns the box around all content of a node, or undefined if nothing in it has a size. */
function boundsFromChildren(node: CSmartArtPresNode): Bounds | undefined {
  const shapes = contentOf(node).map(({ shape }) => shape)
  return unionOf(shapes.filter(({ width, height }) => width > 0 || height > 0).map(shape => shape.getBounds(false)))
}

/** Scales everything in a node, but not the node itself. */
export function scaleContent({ children }: CSmartArtPresNode, x: number, y: number): void {
  for (const child of children) {
    child.shape.scale(x, y)
    scaleContent(child, x, y)
  }
}

function moveContent({ children }: CSmartArtPresNode, dx: number, dy: number): void {
  for (const { shape } of children) shape.moveBy(dx, dy)
}

/** Aligns the content of a node within the node. */
function alignContent(node: CSmartArtPresNode, { left, top, right, bottom }: Bounds): void {
  const { width, height } = node.shape
  const across = node.parameter(ParameterId.horzAlign) ?? horzAlign.ctr
  const down = node.parameter(ParameterId.vertAlign) ?? vertAlign.mid
  const dx =
    across === horzAlign.none
      ? 0
      : across === horzAlign.l
        ? -left
        : across === horzAlign.r
          ? width - right
          : (width - left - right) / 2
  const dy =
    down === vertAlign.none
      ? 0
      : down === vertAlign.t
        ? -top
        : down === vertAlign.b
          ? height - bottom
          : (height - top - bottom) / 2
  moveContent(node, dx, dy)
}

export interface Scale {
  readonly x: number
  readonly y: number
}

/** Returns the scale at which content that is too large fits in, the same for both directions. */
export function uniformScale(width: number, height: number, area: CSmartArtPresNode['shape']): Scale {
  const scale = Math.min(1, area.width / width, area.height / height)
  return Number.isFinite(scale) ? { x: scale, y: scale } : { x: 1, y: 1 }
}

/**
 * Finishes the work of an algorithm. In a node with a fixed size, the content is scaled and aligned. Other nodes become
 * as large as their content.
 */
export function fitToParent(node: CSmartArtPresNode, scaleFor: typeof uniformScale = uniformScale): void {
  const { shape } = node
  const bounds = boundsFromChildren(node)
  setNodeSize(node, lengthOf(node, ConstraintType.w), lengthOf(node, ConstraintType.h))
  if (!bounds) {
    if (!hasArea(node)) shape.setSize(0, 0)
    return
  }
  const { left, top, right, bottom } = bounds
  if (!hasArea(node)) {
    moveContent(node, -left, -top)
    shape.setSize(right - left, bottom - top)
    return
  }
  const { x, y } = scaleFor(right - left, bottom - top, shape)
  if (x !== 1 || y !== 1) scaleContent(node, x, y)
  alignContent(node, boundsFromChildren(node) ?? bounds)
}
