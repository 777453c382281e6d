import type { CChartDrawing } from '../model/chart-drawing'
import type { ShownText } from '../model/labels/shown-texts'
import type { LabelSide } from './axis-labels'
import type { AxisTraits, ShownAxis } from './axis-traits'
import type { CChartRenderer } from './chart-renderer'
import type { ChartMetrics } from './chart-metrics'
import type { ChartTexts } from './chart-texts'
import type { SpaceEdge } from './three-d/plot-edge'

/** An axis after its layout, as painters and labels use it. Positions are in mm, relative to the chart. */
export interface AxisLayout {
  readonly axis: ShownAxis
  readonly traits: AxisTraits
  /** Values at the marks, ascending. For categories, their numbers from 1. */
  readonly scale: readonly number[]
  /**
   * Positions of the tick marks and gridlines. For categories these are the borders between them, unless the categories
   * are on the marks.
   */
  readonly marks: Float64Array
  readonly minorMarks: Float64Array
  /**
   * Distance between two categories, or between the nearest dates of a date axis. 0 on value axes. Negative if the
   * categories run to the left or up.
   */
  readonly step: number
  /** Position at which the axis crosses its partner: x for a vertical axis, y for a horizontal one. */
  readonly crossing: number
  readonly isReversed: boolean
  /** Side of the axis to which its outer tick marks point. */
  readonly outside: LabelSide
  readonly labels: ShownText | undefined
  /** Line along which the axis is seen in a 3-D chart. */
  readonly edge?: SpaceEdge | undefined
  /**
   * Returns the position of a value. The result is not finite if the value has no position, for example 0 on a
   * logarithmic axis.
   */
  positionOf(value: number): number
  /**
   * Paints the gridlines or the axis itself. Only set for axes that aren't straight lines, for example in radar charts.
   */
  paint?(renderer: CChartRenderer, isGrid: boolean): void
}

export interface ValueRange {
  readonly min: number
  readonly max: number
}

/** Settings of an axis that don't follow from the values of its plots. */
export interface SpecialAxisSettings {
  /** Range that the scale must include, in addition to the values. */
  readonly range?: ValueRange | undefined
  /** Whether the axis shows percentages of a whole. */
  readonly isPercent?: boolean | undefined
  /** Labels to show instead of the category names. */
  readonly texts?: readonly string[] | undefined
  /** Whether the axis only takes the upper half of the plot. */
  readonly isHalfHigh?: boolean | undefined
  /** Replaces the usual layout of the axis, which then takes no space beside the plot. */
  readonly layOut?: ((input: AxisLayoutInput) => AxisLayout) | undefined
}

/** Input for the layout of an axis that replaces the usual one. */
export interface AxisLayoutInput {
  readonly metrics: ChartMetrics
  readonly traits: AxisTraits
  /** Values at the marks of the axis. For categories, their numbers from 1. */
  readonly scale: readonly number[]
  /** Number format of the first series on the axis. */
  readonly formatCode: string | undefined
  readonly texts: ChartTexts
}

/** Returns special settings of an axis, or undefined if it needs none. */
export type AxisSource = (chart: CChartDrawing, axis: ShownAxis) => SpecialAxisSettings | undefined

const sources: AxisSource[] = []

export function registerAxisSource(ask: AxisSource): void {
  sources.push(ask)
}

/**
 * Returns the settings from all sources. If several give the same setting, the first one counts, but ranges are joined.
 */
export function askAxisSources(chart: CChartDrawing, axis: ShownAxis): SpecialAxisSettings {
  const found = sources.map(ask => ask(chart, axis)).filter(settings => settings !== undefined)
  const ranges = found.flatMap(({ range }) => range ?? [])
  const joined = { min: Math.min(...ranges.map(({ min }) => min)), max: Math.max(...ranges.map(({ max }) => max)) }
  return Object.assign({}, ...found.toReversed(), ranges.length > 0 ? { range: joined } : {})
}
