/** Adds, changes and removes the data fields of a pivot table, whose values are aggregated. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { translate } from '../../../common/base/translate'
import type { PivotDraft } from '../pivot-draft'
import { remapDataFieldRefs } from './format-references'
import { withDefaults } from './own-kinds'
import { DataFieldFunction, functionCaption } from './pivot-codes'
import { PivotDataField, type PivotTable } from './pivot-table'
import { placeValues } from './values-place'

/** Returns the name that users see for a field. */
export function displayName({ table, cache }: Pick<PivotDraft, 'table' | 'cache'>, field: number): string {
  const { name, caption } = cache.cacheFields?.[field] ?? {}
  return table.pivotFields?.[field]?.name ?? caption ?? name ?? ''
}

/** Returns the position of the field with this name, or -1 if there is none. Ignores case. */
export function fieldIndexByName(draft: Pick<PivotDraft, 'table' | 'cache'>, name: string): number {
  const upperCaseName = name.toUpperCase()
  const { cacheFields = [] } = draft.cache
  const shown = cacheFields.findIndex((_, field) => displayName(draft, field).toUpperCase() === upperCaseName)
  return shown >= 0 ? shown : cacheFields.findIndex(field => field.name?.toUpperCase() === upperCaseName)
}

export function dataFieldIndexByName({ dataFields = [] }: Readonly<PivotTable>, name: string): number {
  const upperCaseName = name.toUpperCase()
  return dataFields.findIndex(field => field.name?.toUpperCase() === upperCaseName)
}

interface NewDataField {
  readonly name?: string | undefined
  /** Position among the data fields. Undefined for the end. */
  readonly position?: number | undefined
}

/**
 * Adds a data field and returns its position, or -1 if the cache has no such field. It shows the sum for fields with
 * numbers, and the count for all others.
 */
export function addDataField(draft: PivotDraft, field: number, { name, position }: NewDataField = {}): number {
  const { table, cache } = draft
  const { dataFields = [] } = table
  const source = cache.cacheFields?.[field]
  if (!source) return -1
  const subtotal = source.kind === 'numbers' ? DataFieldFunction.sum : DataFieldFunction.count
  const fieldName = name ?? freeName(table, namedAfter(subtotal, displayName(draft, field)))
  const index = Math.min(Math.max(0, position ?? dataFields.length), dataFields.length)
  const added = withDefaults(PivotDataField, { name: fieldName, fld: field, subtotal, baseField: 0, baseItem: 0 })
  table.dataFields = dataFields.toSpliced(index, 0, added)
  markDataFields(draft)
  remapDataFieldIndexes(draft, positionsAfter(dataFields, table.dataFields))
  placeValues(draft)
  return index
}

export function namedAfter(subtotal: DataFieldFunction, fieldName: string): string {
  return translate('%1 of %2').replace(/%[12]/g, sign => (sign === '%1' ? functionCaption(subtotal) : fieldName))
}

/** Returns the name, with a number appended if another data field has it. */
function freeName(table: Readonly<PivotTable>, name: string): string {
  if (dataFieldIndexByName(table, name) < 0) return name
  const stem = /\d$/.test(name) ? `${name}_` : name
  let number = 2
  while (dataFieldIndexByName(table, `${stem}${number}`) >= 0) number++
  return `${stem}${number}`
}

/**
 * Removes one data field, or all data fields of the given field if `dataField` is undefined. Returns the removed ones.
 */
export function removeDataField(
  draft: PivotDraft,
  field: number,
  dataField?: number,
): readonly Readonly<PivotDataField>[] {
  const { table } = draft
  const { dataFields = [] } = table
  const isRemoved = ({ fld }: Readonly<PivotDataField>, index: number): boolean =>
    dataField === undefined ? fld === field : index === dataField
  const removed = dataFields.filter(isRemoved)
  if (removed.length === 0) return []
  const remaining = dataFields.filter((each, index) => !isRemoved(each, index))
  table.dataFields = remaining.length > 0 ? remaining : undefined
  markDataFields(draft)
  remapDataFieldIndexes(draft, positionsAfter(dataFields, remaining))
  placeValues(draft)
  return removed
}

