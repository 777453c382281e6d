import type { Point } from '../../graphics/matrix-2d'
import type { CFillSpec } from '../../drawing/format/fills'
import type { CLineSpec } from '../../drawing/format/lines'
import type { FillBox, RendererBase } from '../../graphics/renderer-base'
import { isVisible, ShapePainter } from '../../graphics/shape-painter'
import { LegendPosition } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartRenderer, PaintedPart } from '../model/chart-renderer'
import { resolveMainAxes } from '../model/main-axes'
import { layOutPartText } from '../model/text/part-text'
import type { ChartPart } from '../model/parts/chart-part'
import type { CChartPlotArea } from '../model/parts/plot-area'
import type { ChartPlot } from '../model/parts/plots'
import { ChartTextPart } from '../model/parts/text-part'
import { getDefaultText } from '../model/text/title-text'
import { isThreeD } from '../model/view-3d'
import { CAxisPainter } from '../painters/axis-painter'
import { CChartAreaPainter, CPlotAreaPainter } from '../painters/background-painters'
import {
  type CChartPainter,
  createExtras,
  type ChartExtra,
  type ExtraPlace,
  type LegendName,
  type PaintedPlot,
  type PaintedPoint,
  type PainterMap,
  type VisitPoint,
} from '../painters/chart-painter'
import { createPainters, isOverAxes } from '../painters/create-painters'
import { CErrorBarsPainter } from '../painters/error-bars-painter'
import { ChartPath } from '../painters/paint-path'
import { ThreeDAxis } from '../painters/three-d/axis'
import type { AxisLayout } from './axis-layout'
import { plotAxesOf } from './axis-ranges'
import type { ShownAxis } from './axis-traits'
import { ChartKind, ChartMetrics, groupingOf, kindOfPlot } from './chart-metrics'
import type { ChartSpace } from './chart-space'
import { ChartTexts } from './chart-texts'
import { placeExtendedLabels } from './extended-point-labels'
import { legendNamesOf, LegendLayout } from './legend-layout'
import { isPlacedByHand, keepInside, placeManually } from './manual-layout'
import { PaintedParts } from './painted-parts'
import { PlotLayout } from './plot-layout'
import { measurePointLabels, type PointLabel } from './point-labels'
import { drawBox } from './shown-boxes'
import { valuesOfPlot, type SeriesValues } from './point-values'

/** Smallest width and height of a chart that shows more than its box, in pixels. */
const leastSize = 24
/** Smallest height of the plot, in pixels. If the title leaves less, it is shown alone. */
const leastPlotHeight = 8

/** Axes of a plot after the layout. Undefined if the plot lacks them. */
interface PlacedPlotAxes {
  readonly category: AxisLayout | undefined
  readonly value: AxisLayout | undefined
}

/** Lays out and paints a chart. Painters get everything that they share from it. */
export class CChartRenderer implements ChartRenderer {
  private drawing: CChartDrawing | undefined = undefined
  private texts: ChartTexts | undefined = undefined
  metrics = new ChartMetrics()
  /** Projection of a 3-D chart. Undefined for flat charts and pies. */
  space: ChartSpace | undefined = undefined
  /** Renderer that the chart is drawn with. Only set while it is drawn. */
  target: RendererBase | undefined = undefined
  errorBars = new CErrorBarsPainter(this)
  private isTooSmall = false
  /** Whether the title leaves no space for a plot. */
  private isTitleAlone = false
  private buffer: number[] = []
  private axes: ReadonlyMap<ShownAxis, AxisLayout> = new Map()
  private readonly values = new Map<ChartPlot, readonly SeriesValues[]>()
  private readonly labels = new Map<ChartPlot, readonly (readonly PointLabel[])[]>()
  private painters: PainterMap = new Map()
  private extras: ReadonlyMap<ExtraPlace, ChartExtra> = new Map()
  /** Called instead of painting, see `visitPoints`. */
  private visit: VisitPoint | undefined = undefined
  private paintedParts = new PaintedParts(this)
  private axisPainters: readonly Pick<CAxisPainter, 'draw'>[] = []
  private readonly chartArea = new CChartAreaPainter(this)
  private readonly plotArea = new CPlotAreaPainter(this)

