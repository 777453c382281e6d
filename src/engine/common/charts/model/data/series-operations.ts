import { c_oZylError, type ErrorId } from '../../../base/constants/error-ids'
import type { CFillSpec } from '../../../drawing/format/fills'
import type { CLineSpec } from '../../../drawing/format/lines'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { applyStyle } from '../../styles/apply-style'
import { ErrorBarDirection, ErrorBarType, ErrorValueType } from '../chart-codes'
import type { CChartDrawing } from '../chart-drawing'
import { seriesInOrder, seriesOf } from '../chart-walks'
import { getLineStyle } from '../line-style'
import type { CDataLabels } from '../parts/data-labels'
import { CErrorBars, CErrorBarsProps } from '../parts/error-bars'
import { plotFields, plotOf, type ChartPlot } from '../parts/plots'
import { CChartMarker, CDataPoint, CDataSource } from '../parts/records'
import { createSeries, hidesLine, seriesFields, type ChartSeries } from '../parts/series'
import type { CChartTrendline } from '../parts/trendline'
import type { CChartSeriesData } from './series-data'
import { setData } from './set-data'
import { NumberCache } from './value-cache'

const { ExtendedChartError, MaxDataSeriesError, No } = c_oZylError.ID

/** Largest number of series in a chart. */
export const mostSeries = 255

// The series of a chart

/**
 * Replaces the data of all series. Existing series keep their style, and new ones get the style of the last one.
 * Returns `No` or the reason why the data is refused.
 */
export function setSeriesData(drawing: CChartDrawing, data: readonly Readonly<CChartSeriesData>[]): ErrorId {
  const { plotArea } = drawing
  if (!plotArea) return No
  if (plotArea.props.plotAreaRegion) return ExtendedChartError
  if (data.length > mostSeries) return MaxDataSeriesError
  const plot = plotArea.plots.at(-1)
  if (!plot) return No
  const series = seriesInOrder(plotArea)
  data.forEach((item, index) => {
    const known = series[index]
    const shown = known ?? addSeries(plot, index)
    setData(shown, item)
    applyStyle(shown, { reset: !known })
  })
  for (const item of series.slice(data.length).toReversed()) removeSeries(item)
  return No
}

/**
 * Adds a series after all others of the chart. It has the style of the plot's last series, but another colour, and not
 * the texts and sizes of that series. `seriesIndex` is its number among the series, from 0.
 */
function addSeries(plot: ChartPlot, seriesIndex: number): ChartSeries {
  const last = plot.series.at(-1)
  const series = last?.copy() ?? createSeries(plot.seriesKind)
  const others = seriesOf(plot.drawing?.plotArea).map(({ props }) => props)
  // After series were removed, the others can have higher numbers than their count.
  const order = Math.max(seriesIndex, ...others.map(other => (other.order ?? 0) + 1))
  const usedIndexes = new Set(others.map(other => other.idx))
  let idx = seriesIndex
  for (let free = 0; usedIndexes.has(idx); free++) idx = free
  const props = series.props.copy()
  Object.assign(props, { idx, order, tx: undefined, dPt: undefined, datalabelsRange: undefined, bubbleSize: undefined })
  props.errBars = props.errBars?.filter(bars => bars.props.errValType !== ErrorValueType.cust)
  if (props.dLbls) removeOwnTexts(props.dLbls)
  props.spPr = last && hidesLine(last) ? new CShapeProps({ ln: props.spPr?.ln }) : undefined
  series.putProps(props.share())
  plotFields.ser.set(plot, [...plot.series, series])
  return series
}

/** Removes the labels of points that have their own text. The labels must not be in a chart yet. */
function removeOwnTexts(labels: CDataLabels): void {
  const props = labels.props.copy()
  props.dLbl = props.dLbl?.filter(label => !label.props.tx)
  labels.putProps(props.share())
}

/** Removes a series from its plot. An empty plot stays in the chart. */
export function removeSeries(series: ChartSeries): void {
  const plot = plotOf(series)
  if (plot) {
    plotFields.ser.set(
      plot,
      plot.series.filter(other => other !== series),
    )
  }
}

/** Returns the series with the given `idx`, or undefined if there is none. */
export function findSeries(drawing: CChartDrawing, idx: number): ChartSeries | undefined {
  return seriesOf(drawing.plotArea).find(({ props }) => props.idx === idx)
}

/**
 * Replaces the cached numbers of a series in order, up to the first gap or invalid number. Does nothing for charts on
 * sheets, because their numbers come from cells. Returns whether anything has changed.
 */
