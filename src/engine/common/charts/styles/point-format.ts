import { c_oZylFill, LineCap, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { lazy } from '../../base/lazy'
import { drawingMods } from '../../drawing/format/color-variations'
import { schemeColor, type CDrawingColor } from '../../drawing/format/colors'
import { solidFill, solidFillFromRgb, type CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CDrawingTheme } from '../../drawing/format/theme'
import { ChartExLayout, MarkerSymbol, RadarStyle, ScatterStyle } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { seriesOf } from '../model/chart-walks'
import { CExtendedSeries } from '../model/parts/extended-parts'
import { plotOf, type ChartPlot } from '../model/parts/plots'
import { type CChartMarker, CDataPoint } from '../model/parts/records'
import type { ChartSeries } from '../model/parts/series'
import { isThreeD } from '../model/view-3d'
import { branchIndexOf } from '../statistics/category-tree'
import { colorAt, defaultColors } from './colour-list'
import { hasInside } from './marker-path'
import { CChartColors, ColorMethod } from './style-definition'

/** Style with which a point of a series is painted. Points that look the same share one object. */
export interface PointFormat {
  readonly brush: Readonly<CFillSpec> | undefined
  readonly pen: Readonly<CLineSpec> | undefined
  /** Style of the point's marker. Undefined if it has none. */
  readonly marker: MarkerFormat | undefined
}

interface MarkerFormat {
  readonly symbol: MarkerSymbol
  /** Size of the marker, in points. */
  readonly size: number
  readonly brush: Readonly<CFillSpec> | undefined
  readonly pen: Readonly<CLineSpec> | undefined
}

// Automatic colours

const { accent1, accent2, accent3, accent4, accent5, accent6, tx1 } = ThemeColorSlot
const accents = [accent1, accent2, accent3, accent4, accent5, accent6]

/**
 * Automatic colours by chart style number. They repeat after eight styles: greys, all accents, then the shades of each
 * accent.
 */
const colorsByStyle = lazy((): readonly Readonly<CChartColors>[] => [
  new CChartColors({
    method: ColorMethod.cycle,
    colors: [schemeColor(tx1)],
    variations: [50, 25, 65, 15, 75, 40, 85].map(off => drawingMods({ mod: 100 - off, off })),
  }).share(),
  defaultColors(),
  ...accents.map(slot => new CChartColors({ method: ColorMethod.withinLinear, colors: [schemeColor(slot)] }).share()),
])

/** Returns the automatic colours for series, points and bands of the chart. */
export function colorsOf({ chartSpace }: CChartDrawing): Readonly<CChartColors> {
  const { chartColors, style = 2 } = chartSpace
  return chartColors ?? colorsByStyle()[(Math.max(style, 1) - 1) % 8] ?? defaultColors()
}

/** Whether each point has its own colour. In pie and doughnut charts this is also possible with several series. */
export function variesByPoint(plot: ChartPlot): boolean {
  const isPie = plot.seriesKind === 'pie'
  return (plot.props.varyColors ?? isPie) && (isPie || plot.series.length === 1)
}

function colorOfPoint(drawing: CChartDrawing, series: ChartSeries, index: number): Readonly<CDrawingColor> {
  const plot = plotOf(series)
  if (plot && variesByPoint(plot)) return colorAt(colorsOf(drawing), index, series.values?.numbers?.count ?? 1)
  const { idx = 0 } = series.props
  return colorAt(colorsOf(drawing), idx, Math.max(seriesOf(drawing.plotArea).length, idx + 1))
}

// Styles of points

/** Width of the lines of series, in EMU. */
const lineWidth = 28_575
/** Line width of markers that only consist of lines, in EMU. */
const strokeWidth = 9525
/** Size of markers, in points. */
const markerSize = 5

const { circle, diamond, none, square, star, triangle, x } = MarkerSymbol
const symbols = [circle, square, diamond, triangle, x, star]

/** Whether the series of the plot are painted as lines. */
export const isLineLike = ({ plotKind, props }: Pick<ChartPlot, 'plotKind' | 'props'>): boolean =>
  plotKind === 'line' || plotKind === 'scatter' || (plotKind === 'radar' && props.radarStyle !== RadarStyle.filled)

/** Whether the plot only shows points, without any lines. */
export function hasNoLines({ plotKind, props }: ChartPlot): boolean {
  const { scatterStyle = ScatterStyle.lineMarker } = props
  return plotKind === 'scatter' && (scatterStyle === ScatterStyle.marker || scatterStyle === ScatterStyle.none)
}

/** Whether the plot shows markers for series that have no marker settings. */
export function hasMarkers({ plotKind, props }: ChartPlot): boolean {
  const { scatterStyle = ScatterStyle.lineMarker } = props
  if (plotKind === 'line') return props.marker !== false
  if (plotKind === 'radar') return props.radarStyle === RadarStyle.marker
  const { lineMarker, marker, smoothMarker } = ScatterStyle
  return plotKind === 'scatter' && [lineMarker, marker, smoothMarker].some(style => style === scatterStyle)
}

interface Look {
  readonly fill: Readonly<CFillSpec> | undefined
  readonly ln: Readonly<CLineSpec> | undefined
}

/** Applies the given properties over a base style, each over the previous ones. Lines are merged. */
function merged(base: Look, ...over: readonly (Readonly<CShapeProps> | undefined)[]): Look {
  let { fill, ln } = base
  for (const spPr of over) {
    if (spPr?.fill?.fill) ({ fill } = spPr)
    if (spPr?.ln) ln = (ln?.copy() ?? new CLineSpec()).merge(spPr.ln)
  }
  return { fill, ln }
}

function createFormat(
  series: ChartSeries,
  drawing: CChartDrawing,
  index: number,
  point: Readonly<CDataPoint> | undefined,
): PointFormat {
  const plot = plotOf(series)
  const { colorContext: context } = drawing
  const { props } = series
  const color = solidFill(colorOfPoint(drawing, series, index))
  const line = new CLineSpec({ w: lineWidth, cap: LineCap.rnd, fill: color })
  const isStock = plot?.plotKind === 'stock'
  const isLine = plot !== undefined && isLineLike(plot)
  const base = { fill: isStock ? undefined : color, ln: isLine && !hasNoLines(plot) ? line : undefined }
  const { fill, ln } = merged(base, props.spPr, point?.spPr)
  const canHaveMarkers = !isStock && !isThreeD(drawing)
  const marker = plot && canHaveMarkers ? markerOf(series, plot, [props.marker, point?.marker]) : undefined
  // If the line is hidden, markers have the automatic colour instead of the colour of the line.
  const ofLine = ln?.fill?.type === c_oZylFill.FILL_TYPE_NOFILL ? undefined : ln?.fill
  const ofSeries = ofLine ?? color
  const stroke = marker && !hasInside(marker.symbol) ? new CLineSpec({ w: strokeWidth, fill: ofSeries }) : undefined
  const ofMarker = marker && merged({ fill: ofSeries, ln: stroke }, marker.ofSeries?.spPr, marker.ofPoint?.spPr)
  return {
    brush: isLine ? undefined : fill?.calculate(context).share(),
    pen: ln?.calculate(context).share(),
    marker: marker && {
      symbol: marker.symbol,
      size: marker.size,
      brush: ofMarker?.fill?.calculate(context).share(),
      pen: ofMarker?.ln?.calculate(context).share(),
    },
  }
}

function markerOf(
  { props }: ChartSeries,
  plot: ChartPlot,
  [ofSeries, ofPoint]: readonly (Readonly<CChartMarker> | undefined)[],
) {
  const chosenSymbol = ofPoint?.symbol ?? ofSeries?.symbol
  if (chosenSymbol === none || (chosenSymbol === undefined && !hasMarkers(plot)) || !isLineLike(plot)) return undefined
  const symbol = chosenSymbol ?? symbols[(props.idx ?? 0) % symbols.length] ?? circle
  return { ofSeries, ofPoint, symbol, size: ofPoint?.size ?? ofSeries?.size ?? markerSize }
}

/** Whether the points form a tree, in which each branch has its own colour. */
export function isTree({ props }: CExtendedSeries): boolean {
  return props.layoutId === ChartExLayout.treemap || props.layoutId === ChartExLayout.sunburst
}

/** Colours for the branches of treemaps and sunbursts. They repeat if there are more branches. */
const branchColors = [
  [68, 114, 196],
  [237, 125, 49],
  [165, 165, 165],
  [255, 192, 0],
  [91, 155, 213],
  [112, 173, 71],
  [158, 72, 14],
  [99, 99, 99],
  [153, 115, 0],
  [67, 104, 43],
] as const

function branchFill(series: CExtendedSeries, index: number): CFillSpec {
  const [red, green, blue] = branchColors[branchIndexOf(series, index) % branchColors.length] ?? branchColors[0]
  return solidFillFromRgb(red, green, blue)
}

function createExtendedFormat(
  series: CExtendedSeries,
  drawing: CChartDrawing,
  index: number,
  point: Readonly<CDataPoint> | undefined,
): PointFormat {
  const { colorContext: context, plotArea } = drawing
  const { layoutId, spPr } = series.props
  const seriesIndex = plotArea?.props.plotAreaRegion?.series.indexOf(series) ?? 0
  const color = isTree(series)
    ? branchFill(series, index)
    : solidFill(colorAt(colorsOf(drawing), seriesIndex, seriesIndex + 1))
  const isLine = layoutId === ChartExLayout.paretoLine
  const line = isLine
    ? new CLineSpec({ w: lineWidth, cap: LineCap.rnd, fill: color })
    : isTree(series)
      ? new CLineSpec({ w: strokeWidth, fill: solidFillFromRgb(255, 255, 255) })
      : undefined
  const { fill, ln } = merged({ fill: color, ln: line }, spPr, point?.spPr)
  return {
    brush: isLine ? undefined : fill?.calculate(context).share(),
    pen: ln?.calculate(context).share(),
    marker: undefined,
  }
}

// Formats are valid until the series, its plot, the chart or the theme changes

interface KnownFormats {
  readonly madeFrom: readonly unknown[]
  /** Points that differ from their series, by index. */
  readonly points: ReadonlyMap<number | undefined, Readonly<CDataPoint>>
  /**
   * Style of points without a style of their own, because their cells were added after the chart was styled. It has the
   * line of the first point. Undefined if such points look like their series.
   */
  readonly newPoint: Readonly<CDataPoint> | undefined
  /** Whether each point has its own colour. */
  readonly varies: boolean
  /** Whether all points have the same style. */
  readonly isUniform: boolean
  /** Format of all points that don't differ from their series. */
  common: PointFormat | undefined
  /** Formats of the other points, by index. Negative keys belong to branches of trees. */
  readonly byIndex: Map<number, PointFormat>
}

const known = new WeakMap<object, KnownFormats>()

const nothing: PointFormat = { brush: undefined, pen: undefined, marker: undefined }

/** Returns the style of a point, as used by painters and the legend. */
export function getPointFormat(series: ChartSeries | CExtendedSeries, index: number): PointFormat {
  const { drawing } = series
  return drawing ? formatIn(findFormats(series, drawing), series, drawing, index) : nothing
}

/** Returns a faster `getPointFormat` for thousands of points. It must not be used after anything has changed. */
export function pointFormatsOf(series: ChartSeries | CExtendedSeries): (index: number) => PointFormat {
  const { drawing } = series
  if (!drawing) return () => nothing
  const formats = findFormats(series, drawing)
  return index => (formats.isUniform && formats.common) || formatIn(formats, series, drawing, index)
}

function findFormats(series: ChartSeries | CExtendedSeries, drawing: CChartDrawing): KnownFormats {
  const { theme, mapping } = drawing.colorContext
  const plot = series instanceof CExtendedSeries ? undefined : plotOf(series)
  const changes = theme instanceof CDrawingTheme ? theme.changeCount : 0
  const { plotArea, chartSpace, chart } = drawing
  let count = 0
  for (const { series: ofPlot } of plotArea?.plots ?? []) count += ofPlot.length
  const madeFrom = [
    series.props,
    plot?.props,
    chartSpace,
    plotArea?.props,
    chart?.props.view3D,
    count,
    theme,
    mapping,
    changes,
  ]
  const before = known.get(series)
  if (before?.madeFrom.every((part, i) => part === madeFrom[i])) return before
  const { dPt = [] } = series instanceof CExtendedSeries ? { dPt: series.props.dataPt } : series.props
  const points = new Map(dPt.map(point => [point.idx, point]))
  const varies = series instanceof CExtendedSeries ? isTree(series) : plot !== undefined && variesByPoint(plot)
  const isUniform = !varies && points.size === 0
  const { ln } = dPt[0]?.spPr ?? {}
  const isStyled = varies && chartSpace.chartStyle !== undefined && !(series instanceof CExtendedSeries)
  const newPoint = isStyled && ln ? new CDataPoint({ spPr: new CShapeProps({ ln }) }) : undefined
  const formats = { madeFrom, points, newPoint, varies, isUniform, common: undefined, byIndex: new Map() }
  known.set(series, formats)
  return formats
}

function formatIn(
  formats: KnownFormats,
  series: ChartSeries | CExtendedSeries,
  drawing: CChartDrawing,
  index: number,
): PointFormat {
  const point = formats.points.get(index) ?? formats.newPoint
  // All points of a branch have the same style.
  const isInBranch = !point && series instanceof CExtendedSeries && isTree(series)
  const key = isInBranch ? -1 - (branchIndexOf(series, index) % branchColors.length) : index
  const found = formats.byIndex.get(key)
  if (found) return found
  const hasOwn = point !== undefined || formats.varies
  if (!hasOwn && formats.common) return formats.common
  const created =
    series instanceof CExtendedSeries
      ? createExtendedFormat(series, drawing, index, point)
      : createFormat(series, drawing, index, point)
  if (hasOwn) formats.byIndex.set(key, created)
  else formats.common = created
  return created
}
