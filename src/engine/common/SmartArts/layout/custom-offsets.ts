import type { CSmartArtPresNode } from './presentation-tree'

interface Frame {
  readonly width: number
  readonly height: number
}

/**
 * Limits a movement so that the range from `start` to `end` stays between 0 and `length`. If the range is too long for
 * that, only one of its ends stays inside.
 */
function keptInside(movement: number, start: number, end: number, length: number): number {
  if (start + movement < 0) return -start
  return end + movement > length ? length - end : movement
}

/**
 * Moves and turns the shapes that the user has moved or turned by hand, and keeps them inside the diagram. Expects
 * positions that are measured from the diagram's corner.
 */
export function applyCustomOffsets(nodes: readonly CSmartArtPresNode[], { width, height }: Frame): void {
  for (const node of nodes) {
    const { shape, known } = node
    const { custLinFactNeighborX, custLinFactNeighborY, custLinFactX, custLinFactY, custAng } = known?.prSet ?? {}
    const dx = ((custLinFactNeighborX ?? 0) + (custLinFactX ?? 0)) * shape.baseWidth
    const dy = ((custLinFactNeighborY ?? 0) + (custLinFactY ?? 0)) * shape.baseHeight
    if (dx !== 0 || dy !== 0) {
      const { left, top, right, bottom } = shape.getBounds()
      const [x, y] = [keptInside(dx, left, right, width), keptInside(dy, top, bottom, height)]
      for (const { shape: moved } of node.subtree) moved.moveBy(x, y)
    }
    if (custAng) shape.rotation += custAng
  }
}