export function setCachedValues(drawing: CChartDrawing, values: readonly unknown[], seriesIdx: number): boolean {
  const series = findSeries(drawing, seriesIdx)
  const source = series?.values
  const { numbers } = source ?? {}
  if (!series || !numbers || drawing.parent?.drawingParentKind === 'sheet') return false
  const next = Array.from({ length: numbers.count }, (_, index) => numbers.at(index))
  for (const [index, value] of values.entries()) {
    if (typeof value !== 'number' || next[index] === undefined) break
    next[index] = value
  }
  const { formatCode, formats } = numbers
  const points = next.flatMap((value, index) =>
    value === undefined ? [] : [{ index, value, formatCode: formats.get(index) }],
  )
  const cache = NumberCache.from(points, { formatCode, count: numbers.count })
  if (cache.isEqual(numbers)) return false
  const field = series.isScatterLike ? seriesFields.yVal : seriesFields.val
  field.set(series, new CDataSource({ f: source?.f, cache }))
  return true
}

// Error bars and trendlines

/** Returns the initial length of error bars, in the unit of their value type. */
const firstLength = (type: ErrorValueType): number => (type === ErrorValueType.percentage ? 5 : 1)

/** Replaces all error bars of the series with new ones. */
export function addErrorBars(series: ChartSeries, errValType: ErrorValueType = ErrorValueType.stdDev): void {
  const custom = new CDataSource({ cache: NumberCache.of([1], { formatCode: 'General' }) })
  const bars = new CErrorBars(
    new CErrorBarsProps({
      errBarType: ErrorBarType.both,
      errDir: ErrorBarDirection.y,
      errValType,
      noEndCap: false,
      val: firstLength(errValType),
      ...(errValType === ErrorValueType.cust && { plus: custom, minus: custom }),
    }),
  )
  seriesFields.errBars.set(series, [bars])
  applyStyle(bars, { reset: true })
}

/** Adds trendlines. Does nothing for series that can't have any, such as those of pie, doughnut and surface charts. */
export function addTrendlines(series: ChartSeries, trendlines: readonly CChartTrendline[]): void {
  if (trendlines.length === 0 || !series.hasRow('trendlines')) return
  seriesFields.trendlines.set(series, [...(series.props.trendlines ?? []), ...trendlines])
  for (const trendline of trendlines) applyStyle(trendline, { reset: false })
}

// Markers

interface MarkerPlace {
  readonly seriesIdx: number
  /** If missing, the markers of all points are changed. */
  readonly pointIdx?: number
}

/** Sets the fill of markers. Returns whether there are any at that place. */
export function setMarkerFill(drawing: CChartDrawing, fill: Readonly<CFillSpec>, place: MarkerPlace): boolean {
  return changeMarkers(drawing, place, spPr => (spPr.fill = fill))
}

/** Sets the outline of markers. Returns whether there are any at that place. */
export function setMarkerLine(drawing: CChartDrawing, ln: Readonly<CLineSpec>, place: MarkerPlace): boolean {
  return changeMarkers(drawing, place, spPr => (spPr.ln = ln))
}

function changeMarkers(
  drawing: CChartDrawing,
  { seriesIdx, pointIdx }: MarkerPlace,
  change: (spPr: CShapeProps) => void,
): boolean {
  const series = findSeries(drawing, seriesIdx)
  if (!series?.hasRow('marker')) return false
  const changed = (marker: Readonly<CChartMarker>): CChartMarker => {
    const next = marker.copy()
    const spPr = marker.spPr?.copy() ?? new CShapeProps()
    change(spPr)
    next.spPr = spPr
    return next
  }
  const { marker, dPt = [] } = series.props
  if (pointIdx === undefined) {
    if (!marker) return false
    seriesFields.marker.set(series, changed(marker))
    const points = dPt.map(point => withMarker(point, point.marker?.spPr && changed(point.marker)))
    if (dPt.length > 0) seriesFields.dPt.set(series, points)
    return true
  }
  if (series.values?.numbers?.at(pointIdx) === undefined) return false
  const point = dPt.find(({ idx }) => idx === pointIdx) ?? new CDataPoint({ idx: pointIdx })
  const plot = plotOf(series)
  const pointMarker =
    point.marker ?? marker ?? (plot && getLineStyle(plot).showMarkers ? new CChartMarker() : undefined)
  if (!pointMarker) return false
  const others = dPt.filter(({ idx }) => idx !== pointIdx)
  seriesFields.dPt.set(series, [...others, withMarker(point, changed(pointMarker))])
  return true
}

function withMarker(point: Readonly<CDataPoint>, marker: Readonly<CChartMarker> | undefined): Readonly<CDataPoint> {
  if (!marker) return point
  const next = point.copy()
  next.marker = marker
  return next
}
