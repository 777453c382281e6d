import { generalCode } from '../../format/numbers/format-tokens'
import { dateTimeCode, shortDateCode } from '../../format/numbers/format-codes'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { type PivotCacheValue, PivotValueType } from '../cache/cache-value'

/**
 * Returns the number format of a value. It is that of its field, except for a date in a field whose format is for plain
 * numbers: a field has only one format, although its values can be of different types.
 */
export function codeOfValue({ type, val }: PivotCacheValue, numFmt = generalCode): string {
  if (type !== PivotValueType.Date || typeof val !== 'number') return numFmt
  const { kind } = NumberFormatCache.get(numFmt)
  if (kind === NumberFormatKind.Date || kind === NumberFormatKind.Time) return numFmt
  return (Number.isInteger(val) ? shortDateCode : dateTimeCode)(currentLocale())
}

/**
 * Returns the text of an item. Numbers and dates have the format of the field, and other values have the same text as
 * in a cell.
 */
export function textOfValue(value: PivotCacheValue, numFmt = generalCode): string {
  const { type, val } = value
  const isNumber = type === PivotValueType.Number || type === PivotValueType.Date
  if (isNumber && typeof val === 'number') {
    return NumberFormatCache.get(codeOfValue(value, numFmt)).formatToText(val)
  }
  if (type === PivotValueType.Bool) return val === true ? 'TRUE' : 'FALSE'
  return value.toCellValue().text ?? ''
}
