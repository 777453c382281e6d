/**
 * Groups and ungroups the fields of a pivot cache. Functions that change a cache must be given the copy in a
 * `PivotDraft`.
 */
import { translate } from '../../../common/base/translate'
import { generalCode } from '../../format/numbers/format-tokens'
import { withDefaults } from '../table/own-kinds'
import { FieldGroup, GroupBy, PivotCacheField, type RangeGrouping } from './cache-field'
import { withNewFieldPositions } from './calculated-items'
import { groupsOf, membersOf } from './field-group'
import { uniqueFieldName } from './field-names'
import type { PivotCacheDefinition } from './pivot-cache'
import { fillGroupItems, normalized } from './range-groups'

/** Names of date parts, by `GroupBy`. */
const partNames = ['Group', 'Seconds', 'Minutes', 'Hours', 'Days', 'Months', 'Quarters', 'Years']

/** Appends a field without a column in the records, and returns its position. */
function addField(cache: PivotCacheDefinition, field: PivotCacheField): number {
  const { cacheFields = [] } = cache
  cache.cacheFields = [...cacheFields, field]
  return cacheFields.length
}

function changeGroup(cache: PivotCacheDefinition, fieldIndex: number, changes: Partial<FieldGroup>): void {
  const { cacheFields = [] } = cache
  const field = cacheFields[fieldIndex]
  if (!field) return
  const fieldGroup = Object.assign(field.fieldGroup?.copy() ?? new FieldGroup(), changes)
  cache.cacheFields = cacheFields.with(fieldIndex, Object.assign(field.copy(), { fieldGroup }))
}

/**
 * Groups a field into ranges, or its dates by several parts. The field itself gets the first kind, and a new field is
 * added for each further kind. Returns the positions of the new fields.
 */
export function groupByDateParts(
  cache: PivotCacheDefinition,
  fieldIndex: number,
  grouping: Readonly<RangeGrouping>,
  kinds: readonly GroupBy[] = [],
): readonly number[] {
  const items = cache.cacheFields?.[fieldIndex]?.sharedItems?.items
  if (!items) return []
  const groupFor = (groupBy: GroupBy | undefined): Partial<FieldGroup> => {
    const rangePr = normalized(Object.assign(grouping.copy(), { groupBy }))
    return { base: fieldIndex, rangePr, groupItems: fillGroupItems(rangePr, items.emptyCopy()) }
  }
  const [first = grouping.groupBy, ...further] = kinds
  changeGroup(cache, fieldIndex, groupFor(first))
  let last = fieldIndex
  return further.map(kind => {
    const name = uniqueFieldName(cache.cacheFields ?? [], translate(partNames[kind] ?? 'Group'))
    const fieldGroup = new FieldGroup(groupFor(kind))
    const field = withDefaults(PivotCacheField, { name, numFmt: generalCode, databaseField: false, fieldGroup })
    const added = addField(cache, field)
    changeGroup(cache, last, { par: added })
    return (last = added)
  })
}

/** A selection of items of one field, by their positions. */
export interface ItemSelection {
  readonly field: number
  readonly items: ReadonlySet<number>
}

/**
 * Finds or creates the field in which the selected items can be grouped, and returns their groups there. Pass these to
 * `groupSelected`. If the field is grouped into ranges, which can't be grouped again, the selection is returned
 * unchanged.
 */
export function groupItems(cache: PivotCacheDefinition, selection: ItemSelection): ItemSelection {
  const { cacheFields = [] } = cache
  const field = cacheFields[selection.field]
  const group = field?.fieldGroup
  const isGrouping = field?.databaseField === false
  if (!field || group?.rangePr || (isGrouping && !group?.discretePr)) return selection
  let outerIndex = outerGrouping(cacheFields, selection.field)
  if (outerIndex === undefined) {
    const outerField = isGrouping ? copyOfGrouping(cache, field) : groupingOf(cache, selection.field)
    if (!outerField) return selection
    outerIndex = addField(cache, outerField)
    changeGroup(cache, selection.field, { par: outerIndex })
  }
  const parent = cache.cacheFields?.[outerIndex]?.fieldGroup
  const baseItems = isGrouping && group ? membersOf(group, selection.items) : selection.items
  return { field: outerIndex, items: parent ? groupsOf(parent, baseItems) : new Set() }
}

/**
 * Returns the position of the field whose groups contain the items of this one, or undefined if there is none. Files
 * can lack the link to it, or link to parts of dates instead.
 */
function outerGrouping(cacheFields: readonly Readonly<PivotCacheField>[], fieldIndex: number): number | undefined {
  const { databaseField, fieldGroup } = cacheFields[fieldIndex]!
  const base = databaseField === false ? fieldGroup?.base : fieldIndex
  const isOuter = (each: number): boolean => {
    const { discretePr, base: itsBase } = cacheFields[each]?.fieldGroup ?? {}
    return each !== fieldIndex && discretePr !== undefined && itsBase === base
  }
  const linked = fieldGroup?.par
  if (linked !== undefined && isOuter(linked)) return linked
  const next = cacheFields.findIndex((_, each) => each > fieldIndex && isOuter(each))
  return next < 0 ? undefined : next
}

