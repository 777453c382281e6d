/** Groups that the user has made from selected items of a pivot field. */
import { translate } from '../../../common/base/translate'
import type { FieldGroup } from './cache-field'
import { PivotValueType } from './cache-value'
import type { PivotCacheRecordStore } from './record-store'

type Group = Readonly<FieldGroup>

interface Regrouped {
  readonly group: Group
  /** New position of each group by its old position. */
  readonly newPositions: ReadonlyMap<number, number>
}

/**
 * Merges the selected groups into a new one after the others, with the first free name such as "Group2". Returns
 * undefined for a field that is grouped into ranges. If nothing is selected, nothing changes.
 */
export function groupSelected(group: Group, selection: ReadonlySet<number>): Regrouped | undefined {
  const { groupItems: items, discretePr } = group
  if (!items || !discretePr) return undefined
  const next = items.emptyCopy()
  const newPositions = new Map<number, number>()
  const texts = new Set<string>()
  for (let index = 0; index < items.size; index++) {
    if (selection.has(index)) continue
    newPositions.set(index, next.size)
    const { type, val } = items.get(index)
    if (type === PivotValueType.String) texts.add(String(val))
    next.addFrom(items, index)
  }
  const selected = [...selection].filter(index => index >= 0 && index < items.size)
  for (const index of selected) newPositions.set(index, next.size)
  if (selected.length > 0) next.addString(freeGroupName(texts))
  return { group: withItems(group, next, index => newPositions.get(index) ?? 0), newPositions }
}

function freeGroupName(usedNames: ReadonlySet<string>): string {
  const stem = translate('Group')
  let number = 1
  while (usedNames.has(stem + number)) number++
  return stem + number
}

function withItems(
  group: Group,
  groupItems: PivotCacheRecordStore,
  newPositionOf: (index: number, base: number) => number,
): Group {
  return Object.assign(group.copy(), { groupItems, discretePr: group.discretePr?.map(newPositionOf) }).share()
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
  discretePr.forEach((groupIndex, base) => {
    if (!selection.has(groupIndex)) return
    const known = members.get(groupIndex)
    if (known) known.push(base)
    else members.set(groupIndex, [base])
  })
  const next = items.emptyCopy()
  const newPositions = new Map<number, number>()
  const parts = new Map<number, ReadonlyMap<number, number>>()
  for (let groupIndex = 0; groupIndex < items.size; groupIndex++) {
    const bases = members.get(groupIndex)
    if (!bases) {
      newPositions.set(groupIndex, next.size)
      next.addFrom(items, groupIndex)
      continue
    }
    const memberPositions = new Map<number, number>()
    for (const base of bases) {
      memberPositions.set(base, next.size)
      next.addFrom(baseItems, base)
    }
    parts.set(groupIndex, memberPositions)
  }
  const changed = withItems(
    group,
    next,
    (groupIndex, base) => parts.get(groupIndex)?.get(base) ?? newPositions.get(groupIndex) ?? 0,
  )
  return { group: changed, newPositions, parts }
}

/** Returns the groups that contain at least one of the given items of the base field. */
export function groupsOf({ discretePr = [] }: Group, baseItems: Iterable<number>): ReadonlySet<number> {
  return new Set([...baseItems].flatMap(item => discretePr[item] ?? []))
}

/** Returns all items of the base field that the given groups contain. */
export function membersOf({ discretePr = [] }: Group, groups: ReadonlySet<number>): ReadonlySet<number> {
  return new Set(discretePr.flatMap((group, item) => (groups.has(group) ? [item] : [])))
}
