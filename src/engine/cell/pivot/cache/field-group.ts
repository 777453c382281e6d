/** Groups that the user has made from selected items of a pivot field. */
import { translate } from '../../../common/base/translate'
import type { FieldGroup } from './cache-field'
import { PivotValueType } from './cache-value'
import type { PivotCacheRecordStore } from './record-store'

type Group = Readonly<FieldGroup>

interface Regrouped {
  readonly group: Group
  /** New position of each group by its old position. */
  readonly places: ReadonlyMap<number, number>
}

/**
 * Merges the selected groups into a new one after the others, with the first free name such as "Group2". Returns
 * undefined for a field that is grouped into ranges. If nothing is selected, nothing changes.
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
  /** For each removed group, the new positions of its items by their positions in the base field. */
  readonly parts: ReadonlyMap<number, ReadonlyMap<number, number>>
}

/**
 * Replaces the selected groups by the items of the base field that they contained. Returns undefined for a field that
 * is grouped into ranges.
 */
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

/** Returns the groups that contain at least one of the given items of the base field. */
export function groupsOf({ discretePr = [] }: Group, baseItems: Iterable<number>): ReadonlySet<number> {
  return new Set([...baseItems].flatMap(item => discretePr[item] ?? []))
}

/** Returns all items of the base field that the given groups contain. */
export function membersOf({ discretePr = [] }: Group, groups: ReadonlySet<number>): ReadonlySet<number> {
  return new Set(discretePr.flatMap((group, item) => (groups.has(group) ? [item] : [])))
}
