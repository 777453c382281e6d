/** Adds, changes and removes calculated items of a pivot field. All pivot tables on the same cache are updated. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { PivotValueType, SharedItemAttributes } from '../cache/cache-value'
import { findCalculatedItem, removeCalculatedItems, setCalculatedItemFormula } from '../cache/calculated-items'
import { ItemFormula } from '../cache/item-formula'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import { PivotCacheRecords } from '../cache/pivot-cache'
import type { PivotCacheRecordStore } from '../cache/record-store'
import type { PivotDraft } from '../pivot-draft'
import { textOfValue } from '../table/item-texts'
import { withDefaults } from '../table/own-kinds'
import { DataConsolidateFunction } from '../table/pivot-codes'
import { PivotItem } from '../table/pivot-field'
import { findItemByText } from './item-lookup'
import { replaceItems } from './reindex'

const { InvalidNameError, PivotItemNameError } = c_oZylError.ID

type Others = () => readonly PivotDraft[]

/**
 * Returns the formula as it is stored: without "=", and with the original texts of items instead of their captions.
 * Returns an error if the formula is invalid or uses an item that the field doesn't have.
 */
function storedFormula(draft: PivotDraft, field: number, text: string): string | ErrorId {
  const formula = new ItemFormula(text.replace(/^=/, ''), draft.sheet)
  if (formula.error !== undefined) return formula.error
  const { cacheFields = [] } = draft.cache
  const pivotField = draft.table.pivotFields?.[field]
  let isUnknown = false
  const stored = formula.withNames(({ field: named, name }) => {
    if (named !== undefined && named.toUpperCase() !== cacheFields[field]?.name?.toUpperCase()) return undefined
    const value = sourceText(draft, field, name)
    isUnknown ||= value === undefined || !pivotField
    return value
  })
  return isUnknown ? PivotItemNameError : stored
}

/** Returns the original text of an item that is shown with the given text, or undefined if there is none. */
function sourceText({ table, cache }: PivotDraft, field: number, shown: string): string | undefined {
  const cacheField = cache.cacheFields?.[field]
  const { items = [] } = table.pivotFields?.[field] ?? {}
  const captioned = items.findIndex(({ n }) => n?.toUpperCase() === shown.toUpperCase())
  const itemIndex = captioned >= 0 ? captioned : findItemByText(table.pivotFields![field]!, cacheField, shown)
  const x = itemIndex === undefined ? undefined : items[itemIndex]?.x
  const value = x === undefined ? undefined : cacheField?.items?.get(x)
  return value && textOfValue(value, cacheField?.numFmt)
}

/**
 * Returns the formula as it is shown to the user, with the captions of items. Returns an error if it refers to an item
 * that the field doesn't have.
 */
export function calculatedItemFormulaText(draft: PivotDraft, formula: ItemFormula, field: number): string | ErrorId {
  const { items = [] } = draft.table.pivotFields?.[field] ?? {}
  const cacheField = draft.cache.cacheFields?.[field]
  const shown = new Map(
    items.flatMap(({ x, n }) => {
      const value = x === undefined ? undefined : cacheField?.items?.get(x)
      const text = value && textOfValue(value, cacheField?.numFmt)
      return text === undefined ? [] : [[text.toLowerCase(), n ?? text] as const]
    }),
  )
  let isUnknown = false
  const text = formula.withNames(({ field: named, name }) => {
    const caption = shown.get(name.toLowerCase())
    isUnknown ||= caption === undefined && named === undefined
    return caption
  })
  return isUnknown ? PivotItemNameError : text
}

function putSharedItems(cache: PivotCacheDefinition, fieldIndex: number, items: PivotCacheRecordStore): void {
  const { cacheFields = [] } = cache
  const field = cacheFields[fieldIndex]!
  const sharedItems = Object.assign(field.sharedItems!.copy(), { items })
  cache.cacheFields = cacheFields.with(fieldIndex, Object.assign(field.copy(), { sharedItems }))
}

