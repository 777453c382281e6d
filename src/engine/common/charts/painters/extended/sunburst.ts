/*
 * Arranges the categories of a series as a tree and paints each level as a ring around the one
 * above it. In recalc the tree is walked once and a sector is stored for each node, a branch
 * before its children. The points, the drawing and the labels all use that list, so a point number
 * is a place in `sectors`, while `node.index` refers to the data and selects the format.
 */
import type { Point } from '../../../graphics/matrix-2d'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { ChartExLayout } from '../../model/chart-codes'
import { buildTree, computeDepth, treePointsOf, type TreeNode } from '../../statistics/category-tree'
import { shownSeriesOf } from '../../statistics/extended-statistics'
import { getPointFormat } from '../../styles/point-format'
import { registerChartPainter, type ExtendedPainter, type LabelBox, type LegendName } from '../chart-painter'
import type { ChartPath } from '../paint-path'
import type { Slice } from '../slice-labels'
import { traceSlice } from '../slices'
import { branchNamesOf } from './treemap'

interface Sector extends Slice {
  readonly node: TreeNode
  readonly hole: number
  readonly path: ChartPath
}

/** Paints rings of sectors. Each sector is on the outer side of the branch to which it belongs. */
export class CSunburstPainter implements ExtendedPainter {
  private readonly renderer: CChartRenderer
  private sectors: readonly Sector[] = []

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  get legendEntries(): readonly LegendName[] {
    return branchNamesOf(shownSeriesOf(this.renderer.chart))
  }

  get points() {
    return this.sectors.map(({ node: { index, sum, text } }) => ({ index, name: text, value: sum }))
  }

  /** Places the sectors clockwise from the top, the greatest first. */
  recalc(): void {
    const series = shownSeriesOf(this.renderer.chart)
    const nodes = series ? buildTree(treePointsOf(series)) : []
    const total = nodes.reduce((sum, node) => sum + node.sum, 0)
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    const center = { x: (left + right) / 2, y: (top + bottom) / 2 }
    // One ring more than the tree has levels is reserved, for the hole in the middle. In a plot of
    // 80 by 60 with a depth of 2, each ring is 10 wide: the hole ends at 10, the branches at 20
    // and their children at 30.
    const ring = Math.min(right - left, bottom - top) / 2 / (computeDepth(nodes) + 1)
    const sectors: Sector[] = []
    const add = (level: readonly TreeNode[], from: number, depth: number): void => {
      let start = from
      for (const node of level) {
        // Sweeps are shares of the whole total at every level, so children with the same sum as
        // their branch cover exactly its angle.
        const sweep = (node.sum / total) * 2 * Math.PI
        const [hole, radius] = [ring * depth, ring * (depth + 1)]
        const path = this.renderer.createPath()
        traceSlice(path, { center, radius, start, sweep }, hole)
        sectors.push({ node, center, radius, hole, start, sweep, path })
        // Children start at the same angle as their branch, one ring further out. This must happen
        // before `start` moves on to the next sibling.
        add(node.children, start, depth + 1)
        start += sweep
      }
    }
    // The angle -π/2 points upwards because y grows downwards. Depth 1 leaves the hole free.
    add(nodes, -Math.PI / 2, 1)
    this.sectors = sectors
  }

  draw(): void {
    const series = shownSeriesOf(this.renderer.chart)
    if (!series) return
    for (const { node, path } of this.sectors) {
      const { brush, pen } = getPointFormat(series, node.index)
      this.renderer.paint(path, brush, pen, { series, index: node.index })
    }
  }

  /** Places the label in the middle of its sector. Undefined if it doesn't fit in. */
  getDataLabelPosition(_series: number, point: number, { width, height }: LabelBox): Point | undefined {
    const sector = this.sectors[point]
    if (!sector) return undefined
    const { center, hole, radius, start, sweep } = sector
    const [middle, distance] = [start + sweep / 2, (hole + radius) / 2]
    const at = { x: center.x + distance * Math.cos(middle), y: center.y + distance * Math.sin(middle) }
    // All four corners of the label must lie between the two arcs and within half the sweep on
    // either side of the middle.
    const isInside = [-width, width].every(across =>
      [-height, height].every(down => {
        const [x, y] = [at.x + across / 2 - center.x, at.y + down / 2 - center.y]
        const away = Math.hypot(x, y)
        // Sine and cosine bring the difference of the angles into the range from -π to π. Without
        // this, a corner at -175° would seem to be 345° away from a middle of 170°, though it is
        // only 15° away.
        const turned = Math.abs(Math.atan2(Math.sin(Math.atan2(y, x) - middle), Math.cos(Math.atan2(y, x) - middle)))
        return away > hole && away < radius && turned < sweep / 2
      }),
    )
    return isInside ? { x: at.x - width / 2, y: at.y - height / 2 } : undefined
  }
}

registerChartPainter(ChartExLayout.sunburst, (_, renderer) => new CSunburstPainter(renderer))
