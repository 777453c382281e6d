/** Groups the values of a cache field again after its source was read, and finds its items among the new ones. */
import { isOnCalendar, SerialDate } from '../../format/numbers/serial-date'
import { FieldGroup, GroupBy, type PivotCacheField, type RangeGrouping } from '../cache/cache-field'
import { PivotValueType } from '../cache/cache-value'
import {
  areFixedGroups,
  defaultRangeGrouping,
  groupTexts,
  movedGroups,
  normalized,
  withBounds,
} from '../cache/range-groups'
import { type PivotCacheRecordStore, withoutRoundingError } from '../cache/record-store'
import { isoText } from '../table/own-kinds'
import type { PositionChanges } from './reindex'

type Field = Readonly<PivotCacheField>

interface Regrouped {
  readonly group: Readonly<FieldGroup>
  /** New positions of the groups by their old ones. */
  readonly newPositions: PositionChanges
}

/**
 * Groups the new values of a base field as `group` does with the old ones. `items` has the new positions of its shared
 * items. Returns undefined if the values can't be grouped in this way any more.
 */
export function regroup(
  group: Readonly<FieldGroup>,
  before: Field,
  after: Field,
  items: PositionChanges,
): Regrouped | undefined {
  if (group.rangePr) return regroupRanges(group, group.rangePr, before, after)
  return group.discretePr && regroupItems(group, after, items)
}

/** Groups values by ranges or parts of dates. Bounds that the user hasn't set are adapted to the new values. */
function regroupRanges(
  group: Readonly<FieldGroup>,
  old: Readonly<RangeGrouping>,
  before: Field,
  after: Field,
): Regrouped | undefined {
  const values = after.sharedItems?.items
  const areNumbers = (old.groupBy ?? GroupBy.range) === GroupBy.range
  const { containsNumber, containsDate } = after.sharedItems ?? {}
  // A single text among the dates is no reason to drop their groups.
  if (!values || !(areNumbers ? containsNumber : containsDate)) return undefined
  const known = withBounds(old, before)
  const { startNum, startDate, endNum, endDate } = defaultRangeGrouping(after, areNumbers ? 'numbers' : 'dates')
  const rangePr = normalized(
    Object.assign(known.copy(), {
      ...(old.autoStart !== false && { startNum: startNum ?? known.startNum, startDate: startDate ?? known.startDate }),
      ...(old.autoEnd !== false && { endNum: endNum ?? known.endNum, endDate: endDate ?? known.endDate }),
    }),
  )
  const { groupItems } = group
  const next = values.emptyCopy()
  const texts = groupTexts(rangePr)
  // Months keep the names that they have in the table, even in another language, because formulas can contain them.
  const named = areFixedGroups(rangePr) && groupItems?.size === texts.length ? groupItems : undefined
  texts.forEach((text, item) => {
    if (named && item > 0 && item < texts.length - 1) next.addFrom(named, item)
    else next.addString(text)
  })
  return {
    group: Object.assign(group.copy(), { rangePr, groupItems: next }),
    newPositions: movedGroups(known, groupItems?.size ?? 0, rangePr, next.size),
  }
}

/**
 * Restores groups of selected items. Items are matched by type and value, and each new item becomes a group of its own.
 */
function regroupItems(group: Readonly<FieldGroup>, after: Field, changes: PositionChanges): Regrouped | undefined {
  const { discretePr = [], groupItems } = group
  const items = after.sharedItems?.items
  if (!items || !groupItems) return undefined
  const groupOf = new Map<number, number>()
  for (const [item, next] of changes) groupOf.set(next, discretePr[item] ?? -1)
  const groups = groupItems.emptyCopy()
  const positions = new Map<string, number>()
  const newPositionOf = (source: PivotCacheRecordStore, item: number): number => {
    const key = keyOf(source, item)
    let known = positions.get(key)
    if (known === undefined) {
      known = groups.size
      groups.addFrom(source, item)
      positions.set(key, known)
    }
    return known
  }
  const discrete = Array.from({ length: items.size }, (_, item) => {
    const known = groupOf.get(item) ?? -1
    return known >= 0 ? newPositionOf(groupItems, known) : newPositionOf(items, item)
  })
  return {
    group: Object.assign(group.copy(), { discretePr: discrete, groupItems: groups }),
    newPositions: sameItems(groupItems, groups),
  }
}

const keyOf = (items: PivotCacheRecordStore, item: number): string => {
  const { type = PivotValueType.Missing, val } = items.get(item)
  return `${type} ${val}`
}

/**
 * Returns a key that items share if users see the same in them: texts in another case, numbers with a rounding error,
 * and dates whose cells now have a number format. Files store times only in whole seconds.
 */
function looseKeyOf(items: PivotCacheRecordStore, item: number): string {
  const { type, val } = items.get(item)
  if (typeof val === 'string') return `text ${val.toLowerCase()}`
  const isNumber = type === PivotValueType.Number
  if (typeof val !== 'number' || (!isNumber && type !== PivotValueType.Date)) return keyOf(items, item)
  const isDate = isOnCalendar(val) && (!isNumber || Number.isInteger(val))
  return isDate ? `date ${isoText(SerialDate.fromSerial(val))}` : `number ${withoutRoundingError(val)}`
}

/**
 * Returns the new positions of all items that exist in the new store. Items with exactly the same type and value are
 * preferred to similar ones.
 */
export function sameItems(
  before: PivotCacheRecordStore | undefined,
  after: PivotCacheRecordStore | undefined,
): PositionChanges {
  const newPositions = new Map<number, number>()
  if (!before || !after) return newPositions
  const usedItems = new Set<number>()
  for (const key of [keyOf, looseKeyOf]) {
    const free = new Map<string, number>()
    for (let item = 0; item < after.size; item++) if (!usedItems.has(item)) free.set(key(after, item), item)
    for (let item = 0; item < before.size && free.size > 0; item++) {
      if (newPositions.has(item)) continue
      const itemKey = key(before, item)
      const next = free.get(itemKey)
      if (next === undefined) continue
      newPositions.set(item, next)
      usedItems.add(next)
      free.delete(itemKey)
    }
  }
  return newPositions
}
