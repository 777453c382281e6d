import { generalCode } from '../../format/numbers/format-tokens'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { type PivotCacheValue, PivotValueType } from '../cache/cache-value'

/** What an item says: numbers and dates in the field's format, all else as a cell shows it. */
export function textOfValue(value: PivotCacheValue, numFmt = generalCode): string {
  const { type, val } = value
  const isNumber = type === PivotValueType.Number || type === PivotValueType.Date
  if (isNumber && typeof val === 'number') return NumberFormatCache.get(numFmt).formatToText(val)
  if (type === PivotValueType.Bool) return val === true ? 'TRUE' : 'FALSE'
  return value.toCellValue().text ?? ''
}
