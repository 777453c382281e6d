/** Reads and edits the data of charts in texts and on slides, whose cells are not in the document. */
import { outermostOf } from '../../drawing/control/commands/command-protocol'
import { createWorksheet } from '../../../cell/model/book/workbook-sheets'
import type { Workbook } from '../../../cell/model/workbook'
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import { objectRegistry } from '../../base/object-registry'
import { translate } from '../../base/translate'
import { isPackage } from '../../binary/charts/external-data'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/data/chart-references'
import { ChartType } from '../model/types/chart-type'
import { seriesInOrder } from '../model/chart-walks'
import { CDataSource, textSource } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { getChartType } from '../model/types/plot-type'
import { getCategoryText } from '../model/labels/point-texts'
import { type CChartSeriesData, seriesDataOf } from '../model/data/series-data'
import { removeSeries, setSeriesData } from '../model/data/series-operations'
import { type CategoryCache, categoryCache, haveSameDepth, NumberCache, TextCache } from '../model/data/value-cache'
import { withNeededLegend } from './chart-operations'
import { changeOwnWorkbook, updateOwnWorkbook, writeMissingData } from './data-workbook'
import { placeInOwnCells } from './own-cells'
import { clearUnusedCells, findSeriesPlace, resizePoints, textsOf } from './point-cells'
import { readTypedNumber, textOfNumber } from './typed-numbers'

const { InvalidNumberError, No } = c_oZylError.ID

/** Data of a chart as texts that the user can edit. Includes at most the first 1000 points. */
export interface OwnData {
  /** Names of the points. If they have several levels, only the innermost one is included. */
  readonly categories: readonly string[]
  readonly series: readonly { readonly name: string; readonly numbers: readonly string[] }[]
  /**
   * Whether categories can be added and removed. False for charts with more than 1000 points, and for data in a package
   * of another program, whose cells can't be changed.
   */
  readonly canChangeCategories: boolean
  /**
   * Whether series can be added and removed. False if categories can't, and for stock charts, whose series have fixed
   * meanings.
   */
  readonly canChangeSeries: boolean
}

/** Largest number of points that can be edited. */
const mostPoints = 1000

/** Returns the chart's own data. Undefined for charts that show cells of a sheet, and for newer chart types. */
export function readOwnData(chart: CChartDrawing): OwnData | undefined {
  const all = seriesInOrder(chart.plotArea)
  if (all.length === 0 || outermostOf(chart).parent?.drawingParentKind === 'sheet') return undefined
  const count = Math.max(...all.map(({ values }) => values?.numbers?.count ?? 0))
  const indexes = Array.from({ length: Math.min(count, mostPoints) }, (_, index) => index)
  const { workbookData } = chart.chartSpace
  const categories = innermostLevel(all[0]?.categories)
  const isOpen = count <= mostPoints && (!workbookData?.length || !isPackage(workbookData))
  return {
    canChangeCategories: isOpen,
    canChangeSeries: isOpen && getChartType(chart.plotArea) !== ChartType.stock,
    categories: indexes.map(index => getCategoryText(categories, index, chart)),
    series: all.map(({ props, values }) => ({
      name: props.tx?.text ?? '',
      numbers: indexes.map(index => {
        const number = values?.numbers?.at(index)
        return number === undefined ? '' : textOfNumber(chart, number, values?.numbers?.formatAt(index))
      }),
    })),
  }
}

/** Returns the categories with their innermost level only. */
function innermostLevel(source: Readonly<CDataSource> | undefined): Readonly<CDataSource> | undefined {
  const { cache } = source ?? {}
  if (!cache || cache instanceof NumberCache || cache instanceof TextCache) return source
  return new CDataSource({ cache: cache[0] })
}

/**
 * Changes a number of a series. An empty text removes it. Returns an error and changes nothing if the text isn't a
 * number. `seriesIndex` counts the series in the order that the user sees.
 */
