/** Calculates the thresholds of colour scales, data bars and icon sets. */
import { c_oZylCfvoType } from '../../format/format-names'
import { percentileInclusive } from '../../../common/base/statistics/percentiles'
import type { CondValueObject } from './cond-value-object'
import type { RuleStatistics } from './rule-statistics'

/**
 * Returns the value of a threshold. `evaluate` returns the number that a formula gives, or undefined if it gives none.
 */
export function thresholdValue(
  statistics: Pick<RuleStatistics, 'moments' | 'sorted'>,
  { type, val = '' }: Readonly<CondValueObject>,
  evaluate: (formula: string) => number | undefined,
): number {
  const number = val.trim() === '' ? 0 : Number(val)
  const value = Number.isFinite(number) ? number : (evaluate(val) ?? 0)
  const { min, max } = statistics.moments
  switch (type) {
    case c_oZylCfvoType.min:
      return min
    case c_oZylCfvoType.max:
      return max
    case c_oZylCfvoType.num:
    case c_oZylCfvoType.formula:
      return value
    case c_oZylCfvoType.percent:
      return min + ((max - min) * value) / 100
    case c_oZylCfvoType.percentile: {
      const percentile = percentileInclusive(statistics.sorted, value / 100)
      return typeof percentile === 'number' ? percentile : min
    }
    case c_oZylCfvoType.autoMin:
      return Math.min(0, min)
    case c_oZylCfvoType.autoMax:
      return Math.max(0, max)
    default:
      return -Number.MAX_VALUE
  }
}

/** Returns the position of a value between two thresholds, from 0 to 1. */
export function shareBetween(value: number, from: number, to: number): number {
  if (value >= to) return 1
  if (value <= from) return 0
  // Halved because the difference of two large numbers can be infinite.
  return (value / 2 - from / 2) / (to / 2 - from / 2)
}
