/** Items of a field that the user has put together. */
import { translate } from '../../../common/base/translate'
import type { FieldGroup } from './cache-field'
import { PivotValueType } from './cache-value'
import type { PivotCacheRecordStore } from './record-store'

type Group = Readonly<FieldGroup>

interface Regrouped {
  readonly group: Group
  /** The new place of each group, by the old one. */
  readonly places: ReadonlyMap<number, number>
}

/**
 * Groups become one new group behind the others, with the first free name. Undefined for a field with ranges; with nothing selected
 * all stays.
 */
export function groupSelected(group: Group, selection: ReadonlySet<number>): Regrouped | undefined {
  const { groupItems: items, discretePr } = group
  if (!items || !discretePr) return undefined
  const next = items.emptyCopy()
  const places = new Map<number, number>()
  const texts = new Set<string>()
  for (let place = 0; place < items.size; place++) {
    if (selection.has(place)) continue
    places.set(place, next.size)
    const { type, val } = items.get(place)
    if (type === PivotValueType.String) texts.add(String(val))
    next.addFrom(items, place)
  }
  const selected = [...selection].filter(place => place >= 0 && place < items.size)
  for (const place of selected) places.set(place, next.size)
  if (selected.length > 0) next.addString(freeGroupName(texts))
  return { group: withItems(group, next, place => places.get(place) ?? 0), places }
}

function freeGroupName(taken: ReadonlySet<string>): string {
  const stem = translate('Group')
  let number = 1
  while (taken.has(stem + number)) number++
  return stem + number
}

function withItems(
  group: Group,
  groupItems: PivotCacheRecordStore,
  placeOf: (place: number, base: number) => number,
): Group {
  return Object.assign(group.copy(), { groupItems, discretePr: group.discretePr?.map(placeOf) }).share()
}

interface Ungrouped extends Regrouped {
  /** For each group that went, the new places of the base field's items that it had. */
  readonly parts: ReadonlyMap<number, ReadonlyMap<number, number>>
}

/** The base field's items that were in the groups stand in the places of these, each by itself. */
export function ungroupSelected(
  group: Group,
  baseItems: PivotCacheRecordStore,
  selection: ReadonlySet<number>,
): Ungrouped | undefined {
  const { groupItems: items, discretePr } = group
  if (!items || !discretePr) return undefined
  const members = new Map<number, number[]>()
  discretePr.forEach((place, base) => {
    if (!selection.has(place)) return
    const known = members.get(place)
    if (known) known.push(base)
    else members.set(place, [base])
  })
  const next = items.emptyCopy()
  const places = new Map<number, number>()
  const parts = new Map<number, ReadonlyMap<number, number>>()
  for (let place = 0; place < items.size; place++) {
    const bases = members.get(place)
    if (!bases) {
      places.set(place, next.size)
      next.addFrom(items, place)
      continue
    }
    const own = new Map<number, number>()
    for (const base of bases) {
      own.set(base, next.size)
      next.addFrom(baseItems, base)
    }
    parts.set(place, own)
  }
  const changed = withItems(group, next, (place, base) => parts.get(place)?.get(base) ?? places.get(place) ?? 0)
  return { group: changed, places, parts }
}

/** The groups that have one of the base field's items. */
export function groupsOf({ discretePr = [] }: Group, baseItems: Iterable<number>): ReadonlySet<number> {
  return new Set([...baseItems].flatMap(item => discretePr[item] ?? []))
}

/** The base field's items that are in the groups. */
export function membersOf({ discretePr = [] }: Group, groups: ReadonlySet<number>): ReadonlySet<number> {
  return new Set(discretePr.flatMap((group, item) => (groups.has(group) ? [item] : [])))
}
