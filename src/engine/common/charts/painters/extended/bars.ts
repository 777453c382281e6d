/*
 * Places the columns of an extended chart as upright bars in the plot and paints them, with an
 * extra path for two of the chart kinds. In the base painter, recalc takes the columns from the
 * statistics and lets buildBars turn them into edges in mm. Drawing, point names and label places
 * read only what recalc stored, so recalc has to run first. The Pareto and waterfall painters run
 * the base recalc and then trace their lines from the same columns. The functions that divide a
 * length and read the gap also serve the funnel and the box plot.
 */
import type { Point } from '../../../graphics/matrix-2d'
import type { AxisLayout } from '../../layout/axis-layout'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { ChartExLayout, LabelPosition } from '../../model/chart-codes'
import type { CExtendedPlotArea, CExtendedSeries } from '../../model/parts/extended-parts'
import { isParetoChart, shownSeriesOf, statisticsOf, type ExtendedColumn } from '../../statistics/extended-statistics'
import { getPointFormat } from '../../styles/point-format'
import { registerChartPainter, type ExtendedPainter, type ExtendedPoint, type LabelBox } from '../chart-painter'
import type { ChartPath } from '../paint-path'
import { PointOutlines } from '../point-groups'

/**
 * Free space on each side of a bar. It is divided by the number of pixels per mm twice, which results in about 0.035
 * mm.
 */
const freeSpace = 0.5

/** Division of a length between bars, in mm. */
export interface BarRaster {
  /** Start of the first bar. */
  readonly start: number
  readonly width: number
  /** Distance from the start of one bar to the start of the next. */
  readonly pitch: number
  /** Width by which all bars except the first are narrower. */
  readonly margin: number
}

/** Divides a length between bars. `gap` is the space between two bars, as a share of their width. */
export function rasterOf(count: number, from: number, length: number, gap: number, pxPerMm: number): BarRaster {
  // The margins of all bars are taken off before the length is divided, then given back on both
  // sides of each bar, so the pitch is exactly length / count. With a length of 100, 4 bars, a gap
  // of 0.25 and the margin left out, the slot is 25, the width 20 and the free space 2.5 on each
  // side. A count of 0 is divided as if it were 1.
  const margin = freeSpace / pxPerMm / pxPerMm
  const slot = (length - 2 * margin * count) / Math.max(count, 1)
  const width = slot / (1 + gap)
  const free = (slot - width) / 2 + margin
  return { start: from + free, width, pitch: width + 2 * free, margin }
}

/**
 * A gap set on the first axis wins over the automatic one and is limited to the range from 0 to 5,
 * so 7 becomes 5. Anything that is not a number gives the automatic gap.
 */
export function gapOf(renderer: CChartRenderer, automatic: number): number {
  const { gapWidth } = renderer.chart.plotArea?.extendedAxes[0]?.props.catScaling ?? {}
  return typeof gapWidth === 'number' ? Math.max(0, Math.min(gapWidth, 5)) : automatic
}

/**
 * Edges in mm. The top is the smaller number, because y grows downwards.
 */
interface Bar {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
}

/** Paints the columns of a histogram, or the sums of categories. */
export class CClusteredColumnPainter implements ExtendedPainter {
  protected readonly renderer: CChartRenderer
  /**
   * Subclasses replace this field. Their value is set only after the base constructor has
   * returned, so the constructor must not read it.
   */
  protected readonly usualGap: number = 0
  protected bars: readonly Bar[] = []
  protected columns: readonly ExtendedColumn[] = []
  private outlines: PointOutlines | undefined = undefined

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  protected get series(): CExtendedSeries | undefined {
    return shownSeriesOf(this.renderer.chart)
  }

  /**
   * By position in the list, axis 0 carries the categories, axis 1 the values and axis 2 the
   * accumulated shares of a Pareto chart.
   */
  protected axisAt(index: number): AxisLayout | undefined {
    const axis = this.renderer.chart.plotArea?.extendedAxes[index]
    return axis && this.renderer.findAxis(axis)
  }

  /** Columns that combine several points of the data have their own name and value. */
  get points(): readonly ExtendedPoint[] {
    return this.columns.map(({ index, text, value }, columnIndex) =>
      index === undefined ? { index: columnIndex, name: text, value } : { index },
    )
  }

  /**
   * Computed from the current columns on each access, so it is only right once recalc has set
   * them.
   */
  protected get raster(): BarRaster {
    const { left, right } = this.renderer.metrics.plotBox
    return rasterOf(
      this.columns.length,
      left,
      right - left,
      gapOf(this.renderer, this.usualGap),
      this.renderer.metrics.pxPerMm,
    )
  }

  recalc(): void {
    const { renderer, series } = this
    // Everything is cleared first, so that a chart without a series doesn't keep the bars of an
    // earlier run.
    this.bars = []
    this.columns = []
    this.outlines = undefined
    if (!series) return
    this.columns = statisticsOf(series, isParetoChart(renderer.chart)).columns
    // The columns must be stored before this call, as buildBars reads them and the raster counts
    // them.
    this.bars = this.buildBars()
    // One number for each bar tells whether all its edges are finite: a single NaN or infinite
    // edge makes the sum not finite too.
    const edgeSums = Float64Array.from(this.bars, ({ left, right, top, bottom }) => left + right + top + bottom)
    this.outlines = new PointOutlines(renderer, series, edgeSums, (path, index) => {
      const { left = 0, right = 0, top = 0, bottom = 0 } = this.bars[index] ?? {}
      path.rect(left, top, right, bottom)
    })
  }

