import { AxisType, ElementType, PointType } from '../model/codes'
import type { CSmartArtPoint } from '../model/data-model'
import type { CSmartArtIterationAttrs } from '../model/layout-definition'
import type { ChildEntry, RelationMaps } from '../relation-maps'

/** A point of the diagram's data and its place in the tree. The document point has depth 0. */
export class CSmartArtTreeNode {
  readonly point: Readonly<CSmartArtPoint>
  readonly depth: number
  readonly parent: CSmartArtTreeNode | undefined
  readonly children: CSmartArtTreeNode[] = []
  /** Transition between the parent and this point. */
  parTrans: CSmartArtTreeNode | undefined = undefined
  /** Transition between this point and its next sibling. */
  sibTrans: CSmartArtTreeNode | undefined = undefined
  /** Point to which a transition belongs. Undefined for all other points. */
  readonly owner: CSmartArtTreeNode | undefined
  /** Whether this is the transition after the last sibling, which leads to no other point. */
  isLastSibTrans = false
  /** Index among the children of the parent. For a transition, the index of the point to which it belongs. */
  readonly index: number

  constructor(
    point: Readonly<CSmartArtPoint>,
    depth: number,
    { parent, owner }: { readonly parent?: CSmartArtTreeNode; readonly owner?: CSmartArtTreeNode } = {},
  ) {
    this.point = point
    this.depth = depth
    this.parent = parent
    this.owner = owner
    this.index = owner?.index ?? parent?.children.length ?? 0
  }

  /**
   * Returns this node or the one of its transitions that the filter selects, or undefined if the filter excludes it.
   */
  filterByPointType(filter: ElementType): CSmartArtTreeNode | undefined {
    const { type = PointType.node } = this.point
    switch (filter) {
      case ElementType.node:
        return type === PointType.node || type === PointType.asst ? this : undefined
      case ElementType.asst:
        return type === PointType.asst ? this : undefined
      case ElementType.nonAsst:
        return type === PointType.asst ? undefined : this
      case ElementType.doc:
        return type === PointType.doc ? this : undefined
      case ElementType.parTrans:
        return type === PointType.parTrans ? this : this.parTrans
      case ElementType.sibTrans:
        return type === PointType.sibTrans ? this : this.sibTrans
      case ElementType.norm:
      case ElementType.nonNorm:
      case ElementType.pres:
        return undefined
      default:
        return this
    }
  }
}

/** Counts the nodes that the iterations of a diagram look at, because nested loops could look at them endlessly. */
export class SelectionWork {
  private count = 0

  /** Whether this is more than any useful diagram needs. */
  get isTooMuch(): boolean {
    return this.count > mostWork
  }

  add(count: number): void {
    this.count += count
  }
}

const mostWork = 10_000_000

function nodesOnAxis(from: CSmartArtTreeNode, axis: AxisType, filter: ElementType): readonly CSmartArtTreeNode[] {
  // Transitions have the same place in the tree as the point that they belong to.
  const node = from.owner ?? from
  const siblings = node.parent?.children ?? [node]
  const { index } = node
  switch (axis) {
    case AxisType.self:
      return [from]
    case AxisType.ch:
      return from.children
    case AxisType.des:
      return descendantsOf(from)
    case AxisType.desOrSelf:
      return [from, ...descendantsOf(from)]
    case AxisType.par:
      return node.parent ? [node.parent] : []
    case AxisType.ancst:
      return ancestorsOf(node)
    case AxisType.ancstOrSelf:
      return [from, ...ancestorsOf(node)]
    case AxisType.root:
      return [ancestorsOf(node).at(-1) ?? node]
    case AxisType.followSib:
      // A point's own transitions, before and after it, count as siblings too.
      return siblings.slice(filter === ElementType.sibTrans ? index : index + 1)
    case AxisType.precedSib:
      return siblings.slice(0, filter === ElementType.parTrans ? index + 1 : index)
    default:
      return []
  }
}