  get chart(): CChartDrawing {
    if (!this.drawing) throw new Error('No chart has been laid out')
    return this.drawing
  }

  /** Begins a new path. The previous one should be complete, because adding to it later would copy it. */
  createPath(isFilled = true): ChartPath {
    return new ChartPath(this.buffer, isFilled)
  }

  axesOf(plot: ChartPlot): PlacedPlotAxes {
    const { category, value } = plotAxesOf(plot)
    return { category: category && this.axes.get(category), value: value && this.axes.get(value) }
  }

  findAxis(axis: ShownAxis): AxisLayout | undefined {
    return this.axes.get(axis)
  }

  valuesOf(plot: ChartPlot): readonly SeriesValues[] {
    let values = this.values.get(plot)
    if (!values) this.values.set(plot, (values = valuesOfPlot(plot, groupingOf(plot, isThreeD(this.chart)))))
    return values
  }

  /**
   * Returns the labels of the points for each series of the plot. They are measured before the painters calculate their
   * layout, and get their positions afterwards.
   */
  labelsOf(plot: ChartPlot): readonly (readonly PointLabel[])[] {
    return this.labels.get(plot) ?? []
  }

  /** Paints a path. `point` names the series and point that it shows, so that they can be selected. */
  paint(
    path: ChartPath | undefined,
    brush: Readonly<CFillSpec> | undefined,
    pen: Readonly<CLineSpec> | undefined,
    point?: PaintedPoint,
  ): void {
    if (this.visit) {
      if (path && point && (brush || isVisible(pen?.fill))) this.visit(path, point, brush !== undefined)
    } else if (path && this.target) new ShapePainter(this.target, this.chart, brush, pen).draw(path)
  }

  /**
   * Runs `paint` so that nothing outside the plot area is painted. `reach` extends the area on all sides, in pixels.
   */
  inPlot(paint: () => void, reach = 0): void {
    const { target } = this
    if (this.visit) return paint()
    if (!target) return
    const { left, top, right, bottom } = this.metrics.plotBox
    target.saveState()
    try {
      const around = reach / this.metrics.pxPerMm
      target.addClipRect(left - around, top - around, right - left + 2 * around, bottom - top + 2 * around)
      paint()
    } finally {
      target.restoreState()
    }
  }

  /**
   * Whether `visitPoints` is running, so that paths are passed to its callback instead of being painted. Each point
   * must then have its own path.
   */
  get isVisiting(): boolean {
    return this.visit !== undefined
  }

  /** Calls `visit` for everything that the painters paint for series, from back to front. */
  visitPoints(visit: VisitPoint): void {
    if (this.isTooSmall || this.isTitleAlone) return
    this.visit = visit
    try {
      this.drawPass(plot => this.space !== undefined || !isOverAxes(plot))
      this.drawPass(plot => this.space === undefined && isOverAxes(plot))
    } finally {
      this.visit = undefined
    }
  }

  get axisLayouts(): readonly AxisLayout[] {
    return [...this.axes.values()]
  }

  painterOf(plot: PaintedPlot): CChartPainter | undefined {
    return this.painters.get(plot)
  }

  findPainted(x: number, y: number): PaintedPart | undefined {
    return this.paintedParts.find(x, y)
  }

  getFrames(painted: PaintedPart): readonly FillBox[] {
    return this.paintedParts.framesOf(painted)
  }

  recalculate(chart: CChartDrawing): void {
    if (this.drawing !== chart) this.texts = new ChartTexts(chart)
    this.drawing = chart
    const hasDepth = isThreeD(chart)
    this.metrics = new ChartMetrics(chart.extX, chart.extY, hasDepth)
    const { chartWidthPx, chartHeightPx } = this.metrics
    this.isTitleAlone = false
    this.isTooSmall = !(chartWidthPx >= leastSize && chartHeightPx >= leastSize)
    this.buffer = []
    this.values.clear()
    this.labels.clear()
    this.errorBars = new CErrorBarsPainter(this)
    this.paintedParts = new PaintedParts(this)
    this.axes = new Map()
    this.axisPainters = []
    this.space = undefined
    const { plot: main } = (chart.plotArea && resolveMainAxes(chart.plotArea)) ?? {}
    if (main) Object.assign(this.metrics, { kind: kindOfPlot(main), grouping: groupingOf(main, hasDepth) })
    this.painters = createPainters(this, hasDepth)
    this.chartArea.recalc()
    if (this.isTooSmall) this.forgetTexts()
    else this.layOut(hasDepth)
  }

