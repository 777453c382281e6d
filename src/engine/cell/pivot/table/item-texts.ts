import { generalCode } from '../../format/numbers/format-tokens'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { type PivotCacheValue, PivotValueType } from '../cache/cache-value'

/**
 * Returns the text of an item. Numbers and dates have the format of the field, and other values have the same text as
 * in a cell.
 */
export function textOfValue(value: PivotCacheValue, numFmt = generalCode): string {
  const { type, val } = value
  const isNumber = type === PivotValueType.Number || type === PivotValueType.Date
  if (isNumber && typeof val === 'number') return NumberFormatCache.get(numFmt).formatToText(val)
  if (type === PivotValueType.Bool) return val === true ? 'TRUE' : 'FALSE'
  return value.toCellValue().text ?? ''
}
