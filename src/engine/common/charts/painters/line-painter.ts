/*
 * Paints line charts and stock charts, which differ only in what their plot asks for. In recalc
 * the values become positions in mm, and from these come the lines, markers, drop lines, high-low
 * lines and up-down bars, as well as the points for the error bars. Draw and the label places use
 * the stored results, so recalc has to run before them. Arrays by series run parallel to
 * `plot.series` throughout.
 */
import type { Point } from '../../graphics/matrix-2d'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import { DisplayBlanksAs } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import type { ChartPath } from './paint-path'
import type { PointGroup } from './point-groups'
import { UpDownBars } from './up-down-bars'
import {
  buildLines,
  buildMarkers,
  drawLinesAndMarkers,
  findRuns,
  placeLabel,
  pointAt,
  type PointPositions,
} from './series-lines'

/** Returns the positions of all points in a plot with categories, by series. */
export function positionsAlongCategories(renderer: CChartRenderer, plot: ChartPlot): readonly PointPositions[] {
  // Without both axes there are no positions, and the callers then build nothing.
  const { category, value } = renderer.axesOf(plot)
  if (!category || !value) return []
  const values = renderer.valuesOf(plot)
  // All series have the same number of points.
  const x = values[0]?.to.map((_, index) => category.positionOf(index + 1)) ?? new Float64Array()
  // All series share one array of x positions, so it must not be changed for a single series.
  // Categories are counted from 1 on their axis.
  return values.map(({ to }) => ({ x, y: to.map(number => value.positionOf(number)) }))
}

/** Builds a vertical line for each category, from its highest value to its lowest one or to the category axis. */
export function buildDropLines(
  renderer: CChartRenderer,
  plot: ChartPlot,
  positions: readonly PointPositions[],
  isToAxis: boolean,
): ChartPath {
  const path = renderer.createPath(false)
  const { category, value } = renderer.axesOf(plot)
  // Since y grows downwards, the highest value has the smallest y, unless the axis is reversed.
  const highest = value?.isReversed ? Math.max : Math.min
  const lowest = value?.isReversed ? Math.min : Math.max
  const count = Math.max(0, ...positions.map(({ x }) => x.length))
  for (let index = 0; index < count; index++) {
    // Gaps are left out, so a category still gets its line if only some of the series have a value
    // there.
    const points = positions.map(ofSeries => pointAt(ofSeries, index)).filter(({ x, y }) => Number.isFinite(x + y))
    const [first] = points
    if (!first || !category) continue
    const heights = points.map(({ y }) => y)
    // With points at y 30, 50 and 20 on a normal axis, the line starts at 20 and ends at 50, or at
    // the category axis for drop lines. Any point can supply x, as it is the same for all series.
    path.moveTo(first.x, highest(...heights))
    path.lineTo(first.x, isToAxis ? category.crossing : lowest(...heights))
  }
  return path
}

export class CLinePainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private positions: readonly PointPositions[] = []
  private lines: readonly PointGroup[] = []
  private markers: readonly PointGroup[] = []
  private dropLines: ChartPath | undefined = undefined
  private highLowLines: ChartPath | undefined = undefined
  private upDownBars: UpDownBars | undefined = undefined

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const { dispBlanksAs } = renderer.chart.chart?.props ?? {}
    const positions = (this.positions = positionsAlongCategories(renderer, plot))
    // Only a date axis asks for its points to be sorted.
    const isSorted = renderer.axesOf(plot).category?.traits.axisKind === 'date'
    const options = { spansGaps: dispBlanksAs === DisplayBlanksAs.span, isSorted }
    // The runs are found once and used for both lines and markers, so that the two agree about
    // gaps.
    const runs = positions.map(points => findRuns(points, renderer, options))
    const build = (create: typeof buildLines): readonly PointGroup[] =>
      plot.series.flatMap((series, seriesIndex) => {
        const points = positions[seriesIndex]
        // A series without positions, as when an axis is missing, adds no groups.
        return points ? create(renderer, series, points, runs[seriesIndex] ?? [], series.props.smooth === true) : []
      })
    this.lines = build(buildLines)
    this.markers = build(buildMarkers)
    // Drop lines and high-low lines differ only in the last argument, which chooses the lower end.
    // If the plot has none, the field is cleared and nothing remains from an earlier recalc.
    this.dropLines = plot.props.dropLines && buildDropLines(renderer, plot, positions, true)
    this.highLowLines = plot.props.hiLowLines && buildDropLines(renderer, plot, positions, false)
    this.upDownBars = plot.props.upDownBars && new UpDownBars(renderer, plot, positions)
    const values = renderer.valuesOf(plot)
    plot.series.forEach((series, seriesIndex) => {
      const points = positions[seriesIndex]
      // The values passed on include those below in a stack, and the totals let lengths be
      // converted to shares in per cent charts. Each call appends to the shared error bars
      // painter, so the paths of an earlier recalc must not still be in it.
      if (points)
        renderer.errorBars.addPoints(plot, series, {
          ...points,
          values: values[seriesIndex]?.to ?? [],
          totals: values[seriesIndex]?.totals,
        })
    })
  }

  draw(): void {
    const { dropLines, highLowLines, lines, markers, plot, renderer } = this
    // The order decides what covers what: up-down bars lie over the drop and high-low lines, and
    // the lines and markers of the series come last, on top of them all.
    renderer.inPlot(() => {
      renderer.paint(dropLines, undefined, plot.linePens.dropLines)
      renderer.paint(highLowLines, undefined, plot.linePens.hiLowLines)
      this.upDownBars?.draw()
    })
    drawLinesAndMarkers(renderer, lines, markers)
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const points = this.positions[series]
    // An unknown series has no label position.
    return points && placeLabel(this.renderer, pointAt(points, point), label)
  }
}

registerChartPainter(ChartKind.Line, (plot, renderer) => new CLinePainter(plot, renderer))
// A stock chart shows prices by the lines and bars between its series. The series can have their own lines too.
registerChartPainter(ChartKind.Stock, (plot, renderer) => new CLinePainter(plot, renderer))
