import type { Point } from '../../graphics/matrix-2d'
import { millimetresPerPoint } from '../../base/constants/units'
import type { PlotBox } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartSeries } from '../model/parts/series'
import { hasInside, traceMarker } from '../styles/marker-path'
import { getPointFormat, pointFormatsOf } from '../styles/point-format'
import type { LabelBox } from './chart-painter'
import { placeAtPoint } from './label-places'
import type { ChartPath } from './paint-path'
import type { PointGroup } from './point-groups'
import { smoothControls } from './smooth-curve'

/** Positions of the points of a series, in mm. Gaps are not finite. */
export interface PointPositions {
  readonly x: Float64Array
  readonly y: Float64Array
}

/** Number of points per pixel above which invisible points are left out. */
const pointsPerPixel = 4

interface LineOptions {
  /** Whether the line continues over gaps. */
  readonly spansGaps?: boolean
  /** Whether the line runs from left to right, regardless of the order of the points. */
  readonly isSorted?: boolean
}

/**
 * Returns the point indexes of each unbroken piece of a line. If there are very many points, only the outermost ones in
 * each column of pixels are kept.
 */
export function findRuns(
  { x, y }: PointPositions,
  { metrics }: CChartRenderer,
  { spansGaps, isSorted }: LineOptions = {},
): readonly (readonly number[])[] {
  const order = isSorted ? Uint32Array.from(x.keys()).sort((a, b) => (x[a] ?? 0) - (x[b] ?? 0)) : undefined
  const column = x.length > metrics.plotWidthPx * pointsPerPixel ? new PixelColumn() : undefined
  const runs: number[][] = []
  let run: number[] | undefined
  for (let rank = 0; rank < x.length; rank++) {
    const index = order ? (order[rank] ?? 0) : rank
    const [across, down] = [x[index] ?? NaN, y[index] ?? NaN]
    if (Number.isFinite(across + down)) {
      if (!run) runs.push((run = []))
      if (column) column.add(run, Math.floor(across * metrics.pxPerMm), rank, down)
      else run.push(rank)
    } else if (!spansGaps) {
      column?.end(run)
      run = undefined
    }
  }
  column?.end(run)
  return order ? runs.map(ranks => ranks.map(rank => order[rank] ?? 0)) : runs
}

/** Selects the points of a line that are needed in one column of pixels: the first, lowest, highest and last one. */
class PixelColumn {
  private column = NaN
  private first = 0
  private last = 0
  private lowest = 0
  private highest = 0
  private least = 0
  private greatest = 0

  add(run: number[], column: number, rank: number, at: number): void {
    if (column !== this.column) {
      this.end(run)
      this.column = column
      this.first = this.lowest = this.highest = rank
      this.least = this.greatest = at
    } else if (at < this.least) {
      this.lowest = rank
      this.least = at
    } else if (at > this.greatest) {
      this.highest = rank
      this.greatest = at
    }
    this.last = rank
  }

  /** Adds the selected points of the column to `run`. */
  end(run: number[] | undefined): void {
    if (!run || Number.isNaN(this.column)) return
    const { first, last, lowest, highest } = this
    const selected = [first, Math.min(lowest, highest), Math.max(lowest, highest), last]
    for (const rank of selected) if (rank !== run.at(-1)) run.push(rank)
    this.column = NaN
  }
}

/** Builds the lines of a series. If a point has its own line style, the piece that leads to it has this style. */
export function buildLines(
  renderer: CChartRenderer,
  series: ChartSeries,
  positions: PointPositions,
  runs: readonly (readonly number[])[],
  isSmooth: boolean,
): readonly PointGroup[] {
  const groups: PointGroup[] = []
  const formatOf = pointFormatsOf(series)
  for (const run of runs) {
    let path: ChartPath | undefined
    let pen: unknown
    for (let i = 1; i < run.length; i++) {
      const index = run[i] ?? 0
      const format = formatOf(index)
      if (!path || format.pen !== pen) {
        path = renderer.createPath(false)
        ;({ pen } = format)
        groups.push({ series, index, path })
        const from = pointAt(positions, run[i - 1])
        path.moveTo(from.x, from.y)
      }
      const to = pointAt(positions, index)
      if (isSmooth) {
        const [before, from] = [pointAt(positions, run[Math.max(i - 2, 0)]), pointAt(positions, run[i - 1])]
        const after = pointAt(positions, run[Math.min(i + 1, run.length - 1)])
        const [first, second] = smoothControls(before, from, to, after)
        path.curveTo(first.x, first.y, second.x, second.y, to.x, to.y)
      } else path.lineTo(to.x, to.y)
    }
  }
  return groups
}

export function pointAt({ x, y }: PointPositions, index = -1): Point {
  return { x: x[index] ?? NaN, y: y[index] ?? NaN }
}

const tolerance = 0.01

function isInPlot({ x, y }: Point, { left, right, top, bottom }: PlotBox): boolean {
  return x > left - tolerance && x < right + tolerance && y > top - tolerance && y < bottom + tolerance
}

/** Returns the position of a point's label. Undefined for points beyond the ends of an axis, which are not painted. */
export function placeLabel({ metrics }: CChartRenderer, point: Point, label: LabelBox): Point | undefined {
  return isInPlot(point, metrics.plotBox) ? placeAtPoint(point, label, metrics) : undefined
}

/**
 * Builds the markers of a series. Those with the same style share a path. Markers can extend over the edge of the plot,
 * but points outside it have none.
 */
export function buildMarkers(
  renderer: CChartRenderer,
  series: ChartSeries,
  positions: PointPositions,
  runs: readonly (readonly number[])[],
): readonly PointGroup[] {
  const { plotBox } = renderer.metrics
  const alike = new Map<unknown, number[]>()
  const formatOf = pointFormatsOf(series)
  for (const run of runs) {
    for (const index of run) {
      const { marker } = formatOf(index)
      if (!marker || !isInPlot(pointAt(positions, index), plotBox)) continue
      const indexes = alike.get(marker)
      if (indexes) indexes.push(index)
      else alike.set(marker, [index])
    }
  }
  return [...alike.values()].flatMap(indexes => {
    const [index = 0] = indexes
    const { marker } = getPointFormat(series, index)
    if (!marker) return []
    const path = renderer.createPath(hasInside(marker.symbol))
    for (const at of indexes) {
      traceMarker(path, marker.symbol, pointAt(positions, at), marker.size * millimetresPerPoint)
    }
    return [{ series, index, path }]
  })
}

/**
 * Distance by which lines can extend beyond the plot, in pixels. Otherwise half the width of a line along the edge
 * would be cut off.
 */
const lineReach = 2

/** Draws the lines and markers of a plot. Only the lines are cut off at its edges. */
export function drawLinesAndMarkers(
  renderer: CChartRenderer,
  lines: readonly PointGroup[],
  markers: readonly PointGroup[],
): void {
  renderer.inPlot(() => {
    for (const { series, index, path } of lines) {
      renderer.paint(path, undefined, getPointFormat(series, index).pen, { series })
    }
  }, lineReach)
  for (const { series, index, path } of markers) {
    const { marker } = getPointFormat(series, index)
    renderer.paint(path, marker?.brush, marker?.pen, { series })
  }
}
