import { bool, enumeration, int32, list, nested, record } from '../../../common/base/records/records'
import { variant } from '../../../common/drawing/format/field-kinds'
import { c_oZylCfvoType, CondFormatIconSet, CondFormatType, iconSetToName } from '../../format/format-names'
import { CondValueObject } from './cond-value-object'
import { mergeMissing } from './merge-missing'

/** Single icon of any icon set. */
export class CondIcon extends record({ iconSet: enumeration(CondFormatIconSet, int32), iconId: int32 }, 'flags') {
  override merge(other: this): this {
    return mergeMissing(CondIcon, this, other)
  }
}

/** Shows an icon beside the number in a cell, depending on the threshold that the number reaches. */
export class CondIconSet extends variant(CondFormatType.iconSet, {
  iconSet: enumeration(CondFormatIconSet, int32).default(CondFormatIconSet['3TrafficLights1']),
  percent: bool.default(true),
  reverse: bool.default(false),
  showValue: bool.default(true),
  valueObjects: list(nested(CondValueObject)),
  /** Icons that replace those of the set, one for each threshold. */
  customIcons: list(nested(CondIcon)),
}) {
  override merge(other: this): this {
    return mergeMissing(CondIconSet, this, other)
  }
}

/** Returns the number of icons in a set, which is 0 for "NoIcons". */
export function iconCount(iconSet: CondFormatIconSet): number {
  return Number.parseInt(iconSetToName(iconSet) ?? '', 10) || 0
}

/** Returns thresholds for a new rule, which divide the numbers into `count` parts of the same size. */
export function evenThresholds(count: number): readonly CondValueObject[] {
  return Array.from({ length: count }, (_, i) => {
    return new CondValueObject({ type: c_oZylCfvoType.percent, val: String(Math.round((100 * i) / count)), gte: true })
  })
}
