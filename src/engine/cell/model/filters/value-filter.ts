import { bool, list, nested, record, string } from '../../../common/base/records/records'
import { DateRange } from './date-group'

/** Shows the rows whose values the user has ticked. */
export class ValueFilter extends record({
  /** Empty cells are shown. */
  blank: bool,
  /** Texts as cells show them; case does not matter. */
  values: list(string),
  dates: list(nested(DateRange)),
}) {}
