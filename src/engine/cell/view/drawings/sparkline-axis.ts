import { nearlyEqual } from '../../../common/drawing/format/rotation'
import { SparklineAxis, type SparklineGroup, SparklineType } from '../../model/sparklines/sparkline-group'
import type { Workbook } from '../../model/workbook'
import { type SparklineValues, stateOfValues, valuesOf } from './sparkline-values'

/** Limits of an axis. An undefined limit follows from the values of each sparkline. */
export interface AxisLimits {
  readonly min?: number | undefined
  readonly max?: number | undefined
}

const spread = 0.1
const largestMargin = 0.01
/**
 * Largest margin, as a share of the axis or, for a single value, of that value. Without it, small numbers would be
 * invisible.
 */
const largestShare = 0.1

/** Calculates the axis limits that all sparklines of a group have in common. */
export function computeGroupAxis(group: Readonly<SparklineGroup>, valueLists: Iterable<SparklineValues>): AxisLimits {
  const { type, minAxisType, maxAxisType } = group
  const { group: shared } = SparklineAxis
  if (type === SparklineType.stacked || (minAxisType !== shared && maxAxisType !== shared)) return {}
  let count = 0
  let [lowest, highest] = [Infinity, -Infinity]
  for (const values of valueLists) {
    for (const value of values) {
      if (value === undefined) continue
      count++
      lowest = Math.min(lowest, value)
      highest = Math.max(highest, value)
    }
  }
  if (count === 0) return {}
  let min = minAxisType === shared ? lowest : undefined
  let max = maxAxisType === shared ? highest : undefined
  if (min !== undefined && max !== undefined && nearlyEqual(min, max)) {
    if (count > 1) [min, max] = [min - spread, max + spread]
    else if (max >= 0) min = undefined
    else max = undefined
  }
  const span = (max ?? highest) - (min ?? lowest)
  const margin = Math.min(largestMargin, largestShare * (span > 0 ? span : Math.abs(highest)))
  return { min: min === undefined ? undefined : min + margin, max: max === undefined ? undefined : max - margin }
}

const knownLimits = new WeakMap<Readonly<SparklineGroup>, { readonly state: unknown; readonly limits: AxisLimits }>()

/**
 * Returns the axis limits of a group, including those that the group specifies. They are calculated once after each
 * edit or recalculation of the workbook.
 */
export function axisOfGroup(workbook: Workbook, group: Readonly<SparklineGroup>): AxisLimits {
  const state = stateOfValues(workbook)
  const known = knownLimits.get(group)
  if (known && known.state === state) return known.limits
  const { minAxisType, maxAxisType, manualMin, manualMax, sparklines = [] } = group
  const { custom } = SparklineAxis
  const limits = {
    ...computeGroupAxis(
      group,
      sparklines.map(sparkline => valuesOf(workbook, group, sparkline)),
    ),
    ...(minAxisType === custom && { min: manualMin }),
    ...(maxAxisType === custom && { max: manualMax }),
  }
  knownLimits.set(group, { state, limits })
  return limits
}
