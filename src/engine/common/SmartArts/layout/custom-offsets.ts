import type { CSmartArtPresNode } from './presentation-tree'

interface Frame {
  readonly width: number
  readonly height: number
}

/** A way that brings what lies between two places back between 0 and `length`; its start goes first. */
function keptInside(way: number, start: number, end: number, length: number): number {
  if (start + way < 0) return -start
  return end + way > length ? length - end : way
}

/**
 * Moves, turns and mirrors what the user has moved, turned and mirrored. All places are measured from the graphic by now, and nothing
 * leaves that.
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
      for (const { shape: moved } of node.subtree) moved.moveTo(x, y)
    }
    if (custAng) shape.rotation += custAng
  }
}