  private layOut(isThreeD: boolean): void {
    const { chart, metrics, texts } = this
    const { plotArea } = chart
    if (!texts || !plotArea) return
    const titleHeight = this.placeTitle()
    let legendLayout = this.layOutPlot(plotArea, texts, titleHeight, isThreeD)
    // The legend of a surface chart lists the labels of its value axis, which are only known after the layout.
    const textOf = (names: readonly LegendName[]): string => names.map(({ text }) => text).join('\n')
    if (textOf(this.painterEntries) !== textOf(legendLayout.ofPainters)) {
      legendLayout = this.layOutPlot(plotArea, texts, titleHeight, isThreeD)
    }
    const isSqueezed = metrics.plotBox.top < titleHeight || metrics.plotHeightPx < leastPlotHeight
    this.isTitleAlone = titleHeight > 0 && !isPlacedByHand(plotArea.props.layout) && isSqueezed
    if (this.isTitleAlone) return this.forgetTexts(true)
    const { legend } = legendLayout
    legend?.place(chart, legend.getPosition(titleHeight))
    for (const plot of plotArea.plots) this.labels.set(plot, measurePointLabels(plot, texts))

    this.plotArea.recalc()
    const { space } = this
    this.axisPainters = Array.from(this.axes.values(), layout =>
      space ? new ThreeDAxis(this, space, layout) : new CAxisPainter(this, layout),
    )
    for (const painter of this.painters.values()) painter.recalc()
    const half = metrics.standardGap / 2 / metrics.pxPerMm
    this.placeLabels(plotArea.plots, titleHeight > 0 ? titleHeight + half : 0)
    this.extras = createExtras(this)
    for (const extra of this.extras.values()) extra.recalc()
    const { plotAreaRegion } = plotArea.props
    const painter = plotAreaRegion && this.painters.get(plotAreaRegion)
    if (plotAreaRegion && painter) placeExtendedLabels(chart, plotAreaRegion, painter, texts)
  }

  /** Legend entries that the painters add. */
  private get painterEntries(): readonly LegendName[] {
    return [...this.painters.values()].flatMap(({ legendEntries = [] }) => legendEntries)
  }

  /** Places the axes and measures the legend, which takes space beside them. */
  private layOutPlot(plotArea: CChartPlotArea, texts: ChartTexts, titleHeight: number, isThreeD: boolean) {
    const { chart, metrics } = this
    texts.beginLayout()
    const ofPainters = this.painterEntries
    const { legend } = chart.chart?.props ?? {}
    const half = metrics.standardGap / 2 / metrics.pxPerMm
    const above = titleHeight > 0 ? titleHeight + half : 0
    const layout = legend && new LegendLayout(legend, legendNamesOf(chart, ofPainters), texts, metrics, above)
    const takesRoom =
      legend && layout && layout.width > 0 && !legend.props.overlay && !isPlacedByHand(legend.props.layout)
    const position = legend?.props.legendPos ?? LegendPosition.r
    const takenRoom = {
      title: titleHeight,
      legend: takesRoom ? { width: layout.width, height: layout.height, position } : undefined,
    }
    const valuesOf = (plot: ChartPlot): readonly SeriesValues[] => this.valuesOf(plot)
    const plotLayout = new PlotLayout(plotArea, takenRoom, { chart, metrics, texts, isThreeD: isThreeD, valuesOf })
    this.axes = plotLayout.layOut()
    this.space = plotLayout.space
    return { legend: layout, ofPainters }
  }

