import type { CExtendedSeries } from '../model/parts/extended-parts'
import { getCategoryText } from '../model/point-texts'

/** Deeper levels are left out. */
const mostLevels = 32

/** A point of a treemap or a sunburst with the names of its branches, the outermost first. */
export interface TreePoint {
  readonly index: number
  readonly value: number
  readonly path: readonly string[]
}

/** A branch or a leaf: points with equal paths are one. */
export interface TreeNode {
  readonly text: string
  /** Of all points in it. */
  readonly sum: number
  /** Its first point. */
  readonly index: number
  readonly children: readonly TreeNode[]
}

const known = new WeakMap<object, readonly TreePoint[]>()

/** Points whose value is not above 0 take no room. */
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
    // What stands above several points is named once. A new branch has new ones in it.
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

/** The outermost branches with their places, in their order in the data. */
function branchPlaces(series: CExtendedSeries): ReadonlyMap<string, number> {
  const points = treePointsOf(series)
  let places = branches.get(points)
  if (!places) {
    const names = [...new Set(points.map(({ path }) => path[0] ?? ''))]
    branches.set(points, (places = new Map(names.map((name, place) => [name, place]))))
  }
  return places
}

/** In which of the outermost branches the point stands. */
export function branchPlaceOf(series: CExtendedSeries, index: number): number {
  const points = treePointsOf(series)
  // Only points without room are left out, so the one that is wanted lies near its index.
  let place = Math.min(index, points.length - 1)
  while (place > 0 && (points[place]?.index ?? 0) > index) place--
  return branchPlaces(series).get(points[place]?.path[0] ?? '') ?? 0
}

interface GrowingNode {
  readonly text: string
  readonly index: number
  sum: number
  readonly children: Map<string, GrowingNode>
}

/** The greatest first, on each level. */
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

/** How many levels there are: 1 for leaves alone. */
export function computeDepth(nodes: readonly TreeNode[]): number {
  return nodes.reduce((most, { children }) => Math.max(most, children.length > 0 ? 1 + computeDepth(children) : 1), 1)
}
