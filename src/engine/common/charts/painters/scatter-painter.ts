/*
 * Turns the number pairs of each series into positions along two axes in `recalc`, and from these
 * builds the lines and markers that `draw` paints. Gaps travel through the arrays as NaN, which
 * splits lines and leaves points without markers. Labels use the same stored positions, so
 * `recalc` has to come first.
 */
import type { Point } from '../../graphics/matrix-2d'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import { getPointValue } from '../layout/point-values'
import { DisplayBlanksAs } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import type { PointGroup } from './point-groups'
import {
  buildLines,
  buildMarkers,
  drawLinesAndMarkers,
  findRuns,
  placeLabel,
  pointAt,
  type PointPositions,
} from './series-lines'

/** Paints points with numbers along both axes. */
export class CScatterPainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private positions: readonly PointPositions[] = []
  private lines: readonly PointGroup[] = []
  private markers: readonly PointGroup[] = []

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const { category, value } = renderer.axesOf(plot)
    const { dispBlanksAs } = renderer.chart.chart?.props ?? {}
    this.positions = plot.series.map(series => this.positionsOf(series, dispBlanksAs === DisplayBlanksAs.zero))
    // Without `isSorted`, lines connect points in series order and may run backwards. Markers use
    // the same runs, so points thinned out of dense data get none: at a plot width of 100 pixels
    // this starts above 400 points.
    const runs = this.positions.map(points =>
      findRuns(points, renderer, { spansGaps: dispBlanksAs === DisplayBlanksAs.span }),
    )
    // Both axes must have a logarithmic base to turn smoothing off; one alone does not. A missing
    // axis counts as not logarithmic.
    const isLogarithmic = [category, value].every(axis => axis?.traits.props.scaling?.logBase !== undefined)
    const build = (create: typeof buildLines): readonly PointGroup[] =>
      plot.series.flatMap((series, seriesIndex) => {
        // An unset `smooth` counts as smooth, since only an explicit `false` gives straight lines.
        const isSmooth = !isLogarithmic && series.props.smooth !== false
        const points = this.positions[seriesIndex]
        return points ? create(renderer, series, points, runs[seriesIndex] ?? [], isSmooth) : []
      })
    this.lines = build(buildLines)
    this.markers = build(buildMarkers)
  }

  /** Returns the positions of the points of a series. Also adds its error bars. */
  private positionsOf(series: ChartSeries, blankIsZero: boolean): PointPositions {
    const { plot, renderer } = this
    const { category, value } = renderer.axesOf(plot)
    const count = series.values?.numbers?.count ?? 0
    // New arrays hold zeros, which would pass for real values, so NaN marks each point until a
    // value is found.
    const [across, values] = [new Float64Array(count).fill(NaN), new Float64Array(count).fill(NaN)]
    for (let index = 0; index < count; index++) {
      const point = getPointValue(series, index, blankIsZero)
      if (point) [across[index], values[index]] = [point.x, point.y]
    }
    // Without an axis every position is NaN, so the series gets no runs and nothing is drawn for
    // it.
    const x = across.map(at => category?.positionOf(at) ?? NaN)
    const y = values.map(at => value?.positionOf(at) ?? NaN)
    // Error bars get the raw values as well as the positions; the painter keeps only the
    // positions.
    renderer.errorBars.addPoints(plot, series, { x, y, values, across })
    return { x, y }
  }

  draw(): void {
    drawLinesAndMarkers(this.renderer, this.lines, this.markers)
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const points = this.positions[series]
    // Gaps also yield undefined, because NaN fails the comparisons with the plot edges in
    // `placeLabel`.
    return points && placeLabel(this.renderer, pointAt(points, point), label)
  }
}

registerChartPainter(ChartKind.Scatter, (plot, renderer) => new CScatterPainter(plot, renderer))
