/** Applies the style of a chart to its series, points and markers, and removes it again. */
import type { CShapeProps } from '../../drawing/format/shape-properties'
import { seriesOf } from '../model/chart-walks'
import { plotOf, type ChartPlot } from '../model/parts/plots'
import { CChartMarker, CDataPoint } from '../model/parts/records'
import { hidesLine, type ChartSeries, type CSeriesProps } from '../model/parts/series'
import { isThreeD } from '../model/view-3d'
import { colorsFor, defaultColors } from './colour-list'
import { hasMarkers, hasNoLines, isLineLike, variesByPoint } from './point-format'
import { CMarkerLayout, type StyleEntryName } from './style-definition'
import { shapePropsFromEntry, withLook, type ColorPlace, type StyleOptions } from './style-entries'

/** Returns the position of a series in the list of colours. */
export function placeOfSeries({ drawing, props: { idx = 0 } }: ChartSeries): ColorPlace {
  const count = Math.max(seriesOf(drawing?.plotArea).length, idx + 1)
  return { colors: colorsFor(drawing?.chartSpace.chartColors ?? defaultColors(), count), index: idx }
}

/** Returns the position of each point in the list of colours. Empty if the points have no colours of their own. */
export function placesOfPoints(series: ChartSeries): readonly ColorPlace[] {
  const plot = plotOf(series)
  if (!plot || !variesByPoint(plot)) return []
  const colors = colorsFor(
    series.drawing?.chartSpace.chartColors ?? defaultColors(),
    series.values?.numbers?.count ?? 0,
  )
  return colors.map((_, index) => ({ colors, index }))
}

function entryOfPoints(plot: ChartPlot): StyleEntryName {
  if (isLineLike(plot)) return 'dataPointLine'
  if (plot.plotKind === 'surface' && plot.props.wireframe) return 'dataPointWireframe'
  return plot.drawing && isThreeD(plot.drawing) ? 'dataPoint3D' : 'dataPoint'
}

interface GivenLook {
  readonly spPr: Readonly<CShapeProps>
  readonly marker: Readonly<CShapeProps> | undefined
}

/**
 * Returns the style for a series or point at the given position in the list of colours. Undefined if the chart has no
 * style.
 */
function lookAt(series: ChartSeries, { colors, index }: ColorPlace): GivenLook | undefined {
  const { drawing } = series
  const plot = plotOf(series)
  const { chartStyle } = drawing?.chartSpace ?? {}
  const entry = plot && chartStyle?.[entryOfPoints(plot)]
  if (!drawing || !entry) return undefined
  const { dataPointMarker } = chartStyle
  const spPr = shapePropsFromEntry(drawing, entry, colors, index)
  if (hasNoLines(plot)) spPr.ln = undefined
  return {
    spPr,
    marker:
      dataPointMarker && (hasMarkers(plot) || series.props.marker)
        ? shapePropsFromEntry(drawing, dataPointMarker, colors, index)
        : undefined,
  }
}

// Applying the style

interface Styled {
  readonly spPr: Readonly<CShapeProps> | undefined
  readonly marker: Readonly<CChartMarker> | undefined
}

function styled(current: Styled, look: GivenLook, layout: Readonly<CMarkerLayout>, options: StyleOptions): Styled {
  const spPr = withLook(current.spPr, look.spPr, options)
  if (!look.marker) return { spPr, marker: current.marker }
  const marker = current.marker?.copy() ?? new CChartMarker()
  const [first, second] = options.reset ? [layout, marker] : [marker, layout]
  marker.symbol = first.symbol ?? second.symbol
  marker.size = first.size ?? second.size
  marker.spPr = withLook(marker.spPr, look.marker, options)
  return { spPr, marker }
}

/** Returns the properties of a series with the chart's style applied. */
export function withStyle(series: ChartSeries, options: StyleOptions): Readonly<CSeriesProps> {
  const { props, drawing } = series
  const layout = drawing?.chartSpace.chartStyle?.markerLayout ?? new CMarkerLayout()
  const look = lookAt(series, placeOfSeries(series))
  // In a stock chart only the lines and bars between the series are visible.
  if (!look || plotOf(series)?.plotKind === 'stock') return props
  const next = props.copy()
  const colorPlaces = placesOfPoints(series)
  if (colorPlaces.length > 0) {
    if (options.reset) next.spPr = next.marker = undefined
    const known = new Map(props.dPt?.map(point => [point.idx, point]))
    next.dPt = colorPlaces.map((colorPlace, idx) => {
      const point = known.get(idx)?.copy() ?? new CDataPoint({ idx })
      const current = { spPr: point.spPr ?? next.spPr, marker: point.marker ?? next.marker }
      return Object.assign(point, styled(current, lookAt(series, colorPlace) ?? look, layout, options))
    })
    return next
  }
  Object.assign(next, styled(props, look, layout, options))
  // Points without connecting lines stay unconnected.
  if (series.isScatterLike && hidesLine(series) && next.spPr) {
    const alone = next.spPr.copy()
    alone.ln = props.spPr?.ln
    next.spPr = alone
  }
  if (options.reset) next.dPt = withoutLooks(props.dPt, () => undefined)
  return next
}

// Removing the style

type Change = (current: Styled, index: number) => Styled | undefined

/** Removes the style of points, except for what `change` returns. Points without any other properties are left out. */
function withoutLooks(points: readonly Readonly<CDataPoint>[] | undefined, change: Change): CSeriesProps['dPt'] {
  const remaining = points?.flatMap(point => {
    const { idx = 0 } = point
    const changed = Object.assign(point.copy(), { spPr: undefined, marker: undefined }, change(point, idx))
    return new CDataPoint({ idx }).isEqual(changed) ? [] : changed
  })
  return remaining?.length ? remaining : undefined
}

function without(props: Readonly<CShapeProps> | undefined, styleProps: Readonly<CShapeProps> | undefined) {
  const { fill, ln } = props ?? {}
  if (!props || !styleProps) return props
  const result = props.copy()
  if (fill && styleProps.fill?.isEqual(fill)) result.fill = undefined
  if (ln && styleProps.ln?.isEqual(ln)) result.ln = undefined
  return result.isEmpty() ? undefined : result.share()
}

function unstyled({ spPr, marker }: Styled, look: GivenLook | undefined): Styled {
  if (!look) return { spPr, marker }
  const ownMarker = marker?.copy()
  if (ownMarker) ownMarker.spPr = without(ownMarker.spPr, look.marker)
  return { spPr: without(spPr, look.spPr), marker: ownMarker }
}

/**
 * Returns the properties of a series without those that come from the chart's style. Only what the user has chosen is
 * left, because each chart type has a different style.
 */
export function withoutStyle(series: ChartSeries): CSeriesProps {
  const { props } = series
  const look = lookAt(series, placeOfSeries(series))
  const next = props.copy()
  if (!look) return next
  Object.assign(next, unstyled(props, look))
  const colorPlaces = placesOfPoints(series)
  next.dPt = withoutLooks(props.dPt, (current, index) => {
    const colorPlace = colorPlaces[index]
    return unstyled(current, colorPlace ? lookAt(series, colorPlace) : look)
  })
  return next
}
