/** Charts in texts and on slides show no cells of their document: people change their numbers and names in the chart. */
import { TypedNumberParser } from '../../../cell/format/numbers/typed-numbers'
import { outermostOf } from '../../drawing/control/command-protocol'
import { translate } from '../../base/translate'
import { isPackage } from '../../binary/charts/external-data'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { seriesInOrder } from '../model/chart-walks'
import { CDataSource, textSource } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { formatNumber, getCategoryText } from '../model/point-texts'
import { type CChartSeriesData, seriesDataOf } from '../model/series-data'
import { removeSeries, setSeriesData } from '../model/series-operations'
import { type CategoryCache, categoryCache, NumberCache, TextCache } from '../model/value-cache'
import { updateOwnWorkbook } from './data-workbook'
import { placeInOwnCells } from './own-cells'

/** As people read and type it. Of many points, the first ones. */
export interface OwnData {
  readonly categories: readonly string[]
  readonly series: readonly { readonly name: string; readonly numbers: readonly string[] }[]
  /** Series and categories can come and go. In a package of another program, their cells could not. */
  readonly isOpen: boolean
}

/** Nobody looks through more on a phone. */
const mostPoints = 1000

/** Undefined for charts that show the cells of a sheet, and for those of newer kinds. */
export function readOwnData(chart: CChartDrawing): OwnData | undefined {
  const all = seriesInOrder(chart.plotArea)
  if (all.length === 0 || outermostOf(chart).parent?.drawingParentKind === 'sheet') return undefined
  const count = Math.max(...all.map(({ values }) => values?.numbers?.count ?? 0))
  const places = Array.from({ length: Math.min(count, mostPoints) }, (_, index) => index)
  const { workbookData } = chart.chartSpace
  return {
    isOpen: count <= mostPoints && (!workbookData?.length || !isPackage(workbookData)),
    categories: places.map(index => getCategoryText(all[0]?.categories, index, chart)),
    series: all.map(({ props, values }) => ({
      name: props.tx?.text ?? '',
      numbers: places.map(index => {
        const number = values?.numbers?.at(index)
        return number === undefined ? '' : formatNumber(number)
      }),
    })),
  }
}

/** An empty text makes a gap; one that is no number changes nothing. Series are counted in the order that the user sees. */
export function putNumber(chart: CChartDrawing, place: number, index: number, text: string): void {
  const series = seriesInOrder(chart.plotArea)[place]
  const value = TypedNumberParser.parse(text)?.value
  if (!series || (value === undefined && text.trim() !== '')) return
  const { values: source } = series
  const cache = (source?.numbers ?? NumberCache.of([])).with(index, value)
  const field = series.isScatterLike ? seriesFields.yVal : seriesFields.val
  field.set(series, new CDataSource({ f: source?.f, cache }))
  updateOwnWorkbook(chart)
}

export function putSeriesName(chart: CChartDrawing, place: number, name: string): void {
  const series = seriesInOrder(chart.plotArea)[place]
  if (!series) return
  seriesFields.tx.set(series, new CDataSource({ f: series.props.tx?.f, cache: TextCache.of(name) }))
  updateOwnWorkbook(chart)
}

/** All series that had the same categories have the new one. */
export function putCategory(chart: CChartDrawing, index: number, text: string): void {
  const all = seriesInOrder(chart.plotArea)
  const before = all[0]?.categories
  const cache = withCategory(chart, before, index, text)
  if (!cache) return
  for (const series of all) {
    const { categories } = series
    if (!isSame(categories?.cache, before?.cache)) continue
    const field = series.isScatterLike ? seriesFields.xVal : seriesFields.cat
    field.set(series, new CDataSource({ f: categories?.f, cache }))
  }
  updateOwnWorkbook(chart)
}

const isSame = (a: CategoryCache | undefined, b: CategoryCache | undefined): boolean =>
  a === b || (a !== undefined && b !== undefined && categoryCache.isSame(a, b))

/** Undefined where only numbers make sense. Names among numbers turn these into names. */
function withCategory(
  chart: CChartDrawing,
  source: Readonly<CDataSource> | undefined,
  index: number,
  text: string,
): CategoryCache | undefined {
  const { cache } = source ?? {}
  const value = TypedNumberParser.parse(text)?.value
  if (cache instanceof TextCache) return cache.with(index, text)
  if (cache instanceof NumberCache && value !== undefined) return cache.with(index, value)
  const [first] = seriesInOrder(chart.plotArea)
  if (first?.isScatterLike) return undefined
  if (cache && !(cache instanceof NumberCache))
    return cache.map((level, i) => (i === 0 ? level.with(index, text) : level))
  const count = cache?.count ?? first?.values?.numbers?.count ?? 0
  const names = Array.from({ length: count }, (_, at) => (at === index ? text : getCategoryText(source, at, chart)))
  return TextCache.of(...names)
}

// Series and categories that come and go

/** The new series has the numbers of the last one, to be typed over. */
export function addSeries(chart: CChartDrawing): void {
  const data = seriesDataOf(chart)
  const added = data.at(-1)?.copy()
  if (!added) return
  added.name = textSource(`${translate('Series')} ${data.length + 1}`)
  putOwnSeries(chart, [...data, added])
}

/** The last one stays. */
export function removeOwnSeries(chart: CChartDrawing, place: number): void {
  const data = seriesDataOf(chart)
  if (data.length < 2 || !data[place]) return
  // What follows keeps its looks, too.
  const series = seriesInOrder(chart.plotArea)[place]
  if (series) removeSeries(series)
  putOwnSeries(
    chart,
    data.filter((_, index) => index !== place),
  )
}

/** So many categories there are from now on. New ones have no numbers yet. */
export function setCategoryCount(chart: CChartDrawing, count: number): void {
  if (count < 1) return
  const data = seriesDataOf(chart).map(series => {
    const next = series.copy()
    const { numbers } = series.values ?? {}
    const kept = Array.from({ length: count }, (_, index) => numbers?.at(index))
    next.values = new CDataSource({ cache: NumberCache.of(kept, { formatCode: numbers?.formatCode }) })
    next.categories = new CDataSource({ cache: resized(chart, series.categories, count) })
    return next
  })
  putOwnSeries(chart, data)
}

function resized(chart: CChartDrawing, source: Readonly<CDataSource> | undefined, count: number): CategoryCache {
  const { cache } = source ?? {}
  const places = Array.from({ length: count }, (_, index) => index)
  if (cache instanceof NumberCache) {
    const { formatCode } = cache
    const next = (cache.at(cache.count - 1) ?? 0) + 1 - cache.count
    return NumberCache.of(
      places.map(index => (index < cache.count ? cache.at(index) : next + index)),
      { formatCode },
    )
  }
  const known = cache && 'count' in cache ? cache.count : 0
  return TextCache.of(
    ...places.map(index =>
      index < known ? getCategoryText(source, index, chart) : `${translate('Category')} ${index + 1}`,
    ),
  )
}

/** The workbook inside is made anew with the next save. */
function putOwnSeries(chart: CChartDrawing, data: readonly CChartSeriesData[]): void {
  setSeriesData(chart, placeInOwnCells(data))
  chartFields.workbookData.set(chart, undefined)
}
