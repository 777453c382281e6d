import { bool, double, record } from '../../../common/base/records/records'
import { numberOf, type RowTest } from './filtered-cell'

/** Shows the largest or smallest numbers. */
export class TopFilter extends record({
  /** Whether the largest numbers are shown. Otherwise the smallest are shown. */
  top: bool.default(true),
  /** Whether `val` is a percentage of all numbers. */
  percent: bool.default(false),
  /** Number or percentage of values that are shown. */
  val: double,
  /** Smallest number that is shown, or the largest one if `top` is false. Calculated when the filter was applied. */
  filterVal: double,
}) {
  /**
   * Returns the filter with a new limit, calculated from `numbers`. The limit is undefined if there are no numbers or
   * `val` is 0.
   */
  withLimitOf(numbers: readonly number[]): TopFilter {
    const { top = true, percent = false, val = 0 } = this
    const requestedCount = percent ? Math.max(1, Math.floor((numbers.length * val) / 100)) : Math.floor(val)
    const sorted = Float64Array.from(numbers).sort()
    const count = Math.min(requestedCount, sorted.length)
    const next = this.copy()
    next.filterVal = val > 0 && count > 0 ? sorted.at(top ? -count : count - 1) : undefined
    return next
  }

  createTest(): RowTest {
    const { top = true, filterVal } = this
    if (filterVal === undefined) return () => false
    return cell => {
      const number = numberOf(cell)
      return number !== undefined && (top ? number >= filterVal : number <= filterVal)
    }
  }
}
