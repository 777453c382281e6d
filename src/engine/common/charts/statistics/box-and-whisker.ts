import { medianOf, percentileExclusive, percentileInclusive, sortNumbers } from '../../base/statistics/percentiles'
import { QuartileMethod } from '../model/chart-codes'

/** Largest length of a whisker, in multiples of the height of its box. */
const reach = 1.5

/** Statistics for the values of one category. Quartiles are undefined if there are too few values for them. */
export interface BoxGroup {
  readonly text: string
  /** End of the lower whisker. */
  readonly low: number
  /** End of the upper whisker. Undefined for a single value. */
  readonly high: number | undefined
  readonly q1: number | undefined
  readonly median: number
  readonly q3: number | undefined
  readonly mean: number
  /** Values beyond the whiskers. */
  readonly outliers: readonly number[]
  /** Values between the ends of the whiskers. */
  readonly others: readonly number[]
}

const numberOf = (value: number | 'num'): number | undefined => (value === 'num' ? undefined : value)

/** Returns the statistics for the values of a category, or undefined if there are no values. */
export function computeBox(
  text: string,
  values: readonly number[],
  method: QuartileMethod = QuartileMethod.exclusive,
): BoxGroup | undefined {
  const sorted = Array.from(sortNumbers(values))
  const [first, last] = [sorted[0], sorted.at(-1)]
  const median = numberOf(medianOf(sorted))
  if (first === undefined || last === undefined || median === undefined) return undefined
  const percentile = method === QuartileMethod.inclusive ? percentileInclusive : percentileExclusive
  const [q1, q3] = [numberOf(percentile(sorted, 0.25)), numberOf(percentile(sorted, 0.75))]
  const range = q1 === undefined || q3 === undefined ? undefined : q3 - q1
  const low = range === undefined ? first : (sorted.find(value => value >= (q1 ?? 0) - reach * range) ?? first)
  const end = range === undefined ? last : (sorted.findLast(value => value <= (q3 ?? 0) + reach * range) ?? last)
  return {
    text,
    low,
    q1,
    median,
    q3,
    high: sorted.length > 1 ? end : undefined,
    mean: sorted.reduce((sum, value) => sum + value / sorted.length, 0),
    outliers: sorted.filter(value => value < low || value > end),
    others: sorted.filter(value => value > low && value < end),
  }
}

/** Groups values by their text. Groups are in the order in which their texts first appear. */
export function groupByCategory(
  values: Iterable<readonly [text: string, value: number]>,
): ReadonlyMap<string, readonly number[]> {
  const groups = new Map<string, number[]>()
  for (const [text, value] of values) {
    const group = groups.get(text)
    if (group) group.push(value)
    else groups.set(text, [value])
  }
  return groups
}
