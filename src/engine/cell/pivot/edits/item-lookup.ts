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
  const lowerCaseText = text.toLowerCase()
  const code = numFmt ?? cacheField?.numFmt ?? generalCode
  const values = cacheField?.items
  const index = items.findIndex(({ x }) => {
    const value = x === undefined ? undefined : values?.get(x)
    if (!value) return false
    const { type, val } = value
    if (type === PivotValueType.Missing)
      return lowerCaseText === '' || lowerCaseText === pivotCaptions.blank().toLowerCase()
    const isNumber = typeof val === 'number' && type !== PivotValueType.Error
    return (isNumber && String(val) === lowerCaseText) || textOfValue(value, code).toLowerCase() === lowerCaseText
  })
  return index < 0 ? undefined : index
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
  const [groupName, searchText] = [itemText.toLowerCase(), text.toLowerCase()]
  const { groupBy = GroupBy.range } = rangeGrouping
  // A digit is a number of its own, so "1" doesn't mean "10-20".
  if (groupName === searchText || (groupName.charAt(0) === searchText && !/\d/.test(searchText))) return true
  // Both bounds can be negative: "-20--10".
  if (groupBy === GroupBy.range) return /^(.*?\d)-/.exec(groupName)?.[1] === searchText
  const countsFromZero = groupBy === GroupBy.seconds || groupBy === GroupBy.minutes || groupBy === GroupBy.hours
  return String(countsFromZero ? item - 1 : item) === searchText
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
  const index = field.items?.findIndex(({ x }) => {
    const value = x === undefined ? undefined : cacheField.items?.get(x)
    return value && groupItemMatches(cacheField, text, textOfValue(value), x!)
  })
  return index === -1 ? undefined : index
}
