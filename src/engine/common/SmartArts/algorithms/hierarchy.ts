import type { Bounds } from '../../../word/text/layout/layout-records'
import { lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import { AlgorithmType, ConstraintType, ParameterId, PointType } from '../model/codes'
import { parameterWords } from '../model/parameters'
import { contentOf, fitToParent } from './areas'

const { chAlign, hierAlign, linDir } = parameterWords

const isSideways = (direction: unknown): boolean => direction === linDir.fromL || direction === linDir.fromR
const isBackwards = (direction: unknown): boolean => direction === linDir.fromR || direction === linDir.fromB

/** Places the children of a parent in a row or column, or in two of them side by side. */
export function layOutHierarchyChildren(node: CSmartArtPresNode): void {
  const direction = node.parameter(ParameterId.linDir) ?? linDir.fromL
  const second = node.parameter(ParameterId.secLinDir)
  const children = contentOf(node)
  const spacing = lengthOf(node, ConstraintType.sibSp)
  const alignment = node.parameter(ParameterId.chAlign)
  if (second === undefined) {
    stack(isBackwards(direction) ? children.toReversed() : children, isSideways(direction), spacing, alignment)
  } else {
    const pairs = children.flatMap((_, index) => (index % 2 === 0 ? [children.slice(index, index + 2)] : []))
    const inOrder = isBackwards(second) ? pairs.toReversed() : pairs
    const between = lengthOf(node, ConstraintType.secSibSp) || spacing
    twoColumns(inOrder, { isRows: isSideways(second), isFirstBehind: isBackwards(direction) }, spacing, between)
  }
  fitToParent(node)
}

/**
 * Places children one after the other, aligned at the side that `chAlign` names, or otherwise at their start. The
 * descendants of a child can extend over or under its neighbours if there is room.
 */
function stack(children: readonly CSmartArtPresNode[], isRow: boolean, spacing: number, alignment: unknown): void {
  const across = Math.max(0, ...children.map(({ shape }) => (isRow ? shape.height : shape.width)))
  const filled: Lane[] = []
  for (const child of children) {
    const { shape } = child
    const room = across - (isRow ? shape.height : shape.width)
    const aside = alignment === (isRow ? chAlign.b : chAlign.r) ? room : 0
    const lanes = lanesOf(child, isRow, aside)
    const position = Math.max(0, ...lanes.map(lane => distancePast(filled, lane, spacing)))
    shape.x = isRow ? position : aside
    shape.y = isRow ? aside : position
    for (const lane of lanes) fill(filled, { ...lane, start: lane.start + position, end: lane.end + position })
  }
}

/**
 * Occupied part of a strip along a row of children. `from` and `to` are the sides of the strip, `start` and `end` are
 * positions along it.
 */
interface Lane {
  readonly from: number
  readonly to: number
  readonly start: number
  readonly end: number
}

/**
 * Returns the strips that a subtree occupies, relative to its own start and to the side of the row. Boxes in the same
 * strip are combined.
 */
function lanesOf(node: CSmartArtPresNode, isRow: boolean, aside: number): readonly Lane[] {
  const lanes: Lane[] = []
  const visit = (descendant: CSmartArtPresNode, x: number, y: number): void => {
    const content = contentOf(descendant)
    if (content.length > 0) {
      for (const child of content) visit(child, x + child.shape.x, y + child.shape.y)
      return
    }
    const { width, height } = descendant.shape
    if (width <= 0 && height <= 0) return
    const [start, from] = isRow ? [x, y] : [y, x]
    const [length, depth] = isRow ? [width, height] : [height, width]
    fill(lanes, { from: from + aside, to: from + aside + depth, start, end: start + length })
  }
  visit(node, 0, 0)
  return lanes
}

/** Largest difference between the sides of equal strips, in mm. */
const sameStrip = 1e-6

function fill(lanes: Lane[], lane: Lane): void {
  const index = lanes.findIndex(
    ({ from, to }) => Math.abs(from - lane.from) < sameStrip && Math.abs(to - lane.to) < sameStrip,
  )
  const known = lanes[index]
  if (!known) lanes.push(lane)
  else lanes[index] = { ...known, start: Math.min(known.start, lane.start), end: Math.max(known.end, lane.end) }
}

/** Returns how far a box must move to keep its distance from everything in its way. */
function distancePast(filled: readonly Lane[], { from, to, start }: Lane, spacing: number): number {
  const inTheWay = filled.filter(lane => lane.from < to - sameStrip && lane.to > from + sameStrip)
  return Math.max(0, ...inTheWay.map(({ end }) => end + spacing - start))
}

interface PairDirection {
  /** Whether the pairs form two rows instead of two columns. */
  readonly isRows: boolean
  /** Whether the first child of each pair is on the right or at the bottom. */
  readonly isFirstBehind: boolean
}

/** Places pairs of children side by side, in two columns or rows that are aligned towards each other. */
function twoColumns(
  pairs: readonly (readonly CSmartArtPresNode[])[],
  { isRows, isFirstBehind }: PairDirection,
  spacing: number,
  between: number,
): void {
  const depthOf = ({ shape }: CSmartArtPresNode): number => (isRows ? shape.height : shape.width)
  const front = isFirstBehind ? 1 : 0
  const frontDepth = Math.max(0, ...pairs.flatMap(pair => pair[front] ?? []).map(depthOf))
  let position = 0
  for (const pair of pairs) {
    pair.forEach((child, column) => {
      const aside = column === front ? frontDepth - depthOf(child) : frontDepth + between
      child.shape.x = isRows ? position : aside
      child.shape.y = isRows ? aside : position
    })
    position += Math.max(...pair.map(({ shape }) => (isRows ? shape.width : shape.height))) + spacing
  }
}

type Side = 'top' | 'bottom' | 'left' | 'right'

/** Side of its children on which a root is placed, and its position along that side. */
const rootSides: ReadonlyMap<unknown, readonly [side: Side, along: 'start' | 'end' | 'children' | 'all']> = new Map([
  [hierAlign.tL, ['top', 'start']],
  [hierAlign.tR, ['top', 'end']],
  [hierAlign.tCtrCh, ['top', 'children']],
  [hierAlign.tCtrDes, ['top', 'all']],
  [hierAlign.bL, ['bottom', 'start']],
  [hierAlign.bR, ['bottom', 'end']],
  [hierAlign.bCtrCh, ['bottom', 'children']],
  [hierAlign.bCtrDes, ['bottom', 'all']],
  [hierAlign.lT, ['left', 'start']],
  [hierAlign.lB, ['left', 'end']],
  [hierAlign.lCtrCh, ['left', 'children']],
  [hierAlign.lCtrDes, ['left', 'all']],
  [hierAlign.rT, ['right', 'start']],
  [hierAlign.rB, ['right', 'end']],
  [hierAlign.rCtrCh, ['right', 'children']],
  [hierAlign.rCtrDes, ['right', 'all']],
])

/**
 * Places a root beside everything below it. The first child of the node is the root, and the others contain the root's
 * children.
 */
export function layOutHierarchyRoot(node: CSmartArtPresNode): void {
  const [root, ...groups] = contentOf(node)
  const filled = groups
    .filter(({ shape }) => shape.width > 0 || shape.height > 0)
    .toSorted((a, b) => Number(isOfAssistants(b)) - Number(isOfAssistants(a)))
  if (root && filled.length > 0) {
    const [side, along] = rootSides.get(node.parameter(ParameterId.hierAlign) ?? hierAlign.tCtrDes) ?? ['top', 'all']
    const isRow = side === 'top' || side === 'bottom'
    let position = 0
    for (const { shape } of filled) {
      shape.x = isRow ? 0 : position
      shape.y = isRow ? position : 0
      position += isRow ? shape.height : shape.width
    }
    const hasColumns = filled.some(group => group.parameter(ParameterId.secLinDir) !== undefined)
    const offset = hasColumns ? 0 : offsetOf(node, root, side, along)
    placeRoot(root, filled, { side, along }, lengthOf(node, ConstraintType.sp), offset)
  }
  fitToParent(node)
}

/**
 * Whether a group only contains assistants. These are placed between a root and its other children, wherever the
 * definition lists them.
 */
function isOfAssistants(group: CSmartArtPresNode): boolean {
  const content = contentOf(group)
  return content.length > 0 && content.every(({ data }) => data.point.type === PointType.asst)
}

/** Returns how far the root moves along its side, calculated as a share of its own size. */
function offsetOf(node: CSmartArtPresNode, { shape }: CSmartArtPresNode, side: Side, along: string): number {
  const part = lengthOf(node, ConstraintType.alignOff)
  const length = side === 'top' || side === 'bottom' ? shape.width : shape.height
  return along === 'start' ? part * length : along === 'end' ? -part * length : 0
}

function placeRoot(
  { shape }: CSmartArtPresNode,
  groups: readonly CSmartArtPresNode[],
  { side, along }: { readonly side: Side; readonly along: string },
  spacing: number,
  offset: number,
): void {
  const whole = groups.map(group => group.shape.getBounds()).reduce(around)
  const { left, top, right, bottom } = along === 'children' ? (boundsOfRoots(groups) ?? whole) : whole
  const positionWithin = (start: number, end: number, length: number): number =>
    offset + (along === 'start' ? start : along === 'end' ? end - length : (start + end - length) / 2)
  if (side === 'top' || side === 'bottom') {
    shape.x = positionWithin(left, right, shape.width)
    shape.y = side === 'top' ? whole.top - spacing - shape.height : whole.bottom + spacing
  } else {
    shape.y = positionWithin(top, bottom, shape.height)
    shape.x = side === 'left' ? whole.left - spacing - shape.width : whole.right + spacing
  }
}

function around(a: Bounds, b: Bounds): Bounds {
  return {
    left: Math.min(a.left, b.left),
    top: Math.min(a.top, b.top),
    right: Math.max(a.right, b.right),
    bottom: Math.max(a.bottom, b.bottom),
  }
}

/**
 * Returns the box around the children themselves, without anything below them, or undefined if there are no children.
 */
function boundsOfRoots(groups: readonly CSmartArtPresNode[]): Bounds | undefined {
  const boxes = groups.flatMap(group =>
    contentOf(group).map(child => {
      const root = child.type === AlgorithmType.hierRoot ? contentOf(child)[0] : undefined
      const { left, top, right, bottom } = (root ?? child).shape.getBounds()
      const [x, y] = root
        ? [group.shape.x + child.shape.x, group.shape.y + child.shape.y]
        : [group.shape.x, group.shape.y]
      return { left: left + x, top: top + y, right: right + x, bottom: bottom + y }
    }),
  )
  return boxes.length > 0 ? boxes.reduce(around) : undefined
}
