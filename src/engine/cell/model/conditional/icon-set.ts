import { bool, enumeration, int32, list, nested, record } from '../../../common/base/records/records'
import { variant } from '../../../common/drawing/format/field-kinds'
import { c_oZylCfvoType, CondFormatIconSet, CondFormatType, iconSetToName } from '../../format/format-names'
import { CondValueObject } from './cond-value-object'
import { mergeMissing } from './merge-missing'

/** An icon out of any set. */
export class CondIcon extends record({ iconSet: enumeration(CondFormatIconSet, int32), iconId: int32 }, 'flags') {
  override merge(other: this): this {
    return mergeMissing(CondIcon, this, other)
  }
}

/** Shows an icon beside the number of a cell, by the threshold that it reaches. */
export class CondIconSet extends variant(CondFormatType.iconSet, {
  iconSet: enumeration(CondFormatIconSet, int32).default(CondFormatIconSet['3TrafficLights1']),
  percent: bool.default(true),
  reverse: bool.default(false),
  showValue: bool.default(true),
  valueObjects: list(nested(CondValueObject)),
  /** One for each threshold, in place of those of the set. */
  customIcons: list(nested(CondIcon)),
}) {
  override merge(other: this): this {
    return mergeMissing(CondIconSet, this, other)
  }
}

/** The icons of a set; 0 for "NoIcons". */
export function iconCount(iconSet: CondFormatIconSet): number {
  return Number.parseInt(iconSetToName(iconSet) ?? '', 10) || 0
}

/** Thresholds that divide the numbers evenly, for a new rule. */
export function evenThresholds(count: number): readonly CondValueObject[] {
  return Array.from({ length: count }, (_, i) => {
    return new CondValueObject({ type: c_oZylCfvoType.percent, val: String(Math.round((100 * i) / count)), gte: true })
  })
}
