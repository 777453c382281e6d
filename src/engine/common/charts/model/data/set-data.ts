import { CDataSource } from '../parts/records'
import { seriesFields, type ChartSeries, type CSeriesProps } from '../parts/series'
import type { CChartSeriesData } from './series-data'

/** Returns the series fields that the data sets. Fields without data are left out, so that the series keeps them. */
export function dataFields(
  isScatterLike: boolean,
  { name, categories, values, formatCode }: Readonly<CChartSeriesData>,
): Partial<Pick<CSeriesProps, 'tx' | 'cat' | 'val' | 'xVal' | 'yVal'>> {
  const numbers = values && formatted(values, formatCode)
  return {
    ...(hasData(name) && { tx: name }),
    ...(hasData(categories) && (isScatterLike ? { xVal: categories } : { cat: categories })),
    ...(numbers && (isScatterLike ? { yVal: numbers } : { val: numbers })),
  }
}

function hasData(source: Readonly<CDataSource> | undefined): boolean {
  return source !== undefined && ((source.f !== undefined && source.f !== '') || source.cache !== undefined)
}

function formatted(source: Readonly<CDataSource>, formatCode: string | undefined): Readonly<CDataSource> {
  const { numbers, f } = source
  if (!formatCode || !numbers || numbers.formatCode === formatCode) return source
  return new CDataSource({ f, cache: numbers.withFormat(formatCode) })
}

/** Replaces the data of a series but keeps its style. Fields without new data stay the same. */
export function setData(series: ChartSeries, data: Readonly<CChartSeriesData>): void {
  const newFields = dataFields(series.isScatterLike, data)
  for (const field of ['tx', 'cat', 'val', 'xVal', 'yVal'] as const) {
    if (newFields[field]) seriesFields[field].set(series, newFields[field])
  }
}
