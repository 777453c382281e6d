import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { noFill, type CFillSpec } from '../../../drawing/format/fills'
import { CLineSpec } from '../../../drawing/format/lines'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { hasMarkers, isLineLike } from '../../styles/point-format'
import { withoutStyle } from '../../styles/series-style'
import { ChartGrouping, MarkerSymbol, ScatterStyle } from '../chart-codes'
import type { ChartAxis } from '../parts/axes'
import { copyHeld } from '../parts/chart-part'
import { CPlotProps, createPlot, plotOf, type ChartPlot, type PlotKind } from '../parts/plots'
import { CChartMarker } from '../parts/records'
import { createSeries, CSeriesProps, hidesLine, type ChartSeries } from '../parts/series'
import type { PlotType } from './type-table'
import { defaultUpDownBars } from './up-down-bars'

// Series

const isNone = (fill: Readonly<CFillSpec> | undefined): boolean => fill?.type === c_oZylFill.FILL_TYPE_NOFILL
const isColor = (fill: Readonly<CFillSpec> | undefined): boolean =>
  fill?.fill !== undefined && !isNone(fill) && fill.type !== c_oZylFill.FILL_TYPE_PICTURE

const hiddenLine = new CLineSpec({ fill: noFill() }).share()
const noMarker = new CChartMarker({ symbol: MarkerSymbol.none }).share()

/** Style of a series or point, including its marker. */
interface Look {
  readonly spPr?: Readonly<CShapeProps> | undefined
  readonly marker?: Readonly<CChartMarker> | undefined
}

interface LookChange {
  /** Whether the series was painted as a line. */
  readonly wasLine: boolean
  /** Whether the series is now painted as a line. */
  readonly isLine: boolean
}

/**
 * Converts the style of a series or point for another kind of plot. The colour moves between the fill, the line and the
 * markers, and hidden fills and lines become visible. Pictures don't move.
 */
function convertLook({ spPr, marker }: Look, { wasLine, isLine }: LookChange): Look {
  const ofMarker = marker?.spPr?.fill
  const color = (wasLine ? [spPr?.ln?.fill, ofMarker] : [spPr?.fill]).find(isColor)
  const converted = spPr?.copy() ?? new CShapeProps()
  if (isLine && !wasLine) {
    converted.ln = color ? new CLineSpec({ fill: color }) : isNone(spPr?.ln?.fill) ? undefined : spPr?.ln
  } else if (wasLine && !isLine) {
    converted.fill = color ?? (isNone(spPr?.fill) ? undefined : spPr?.fill)
    converted.ln = undefined
  }
  return {
    spPr: spPr || converted.hasAny() ? converted.share() : undefined,
    marker: isLine && color && !ofMarker?.fill ? withColor(marker, color) : marker,
  }
}

/** Returns the marker with this colour inside, and around it unless its outline has a style of its own. */
function withColor(marker: Readonly<CChartMarker> | undefined, fill: Readonly<CFillSpec>): Readonly<CChartMarker> {
  const colored = marker?.copy() ?? new CChartMarker()
  const ln = colored.spPr?.ln ?? new CLineSpec({ fill })
  colored.spPr = Object.assign(colored.spPr?.copy() ?? new CShapeProps(), { fill, ln }).share()
  return colored.share()
}

const isPie = ({ seriesKind }: ChartPlot): boolean => seriesKind === 'pie'

/** Returns a copy of the series for `plot`, with all settings that both kinds of plot have. */
function convertSeries(series: ChartSeries, plot: ChartPlot): ChartSeries {
  const from = plotOf(series)
  const converted = createSeries(plot.seriesKind)
  const { categories, values } = series
  const sourceProps = copyHeld(withoutStyle(series))
  sourceProps.cat = sourceProps.xVal = categories
  sourceProps.val = sourceProps.yVal = values
  // If a file lacks these settings, other programs curve the lines and show negative bars in white.
  sourceProps.smooth ??= false
  sourceProps.invertIfNegative ??= false
  if (from) {
    const change = { wasLine: isLineLike(from), isLine: isLineLike(plot) }
    Object.assign(sourceProps, convertLook(sourceProps, change))
    sourceProps.dPt = sourceProps.dPt?.map(point => Object.assign(point.copy(), convertLook(point, change)))
    // Each slice has a colour of its own.
    if (isPie(plot) && !isPie(from) && sourceProps.spPr) {
      sourceProps.spPr = Object.assign(sourceProps.spPr.copy(), { fill: undefined }).share()
    }
  }
  if (plot.plotKind === 'stock') {
    // A stock chart shows only its high-low lines and bars, not the lines and markers of its series.
    sourceProps.spPr = new CShapeProps({ ln: hiddenLine })
    sourceProps.marker = noMarker
  } else if (from?.plotKind === 'stock') sourceProps.spPr = sourceProps.marker = undefined
  const props = new CSeriesProps()
  for (const { name, get, set } of CSeriesProps.fields) if (converted.hasRow(name)) set(props, get(sourceProps))
  converted.putProps(props.share())
  return converted
}

// Plots

