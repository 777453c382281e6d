/** Finds the items of a pivot field by the texts that users and formulas use for them. */
import { generalCode } from '../../format/numbers/format-tokens'
import { GroupBy, type PivotCacheField } from '../cache/cache-field'
import { PivotValueType } from '../cache/cache-value'
import { textOfValue } from '../table/item-texts'
import { pivotCaptions } from '../table/pivot-codes'
import type { PivotField } from '../table/pivot-field'

/** Returns the position of the item with the given text, or undefined if there is none. Ignores case. */
export function findItemByText(
  { items = [], numFmt }: Readonly<PivotField>,
  cacheField: Readonly<PivotCacheField> | undefined,
  text: string,
): number | undefined {
  const wanted = text.toLowerCase()
  const code = numFmt ?? cacheField?.numFmt ?? generalCode
  const values = cacheField?.items
  const place = items.findIndex(({ x }) => {
    const value = x === undefined ? undefined : values?.get(x)
    if (!value) return false
    const { type, val } = value
    if (type === PivotValueType.Missing) return wanted === '' || wanted === pivotCaptions.blank().toLowerCase()
    const isNumber = typeof val === 'number' && type !== PivotValueType.Error
    return (isNumber && String(val) === wanted) || textOfValue(value, code).toLowerCase() === wanted
  })
  return place < 0 ? undefined : place
}

/**
 * Whether the text refers to a group: by its name, the first character of its name if that isn't a digit, the lower
 * bound of a range, or the number of a date part.
 */
export function groupItemMatches(
  { rangeGrouping }: Readonly<PivotCacheField>,
  text: string,
  itemText: string,
  item: number,
): boolean {
  if (!rangeGrouping) return false
  const [own, wanted] = [itemText.toLowerCase(), text.toLowerCase()]
  const { groupBy = GroupBy.range } = rangeGrouping
  // A digit is a number of its own, so "1" doesn't mean "10-20".
  if (own === wanted || (own.charAt(0) === wanted && !/\d/.test(wanted))) return true
  // Both bounds can be negative: "-20--10".
  if (groupBy === GroupBy.range) return /^(.*?\d)-/.exec(own)?.[1] === wanted
  const countsFromZero = groupBy === GroupBy.seconds || groupBy === GroupBy.minutes || groupBy === GroupBy.hours
  return String(countsFromZero ? item - 1 : item) === wanted
}

/**
 * Returns the position of the item to which a formula refers, or undefined if there is none. Groups can be given in
 * several ways: see `groupItemMatches`.
 */
export function findItemOfFormula(
  field: Readonly<PivotField>,
  cacheField: Readonly<PivotCacheField> | undefined,
  text: string,
): number | undefined {
  const known = findItemByText(field, cacheField, text)
  if (known !== undefined || !cacheField?.rangeGrouping) return known
  const place = field.items?.findIndex(({ x }) => {
    const value = x === undefined ? undefined : cacheField.items?.get(x)
    return value && groupItemMatches(cacheField, text, textOfValue(value), x!)
  })
  return place === -1 ? undefined : place
}