function descendantsOf({ children }: CSmartArtTreeNode): readonly CSmartArtTreeNode[] {
  return children.flatMap(child => [child, ...descendantsOf(child)])
}

function ancestorsOf({ parent }: CSmartArtTreeNode): readonly CSmartArtTreeNode[] {
  return parent ? [parent, ...ancestorsOf(parent)] : []
}

const deepest = 64

/**
 * Builds the tree of points, or returns undefined if there is no document point. Points in a circular relation are
 * added only once.
 */
export function buildDataTree({ points, parOf }: RelationMaps): CSmartArtTreeNode | undefined {
  const root = [...points.values()].find(({ type }) => type === PointType.doc)
  if (!root) return undefined
  const tree = new CSmartArtTreeNode(root, 0)
  const met = new Set([root.modelId])
  const queue = [tree]
  for (const parent of queue) {
    if (parent.depth >= deepest) continue
    for (const entry of parOf.get(parent.point.modelId ?? '') ?? []) {
      if (met.has(entry.point.modelId)) continue
      met.add(entry.point.modelId)
      const child = createChild(parent, entry)
      parent.children.push(child)
      queue.push(child)
    }
    const { sibTrans } = parent.children.at(-1) ?? {}
    if (sibTrans) sibTrans.isLastSibTrans = true
  }
  return tree
}

function createChild(parent: CSmartArtTreeNode, { point, parTrans, sibTrans }: ChildEntry): CSmartArtTreeNode {
  const depth = parent.depth + 1
  const node = new CSmartArtTreeNode(point, depth, { parent })
  node.parTrans = parTrans && new CSmartArtTreeNode(parTrans, depth, { parent, owner: node })
  node.sibTrans = sibTrans && new CSmartArtTreeNode(sibTrans, depth, { parent, owner: node })
  return node
}

const mostSelected = 5_000

/** Attributes of an iteration, without its name. */
type Iteration = Pick<CSmartArtIterationAttrs, 'axis' | 'ptType' | 'st' | 'cnt' | 'step' | 'hideLastTrans'>

/**
 * Returns the nodes that an iteration selects, beginning at `from` and following one axis after the other. Ends early
 * if `work` is too much.
 */
export function collectIterationPoints(
  { axis: axes = [], ptType = [], st = [], cnt = [], step = [], hideLastTrans = [] }: Readonly<Iteration>,
  from: CSmartArtTreeNode,
  work = new SelectionWork(),
): readonly CSmartArtTreeNode[] {
  if (axes.length === 0) return []
  let current: readonly CSmartArtTreeNode[] = [from]
  axes.forEach((axis, index) => {
    const next: CSmartArtTreeNode[] = []
    for (const node of current) {
      if (work.isTooMuch) break
      const filter = ptType[index] ?? ElementType.all
      const nodes = nodesOnAxis(node, axis, filter)
      work.add(1 + nodes.length)
      const candidates = nodes.map(each => each.filterByPointType(filter)).filter(each => each !== undefined)
      next.push(...selectValues(candidates, st[index] ?? 1, cnt[index] ?? 0, step[index] ?? 1))
      // No useful diagram has this many nodes, and each further axis could multiply them.
      if (next.length > mostSelected) break
    }
    current = next
  })
  const isLastHidden = hideLastTrans.at(-1) !== false && current.at(-1)?.isLastSibTrans === true
  return isLastHidden ? current.slice(0, -1) : current
}

/**
 * Returns every `step`-th value, at most `count` of them, or all if `count` is 0. `start` counts from 1, or from the
 * end if it is negative.
 */
function selectValues<Value>(values: readonly Value[], start: number, count: number, step: number): readonly Value[] {
  const selected: Value[] = []
  const most = count > 0 ? count : values.length
  let index = start < 0 ? values.length + start : Math.max(start - 1, 0)
  for (; index >= 0 && index < values.length && selected.length < most; index += step || 1)
    selected.push(values[index]!)
  return selected
}
