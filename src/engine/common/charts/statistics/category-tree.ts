import type { CExtendedSeries } from '../model/parts/extended-parts'
import { getCategoryText } from '../model/labels/point-texts'

/** Largest number of levels. Deeper ones are left out. */
const mostLevels = 32

/** A point of a treemap or sunburst, with the names of its branches from the outermost inwards. */
export interface TreePoint {
  readonly index: number
  readonly value: number
  readonly path: readonly string[]
}

/** A branch or leaf of the tree. Points with equal paths share one node. */
export interface TreeNode {
  readonly text: string
  /** Sum of all points in the node. */
  readonly sum: number
  /** Index of the first point in the node. */
  readonly index: number
  readonly children: readonly TreeNode[]
}

const known = new WeakMap<object, readonly TreePoint[]>()

/** Returns the points of a series. Those whose value is not above 0 are left out, because they take no room. */
export function treePointsOf(series: CExtendedSeries): readonly TreePoint[] {
  const { data } = series
  if (!data) return []
  let points = known.get(data)
  if (!points) known.set(data, (points = readPoints(series)))
  return points
}

function readPoints({ data, drawing }: CExtendedSeries): readonly TreePoint[] {
  const source = data?.strDim?.source
  const { cache } = source ?? {}
  const levels = Array.isArray(cache) ? cache.slice(-mostLevels).toReversed() : undefined
  const names: (string | undefined)[] = []
  const points: TreePoint[] = []
  const { numbers } = data?.numDim?.source ?? {}
  const count = numbers?.count ?? 0
  for (let index = 0; index < count; index++) {
    // A name above several points is stored only at the first of them. A new branch has new names inside it.
    levels?.forEach((level, depth) => {
      const text = level.at(index)
      if (text !== undefined) names.length = depth
      names[depth] = text ?? (depth === levels.length - 1 ? undefined : names[depth])
    })
    const value = numbers?.at(index) ?? 0
    if (!(value > 0)) continue
    const path = levels ? names.filter(name => name !== undefined) : [getCategoryText(source, index, drawing)]
    points.push({ index, value, path })
  }
  return points
}

const branches = new WeakMap<readonly TreePoint[], ReadonlyMap<string, number>>()

/** Returns the position of each outermost branch by name, in the order of the data. */
function branchIndexes(series: CExtendedSeries): ReadonlyMap<string, number> {
  const points = treePointsOf(series)
  let positions = branches.get(points)
  if (!positions) {
    const names = [...new Set(points.map(({ path }) => path[0] ?? ''))]
    branches.set(points, (positions = new Map(names.map((name, index) => [name, index]))))
  }
  return positions
}

/** Returns the position of the outermost branch that contains the point. */
export function branchIndexOf(series: CExtendedSeries, index: number): number {
  const points = treePointsOf(series)
  // Only points without room are left out, so the wanted point is at or shortly before its index.
  let pointIndex = Math.min(index, points.length - 1)
  while (pointIndex > 0 && (points[pointIndex]?.index ?? 0) > index) pointIndex--
  return branchIndexes(series).get(points[pointIndex]?.path[0] ?? '') ?? 0
}

interface GrowingNode {
  readonly text: string
  readonly index: number
  sum: number
  readonly children: Map<string, GrowingNode>
}

/** Combines points into a tree. On each level, the greatest node is first. */
export function buildTree(points: readonly TreePoint[]): readonly TreeNode[] {
  const roots = new Map<string, GrowingNode>()
  for (const { index, path, value } of points) {
    let level = roots
    for (const text of path.length > 0 ? path : ['']) {
      let node = level.get(text)
      if (!node) level.set(text, (node = { text, index, sum: 0, children: new Map() }))
      node.sum += value
      level = node.children
    }
  }
  const finish = (nodes: Map<string, GrowingNode>): readonly TreeNode[] =>
    Array.from(nodes.values(), ({ text, index, sum, children }) => ({
      text,
      index,
      sum,
      children: finish(children),
    })).sort((a, b) => b.sum - a.sum)
  return finish(roots)
}

/** Returns the number of levels, which is 1 if there are only leaves. */
export function computeDepth(nodes: readonly TreeNode[]): number {
  return nodes.reduce((most, { children }) => Math.max(most, children.length > 0 ? 1 + computeDepth(children) : 1), 1)
}