export function putNumber(chart: CChartDrawing, seriesIndex: number, index: number, text: string): ErrorId {
  const series = seriesInOrder(chart.plotArea)[seriesIndex]
  if (!series) return No
  const { values: source } = series
  const value = readTypedNumber(chart, text, source?.numbers?.formatAt(index))
  if (value === undefined && text.trim() !== '') return InvalidNumberError
  if (value === source?.numbers?.at(index)) return No
  const cache = (source?.numbers ?? NumberCache.of([])).with(index, value)
  const field = series.isScatterLike ? seriesFields.yVal : seriesFields.val
  field.set(series, new CDataSource({ f: source?.f, cache }))
  updateOwnWorkbook(chart, source?.cache, cache)
  return No
}

export function putSeriesName(chart: CChartDrawing, seriesIndex: number, name: string): void {
  const series = seriesInOrder(chart.plotArea)[seriesIndex]
  if (!series) return
  const { tx: before } = series.props
  const cache = TextCache.of(name)
  seriesFields.tx.set(series, new CDataSource({ f: before?.f, cache }))
  updateOwnWorkbook(chart, before?.cache, cache)
}

/**
 * Changes a category in all series that have the same categories. Returns an error and changes nothing if the chart
 * only accepts numbers and the text isn't one.
 */
export function putCategory(chart: CChartDrawing, index: number, text: string): ErrorId {
  const all = seriesInOrder(chart.plotArea)
  const before = all[0]?.categories
  const cache = withCategory(chart, before, index, text)
  if (!cache) return InvalidNumberError
  // The cells of names in several levels are too many for x values, which then exist only in the chart.
  const haveCells = !before?.cache || haveSameDepth(before.cache, cache)
  for (const series of all) {
    const { categories } = series
    if (!isSame(categories?.cache, before?.cache)) continue
    const field = series.isScatterLike ? seriesFields.xVal : seriesFields.cat
    field.set(series, new CDataSource({ f: haveCells ? categories?.f : undefined, cache }))
  }
  updateOwnWorkbook(chart, before?.cache, cache)
  return No
}

const isSame = (a: CategoryCache | undefined, b: CategoryCache | undefined): boolean =>
  a === b || (a !== undefined && b !== undefined && categoryCache.isSame(a, b))

/**
 * Returns the categories with one changed. A text among numbers turns all of them into texts. Undefined if the chart
 * only accepts numbers and the text isn't one.
 */
function withCategory(
  chart: CChartDrawing,
  source: Readonly<CDataSource> | undefined,
  index: number,
  text: string,
): CategoryCache | undefined {
  const [first] = seriesInOrder(chart.plotArea)
  const cache = first?.isScatterLike ? numbersAcross(chart, source) : source?.cache
  if (cache instanceof TextCache) return cache.with(index, text)
  if (cache instanceof NumberCache) {
    const value = readTypedNumber(chart, text, cache.formatAt(index))
    if (value !== undefined) return cache.with(index, value)
  }
  if (first?.isScatterLike) return undefined
  if (cache && !(cache instanceof NumberCache))
    return cache.map((level, i) => (i === 0 ? level.with(index, text) : level))
  const count = cache?.count ?? first?.values?.numbers?.count ?? 0
  const names = Array.from({ length: count }, (_, at) => (at === index ? text : getCategoryText(source, at, chart)))
  return TextCache.of(...names)
}

/**
 * Returns the x values of a scatter chart. Without numbers, they are those that the user reads in the texts, or 1, 2, 3
 * and so on if some texts aren't numbers.
 */
function numbersAcross(chart: CChartDrawing, source: Readonly<CDataSource> | undefined): NumberCache {
  if (source?.numbers) return source.numbers
  const count = Math.max(0, ...seriesInOrder(chart.plotArea).map(({ values }) => values?.numbers?.count ?? 0))
  const indexes = Array.from({ length: count }, (_, index) => index)
  const numbers = indexes.map(index => readTypedNumber(chart, getCategoryText(source, index, chart)))
  return NumberCache.of(numbers.includes(undefined) ? indexes.map(index => index + 1) : numbers)
}

// Adding and removing series and categories

