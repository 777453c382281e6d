import { bool, enumeration, int32, record, string } from '../../../common/base/records/records'
import { c_oZylCfvoType } from '../../format/format-names'
import { mergeMissing } from './merge-missing'

/** Where a threshold lies among the numbers of a rule's cells. */
export class CondValueObject extends record(
  {
    type: enumeration(c_oZylCfvoType, int32),
    /** A number, or a formula without "=". */
    val: string,
    /** Unset: a number that equals the threshold has reached it. */
    gte: bool,
  },
  'flags',
) {
  override merge(other: this): this {
    return mergeMissing(CondValueObject, this, other)
  }
}

const { autoMax, autoMin, max, min } = c_oZylCfvoType

/** Where the threshold lies by itself, without a value. */
export function hasNoValue(type: c_oZylCfvoType | undefined): boolean {
  return type === min || type === max || type === autoMin || type === autoMax
}
