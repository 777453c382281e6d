import type { Point } from '../../../graphics/matrix-2d'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { ChartExLayout } from '../../model/chart-codes'
import { treePointsOf, type TreePoint } from '../../statistics/category-tree'
import { shownSeriesOf } from '../../statistics/extended-statistics'
import { buildTreemapRows } from '../../statistics/treemap-rows'
import type { CExtendedSeries } from '../../model/parts/extended-parts'
import { registerChartPainter, type ExtendedPainter, type LabelBox, type LegendName } from '../chart-painter'
import { PointOutlines } from '../point-groups'

interface Cell {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** Largest number of names in the legend. No legend has room for more. */
const mostNames = 100

/** Returns a legend entry for each branch of a treemap or sunburst. Everything in a branch has the same colour. */
export function branchNamesOf(series: CExtendedSeries | undefined): readonly LegendName[] {
  const names = new Map<string, LegendName>()
  for (const { index, path } of series ? treePointsOf(series) : []) {
    const text = path[0] ?? ''
    if (series && !names.has(text)) names.set(text, { series, text, index })
    if (names.size === mostNames) break
  }
  return [...names.values()]
}

/** Paints cells whose areas represent the values. The cells of a branch are next to each other. */
export class CTreemapPainter implements ExtendedPainter {
  private readonly renderer: CChartRenderer
  private leaves: readonly TreePoint[] = []
  /** Cells in the order of `leaves`. */
  private cells: readonly Cell[] = []
  private outlines: PointOutlines | undefined = undefined

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  get legendEntries(): readonly LegendName[] {
    return branchNamesOf(shownSeriesOf(this.renderer.chart))
  }

  get points() {
    return this.leaves.map(({ index, path }) => ({ index, name: path.at(-1) }))
  }

  recalc(): void {
    const series = shownSeriesOf(this.renderer.chart)
    this.outlines = undefined
    if (!series) return
    this.leaves = inBranches(treePointsOf(series))
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    const [width, height] = [right - left, bottom - top]
    const greatest = this.leaves.reduce((most, { value }) => Math.max(most, value), 0)
    const total = this.leaves.reduce((sum, { value }) => sum + value / greatest, 0)
    const areas = this.leaves.map(({ value }) => (value / greatest / total) * width * height)
    this.cells = placeCells(areas, { x: left, y: top, width, height })
    const leafIndexes = new Float64Array(series.data?.numDim?.source?.numbers?.count ?? 0).fill(NaN)
    this.leaves.forEach(({ index }, leafIndex) => void (leafIndexes[index] = leafIndex))
    this.outlines = new PointOutlines(this.renderer, series, leafIndexes, (path, index) => {
      const cell = this.cells[leafIndexes[index] ?? NaN]
      if (cell) path.rect(cell.x, cell.y, cell.x + cell.width, cell.y + cell.height)
    })
  }

  draw(): void {
    this.outlines?.draw()
  }

  /** Places the label in the middle of its cell. Undefined if it doesn't fit in. */
  getDataLabelPosition(_series: number, point: number, { width, height }: LabelBox): Point | undefined {
    const cell = this.cells[point]
    if (!cell || width > cell.width || height > cell.height) return undefined
    return { x: cell.x + (cell.width - width) / 2, y: cell.y + (cell.height - height) / 2 }
  }
}

/** Sorts points by branch, the greatest branch first, and in each branch the greatest leaf first. */
function inBranches(points: readonly TreePoint[]): readonly TreePoint[] {
  const branches = new Map<string, { sum: number; readonly points: TreePoint[] }>()
  for (const point of points) {
    const name = point.path[0] ?? ''
    const branch = branches.get(name)
    if (branch) {
      branch.sum += point.value
      branch.points.push(point)
    } else branches.set(name, { sum: point.value, points: [point] })
  }
  return [...branches.values()]
    .sort((a, b) => b.sum - a.sum)
    .flatMap(branch => branch.points.sort((a, b) => b.value - a.value))
}

/** Places cells in rows, beginning at the upper left corner. */
function placeCells(areas: readonly number[], { x: left, y: top, width, height }: Cell): readonly Cell[] {
  const cells: Cell[] = []
  let [x, y] = [left, top]
  for (const row of buildTreemapRows(areas, width, height)) {
    const thickness = row.total / row.length
    let along = row.isVertical ? y : x
    for (const area of row.areas) {
      const size = area / thickness
      cells.push(
        row.isVertical
          ? { x, y: along, width: thickness, height: size }
          : { x: along, y, width: size, height: thickness },
      )
      along += size
    }
    if (row.isVertical) x += thickness
    else y += thickness
  }
  return cells
}

registerChartPainter(ChartExLayout.treemap, (_, renderer) => new CTreemapPainter(renderer))
