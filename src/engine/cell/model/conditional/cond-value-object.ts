import { bool, enumeration, int32, record, string } from '../../../common/base/records/records'
import { c_oZylCfvoType } from '../../format/format-names'
import { mergeMissing } from './merge-missing'

/** Threshold of a colour scale, data bar or icon set. */
export class CondValueObject extends record(
  {
    type: enumeration(c_oZylCfvoType, int32),
    /** Number, or formula without "=". */
    val: string,
    /** Whether a number that is equal to the threshold reaches it. Undefined means true. */
    gte: bool,
  },
  'flags',
) {
  override merge(other: this): this {
    return mergeMissing(CondValueObject, this, other)
  }
}

const { autoMax, autoMin, max, min } = c_oZylCfvoType

/** Whether a threshold of this type needs no value, because it is the minimum or maximum. */
export function hasNoValue(type: c_oZylCfvoType | undefined): boolean {
  return type === min || type === max || type === autoMin || type === autoMax
}
