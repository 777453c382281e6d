/*
 * Builds two paths for each series of a box plot: boxes, which get a fill, and lines for medians,
 * whiskers, single points and means, which get only a pen. In recalc the plot is divided into
 * categories and each category among the series. Then trace fills the paths from the statistics,
 * with traceLines adding the lines of one group. The result is kept in `painted`, which draw
 * reads, so recalc has to come before it.
 */
import { translate } from '../../../base/translate'
import { solidFillFromRgb } from '../../../drawing/format/fills'
import { CLineSpec } from '../../../drawing/format/lines'
import { isVisible } from '../../../graphics/shape-painter'
import type { AxisLayout } from '../../layout/axis-layout'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { ChartExLayout } from '../../model/chart-codes'
import type { CElementVisibility, CExtendedSeries } from '../../model/parts/extended-parts'
import type { BoxGroup } from '../../statistics/box-and-whisker'
import { boxCategoriesOf, boxSeriesOf, statisticsOf } from '../../statistics/extended-statistics'
import { getPointFormat } from '../../styles/point-format'
import { registerChartPainter, type ExtendedPainter, type LegendName } from '../chart-painter'
import type { ChartPath } from '../paint-path'
import { gapOf, rasterOf } from './bars'

const usualGap = 0.5
/** Diameter of single points, in pixels. */
const pointSize = 5

interface SeriesBoxes {
  readonly series: CExtendedSeries
  readonly boxes: ChartPath
  readonly lines: ChartPath
}

/** Paints quartiles as boxes, with lines to the ends of the usual range. Boxes of several series are side by side. */
export class CBoxWhiskerPainter implements ExtendedPainter {
  readonly points = []
  private readonly renderer: CChartRenderer
  private painted: readonly SeriesBoxes[] = []

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  get legendEntries(): readonly LegendName[] {
    // Series without a name are counted from 1. The index 0 matches draw, which formats a whole
    // series like its first point.
    return boxSeriesOf(this.renderer.chart).map((series, seriesIndex) => {
      const text = series.props.tx?.text ?? `${translate('Series')} ${seriesIndex + 1}`
      return { series, index: 0, text }
    })
  }

  recalc(): void {
    const { renderer } = this
    const { chart, metrics } = renderer
    const axis = chart.plotArea?.extendedAxes[1]
    const values = axis && renderer.findAxis(axis)
    const all = boxSeriesOf(chart)
    // Groups find their category by its text, so a series that lacks some categories still lines
    // up with the others.
    const categories = new Map(boxCategoriesOf(chart).map((text, index) => [text, index]))
    const { left, right } = metrics.plotBox
    const raster = rasterOf(categories.size, left, right - left, gapOf(renderer, usualGap), metrics.pxPerMm)
    // The bar of a category is shared equally by all series. With a raster width of 12 and three
    // series, each box is 4 wide and the middles are 2, 6 and 10 from the start of the bar.
    const width = raster.width / Math.max(all.length, 1)
    this.painted = values
      ? all.map((series, seriesIndex) => {
          const middleOf = ({ text }: BoxGroup): number =>
            raster.start + (categories.get(text) ?? 0) * raster.pitch + (seriesIndex + 0.5) * width
          return this.trace(series, values, middleOf, width)
        })
      : []
  }

  private trace(
    series: CExtendedSeries,
    values: AxisLayout,
    middleOf: (group: BoxGroup) => number,
    width: number,
  ): SeriesBoxes {
    const groups = statisticsOf(series, false).boxes
    const { visibility } = series.props.layoutPr ?? {}
    const boxes = this.renderer.createPath()
    for (const group of groups) {
      const { q1, q3 } = group
      // A group without quartiles gets no box, but its lines are still traced below.
      if (q1 === undefined || q3 === undefined) continue
      const middle = middleOf(group)
      boxes.rect(middle - width / 2, values.positionOf(q3), middle + width / 2, values.positionOf(q1))
    }
    const lines = this.renderer.createPath(false)
    // The lines have a path of their own because they are painted after the boxes and without a
    // brush.
    for (const group of groups) this.traceLines(lines, group, values, middleOf(group), width, visibility)
    if (visibility?.meanLine) {
      groups.forEach((group, index) => {
        // The mean line joins the groups in the order of the statistics, so the first one only
        // sets the starting point.
        const [x, y] = [middleOf(group), values.positionOf(group.mean)]
        if (index === 0) lines.moveTo(x, y)
        else lines.lineTo(x, y)
      })
    }
    return { series, boxes, lines }
  }

  /**
   * The function `positionOf` is taken out of the axis and called on its own, so it must work
   * without `this`. If no visibility is given, points and mean markers are left out.
   */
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
    // The cap at the far end is half as wide as the box.
    const whisker = (from: number, to: number): void => {
      path.moveTo(middle, positionOf(from))
      path.lineTo(middle, positionOf(to))
      across(to, width / 2)
    }
    across(median, width)
    // Without quartiles the whiskers start at the median, as there is no box edge to start from.
    // The lower one is always traced, the upper one only if there is a high value.
    whisker(q1 ?? median, low)
    if (high !== undefined) whisker(q3 ?? median, high)
    const radius = pointSize / 2 / this.renderer.metrics.pxPerMm
    for (const value of [...(showsOutliers ? outliers : []), ...(nonoutliers ? others : [])]) {
      // The arc starts at angle 0, so the path first moves to the rightmost point of the circle.
      path.moveTo(middle + radius, positionOf(value))
      path.arcTo(radius, 0, 2 * Math.PI)
    }
    if (!meanMarker) return
    const y = positionOf(mean)
    // The mean is marked by two crossing diagonals, as large as a single point.
    path.moveTo(middle - radius, y - radius)
    path.lineTo(middle + radius, y + radius)
    path.moveTo(middle + radius, y - radius)
    path.lineTo(middle - radius, y + radius)
  }

  draw(): void {
    const { renderer } = this
    renderer.inPlot(() => {
      for (const { series, boxes, lines } of this.painted) {
        const { brush, pen: ownPen } = getPointFormat(series, 0)
        // The constant `usualLine` is set further down in the module, so it can be read when
        // painting but not while the module loads.
        const pen = isVisible(ownPen?.fill) ? ownPen : usualLine.calculate(renderer.chart.colorContext)
        renderer.paint(boxes, brush, pen, { series })
        renderer.paint(lines, undefined, pen, { series })
      }
    })
  }

  /**
   * Box plots offer no points either, so there is nothing to label.
   */
  getDataLabelPosition(): undefined {
    return undefined
  }
}

/** Line of series that have none of their own. */
const usualLine = new CLineSpec({ w: 9525, fill: solidFillFromRgb(255, 0, 0) }).share()

registerChartPainter(ChartExLayout.boxWhisker, (_, renderer) => new CBoxWhiskerPainter(renderer))