/** Adds a series with the numbers of the last one, for the user to overwrite. */
export function addSeries(chart: CChartDrawing): void {
  const data = seriesDataOf(chart)
  const added = data.at(-1)?.copy()
  if (!added) return
  const names = new Set(data.map(({ name }) => name?.text))
  const nameOf = (number: number): string => `${translate('Series')} ${number}`
  let number = data.length + 1
  while (names.has(nameOf(number))) number++
  const name = textSource(nameOf(number))
  added.name = name
  putOwnSeries(chart, [...data, added], workbook => {
    const place = findSeriesPlace(workbook, chart)
    if (!place) return undefined
    const placed = added.copy()
    placed.name = new CDataSource({ f: place.name, cache: name.cache })
    placed.values = new CDataSource({ f: place.values, cache: added.values?.cache })
    return [...data, placed]
  })
}

/** Removes a series, unless it is the only one. */
export function removeOwnSeries(chart: CChartDrawing, seriesIndex: number): void {
  const data = seriesDataOf(chart)
  if (data.length < 2 || !data[seriesIndex]) return
  const before = textsOf(chart)
  // Removed from the plot first, so that the following series keep their own formatting.
  const series = seriesInOrder(chart.plotArea)[seriesIndex]
  if (series) removeSeries(series)
  const others = data.filter((_, index) => index !== seriesIndex)
  putOwnSeries(chart, others, workbook => {
    clearUnusedCells(workbook, before, textsOf(chart))
    return others
  })
}

/** Changes the number of categories. New ones have no numbers yet. */
export function setCategoryCount(chart: CChartDrawing, count: number): void {
  if (count < 1) return
  const resizedData = (): readonly CChartSeriesData[] =>
    seriesDataOf(chart).map(series => {
      const next = series.copy()
      const { categories, values } = series
      const { numbers } = values ?? {}
      const keptNumbers = Array.from({ length: count }, (_, index) => numbers?.at(index))
      const cache = NumberCache.of(keptNumbers, { formatCode: numbers?.formatCode })
      next.values = new CDataSource({ f: values?.f, cache })
      next.categories = new CDataSource({ f: categories?.f, cache: resized(categories, count) })
      return next
    })
  putOwnSeries(chart, resizedData(), workbook => (resizePoints(workbook, chart, count) ? resizedData() : undefined))
}

function resized(source: Readonly<CDataSource> | undefined, count: number): CategoryCache {
  const { cache = TextCache.of() } = source ?? {}
  if (cache instanceof NumberCache) {
    const indexes = Array.from({ length: count }, (_, index) => index)
    const { formatCode } = cache
    const next = (cache.at(cache.count - 1) ?? 0) + 1 - cache.count
    return NumberCache.of(
      indexes.map(index => (index < cache.count ? cache.at(index) : next + index)),
      { formatCode },
    )
  }
  if (cache instanceof TextCache) return resizedNames(cache, count)
  // New points belong to the last group.
  return cache.map((level, depth) => (depth === 0 ? resizedNames(level, count) : level.first(count)))
}

/** Returns the first names, followed by "Category 4" and so on for new points. */
function resizedNames(names: TextCache, count: number): TextCache {
  let result = names.first(count)
  for (let index = names.count; index < count; index++) {
    result = result.with(index, `${translate('Category')} ${index + 1}`)
  }
  return result
}

/**
 * Replaces the chart's data. `place` returns it with references to the workbook inside the chart, or undefined if the
 * data must be on a new sheet there. Without such a workbook, the next save creates one.
 */
function putOwnSeries(
  chart: CChartDrawing,
  data: readonly CChartSeriesData[],
  place: (workbook: Workbook) => readonly CChartSeriesData[] | undefined,
): void {
  const put = (placed: readonly CChartSeriesData[]) => withNeededLegend(chart, () => setSeriesData(chart, placed))
  const isPut = changeOwnWorkbook(chart, workbook => {
    put(place(workbook) ?? placeInOwnCells(data, objectRegistry.whileLoading(() => createWorksheet(workbook)).name))
    writeMissingData(workbook, chart)
  })
  if (isPut) return
  // The sizes of bubbles, for example, would otherwise refer to cells that now contain different data.
  for (const reference of referencesOf(chart)) reference.setText(undefined)
  put(placeInOwnCells(data))
  chartFields.workbookData.set(chart, undefined)
}
