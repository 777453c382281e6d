import { bool, double, record } from '../../../common/base/records/records'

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
}) {}
