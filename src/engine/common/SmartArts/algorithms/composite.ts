import { getTypeValue, innerLength, lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import { ConstraintType as Type } from '../model/codes'
import { contentOf, scaleContent, setNodeSize } from './areas'

/**
 * Sets the sizes of children for which both sides are given, so that they are known before the content of the children
 * is placed.
 */
export function prepareComposite(node: CSmartArtPresNode): void {
  for (const child of node.children) {
    for (const [size, start, end] of [
      [Type.w, Type.l, Type.r],
      [Type.h, Type.t, Type.b],
    ] as const) {
      const [from, to] = [getTypeValue(child, start), getTypeValue(child, end)]
      if (!child.values.has(size) && from !== undefined && to !== undefined) child.values.set(size, to - from)
    }
  }
}

/**
 * Returns where a node of the given length begins. This follows from the constraint for its start, middle or end, and
 * is 0 without any of them.
 */
function startOf(node: CSmartArtPresNode, length: number, [start, middle, end]: readonly [Type, Type, Type]): number {
  const [from, centre, to] = [getTypeValue(node, start), getTypeValue(node, middle), getTypeValue(node, end)]
  if (from !== undefined) return from
  if (centre !== undefined) return centre - length / 2
  return to === undefined ? 0 : to - length
}

/** Places the children where their own constraints say. */
export function layOutComposite(node: CSmartArtPresNode): void {
  const [width, height] = [lengthOf(node, Type.w), lengthOf(node, Type.h)]
  for (const child of contentOf(node)) {
    const { baseWidth, baseHeight, width: wide, height: high } = child.shape
    // A shape that the user has enlarged grows on all sides.
    child.shape.x = startOf(child, baseWidth, [Type.l, Type.ctrX, Type.r]) - (wide - baseWidth) / 2
    child.shape.y = startOf(child, baseHeight, [Type.t, Type.ctrY, Type.b]) - (high - baseHeight) / 2
  }
  // An area with its own proportions is centred.
  const [spareX, spareY] = [width - innerLength(node, Type.w), height - innerLength(node, Type.h)]
  for (const child of node.children) child.shape.moveBy(spareX / 2, spareY / 2)
  setNodeSize(node, width, height)
  const { shape } = node
  if (width > 0 && height > 0 && (shape.width !== width || shape.height !== height)) {
    scaleContent(node, shape.width / width, shape.height / height)
  }
}
