/*
 * Computes in `recalc` the geometry of a plot whose points lie around a centre, and paints it in
 * `draw`. Axis positions become distances from the centre and then x and y coordinates, which
 * `findRoundRuns` splits into pieces at gaps. Depending on the radar style, the pieces become
 * closed areas or lines with markers. `draw` and `getDataLabelPosition` read what `recalc` stored,
 * so it has to run before them.
 */
import type { Point } from '../../graphics/matrix-2d'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import { DisplayBlanksAs, LabelPosition, RadarStyle } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import { getPointFormat } from '../styles/point-format'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import { labelDistance, placeAtPoint } from './label-places'
import type { ChartPath } from './paint-path'
import type { PointGroup } from './point-groups'
import { frameOf } from './radar-frame'
import { buildLines, buildMarkers, drawLinesAndMarkers, pointAt, type PointPositions } from './series-lines'

/** Paints series as lines or areas around a centre. */
export class CRadarPainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private positions: readonly PointPositions[] = []
  /**
   * One path per series for the filled style, otherwise empty. `draw` relies on this to choose
   * between areas and lines.
   */
  private areas: readonly ChartPath[] = []
  private lines: readonly PointGroup[] = []
  private markers: readonly PointGroup[] = []

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const frame = frameOf(renderer, plot)
    const { value } = renderer.axesOf(plot)
    this.positions = []
    this.areas = []
    if (!frame || !value) return
    this.positions = renderer.valuesOf(plot).map(({ to }) => {
      // The distance from the centre is how far the axis position lies above it: with the centre
      // at y = 50, a position of 20 gives 30.
      const points = Array.from(to, (at, index) => frame.pointAt(index, frame.center.y - value.positionOf(at)))
      return { x: Float64Array.from(points, ({ x }) => x), y: Float64Array.from(points, ({ y }) => y) }
    })
    const { dispBlanksAs } = renderer.chart.chart?.props ?? {}
    const runs = this.positions.map(points => findRoundRuns(points, dispBlanksAs === DisplayBlanksAs.span))
    if (plot.props.radarStyle === RadarStyle.filled) {
      this.areas = this.positions.map((points, seriesIndex) => {
        const path = renderer.createPath()
        for (const run of runs[seriesIndex] ?? []) {
          run.forEach((index, i) => {
            const { x, y } = pointAt(points, index)
            if (i === 0) path.moveTo(x, y)
            else path.lineTo(x, y)
          })
          path.closePath()
        }
        return path
      })
      return
    }
    // `buildMarkers` has no smoothing parameter but still fits this type, so both builders share
    // one call. The `false` keeps lines straight.
    const build = (create: typeof buildLines): readonly PointGroup[] =>
      plot.series.flatMap((series, seriesIndex) => {
        const points = this.positions[seriesIndex]
        return points ? create(renderer, series, points, runs[seriesIndex] ?? [], false) : []
      })
    this.lines = build(buildLines)
    this.markers = build(buildMarkers)
  }

  draw(): void {
    const { areas, plot, renderer } = this
    plot.series.forEach((series, seriesIndex) => {
      // An area has a single look, so the format of point 0 stands for the whole series.
      const { brush, pen } = getPointFormat(series, 0)
      renderer.paint(areas[seriesIndex], brush, pen, { series })
    })
    if (areas.length === 0) drawLinesAndMarkers(renderer, this.lines, this.markers)
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const frame = frameOf(this.renderer, this.plot)
    const points = this.positions[series]
    if (!points || !frame) return undefined
    const { x, y } = pointAt(points, point)
    const isBeyond = label.position === LabelPosition.outEnd
    const gap = isBeyond ? labelDistance / this.renderer.metrics.pxPerMm : 0
    const angle = frame.angleOf(point)
    // The shift follows the spoke of the point. At angle 0, sin is 0 and cos is 1, so the label
    // moves straight up.
    return placeAtPoint({ x: x + gap * Math.sin(angle), y: y - gap * Math.cos(angle) }, label, this.renderer.metrics)
  }
}

/**
 * Returns the point indexes of each unbroken piece of a closed line. Without gaps, or with `spansGaps`, the line ends
 * at its first point.
 */
export function findRoundRuns({ x, y }: PointPositions, spansGaps: boolean): readonly (readonly number[])[] {
  const runs: number[][] = []
  let run: number[] | undefined
  for (let index = 0; index < x.length; index++) {
    // One coordinate that is not finite makes the sum not finite, so this single check covers
    // both.
    if (Number.isFinite((x[index] ?? NaN) + (y[index] ?? NaN))) {
      if (!run) runs.push((run = []))
      run.push(index)
    } else if (!spansGaps) run = undefined
  }
  const [first, last] = [runs[0], runs.at(-1)]
  if (!first || !last) return runs
  const isWhole = first.length === x.length || spansGaps
  // With `spansGaps` there is only one run, so nothing is lost here. Repeating its first index
  // draws the closing side: 0, 1, 2 becomes 0, 1, 2, 0.
  if (isWhole) return [[...first, first[0] ?? 0]]
  // A piece that passes through the first point is found as two runs. Of six points with a gap at
  // 3, the runs 0, 1, 2 and 4, 5 become 4, 5, 0, 1, 2.
  const meet = first !== last && first[0] === 0 && last.at(-1) === x.length - 1
  return meet ? [...runs.slice(1, -1), [...last, ...first]] : runs
}

registerChartPainter(ChartKind.Radar, (plot, renderer) => new CRadarPainter(plot, renderer))
