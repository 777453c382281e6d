/** Trendlines of series, as curves in the units of their axes. */
import type { Point } from '../../../graphics/matrix-2d'
import { registerAxisSource, type ValueRange } from '../../layout/axis-layout'
import { plotAxesOf, type PlotAxes } from '../../layout/axis-ranges'
import { unitLengthOf } from '../../layout/date-positions'
import { joinRanges } from '../../layout/point-values'
import { trendlinesOf } from '../../layout/shown-trendlines'
import { TrendlineType } from '../../model/chart-codes'
import type { ChartSeries } from '../../model/parts/series'
import type { CChartTrendline } from '../../model/parts/trendline'
import { fitCurve, movingAverage, rSquared, type TrendPoints } from './curve-fit'
import { sampleAdaptive, sampleUniform } from './curve-sampler'

export interface TrendCurve {
  readonly branches: readonly (readonly Point[])[]
  readonly coefficients: readonly number[] | undefined
  readonly rSquared: number | undefined
}

/** Distance by which a trendline can extend beyond its points on a category axis without changing the axis. */
const freeExtension = 0.5

/**
 * Returns the points through which trendlines run. `x` contains numbers for scatter charts, dates for date axes, and
 * otherwise the positions of the categories from 1.
 */
export function trendPointsOf(series: ChartSeries, { category }: PlotAxes): TrendPoints {
  const [x, y]: [number[], number[]] = [[], []]
  const across = series.isScatterLike || category?.axisKind === 'date' ? series.categories?.numbers : undefined
  series.values?.numbers?.forEach((value, index) => {
    const at = across ? across.at(index) : index + 1
    if (at === undefined) return
    x.push(at)
    y.push(value)
  })
  return { x, y }
}

interface KnownCurve {
  readonly madeFrom: readonly unknown[]
  readonly curve: TrendCurve | undefined
}

const known = new WeakMap<CChartTrendline, KnownCurve>()

/** Returns the curve of a trendline, or undefined if the points result in none. */
export function curveOf(series: ChartSeries, trendline: CChartTrendline, axes: PlotAxes): TrendCurve | undefined {
  const { logBase } = axes.value?.props.scaling ?? {}
  const { axisKind, props: { baseTimeUnit } = {} } = axes.category ?? {}
  const madeFrom = [trendline.props, series.values, series.categories, axisKind, baseTimeUnit, logBase]
  const before = known.get(trendline)
  if (before?.madeFrom.every((part, index) => part === madeFrom[index])) return before.curve
  const dates = axisKind === 'date' ? series.categories?.numbers : undefined
  const unit = dates ? unitLengthOf(dates, baseTimeUnit) : 1
  const curve = buildCurve(trendPointsOf(series, axes), trendline, logBase, unit)
  known.set(trendline, { madeFrom, curve })
  return curve
}

/** `unit` is the length along the x axis in which extensions of the trendline are given. */
function buildCurve(
  points: TrendPoints,
  { props }: CChartTrendline,
  logBase: number | undefined,
  unit: number,
): TrendCurve | undefined {
  const { backward = 0, forward = 0, period, trendlineType = TrendlineType.linear } = props
  if (trendlineType === TrendlineType.movingAvg) {
    const { x, y } = movingAverage(points, period)
    const branch = x.map((at, index) => ({ x: at, y: y[index] ?? NaN }))
    return branch.length > 1 ? { branches: [branch], coefficients: undefined, rSquared: undefined } : undefined
  }
  const fitted = fitCurve(points, props)
  const [across, up] = [rangeIn(points.x), rangeIn(points.y)]
  if (!fitted || !across || !up) return undefined
  const part = {
    start: across.min - Math.max(backward, 0) * unit,
    end: across.max + Math.max(forward, 0) * unit,
    logBase,
    height: up.max - up.min || Math.abs(up.max) || 1,
  }
  const isStraight = trendlineType === TrendlineType.linear
  const branches = (isStraight ? undefined : sampleAdaptive(fitted.evaluate, part)) ?? [
    sampleUniform(fitted.evaluate, part).filter(({ y }) => Number.isFinite(y)),
  ]
  return { branches, coefficients: fitted.coefficients, rSquared: rSquared(points, fitted) }
}

function rangeIn(values: readonly number[]): ValueRange | undefined {
  return values.reduce<ValueRange | undefined>(
    (range, value) => joinRanges(range, { min: value, max: value }),
    undefined,
  )
}

/** Extends axes so that the trendlines are visible. */
registerAxisSource((chart, axis) => {
  let range: ValueRange | undefined
  for (const plot of chart.plotArea?.plots ?? []) {
    const axes = plotAxesOf(plot)
    if (axis !== axes.category && axis !== axes.value) continue
    for (const { series, trendline } of trendlinesOf(plot)) {
      const { backward = 0, forward = 0 } = trendline.props
      const isAcross = axis === axes.category
      if (isAcross && backward <= freeExtension && forward <= freeExtension) continue
      const points = curveOf(series, trendline, axes)?.branches.flat() ?? []
      range = joinRanges(range, rangeIn(points.map(({ x, y }) => (isAcross ? x : y))))
    }
  }
  return range && { range }
})