  protected buildBars(): readonly Bar[] {
    const [categories, values] = [this.axisAt(0), this.axisAt(1)]
    if (!categories || !values) return []
    const { start, width, pitch, margin } = this.raster
    return this.columns.map(({ from, value }, index) => {
      const left = start + index * pitch
      // A column without a start of its own stands on the category axis. One with a start, as in a
      // waterfall, floats between its two values.
      const [end, begin] = [
        values.positionOf(value),
        from === undefined ? categories.crossing : values.positionOf(from),
      ]
      // Only the right edge gives way, so the left edges stay exactly one pitch apart.
      const right = left + width - (index > 0 ? margin : 0)
      // A negative value or a reversed axis puts the end below the beginning, so the two are
      // sorted.
      return { left, right, top: Math.min(begin, end), bottom: Math.max(begin, end) }
    })
  }

  draw(): void {
    this.renderer.inPlot(() => this.outlines?.draw())
  }

  getDataLabelPosition(_series: number, point: number, { width, height, position }: LabelBox): Point | undefined {
    const bar = this.bars[point]
    if (!bar || !Number.isFinite(bar.top + bar.bottom)) return undefined
    const { top, bottom } = this.renderer.metrics.plotBox
    const positions: Readonly<Record<number, number>> = {
      [LabelPosition.ctr]: (bar.top + bar.bottom - height) / 2,
      [LabelPosition.inBase]: bar.bottom - height,
      [LabelPosition.inEnd]: bar.top,
    }
    // The outer end is not in the table, so it and all other positions not listed put the label on
    // top of the bar. The label is then moved into the plot: with a bar top of 2, a height of 5
    // and a plot top of 0, y goes from -3 to 0.
    const y = positions[position ?? LabelPosition.outEnd] ?? bar.top - height
    return { x: (bar.left + bar.right - width) / 2, y: Math.min(Math.max(y, top), bottom - height) }
  }
}

/** Paints columns from the highest to the lowest, with a line for their accumulated share of the total. */
export class CParetoLinePainter extends CClusteredColumnPainter {
  private readonly region: CExtendedPlotArea
  private line: ChartPath | undefined = undefined

  constructor(region: CExtendedPlotArea, renderer: CChartRenderer) {
    super(renderer)
    this.region = region
  }

  override recalc(): void {
    super.recalc()
    this.line = undefined
    const shares = this.axisAt(2)
    const total = this.columns.reduce((sum, { value }) => sum + value, 0)
    // This also covers a chart without columns and keeps the division below from having a zero
    // total.
    if (!shares || total === 0) return
    const { start, width, pitch } = this.raster
    const path = (this.line = this.renderer.createPath(false))
    let sum = 0
    this.columns.forEach(({ value }, index) => {
      // The running sum follows the order of the columns. Values of 50, 30 and 20 give points at
      // 0.5, 0.8 and 1 on the axis of shares, each above the middle of its column.
      sum += value
      const [x, y] = [start + width / 2 + index * pitch, shares.positionOf(sum / total)]
      if (index === 0) path.moveTo(x, y)
      else path.lineTo(x, y)
    })
  }

  override draw(): void {
    super.draw()
    // The line has its format from a series of its own in the region, not from the series that
    // supplies the columns.
    const series = this.region.series.find(({ props }) => props.layoutId === ChartExLayout.paretoLine)
    if (series) this.renderer.paint(this.line, undefined, getPointFormat(series, 0).pen, { series })
  }
}

/** Paints columns that each begin where the previous one ends. */
export class CWaterfallPainter extends CClusteredColumnPainter {
  protected override readonly usualGap = 0.5
  private connectors: ChartPath | undefined = undefined

  override recalc(): void {
    super.recalc()
    this.connectors = undefined
    const values = this.axisAt(1)
    const { connectorLines } = this.series?.props.layoutPr?.visibility ?? {}
    // Connectors are on unless they are switched off explicitly. Without a gap the bars touch, and
    // there is nothing to connect.
    if (!values || connectorLines === false || gapOf(this.renderer, this.usualGap) === 0) return
    const path = (this.connectors = this.renderer.createPath(false))
    this.columns.slice(0, -1).forEach(({ value }, index) => {
      const [bar, next] = [this.bars[index], this.bars[index + 1]]
      // The value of a column is where its bar ends and the next one begins, so one height fits
      // both ends of the connector. The last column has no next one and is left out.
      const y = values.positionOf(value)
      if (!bar || !next || !Number.isFinite(y)) return
      path.moveTo(bar.right, y)
      path.lineTo(next.left, y)
    })
  }

  override draw(): void {
    super.draw()
    const { gridPens, pen } = this.axisAt(1)?.axis ?? {}
    // The connectors look like the major grid lines of the value axis, or like the axis itself if
    // it has no such pen.
    this.renderer.inPlot(() => this.renderer.paint(this.connectors, undefined, gridPens?.major ?? pen))
  }
}

registerChartPainter(ChartExLayout.clusteredColumn, (_, renderer) => new CClusteredColumnPainter(renderer))
// Only this painter needs the region, to find the series of the line.
registerChartPainter(ChartExLayout.paretoLine, (region, renderer) => new CParetoLinePainter(region, renderer))
registerChartPainter(ChartExLayout.waterfall, (_, renderer) => new CWaterfallPainter(renderer))