  /** Places the chart title and returns the height that it takes above the plot, in mm. */
  private placeTitle(): number {
    const { chart, metrics } = this
    const { title } = chart.chart?.props ?? {}
    const text = title && layOutPartText(title, getDefaultText(title))
    if (!text) return 0
    const { width, height } = text
    const size = { width: chart.extX, height: chart.extY }
    const automatic = { x: (size.width - width) / 2, y: metrics.standardGap / 2 / metrics.pxPerMm, width, height }
    const { layout, overlay } = title.props
    const isMoved = isPlacedByHand(layout)
    const { x, y } = isMoved
      ? keepInside({ ...placeManually(layout, automatic, size), width, height }, size)
      : automatic
    text.place(chart, x, y)
    return overlay || isMoved ? 0 : height
  }

  /**
   * Places the labels of the points. `above` is the height that the title takes at the top, in mm. Only labels that the
   * user has moved can overlap the title.
   */
  private placeLabels(plots: readonly ChartPlot[], above: number): void {
    for (const plot of plots) {
      const painter = this.painters.get(plot)
      this.labelsOf(plot).forEach((labels, seriesIndex) => {
        const series = plot.series[seriesIndex]
        if (!series) return
        series.pointLabels = labels.filter(label => {
          const position = painter?.getDataLabelPosition(seriesIndex, label.index, label)
          if (position) label.place(this.chart, { x: position.x, y: Math.max(position.y, above) })
          else label.hide()
          return position !== undefined
        })
      })
    }
  }

  /** Removes the texts of an earlier layout from a chart that has become too small for them. */
  private forgetTexts(keepsTitle = false): void {
    const { chart, plotArea } = this.chart
    const { legend, title } = chart?.props ?? {}
    if (title && !keepsTitle) title.text = undefined
    if (legend) Object.assign(legend, { box: undefined, entries: [] })
    for (const axis of plotArea?.props.axId ?? []) {
      Object.assign(axis, { labels: undefined })
      if (axis.props.title) axis.props.title.text = undefined
    }
    for (const series of plotArea?.plots.flatMap(plot => plot.series) ?? []) series.pointLabels = []
  }

  /** Whether all plots of the chart can be painted. A chart with a missing plot would be misleading. */
  canDraw(chart: CChartDrawing): boolean {
    if (this.drawing !== chart) this.recalculate(chart)
    const { plots = [], props } = chart.plotArea ?? {}
    if (props?.plotAreaRegion) return this.painters.size > 0
    return plots.every(plot => plot.series.length === 0 || this.painters.has(plot))
  }

  draw(chart: CChartDrawing, target: RendererBase): void {
    if (this.drawing !== chart) this.recalculate(chart)
    this.target = target
    try {
      this.chartArea.draw()
      if (this.isTooSmall || !chart.plotArea) return
      if (!this.isTitleAlone) this.drawPlots()
      this.drawTitleBoxes()
    } finally {
      this.target = undefined
    }
  }

  private drawPlots(): void {
    const { axisPainters, extras, metrics, space } = this
    const isRound = metrics.kind === ChartKind.Pie || metrics.kind === ChartKind.Doughnut
    this.plotArea.draw(false)
    if (!isRound) {
      if (space) extras.get('walls')?.draw()
      for (const painter of axisPainters) painter.draw(true)
      this.plotArea.draw(true)
    }
    this.drawPass(plot => space !== undefined || !isOverAxes(plot))
    for (const painter of axisPainters) painter.draw(false)
    this.drawPass(plot => space === undefined && isOverAxes(plot))
    this.errorBars.draw()
    extras.get('trendlines')?.draw()
  }

  private drawPass(isIn: (plot: PaintedPlot) => boolean): void {
    for (const [plot, painter] of this.painters) if (isIn(plot)) painter.draw()
  }

  /** Draws the fill and border of the titles. */
  private drawTitleBoxes(): void {
    const { chart, target } = this
    const axes = chart.plotArea?.props.axId ?? []
    for (const title of [chart.chart?.props.title, ...axes.map(({ props }) => props.title)]) {
      if (title?.text && target) drawBox(target, chart, title.text, title.brush, title.pen)
    }
  }

  getObjectPosition(part: ChartPart): Point | undefined {
    if (this.isTooSmall) return undefined
    if (part instanceof ChartTextPart) return part.text
    return part === this.chart.chart?.props.legend ? this.chart.chart.props.legend.box : undefined
  }
}
