/*
 * Turns trendline curves, which are in axis units, into paths on the chart, and places a text with
 * the equation and R² at their ends. All of the layout happens in `recalc`: it builds a path per
 * curve, notes the rightmost point on the way and uses that to place the text. `draw` only strokes
 * the stored paths, so it shows nothing until `recalc` has run. Texts are not kept here but belong
 * to the trendline's label or, without one, to the series.
 */
import { CTextBodyProps } from '../../../drawing/format/text-body-properties'
import type { Point } from '../../../graphics/matrix-2d'
import type { AxisLayout } from '../../layout/axis-layout'
import { plotAxesOf } from '../../layout/axis-ranges'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { isPlacedByHand, keepInside, placeManually } from '../../layout/manual-layout'
import { trendlinesOf } from '../../layout/shown-trendlines'
import { TrendlineType } from '../../model/chart-codes'
import { ChartText, createShownText } from '../../model/text/chart-text'
import { layOutPartText } from '../../model/text/part-text'
import { getTextBodyProps } from '../../model/text/text-body'
import type { CDataLabel } from '../../model/parts/data-labels'
import type { ChartPlot } from '../../model/parts/plots'
import type { ChartSeries } from '../../model/parts/series'
import type { CChartTrendline } from '../../model/parts/trendline'
import { registerChartExtra, type ChartExtra } from '../chart-painter'
import type { ChartPath } from '../paint-path'
import { curveOf, type TrendCurve } from './trend-curves'
import { createEquationRuns, equationText, numbersOf } from './trendline-text'

interface PaintedTrendline {
  readonly trendline: CChartTrendline
  readonly path: ChartPath
}

/** Paints curves through the points of series, with their equations. */
export class CTrendlinePainter implements ChartExtra {
  private readonly renderer: CChartRenderer
  private lines: readonly PaintedTrendline[] = []

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  recalc(): void {
    const { plots = [] } = this.renderer.chart.plotArea ?? {}
    // Clears the texts of all trendlines first, including those that get no curve below, which
    // would otherwise keep the text of an earlier layout.
    for (const { props } of plots.flatMap(({ series }) => series)) {
      for (const { props: trendline } of props.trendlines ?? [])
        if (trendline.trendlineLbl) trendline.trendlineLbl.text = undefined
    }
    this.lines = plots.flatMap(plot =>
      trendlinesOf(plot).flatMap(({ series, trendline }) => this.buildLine(plot, series, trendline) ?? []),
    )
  }

  private buildLine(plot: ChartPlot, series: ChartSeries, trendline: CChartTrendline): PaintedTrendline | undefined {
    const { renderer } = this
    const { category, value } = renderer.axesOf(plot)
    // The curve is calculated from the model's axes, while the laid-out axes above convert its
    // points to positions.
    const curve = curveOf(series, trendline, plotAxesOf(plot))
    if (!category || !value || !curve) return undefined
    const across = positionsAcross(category, series)
    // If the category axis is vertical, as with horizontal bars, the two positions swap places.
    const see = ({ x, y }: Point): Point => {
      const [along, up] = [across(x), value.positionOf(y)]
      return category.traits.isHorizontal ? { x: along, y: up } : { x: up, y: along }
    }
    const path = renderer.createPath(false)
    // The rightmost point on the chart, which need not be the last one of the curve, for example
    // if the axis runs from right to left.
    let end: Point | undefined
    for (const branch of curve.branches) {
      // Starts again for each branch, so that no line crosses the gap between two branches. A
      // point without a finite position interrupts the line in the same way.
      let isBegun = false
      for (const point of branch) {
        const { x, y } = see(point)
        if (!Number.isFinite(x + y)) {
          isBegun = false
          continue
        }
        if (isBegun) path.lineTo(x, y)
        else path.moveTo(x, y)
        isBegun = true
        if (!end || x > end.x) end = { x, y }
      }
    }
    if (end) this.placeLabel(series, trendline, curve, end)
    return { trendline, path }
  }