/** Creates a field in which each item of the base field is a group of its own. */
function groupingOf(cache: PivotCacheDefinition, base: number): PivotCacheField | undefined {
  const { cacheFields = [] } = cache
  const { name = '', sharedItems } = cacheFields[base]!
  const items = sharedItems?.items
  if (!items) return undefined
  const discretePr = Array.from({ length: items.size }, (_, item) => item)
  return withDefaults(PivotCacheField, {
    name: uniqueFieldName(cacheFields, name),
    numFmt: generalCode,
    databaseField: false,
    fieldGroup: new FieldGroup({ base, discretePr, groupItems: items.copy() }),
  })
}

function copyOfGrouping(cache: PivotCacheDefinition, field: Readonly<PivotCacheField>): PivotCacheField {
  const { cacheFields = [] } = cache
  const base = cacheFields[field.fieldGroup?.base ?? -1]
  return Object.assign(field.copy(), { name: uniqueFieldName(cacheFields, base?.name ?? field.name ?? '') })
}

/**
 * Returns the positions of all fields that were made from this one, directly or indirectly, in ascending order. Each
 * names the next one, but files can leave out these links between the parts of a date. Circular links in damaged files
 * are ignored.
 */
export function fieldsMadeFrom(
  { cacheFields = [] }: Readonly<PivotCacheDefinition>,
  fieldIndex: number,
): readonly number[] {
  const found = new Set<number>()
  let next = cacheFields[fieldIndex]?.fieldGroup?.par
  while (next !== undefined && next !== fieldIndex && !found.has(next) && cacheFields[next]?.databaseField === false) {
    found.add(next)
    next = cacheFields[next]?.fieldGroup?.par
  }
  cacheFields.forEach(({ databaseField, fieldGroup }, each) => {
    if (databaseField === false && fieldGroup?.rangePr && fieldGroup.base === fieldIndex && each !== fieldIndex)
      found.add(each)
  })
  return [...found].sort((a, b) => a - b)
}

/** Whether the values of a field are grouped into ranges or parts of dates, in the field itself or in others. */
export const hasRangeGroups = (cache: Readonly<PivotCacheDefinition>, fieldIndex: number): boolean =>
  [fieldIndex, ...fieldsMadeFrom(cache, fieldIndex)].some(each => cache.cacheFields?.[each]?.rangeGrouping)

/**
 * Removes the groups of a field and all fields made from it. Returns the old positions of the removed fields, in
 * ascending order. Fields after them move up.
 */
export function ungroupField(cache: PivotCacheDefinition, fieldIndex: number): readonly number[] {
  const { cacheFields = [] } = cache
  const field = cacheFields[fieldIndex]
  if (!field) return []
  // A field that consists only of groups is removed itself.
  const removed = [...(field.databaseField === false ? [fieldIndex] : []), ...fieldsMadeFrom(cache, fieldIndex)].sort(
    (a, b) => a - b,
  )
  removeFields(cache, new Set(removed), fieldIndex)
  return removed
}

function removeFields(cache: PivotCacheDefinition, removed: ReadonlySet<number>, ungrouped: number): void {
  const { cacheFields = [], records, calculatedItems } = cache
  const newPositions = new Map<number, number>()
  cacheFields.forEach((_, index) => {
    if (!removed.has(index)) newPositions.set(index, newPositions.size)
  })
  cache.cacheFields = cacheFields.flatMap((field, index) => {
    if (removed.has(index)) return []
    const { fieldGroup } = field
    if (!fieldGroup) return field
    if (index === ungrouped) return Object.assign(field.copy(), { fieldGroup: undefined })
    const { base, par } = fieldGroup
    const group = Object.assign(fieldGroup.copy(), {
      base: base === undefined ? undefined : newPositions.get(base),
      par: par === undefined ? undefined : newPositions.get(par),
    })
    // Drops a group record that no longer has groups or a parent field.
    const isUsed = group.groupItems !== undefined || group.par !== undefined
    return Object.assign(field.copy(), { fieldGroup: isUsed ? group : undefined })
  })
  // Record columns change their positions only if a removed field was in front of one of them.
  const isInFront = cacheFields.some(
    (field, index) => field.databaseField !== false && newPositions.get(index) !== index,
  )
  if (isInFront && records?.columns) {
    cache.records = records.withColumns(records.columns.filter((_, index) => !removed.has(index)))
  }
  cache.calculatedItems = calculatedItems && withNewFieldPositions(calculatedItems, newPositions)
}
