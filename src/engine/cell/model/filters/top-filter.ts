import { bool, double, record } from '../../../common/base/records/records'
import { numberOf, type RowTest } from './filtered-cell'

/** Shows the largest or the smallest numbers. */
export class TopFilter extends record({
  /** The smallest ones otherwise. */
  top: bool.default(true),
  /** `val` is a percentage of the numbers that there are. */
  percent: bool.default(false),
  /** How many. */
  val: double,
  /** The last number that is shown, as it was when the filter was applied. */
  filterVal: double,
}) {
  /** With the limit that these numbers give; without one when there are none, or none are asked for. */
  withLimitOf(numbers: readonly number[]): TopFilter {
    const { top = true, percent = false, val = 0 } = this
    const wanted = percent ? Math.max(1, Math.floor((numbers.length * val) / 100)) : Math.floor(val)
    const sorted = Float64Array.from(numbers).sort()
    const count = Math.min(wanted, sorted.length)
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
