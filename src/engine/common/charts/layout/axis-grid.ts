import { CrossBetween } from '../model/chart-codes'
import { axesOf, partnerOf } from '../model/main-axes'
import type { ChartAxis } from '../model/parts/axes'
import type { CChartPlotArea } from '../model/parts/plot-area'
import type { ChartPlot } from '../model/parts/plots'
import type { ShownAxis } from './axis-traits'
import type { ValueRange } from './axis-layout'
import type { DatePositions } from './date-positions'

const { between, midCat } = CrossBetween

function firstPlotOn(axis: ChartAxis, { plots }: CChartPlotArea): ChartPlot | undefined {
  return plots.find(plot => axesOf(plot).includes(axis))
}

/**
 * Returns whether categories are between the tick marks of their axis or on them. Undefined for a category axis with a
 * scatter plot, which has no categories.
 */
export function getCrossBetween(
  axis: ChartAxis,
  plotArea: CChartPlotArea,
  isThreeD: boolean,
): CrossBetween | undefined {
  if (axis.axisKind === 'value') return midCat
  if (axis.axisKind === 'series') return firstPlotOn(axis, plotArea)?.plotKind === 'surface' ? midCat : between
  const partner = partnerOf(axis)
  const plot = partner?.axisKind === 'value' ? firstPlotOn(partner, plotArea) : undefined
  if (!plot || !partner) return between
  const { crossBetween } = partner.props
  switch (plot.plotKind) {
    case 'scatter':
      return undefined
    case 'radar':
      return midCat
    case 'area':
    case 'surface':
      return crossBetween ?? midCat
    case 'line':
      return crossBetween ?? between
    case 'pie':
    case 'doughnut':
      return between
    default:
      return isThreeD ? between : (crossBetween ?? between)
  }
}

/** Maps values to positions along an axis. Positions are numbers from 0 at its beginning to 1 at its end. */
export interface AxisScale {
  /** Values at the tick marks. For categories, these are their numbers, from 1 on. */
  readonly values: readonly number[]
  readonly marks: readonly number[]
  readonly minorMarks: readonly number[]
  shareOf(value: number): number
}

/** Scale of a value axis between its first and last tick mark. It can be logarithmic. */
export class ValueScale implements AxisScale {
  readonly values: readonly number[]
  readonly marks: readonly number[]
  readonly minorMarks: readonly number[]
  readonly range: ValueRange
  private readonly isLogarithmic: boolean

  constructor(
    values: readonly number[],
    options: {
      readonly logBase?: number | undefined
      readonly minorUnit?: number | undefined
      /** End of the axis if it is before the last tick mark. */
      readonly fixedMax?: number | undefined
    } = {},
  ) {
    const { logBase, minorUnit, fixedMax = Infinity } = options
    this.isLogarithmic = logBase !== undefined
    const [min = 0] = values
    const last = values.at(-1) ?? 1
    this.range = { min, max: !this.isLogarithmic && fixedMax > min && fixedMax < last ? fixedMax : last }
    const isShown = (value: number): boolean => value <= this.range.max
    this.values = values.filter(isShown)
    this.marks = this.values.map(value => this.shareOf(value))
    this.minorMarks = minorValues(values, logBase, minorUnit)
      .filter(isShown)
      .map(value => this.shareOf(value))
  }

  shareOf(value: number): number {
    const { min, max } = this.range
    if (!this.isLogarithmic) return (value - min) / (max - min)
    return value > 0 ? Math.log(value / min) / Math.log(max / min) : NaN
  }
}

const mostMinorMarks = 1000

function minorValues(
  values: readonly number[],
  logBase: number | undefined,
  minorUnit: number | undefined,
): readonly number[] {
  if (logBase !== undefined) {
    return logBase === 10 ? values.slice(0, -1).flatMap(value => [2, 3, 4, 5, 6, 7, 8, 9].map(n => n * value)) : []
  }
  const [first = 0, second = 1] = values
  const last = values.at(-1) ?? second
  const unit = minorUnit !== undefined && minorUnit > 0 ? minorUnit : (second - first) / 5
  const count = Math.floor((last - first) / unit + 1e-9)
  return count > mostMinorMarks ? [] : Array.from({ length: count + 1 }, (_, i) => first + i * unit)
}

/** Scale of a category axis. On a date axis, each category is at its date. */
export class CategoryScale implements AxisScale {
  readonly count: number
  /** Whether categories are on the tick marks instead of between them. */
  readonly isOnTicks: boolean
  readonly intervals: number
  /**
   * Number of intervals that each category occupies. On date axes, it is the shortest distance between two dates, in
   * units of the axis.
   */
  readonly spacing: number
  private readonly positions: Float64Array | undefined
  private readonly tickMarkSkip: number

  /**
   * `positions` are the positions of the categories on a date axis, from 0 on. `count` is the number of units of that
   * axis.
   */
  constructor(
    count: number,
    crossBetween: CrossBetween | undefined,
    tickMarkSkip = 1,
    { positions, spacing = 1 }: Partial<Pick<DatePositions, 'positions' | 'spacing'>> = {},
  ) {
    this.count = count
    this.isOnTicks = crossBetween === midCat && count > 1
    this.spacing = spacing
    this.intervals = Math.max(1, this.isOnTicks ? count - 1 : count + spacing - 1)
    this.tickMarkSkip = Math.max(1, tickMarkSkip, Math.ceil(this.intervals / mostMinorMarks))
    this.positions = positions
  }

  get values(): readonly number[] {
    return Array.from({ length: this.count }, (_, index) => index + 1)
  }

  get marks(): readonly number[] {
    const { intervals, tickMarkSkip } = this
    return Array.from({ length: Math.floor(intervals / tickMarkSkip) + 1 }, (_, i) => (i * tickMarkSkip) / intervals)
  }

  get minorMarks(): readonly number[] {
    return []
  }

  shareOf(value: number): number {
    const { positions } = this
    return this.shareOfUnit(positions ? (positions[value - 1] ?? NaN) : value - 1)
  }

  /** Returns the position of a category or, on a date axis, of a unit. Both are counted from 0. */
  shareOfUnit(unit: number): number {
    return (this.isOnTicks ? unit : unit + this.spacing / 2) / this.intervals
  }
}

/**
 * Maps hidden value axes to a visible one in the same direction, which is used instead. Hidden axes without such a
 * partner are left out.
 */
export function pairDeletedValueAxes({ axes }: CChartPlotArea): ReadonlyMap<ShownAxis, ChartAxis> {
  const pairs = new Map<ShownAxis, ChartAxis>()
  for (const axis of axes) {
    if (axis.axisKind !== 'value' || !axis.props.delete) continue
    const partner = axes.find(
      other => other.axisKind === 'value' && !other.props.delete && other.isHorizontal === axis.isHorizontal,
    )
    if (partner) pairs.set(axis, partner)
  }
  return pairs
}
