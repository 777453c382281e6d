import type { Point } from '../../../graphics/matrix-2d'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { ChartExLayout } from '../../model/chart-codes'
import { branchesOf, treePointsOf, type TreePoint } from '../../statistics/category-tree'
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

/** The branches of a treemap or sunburst: each has a colour for all that is in it. */
export function branchNamesOf(series: CExtendedSeries | undefined): readonly LegendName[] {
  if (!series) return []
  const points = treePointsOf(series)
  const first = new Map<string, number>()
  for (const { index, path } of points) if (!first.has(path[0] ?? '')) first.set(path[0] ?? '', index)
  return branchesOf(series).map(text => ({ series, text, index: first.get(text) ?? 0 }))
}

/** Cells whose areas are the values; those of a branch stand together. */
export class CTreemapPainter implements ExtendedPainter {
  private readonly renderer: CChartRenderer
  private leaves: readonly TreePoint[] = []
  /** In the order of the leaves. */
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
    const places = new Float64Array(series.data?.numDim?.source?.numbers?.count ?? 0).fill(NaN)
    this.leaves.forEach(({ index }, place) => void (places[index] = place))
    this.outlines = new PointOutlines(this.renderer, series, places, (path, index) => {
      const cell = this.cells[places[index] ?? NaN]
      if (cell) path.rect(cell.x, cell.y, cell.x + cell.width, cell.y + cell.height)
    })
  }

  draw(): void {
    this.outlines?.draw()
  }

  /** In the middle, where it fits into the cell. */
  getDataLabelPosition(_series: number, place: number, { width, height }: LabelBox): Point | undefined {
    const cell = this.cells[place]
    if (!cell || width > cell.width || height > cell.height) return undefined
    return { x: cell.x + (cell.width - width) / 2, y: cell.y + (cell.height - height) / 2 }
  }
}

/** The greatest branch first, in it the greatest leaf. */
function inBranches(points: readonly TreePoint[]): readonly TreePoint[] {
  const sums = new Map<string, number>()
  const branchOf = ({ path }: TreePoint): string => path[0] ?? ''
  for (const point of points) sums.set(branchOf(point), (sums.get(branchOf(point)) ?? 0) + point.value)
  const order = new Map([...sums].sort(([, a], [, b]) => b - a).map(([name], place) => [name, place]))
  const placeOf = (point: TreePoint): number => order.get(branchOf(point)) ?? 0
  return points.toSorted((a, b) => placeOf(a) - placeOf(b) || b.value - a.value)
}

/** Rows of cells, one after the other from the upper left corner on. */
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
