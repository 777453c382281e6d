/** Charts in texts and on slides show no cells of their document: people change their numbers and names in the chart. */
import { TypedNumberParser } from '../../../cell/format/numbers/typed-numbers'
import { outermostOf } from '../../drawing/control/command-protocol'
import type { CChartDrawing } from '../model/chart-drawing'
import { seriesInOrder } from '../model/chart-walks'
import { CDataSource } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { formatNumber, getCategoryText } from '../model/point-texts'
import { type CategoryCache, categoryCache, NumberCache, TextCache } from '../model/value-cache'
import { updateOwnWorkbook } from './data-workbook'

/** As people read and type it. */
export interface OwnData {
  readonly categories: readonly string[]
  readonly series: readonly { readonly name: string; readonly numbers: readonly string[] }[]
}

/** Undefined for charts that show the cells of a sheet, and for those of newer kinds. */
export function readOwnData(chart: CChartDrawing): OwnData | undefined {
  const all = seriesInOrder(chart.plotArea)
  if (all.length === 0 || outermostOf(chart).parent?.drawingParentKind === 'sheet') return undefined
  const count = Math.max(...all.map(({ values }) => values?.numbers?.count ?? 0))
  const places = Array.from({ length: count }, (_, index) => index)
  return {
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
