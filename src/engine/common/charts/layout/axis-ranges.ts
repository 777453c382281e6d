import { ErrorBarDirection } from '../model/chart-codes'
import { axesOf } from '../model/main-axes'
import type { ChartAxis } from '../model/parts/axes'
import type { CErrorBars } from '../model/parts/error-bars'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import { NumberCache } from '../model/data/value-cache'
import type { ValueRange } from './axis-layout'
import { errorLengthsOf } from './error-lengths'
import { joinRanges, rangeOf, type SeriesValues } from './point-values'

/** Axes of a plot. `category` is the one along the categories or x values. */
export interface PlotAxes {
  readonly category: ChartAxis | undefined
  readonly value: ChartAxis | undefined
}

export function plotAxesOf(plot: ChartPlot): PlotAxes {
  const axes = axesOf(plot)
  const category = axes.find(({ axisKind }) => axisKind === 'category' || axisKind === 'date')
  const valueAxes = axes.filter(({ axisKind }) => axisKind === 'value')
  if (category) return { category, value: valueAxes[0] }
  const across = valueAxes.find(({ isHorizontal }) => isHorizontal) ?? valueAxes[0]
  return { category: across, value: valueAxes.find(axis => axis !== across) }
}

const isAlongX = ({ props }: Readonly<CErrorBars>): boolean => props.errDir === ErrorBarDirection.x

/**
 * Returns the range of values that the value axis of a plot must show, or undefined if there are no values. Includes
 * the sums of stacks and the ends of error bars.
 */
export function valueRangeOf({ series }: ChartPlot, values: readonly SeriesValues[]): ValueRange | undefined {
  return series.reduce<ValueRange | undefined>((range, { props, values: source }, index) => {
    const { to = new Float64Array(), totals } = values[index] ?? {}
    let joined = joinRanges(range, rangeOf(to))
    for (const bars of props.errBars ?? []) {
      // A percentage axis ends at 100%.
      if (isAlongX(bars) || totals) continue
      const lengthsAt = errorLengthsOf(bars, source?.numbers)
      const ends = (sign: 1 | -1): Float64Array =>
        to.map((value, index) => {
          const { plus, minus } = lengthsAt(source?.numbers?.at(index) ?? 0, index)
          return value + (sign > 0 ? plus : -minus)
        })
      joined = joinRanges(joined, joinRanges(rangeOf(ends(1)), rangeOf(ends(-1))))
    }
    return joined
  }, undefined)
}

/**
 * Returns the range of x values that the first axis of a scatter chart must show, including error bars, or undefined if
 * there are no values.
 */
export function acrossRangeOf(series: readonly ChartSeries[]): ValueRange | undefined {
  return series.reduce<ValueRange | undefined>((range, { props, categories, values }) => {
    const { cache } = categories ?? {}
    const count = values?.numbers?.count ?? 0
    const numbers = cache instanceof NumberCache ? cache : undefined
    let joined = joinRanges(range, numbers ? rangeOf(numbers.values) : count > 0 ? { min: 1, max: count } : undefined)
    for (const bars of props.errBars ?? []) {
      if (!isAlongX(bars)) continue
      const lengthsAt = errorLengthsOf(bars, numbers)
      numbers?.forEach((value, index) => {
        const { plus, minus } = lengthsAt(value, index)
        joined = joinRanges(joined, { min: value - minus, max: value + plus })
      })
    }
    return joined
  }, undefined)
}
