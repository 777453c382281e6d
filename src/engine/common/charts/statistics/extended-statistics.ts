/** Calculates what the axes and painters of extended charts show instead of the values themselves. */
import { registerAxisSource, type ValueRange } from '../layout/axis-layout'
import { ChartExLayout } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { CExtendedSeries } from '../model/parts/extended-parts'
import { formatNumber, getCategoryText } from '../model/labels/point-texts'
import { computeBox, groupByCategory, type BoxGroup } from './box-and-whisker'
import { sumCategories, type ColumnItem } from './category-sums'
import { countBins } from './histogram'

/** A column from one level to another. Without `from`, it begins at the axis. */
export interface ExtendedColumn extends ColumnItem {
  readonly from?: number
  /** Index of the column's point in the data. Undefined for columns that combine several points. */
  readonly index?: number
}

interface ExtendedStatistics {
  readonly columns: readonly ExtendedColumn[]
  readonly boxes: readonly BoxGroup[]
}

const known = new WeakMap<object, { readonly madeFrom: readonly unknown[]; readonly statistics: ExtendedStatistics }>()

/** Returns the columns or boxes that represent a series. Treemaps and sunbursts are calculated separately. */
export function statisticsOf(series: CExtendedSeries, isPareto: boolean): ExtendedStatistics {
  const madeFrom = [series.data, series.props, isPareto]
  const before = known.get(series)
  if (before?.madeFrom.every((part, index) => part === madeFrom[index])) return before.statistics
  const statistics = compute(series, isPareto)
  known.set(series, { madeFrom, statistics })
  return statistics
}

function compute(series: CExtendedSeries, isPareto: boolean): ExtendedStatistics {
  const { data, drawing, props } = series
  const { layoutId, layoutPr } = props
  const source = data?.strDim?.source
  const { numbers } = data?.numDim?.source ?? {}
  const points: { readonly text: string; readonly value: number; readonly index: number }[] = []
  numbers?.forEach((value, index) => points.push({ value, index, text: getCategoryText(source, index, drawing) }))
  const pairs = points.map(({ text, value }) => [source ? text : '', value] as const)
  if (layoutId === ChartExLayout.boxWhisker) {
    const method = layoutPr?.statistics?.quartileMethod
    const boxes = Array.from(groupByCategory(pairs), ([text, values]) => computeBox(text, values, method) ?? [])
    return { columns: [], boxes: boxes.flat() }
  }
  if (layoutId === ChartExLayout.waterfall) {
    let level = 0
    const columns = points.map(({ text, value, index }) => {
      const from = level
      level += value
      return { text, from, value: level, index }
    })
    return { columns, boxes: [] }
  }
  if (layoutId === ChartExLayout.funnel) return { columns: points, boxes: [] }
  const { aggregation, binning } = layoutPr ?? {}
  const columns =
    binning && !aggregation
      ? countBins(
          binning,
          points.map(({ value }) => value),
          value => formatNumber(value, numbers?.formatCode, drawing),
        )
      : sumCategories(pairs)
  return { columns: isPareto ? columns.toSorted((a, b) => b.value - a.value) : columns, boxes: [] }
}

/**
 * Returns the series whose data an extended chart shows, or undefined if there is none. In a pareto chart, the line
 * belongs to this series too.
 */
export function shownSeriesOf({ plotArea }: CChartDrawing): CExtendedSeries | undefined {
  return plotArea?.props.plotAreaRegion?.series[0]
}

export function isParetoChart({ plotArea }: CChartDrawing): boolean {
  return (
    plotArea?.props.plotAreaRegion?.series.some(({ props }) => props.layoutId === ChartExLayout.paretoLine) ?? false
  )
}

/** Returns the series of a box plot, the only extended chart that compares several. */
export function boxSeriesOf({ plotArea }: CChartDrawing): readonly CExtendedSeries[] {
  return plotArea?.props.plotAreaRegion?.series.filter(({ props }) => props.layoutId === ChartExLayout.boxWhisker) ?? []
}

/** Returns the names of all categories for which a series has a box. */
export function boxCategoriesOf(chart: CChartDrawing): readonly string[] {
  return [...new Set(boxSeriesOf(chart).flatMap(series => statisticsOf(series, false).boxes.map(({ text }) => text)))]
}

/**
 * Returns the values that the value axis must include to show the boxes of a series, with whiskers, means and outliers.
 */
function valuesOfBoxes(series: CExtendedSeries): readonly (number | undefined)[] {
  const { meanLine, meanMarker, outliers } = series.props.layoutPr?.visibility ?? {}
  return statisticsOf(series, false).boxes.flatMap(({ low, q1, mean, q3, high, outliers: beyond }) => [
    low,
    q1,
    q3,
    high,
    meanLine || meanMarker ? mean : undefined,
    ...(outliers ? beyond : []),
  ])
}

/** Returns the range of the given values. Undefined values are ignored. */
function widenRange(values: readonly (number | undefined)[]): ValueRange | undefined {
  const numbers = values.filter(value => value !== undefined)
  return numbers.length > 0 ? { min: Math.min(...numbers), max: Math.max(...numbers) } : undefined
}

registerAxisSource((chart, axis) => {
  const series = shownSeriesOf(chart)
  if (!series) return undefined
  const { columns } = statisticsOf(series, isParetoChart(chart))
  const boxes = boxSeriesOf(chart)
  const [categories, values] = chart.plotArea?.extendedAxes ?? []
  if (axis === categories) {
    return { texts: boxes.length > 0 ? boxCategoriesOf(chart) : columns.map(({ text }) => text) }
  }
  // The last axis of a pareto chart shows shares of the total.
  if (axis !== values) return { range: { min: 0, max: 1 }, isPercent: true }
  if (boxes.length > 0) return { range: widenRange(boxes.flatMap(valuesOfBoxes)) }
  return { range: widenRange([0, ...columns.flatMap(({ from, value }) => [from, value])]) }
})
