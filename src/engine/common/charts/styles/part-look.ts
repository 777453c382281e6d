import type { CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import type { EditedLook } from '../../drawing/objects/shape/edited-look'
import { lookFieldsOf, type ChartPart } from '../model/parts/chart-part'
import { CExtendedSeries, extendedSeriesFields } from '../model/parts/extended-parts'
import { plotOf } from '../model/parts/plots'
import { CChartMarker, CDataPoint } from '../model/parts/records'
import { ChartSeries, seriesFields } from '../model/parts/series'
import { setMarkerFill, setMarkerLine } from '../model/data/series-operations'
import { getPointFormat, isLineLike } from './point-format'

type ChangeProps = (spPr: CShapeProps) => void

/**
 * Returns the fill and line of a part of a chart, which can be changed. `index` is a point of a series. Without it, all
 * points are meant. Undefined for parts that have neither a fill nor a line.
 */
export function lookOfPart(part: ChartPart, index?: number): EditedLook | undefined {
  if (part instanceof ChartSeries) {
    const plot = plotOf(part)
    return plot && isLineLike(plot) ? lookOfLine(part, index) : lookOfSeries(part, index)
  }
  if (part instanceof CExtendedSeries) return lookOfSeries(part, index)
  const { spPr } = lookFieldsOf(part)
  if (!spPr) return undefined
  const ownProps = spPr.get(part)
  return editedLook(part, ownProps, set => spPr.set(part, changed(ownProps, set)))
}

function editedLook(
  { brush, pen }: Pick<EditedLook, 'brush' | 'pen'>,
  ownProps: Readonly<CShapeProps> | undefined,
  change: (set: ChangeProps) => void,
): EditedLook {
  return {
    brush,
    pen,
    fill: ownProps?.fill,
    line: ownProps?.ln,
    setFill: fill => change(props => (props.fill = fill)),
    setLine: ln => change(props => (props.ln = ln)),
  }
}

function changed(ownProps: Readonly<CShapeProps> | undefined, set: ChangeProps): CShapeProps {
  const next = ownProps?.copy() ?? new CShapeProps()
  set(next)
  return next
}

function lookOfSeries(series: ChartSeries | CExtendedSeries, index: number | undefined): EditedLook {
  const { spPr } = series.props
  const points = (series instanceof ChartSeries ? series.props.dPt : series.props.dataPt) ?? []
  const ownPoint = points.find(({ idx }) => idx === index)
  const withProps = (point: Readonly<CDataPoint>, set: ChangeProps): CDataPoint =>
    Object.assign(point.copy(), { spPr: changed(point.spPr, set) })
  const putPoints = (next: readonly Readonly<CDataPoint>[]): void =>
    series instanceof ChartSeries ? seriesFields.dPt.set(series, next) : extendedSeriesFields.dataPt.set(series, next)

  return editedLook(getPointFormat(series, index ?? 0), ownPoint?.spPr ?? spPr, set => {
    if (index !== undefined) {
      const others = points.filter(point => point !== ownPoint)
      return putPoints([...others, withProps(ownPoint ?? new CDataPoint({ idx: index }), set)])
    }
    if (series instanceof ChartSeries) seriesFields.spPr.set(series, changed(spPr, set))
    else extendedSeriesFields.spPr.set(series, changed(spPr, set))
    // Points with their own fill or line would not show the change.
    if (points.some(point => point.spPr)) putPoints(points.map(point => (point.spPr ? withProps(point, set) : point)))
  })
}

/**
 * Returns the fill and line of a series that is painted as a line. The fill is that of the markers. If there are no
 * markers, changing the fill changes the colour of the line.
 */
function lookOfLine(series: ChartSeries, index: number | undefined): EditedLook {
  const { drawing, props } = series
  const { marker, pen } = getPointFormat(series, index ?? 0)
  const look = lookOfSeries(series, index)
  if (!drawing || !marker) {
    const setFill = (fill: Readonly<CFillSpec> | undefined): void =>
      look.setLine(Object.assign(look.line?.copy() ?? new CLineSpec(), { fill }))
    return { ...look, brush: pen?.fill, fill: look.line?.fill, setFill }
  }
  const addMarker = (): void => {
    if (index === undefined && !props.marker) seriesFields.marker.set(series, new CChartMarker())
  }
  const markerPlace = { seriesIdx: props.idx ?? 0, ...(index !== undefined && { pointIdx: index }) }
  const ofMarker = (props.dPt?.find(({ idx }) => idx === index)?.marker ?? props.marker)?.spPr
  return {
    ...look,
    brush: marker.brush,
    fill: ofMarker?.fill,
    setFill(fill) {
      addMarker()
      if (fill) setMarkerFill(drawing, fill, markerPlace)
    },
    // A series without lines has an outline around its markers.
    ...(!pen && {
      pen: marker.pen,
      line: ofMarker?.ln,
      setLine(line: Readonly<CLineSpec> | undefined) {
        addMarker()
        if (line) setMarkerLine(drawing, line, markerPlace)
      },
    }),
  }
}
