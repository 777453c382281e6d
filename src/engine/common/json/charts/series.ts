/*
 * Converts chart series and their data points to JSON and back with one set of fields, whatever
 * the kind of plot. The fields don't include the kind, so the caller must know it from the plot
 * around the series and pass it to seriesOf.
 */
import { enumeration, list, type Kind } from '../../base/records/records'
import { BarShape, PictureFormat } from '../../charts/model/chart-codes'
import { CDataPoint, CPictureOptions } from '../../charts/model/parts/records'
import { createSeries, CSeriesProps, type ChartSeries, type SeriesKind } from '../../charts/model/parts/series'
import { jsonObject } from '../json-forms'
import { spPr } from '../shape-properties'
import { partOf } from './chart-forms'
import { data, name } from './data-sources'
import { dLbls, errBars, marker, trendline } from './labels'

/**
 * Used for single data points as well as for whole series.
 */
export const pictureOptions = jsonObject(CPictureOptions, { pictureFormat: enumeration(PictureFormat) })

export const dataPoint = jsonObject(CDataPoint, { marker, spPr, pictureOptions })

const series = jsonObject(CSeriesProps, {
  idx: 'idx',
  order: 'order',
  tx: name,
  spPr,
  dLbls,
  dPt: list(dataPoint),
  cat: data,
  val: data,
  xVal: data,
  yVal: data,
  bubbleSize: data,
  errBars,
  trendlines: list(trendline),
  marker,
  pictureOptions,
  shape: enumeration(BarShape),
  datalabelsRange: data,
})

/** Returns the JSON format for the series of one kind of plot. */
export function seriesOf(kind: SeriesKind): Kind<readonly ChartSeries[]> {
  // The kind matters just for reading, where createSeries needs it besides the properties.
  return list(partOf<CSeriesProps, ChartSeries>(props => createSeries(kind, props), series))
}