/** Settings that a new plot of each kind gets, even if those of the previous plot were different. */
const defaults: { readonly [Kind in PlotKind]?: Partial<CPlotProps> } = {
  bar: { varyColors: false },
  line: { varyColors: false, hiLowLines: undefined, upDownBars: undefined },
  area: { varyColors: false },
  pie: { varyColors: true },
  doughnut: { varyColors: true },
  ofPie: { varyColors: true },
  scatter: { varyColors: false },
  bubble: { varyColors: false },
  radar: { varyColors: false },
  stock: { hiLowLines: new CShapeProps().share() },
}

const isStacked = (grouping: ChartGrouping | undefined): boolean =>
  grouping === ChartGrouping.stacked || grouping === ChartGrouping.percentStacked

/**
 * Creates a plot of the type with copies of the series, which may come from several plots. Settings of `old` are kept
 * if both kinds of plot have them.
 */
export function buildPlot(
  type: PlotType,
  series: readonly ChartSeries[],
  axes: readonly ChartAxis[],
  old?: ChartPlot,
): ChartPlot {
  const plot = createPlot(type.plot)
  const props = new CPlotProps()
  const oldProps = old?.props.copy() ?? new CPlotProps()
  oldProps.ser = undefined
  const copied = copyHeld(oldProps)
  for (const { name, get, set } of CPlotProps.fields) if (plot.hasRow(name)) set(props, get(copied))
  Object.assign(props, defaults[type.plot], type.props)
  const { plotKind } = plot
  if (plot.hasRow('b3D')) props.b3D = type.isThreeD === true
  if (plotKind === 'bar') {
    props.gapWidth ??= 150
    props.overlap = isStacked(props.grouping) && !type.isThreeD ? 100 : undefined
    if (!type.isThreeD) props.gapDepth = undefined
  }
  // In 3-D charts the view determines where the first slice begins.
  if (plotKind === 'pie' && type.isThreeD) props.firstSliceAng = undefined
  else if (plotKind === 'pie' || plotKind === 'doughnut') props.firstSliceAng ??= 0
  if (plotKind === 'doughnut') props.holeSize ??= 75
  if (plotKind === 'stock') props.upDownBars ??= defaultUpDownBars()
  if (axes.length > 0) props.axId = axes.map(axis => axis.props.axId ?? 0)
  plot.putProps(props.share())
  // The style of a series depends on the plot for which it is converted, so the plot has its settings first.
  const next = props.copy()
  next.ser = series.map(item => convertSeries(item, plot))
  showAsType(plot, next.ser, type, old)
  plot.putProps(next.share())
  return plot
}

/**
 * Shows lines or markers again if the old plot had none, and hides those that the new type doesn't have. A line that
 * was hidden gets the colour of its markers.
 */
function showAsType(
  plot: ChartPlot,
  series: readonly ChartSeries[],
  { props, hidesLines }: PlotType,
  old: ChartPlot | undefined,
): void {
  if (!isLineLike(plot)) return
  const { scatterStyle } = props
  const isSmooth = scatterStyle === ScatterStyle.smooth || scatterStyle === ScatterStyle.smoothMarker
  const changesLines = hidesLines || series.every(hidesLine)
  const hidesMarkers = !hasMarkers(plot)
  const usualSymbol = old && !hasMarkers(old) ? MarkerSymbol.none : undefined
  const changesMarkers =
    hidesMarkers || series.every(item => (item.props.marker?.symbol ?? usualSymbol) === MarkerSymbol.none)
  for (const item of series) {
    const changed = item.props.copy()
    const { spPr, marker, dPt } = changed
    if (changesLines) changed.spPr = withLine(spPr, hidesLines ? hiddenLine : visibleLine(changed))
    if (changesMarkers) changed.marker = marker && withSymbol(marker, hidesMarkers ? MarkerSymbol.none : undefined)
    // Where a point has no line or symbol of its own, it is shown or hidden with its series.
    changed.dPt = dPt?.map(point => {
      const shown = point.copy()
      if (changesLines) shown.spPr = point.spPr && withLine(point.spPr, hidesLines ? undefined : visibleLine(point))
      if (changesMarkers) shown.marker = point.marker && withSymbol(point.marker, undefined)
      return shown
    })
    if (plot.plotKind === 'scatter') changed.smooth = isSmooth
    item.putProps(changed.share())
  }
}

/** Returns the line of a series or point. Instead of a hidden line, it is one in the colour of the markers, if any. */
function visibleLine({ spPr, marker }: Look): Readonly<CLineSpec> | undefined {
  if (spPr?.ln && !isNone(spPr.ln.fill)) return spPr.ln
  const { fill } = marker?.spPr ?? {}
  return isColor(fill) ? new CLineSpec({ fill }) : undefined
}

const withLine = (
  spPr: Readonly<CShapeProps> | undefined,
  ln: Readonly<CLineSpec> | undefined,
): Readonly<CShapeProps> => Object.assign(spPr?.copy() ?? new CShapeProps(), { ln }).share()

const withSymbol = (marker: Readonly<CChartMarker>, symbol: MarkerSymbol | undefined): Readonly<CChartMarker> =>
  Object.assign(marker.copy(), { symbol }).share()
