/*
 * Arranges the children of a node in rows or columns that hold the same number of children each,
 * apart from a possibly shorter last one. Children are first measured along and across their line,
 * so that both directions share one calculation until the lines are placed. The number per line
 * depends on the node's own size, which must therefore be set before that number is chosen.
 * Fitting to the parent comes last, when the shapes have their coordinates.
 */
import { lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import { ConstraintType, ParameterId } from '../model/codes'
import { parameterWords } from '../model/parameters'
import { fitToParent, isBetween, setNodeSize } from './areas'

const { bkpt, contDir, flowDir, grDir, off } = parameterWords

/** A child in a row, with its size along the row and across it. */
interface Item {
  readonly node: CSmartArtPresNode
  readonly length: number
  readonly depth: number
  /** Length of the space or connector between this child and the previous one. */
  readonly gap: number
}

interface Line {
  readonly items: readonly Item[]
  readonly length: number
  readonly depth: number
}

/**
 * Places children in rows or columns. If the definition doesn't specify the number of children in each, the number that
 * makes the children largest is used.
 */
export function layOutSnake(node: CSmartArtPresNode): void {
  const isColumns = node.parameter(ParameterId.flowDir) === flowDir.col
  const items = itemsOf(node, isColumns)
  const spacing = lengthOf(node, ConstraintType.sp)
  setNodeSize(node, lengthOf(node, ConstraintType.w), lengthOf(node, ConstraintType.h))
  const { width, height } = node.shape
  const [length, depth] = isColumns ? [height, width] : [width, height]
  const lines = linesOf(items, nodesPerLine(node, items, { length, depth, spacing }))
  placeLines(node, lines, isColumns, spacing)
  fitToParent(node)
}

function itemsOf({ children }: CSmartArtPresNode, isColumns: boolean): readonly Item[] {
  const items: Item[] = []
  let gap = 0
  for (const node of children) {
    const { width, height } = node.shape
    const [length, depth] = isColumns ? [height, width] : [width, height]
    // Consecutive children in between add up to one gap and get no item. A gap after the last item
    // is dropped, because no later item takes it.
    if (isBetween(node)) gap += length
    else {
      items.push({ node, length, depth, gap })
      gap = 0
    }
  }
  return items
}

/** Divides children into lines of `count` each. The gap before the first child of a line is left out. */
function linesOf(items: readonly Item[], count: number): readonly Line[] {
  const lines: Line[] = []
  // The step must be at least 1 for the loop to advance. Without items the loop doesn't run, so
  // the NaN that balancing an empty list yields is never added.
  for (let start = 0; start < items.length; start += count) {
    const lineItems = items.slice(start, start + count)
    const length = lineItems.reduce((sum, item, index) => sum + item.length + (index > 0 ? item.gap : 0), 0)
    lines.push({ items: lineItems, length, depth: Math.max(...lineItems.map(({ depth }) => depth)) })
  }
  return lines
}

interface Room {
  readonly length: number
  readonly depth: number
  readonly spacing: number
}

function nodesPerLine(node: CSmartArtPresNode, items: readonly Item[], room: Room): number {
  const breakPoint = node.parameter(ParameterId.bkpt)
  const fixed = node.parameter(ParameterId.bkPtFixedVal)
  // A fraction is rounded down, so 2.7 gives 2. A missing number or one below 1 leads to the
  // search below.
  if (breakPoint === bkpt.fixed && typeof fixed === 'number' && fixed >= 1) return Math.floor(fixed)
  let [best, bestScale] = [1, 0]
  for (let count = 1; count <= items.length; count++) {
    const lines = linesOf(items, count)
    const length = Math.max(...lines.map(line => line.length))
    const depth = lines.reduce((sum, line) => sum + line.depth + room.spacing, -room.spacing)
    const scale = Math.min(room.length / length, room.depth / depth)
    // For four items of 10 × 10 without gaps in a room of 40 × 20, counts 1 to 4 give the scales
    // 0.5, 1, 1 and 1, so 2 wins. The factor keeps the smaller count when scales differ only by
    // rounding.
    if (scale > bestScale * 1.000001) [best, bestScale] = [count, scale]
  }
  // Balancing keeps the number of lines but evens them out: 6 items at 5 per line need 2 lines, so
  // each gets 3.
  return breakPoint === bkpt.bal ? Math.ceil(items.length / Math.ceil(items.length / best)) : best
}

function placeLines(node: CSmartArtPresNode, lines: readonly Line[], isColumns: boolean, spacing: number): void {
  const corner = node.parameter(ParameterId.grDir) ?? grDir.tL
  const [isFromRight, isFromBottom] = [
    corner === grDir.tR || corner === grDir.bR,
    corner === grDir.bL || corner === grDir.bR,
  ]
  // The corner is given in page directions. In columns the items run vertically, so the two flags
  // swap roles.
  const [isLineBackwards, areLinesBackwards] = isColumns ? [isFromBottom, isFromRight] : [isFromRight, isFromBottom]
  const turns = node.parameter(ParameterId.contDir) === contDir.revDir
  const startsLikeOthers = node.parameter(ParameterId.off) === off.off
  const longest = Math.max(0, ...lines.map(({ length }) => length))
  const whole = lines.reduce((sum, { depth }) => sum + depth + spacing, -spacing)
  let across = 0
  lines.forEach((line, index) => {
    const isBackwards = isLineBackwards !== (turns && index % 2 === 1)
    let along = startsLikeOthers ? 0 : (longest - line.length) / 2
    line.items.forEach(({ node: { shape }, length, depth, gap }, itemIndex) => {
      if (itemIndex > 0) along += gap
      // Mirrors the place within the longest line: if that is 30 long, an item of length 10 at 0
      // moves to 20.
      const start = isBackwards ? longest - along - length : along
      const line0 = across + (line.depth - depth) / 2
      const top = areLinesBackwards ? whole - line0 - depth : line0
      shape.x = isColumns ? top : start
      shape.y = isColumns ? start : top
      along += length
    })
    across += line.depth + spacing
  })
}