export function addCalculatedItem(
  draft: PivotDraft,
  others: Others,
  field: number,
  name: string,
  formula: string,
): ErrorId | undefined {
  const { cache, table } = draft
  const pivotField = table.pivotFields?.[field]
  const cacheField = cache.cacheFields?.[field]
  const known = cacheField?.sharedItems?.items
  // Calculated items can't be added to groups, which have no values of their own.
  if (!pivotField || !known || cacheField.fieldGroup?.groupItems) return InvalidNameError
  if (name.trim() === '' || sourceText(draft, field, name.trim()) !== undefined) return InvalidNameError
  const stored = storedFormula(draft, field, formula)
  if (typeof stored === 'number') return stored
  const items = known.copy()
  items.addString(name.trim(), new SharedItemAttributes({ f: true }).share())
  const item = items.size - 1
  putSharedItems(cache, field, items)
  setCalculatedItemFormula(cache, [{ field, item }], stored)
  for (const each of [draft, ...others()]) insertItem(each, field, item)
  return undefined
}

/** Adds the item before the subtotals of the field. */
function insertItem({ table }: PivotDraft, fieldIndex: number, x: number): void {
  const { pivotFields = [] } = table
  const field = pivotFields[fieldIndex]
  const { data, blank } = DataConsolidateFunction
  if (!field?.items) return
  const end = field.items.findIndex(({ t }) => t !== data && t !== blank)
  const items = field.items.toSpliced(end < 0 ? field.items.length : end, 0, withDefaults(PivotItem, { x, f: true }))
  table.pivotFields = pivotFields.with(fieldIndex, Object.assign(field.copy(), { items }))
}

/**
 * Returns the position of a calculated item among the shared items of its field, or undefined if none has this name.
 */
function calculatedItemNamed({ table, cache }: PivotDraft, field: number, name: string): number | undefined {
  const pivotField = table.pivotFields?.[field]
  const itemIndex = pivotField && findItemByText(pivotField, cache.cacheFields?.[field], name)
  const item = itemIndex === undefined ? undefined : pivotField?.items?.[itemIndex]?.x
  return item !== undefined && findCalculatedItem(cache, [{ field, item }]) ? item : undefined
}

export function changeCalculatedItem(
  draft: PivotDraft,
  field: number,
  name: string,
  formula: string,
): ErrorId | undefined {
  const item = calculatedItemNamed(draft, field, name)
  if (item === undefined) return undefined
  const stored = storedFormula(draft, field, formula)
  if (typeof stored === 'number') return stored
  setCalculatedItemFormula(draft.cache, [{ field, item }], stored)
  return undefined
}

/** Removes a calculated item. Later shared items of the field move up, and all references to them are updated. */
export function removeCalculatedItem(draft: PivotDraft, others: Others, field: number, name: string): void {
  const { cache, sheet } = draft
  const item = calculatedItemNamed(draft, field, name)
  const known = cache.cacheFields?.[field]?.sharedItems?.items
  if (item === undefined || !known) return
  const tables = [draft, ...others()]
  removeCalculatedItems(cache, sheet, { field, item })
  const items = known.copy()
  items.remove(item)
  putSharedItems(cache, field, items)
  moveRecordsUp(cache, field, item)
  moveGroupsUp(cache, field, item)
  for (const each of tables) removeItem(each, field, item)
}

function moveRecordsUp(cache: PivotCacheDefinition, field: number, item: number): void {
  const { records } = cache
  const column = records?.columns?.[field]
  const { indexes } = column ?? {}
  if (!records?.columns || !column || !indexes?.some(index => index > item + 1)) return
  const next = column.emptyCopy()
  for (const index of indexes) next.addValue(PivotValueType.Index, index > item + 1 ? index - 1 : index)
  cache.records = new PivotCacheRecords(records.columns.with(field, next), records.rest)
}

/** Removes the item from the groups of its field, which list their base items by position. */
function moveGroupsUp(cache: PivotCacheDefinition, base: number, item: number): void {
  cache.cacheFields = cache.cacheFields?.map(field => {
    const { fieldGroup } = field
    if (fieldGroup?.base !== base || !fieldGroup.discretePr || fieldGroup.discretePr.length <= item) return field
    const group = Object.assign(fieldGroup.copy(), { discretePr: fieldGroup.discretePr.toSpliced(item, 1) })
    return Object.assign(field.copy(), { fieldGroup: group })
  })
}

function removeItem(draft: PivotDraft, fieldIndex: number, removed: number): void {
  const field = draft.table.pivotFields?.[fieldIndex]
  if (!field?.items) return
  const shared = new Map<number, number>()
  const items = field.items.flatMap(item => {
    const { x } = item
    if (x === removed) return []
    if (x === undefined) return item
    const next = x > removed ? x - 1 : x
    shared.set(x, next)
    return next === x ? item : Object.assign(item.copy(), { x: next })
  })
  replaceItems(draft, fieldIndex, Object.assign(field.copy(), { items }), shared)
}
