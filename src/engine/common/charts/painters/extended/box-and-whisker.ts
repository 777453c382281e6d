import { solidFillFromRgb } from '../../../drawing/format/fills'
import { CLineSpec } from '../../../drawing/format/lines'
import type { AxisLayout } from '../../layout/axis-layout'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { ChartExLayout } from '../../model/chart-codes'
import type { CElementVisibility } from '../../model/parts/extended-parts'
import type { BoxGroup } from '../../statistics/box-and-whisker'
import { shownSeriesOf, statisticsOf } from '../../statistics/extended-statistics'
import { isVisible } from '../../../graphics/shape-painter'
import { getPointFormat } from '../../styles/point-format'
import { registerChartPainter, type ExtendedPainter } from '../chart-painter'
import type { ChartPath } from '../paint-path'
import { gapOf, rasterOf } from './bars'

const usualGap = 0.5
/** Of single points, in pixels. */
const pointSize = 5

/** Quartiles as boxes, with lines to the ends of what is usual. */
export class CBoxWhiskerPainter implements ExtendedPainter {
  readonly points = []
  private readonly renderer: CChartRenderer
  private boxes: ChartPath | undefined = undefined
  private lines: ChartPath | undefined = undefined

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  recalc(): void {
    const { renderer } = this
    const series = shownSeriesOf(renderer.chart)
    const axis = renderer.chart.plotArea?.extendedAxes[1]
    const values = axis && renderer.findAxis(axis)
    this.boxes = this.lines = undefined
    if (!series || !values) return
    const { boxes } = statisticsOf(series, false)
    const { left, right } = renderer.metrics.plotBox
    const gap = gapOf(renderer, usualGap)
    const { start, width, pitch } = rasterOf(boxes.length, left, right - left, gap, renderer.metrics.pxPerMm)
    this.boxes = renderer.createPath()
    boxes.forEach(({ q1, q3 }, index) => {
      if (q1 === undefined || q3 === undefined) return
      const from = start + index * pitch
      this.boxes?.rect(from, values.positionOf(q3), from + width, values.positionOf(q1))
    })
    const lines = (this.lines = renderer.createPath(false))
    const { visibility } = series.props.layoutPr ?? {}
    boxes.forEach((box, index) =>
      this.traceLines(lines, box, values, start + index * pitch + width / 2, width, visibility),
    )
    if (!visibility?.meanLine) return
    boxes.forEach(({ mean }, index) => {
      const [x, y] = [start + index * pitch + width / 2, values.positionOf(mean)]
      if (index === 0) lines.moveTo(x, y)
      else lines.lineTo(x, y)
    })
  }

  private traceLines(
    path: ChartPath,
    { high, low, mean, median, others, outliers, q1, q3 }: BoxGroup,
    { positionOf }: AxisLayout,
    middle: number,
    width: number,
    { meanMarker, nonoutliers, outliers: showsOutliers }: Readonly<Partial<CElementVisibility>> = {},
  ): void {
    const across = (value: number, length: number): void => {
      path.moveTo(middle - length / 2, positionOf(value))
      path.lineTo(middle + length / 2, positionOf(value))
    }
    const whisker = (from: number, to: number): void => {
      path.moveTo(middle, positionOf(from))
      path.lineTo(middle, positionOf(to))
      across(to, width / 2)
    }
    across(median, width)
    whisker(q1 ?? median, low)
    if (high !== undefined) whisker(q3 ?? median, high)
    const radius = pointSize / 2 / this.renderer.metrics.pxPerMm
    for (const value of [...(showsOutliers ? outliers : []), ...(nonoutliers ? others : [])]) {
      path.moveTo(middle + radius, positionOf(value))
      path.arcTo(radius, 0, 2 * Math.PI)
    }
    if (!meanMarker) return
    const y = positionOf(mean)
    path.moveTo(middle - radius, y - radius)
    path.lineTo(middle + radius, y + radius)
    path.moveTo(middle + radius, y - radius)
    path.lineTo(middle - radius, y + radius)
  }

  draw(): void {
    const { renderer } = this
    const series = shownSeriesOf(renderer.chart)
    if (!series) return
    const { brush, pen: own } = getPointFormat(series, 0)
    const pen = isVisible(own?.fill) ? own : usualLine.calculate(renderer.chart.colorContext)
    renderer.inPlot(() => {
      renderer.paint(this.boxes, brush, undefined)
      renderer.paint(this.boxes, undefined, pen)
      renderer.paint(this.lines, undefined, pen)
    })
  }

  getDataLabelPosition(): undefined {
    return undefined
  }
}

/** Of series that have none. */
const usualLine = new CLineSpec({ w: 9525, fill: solidFillFromRgb(255, 0, 0) }).share()

registerChartPainter(ChartExLayout.boxWhisker, (_, renderer) => new CBoxWhiskerPainter(renderer))