export function moveDataField(draft: PivotDraft, from: number, to: number): void {
  const { dataFields = [] } = draft.table
  const moved = dataFields[from]
  if (!moved || from === to) return
  const next = dataFields.toSpliced(from, 1).toSpliced(to, 0, moved)
  draft.table.dataFields = next
  remapDataFieldIndexes(draft, positionsAfter(dataFields, next))
}

/**
 * Adds a data field, like `addDataField`. Existing data fields of the same field stay, because a field can have
 * several.
 */
export function moveToDataFields(draft: PivotDraft, field: number, position?: number): number {
  return addDataField(draft, field, { position })
}

type DataFieldSettings = Partial<
  Pick<PivotDataField, 'name' | 'subtotal' | 'showDataAs' | 'baseField' | 'baseItem' | 'numFmt'>
>

/** Returns an error if the name is empty or not a text, or if another data field has it. Ignores case. */
function refuseDataFieldName(table: Readonly<PivotTable>, dataField: number, name: unknown): ErrorId | undefined {
  const isFree =
    typeof name === 'string' && name.trim() !== '' && [-1, dataField].includes(dataFieldIndexByName(table, name))
  return isFree ? undefined : c_oZylError.ID.InvalidNameError
}

/**
 * Changes a data field, or returns an error if its new name isn't possible. If its name was generated from its
 * function, the name is updated, but a name given by the user is kept.
 */
export function applyDataFieldSettings(
  draft: PivotDraft,
  dataField: number,
  settings: DataFieldSettings,
): ErrorId | undefined {
  const { table } = draft
  const { dataFields = [] } = table
  const field = dataFields[dataField]
  if (!field) return undefined
  const refusal = settings.name === undefined ? undefined : refuseDataFieldName(table, dataField, settings.name)
  if (refusal !== undefined) return refusal
  const { subtotal = DataFieldFunction.sum, fld = -1, name = '' } = field
  const changed = Object.assign(field.copy(), settings)
  const summed = displayName(draft, fld)
  const ownName = namedAfter(subtotal, summed)
  const isOwnName = name.startsWith(ownName) && /^_?\d*$/.test(name.slice(ownName.length))
  if (settings.name === undefined && settings.subtotal !== undefined && settings.subtotal !== subtotal && isOwnName)
    changed.name = freeName(table, namedAfter(settings.subtotal, summed))
  table.dataFields = dataFields.with(dataField, changed)
  return undefined
}

/** Returns the new positions of data fields by their old ones. Data fields are identified as objects. */
function positionsAfter(
  before: readonly Readonly<PivotDataField>[],
  after: readonly Readonly<PivotDataField>[],
): ReadonlyMap<number, number> {
  const newPositions = new Map(after.map((field, index) => [field, index]))
  return new Map(
    before.flatMap((field, index): [number, number][] => {
      const next = newPositions.get(field)
      return next === undefined ? [] : [[index, next]]
    }),
  )
}

function markDataFields({ table }: PivotDraft): void {
  const { pivotFields = [], dataFields = [] } = table
  const summed = new Set(dataFields.map(({ fld }) => fld))
  if (pivotFields.every((field, index) => field.dataField === summed.has(index))) return
  table.pivotFields = pivotFields.map((field, index) =>
    field.dataField === summed.has(index) ? field : Object.assign(field.copy(), { dataField: summed.has(index) }),
  )
}

/**
 * Updates all references to data fields after some were moved or removed. `newPositions` has the positions by the old
 * ones, without removed data fields.
 */
export function remapDataFieldIndexes({ table }: PivotDraft, newPositions: ReadonlyMap<number, number>): void {
  remapDataFieldRefs(table, newPositions)
  const remaining = table.filters?.flatMap(filter => {
    const { iMeasureFld: measured } = filter
    if (measured === undefined || newPositions.get(measured) === measured) return filter
    const newPosition = newPositions.get(measured)
    return newPosition === undefined ? [] : Object.assign(filter.copy(), { iMeasureFld: newPosition })
  })
  table.filters = remaining?.length ? remaining : undefined
}
