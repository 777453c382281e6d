/*
 * Paints each series of an area plot as one filled path between its points and the series or axis
 * below. `recalc` stores the positions of the points first, then builds the areas, drop lines and
 * error bar points from them. `draw` and `getDataLabelPosition` only read what is stored, so they
 * need an earlier `recalc`.
 */
import type { Point } from '../../graphics/matrix-2d'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartPlot } from '../model/parts/plots'
import { getPointFormat } from '../styles/point-format'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import { buildDropLines, positionsAlongCategories } from './line-painter'
import type { ChartPath } from './paint-path'
import { findRuns, placeLabel, pointAt, type PointPositions } from './series-lines'

export class CAreaPainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private positions: readonly PointPositions[] = []
  private areas: readonly (ChartPath | undefined)[] = []
  private dropLines: ChartPath | undefined = undefined

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const { category, value } = renderer.axesOf(plot)
    this.positions = positionsAlongCategories(renderer, plot)
    const values = renderer.valuesOf(plot)
    const isSorted = category?.traits.axisKind === 'date'
    this.areas = this.positions.map((points, seriesIndex) => {
      const from = values[seriesIndex]?.from ?? []
      const path = renderer.createPath()
      // Each run becomes a closed outline of its own, so that a gap between two runs isn't filled.
      // A run of points 2, 3 and 4 is traced as 2, 3, 4 and then back along the base as 4, 3, 2.
      for (const run of findRuns(points, renderer, { isSorted })) {
        run.forEach((index, i) => {
          const { x, y } = pointAt(points, index)
          if (i === 0) path.moveTo(x, y)
          else path.lineTo(x, y)
        })
        // The outline returns along the series below.
        for (const index of run.toReversed()) {
          // Where the base has no finite position, the outline returns along the category axis
          // instead.
          const base = value?.positionOf(from[index] ?? NaN) ?? NaN
          path.lineTo(points.x[index] ?? 0, Number.isFinite(base) ? base : (category?.crossing ?? 0))
        }
        path.closePath()
      }
      return path
    })
    this.dropLines = plot.props.dropLines && buildDropLines(renderer, plot, this.positions, true)
    plot.series.forEach((series, seriesIndex) => {
      const points = this.positions[seriesIndex]
      if (points)
        renderer.errorBars.addPoints(plot, series, {
          ...points,
          values: values[seriesIndex]?.to ?? [],
          totals: values[seriesIndex]?.totals,
        })
    })
  }

  draw(): void {
    const { areas, dropLines, plot, renderer } = this
    renderer.inPlot(() => {
      plot.series.forEach((series, seriesIndex) => {
        // One path covers the whole series, so the format of point 0 applies to all of it.
        const { brush, pen } = getPointFormat(series, 0)
        renderer.paint(areas[seriesIndex], brush, pen, { series })
      })
      // Painted last, so that no area covers the drop lines.
      renderer.paint(dropLines, undefined, plot.linePens.dropLines)
    })
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const points = this.positions[series]
    return points && placeLabel(this.renderer, pointAt(points, point), label)
  }
}

registerChartPainter(ChartKind.Area, (plot, renderer) => new CAreaPainter(plot, renderer))