  /** Places the label above the right end of the curve, but inside the plot. */
  private placeLabel(series: ChartSeries, { props }: CChartTrendline, curve: TrendCurve, end: Point): void {
    const { dispEq, dispRSqr, trendlineLbl: label, trendlineType = TrendlineType.linear } = props
    const format = numbersOf(label?.props ?? { numFmt: undefined })
    // Without a label, a line of text is shown only if its flag is set.
    const isShown = (flag: boolean | undefined): boolean => flag ?? label !== undefined
    // Moving averages have neither coefficients nor R², so they get no text. R² is compared with
    // undefined because 0 is a valid result.
    const lines = [
      ...(curve.coefficients && isShown(dispEq) ? [equationText(trendlineType, curve.coefficients, format)] : []),
      ...(curve.rSquared !== undefined && isShown(dispRSqr) ? [`R² = ${format(curve.rSquared)}`] : []),
    ]
    const text = lines.length > 0 ? this.createText(series, label, lines.join('\n')) : undefined
    if (!text) return
    const { width, height } = text
    const { chart, metrics } = this.renderer
    const { left, right, top, bottom } = metrics.plotBox
    // The lower right corner of the text is at the curve's end. In a plot from 50 to 400 across
    // and 20 to 300 down, a text of 120 × 30 for an end at (430, 35) gets x = 400 − 120 = 280 and
    // y = 20, because 35 − 30 would be above the plot. A text wider than the plot starts at its
    // left edge.
    const automatic = {
      width,
      height,
      x: Math.max(left, Math.min(end.x, right) - width),
      y: Math.max(top, Math.min(end.y, bottom) - height),
    }
    const size = { width: chart.extX, height: chart.extY }
    const { layout } = label?.props ?? {}
    // A text moved by hand can leave the plot, but not the chart.
    const { x, y } = isPlacedByHand(layout)
      ? keepInside({ ...placeManually(layout, automatic, size), width, height }, size)
      : automatic
    text.place(chart, x, y)
  }

  /**
   * Lays out the equation of a trendline, at most as wide as the plot unless the user has moved it. If a file requests
   * an equation without having a label for it, the text is added to the point labels of the series.
   */
  private createText(series: ChartSeries, label: CDataLabel | undefined, lines: string): ChartText | undefined {
    const { chart, metrics } = this.renderer
    const room = metrics.plotBox.right - metrics.plotBox.left
    if (label) {
      const ofLabel = layOutPartText(label, lines, createEquationRuns)
      const bodyPr = getTextBodyProps(label)
      const { lIns = 0, rIns = 0 } = bodyPr
      // Only a text that turns out too wide is laid out again. With a room of 300 and insets of 10
      // on both sides, 280 remain for its lines.
      if (ofLabel && ofLabel.width > room && !isPlacedByHand(label.props.layout)) {
        ofLabel.layOut(bodyPr, room - lIns - rIns)
      }
      return ofLabel
    }
    const text = new ChartText(createShownText(chart, lines, undefined, createEquationRuns))
    text.layOut(new CTextBodyProps(), room)
    // Must happen after the series has received its point labels, because assigning a new list
    // later would drop this text.
    series.pointLabels = [...series.pointLabels, text]
    return text
  }

  draw(): void {
    const { renderer } = this
    renderer.inPlot(() => {
      for (const { trendline, path } of this.lines) renderer.paint(path, undefined, trendline.pen)
    })
  }
}

/**
 * Returns a function that gives the position of a trendline's x value. On date axes x is a date, while the axis expects
 * the position of a category.
 */
function positionsAcross(axis: AxisLayout, series: ChartSeries): (x: number) => number {
  const dates = axis.traits.axisKind === 'date' ? series.categories?.numbers : undefined
  if (!dates) return x => axis.positionOf(x)
  let [first, last] = [Infinity, -Infinity]
  let [start, end] = [0, 0]
  dates.forEach((date, index) => {
    // Dates can be in any order, so the earliest and the latest are searched together with their
    // positions.
    if (date < first) [first, start] = [date, axis.positionOf(index + 1)]
    if (date > last) [last, end] = [date, axis.positionOf(index + 1)]
  })
  // Interpolates between both ends, and continues beyond them for extended trendlines. With date
  // 10 at 100 and date 40 at 400, 25 is at 250 and 50 is at 500. If all dates are equal, the
  // divisor 1 avoids 0 / 0 and the result is `start`.
  return x => start + ((x - first) / (last - first || 1)) * (end - start)
}

registerChartExtra('trendlines', renderer => new CTrendlinePainter(renderer))
