/** Determines which records of its cache a pivot table includes, and which labels it shows. */
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { generalCode } from '../../format/numbers/format-tokens'
import { styleCache } from '../../format/style-cache'
import type { CellAccess } from '../../model/cells/cell-access'
import { CellValue } from '../../model/cells/cell-value'
import { FilterOperator } from '../../model/filters/custom-filter'
import type { FilterColumn } from '../../model/filters/filter-column'
import type { RowTest } from '../../model/filters/filtered-cell'
import type { Worksheet } from '../../model/worksheet'
import { type PivotCacheValue, PivotValueType } from '../cache/cache-value'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import type { PivotDraft } from '../pivot-draft'
import { pivotSlicers } from '../slicer-seam'
import { itemsOfRecords } from './record-items'
import { codeOfValue, textOfValue } from '../table/item-texts'
import { PivotFilterType } from '../table/pivot-codes'
import type { PivotField } from '../table/pivot-field'
import type { PivotFilter } from '../table/pivot-table'

/** A flag for each shared item of a field: 1 if records with the item are included. */
export type ShownItems = Uint8Array

export interface RecordFilters {
  /** Included items by the position of their field. */
  readonly itemFilters: ReadonlyMap<number, ShownItems>
  /** Filters that compare the totals of items. */
  readonly valueFilters: readonly Readonly<PivotFilter>[]
  /** For each field, which items have data. Only for fields whose slicers show this. Filled by the layout. */
  readonly marks: readonly (Uint8Array | undefined)[]
}

export function buildRecordFilters(draft: PivotDraft): RecordFilters {
  const { table, cache, sheet, workbook } = draft
  const { pivotFields = [], rowFields = [], colFields = [], pageFields = [], filters = [] } = table
  const { cacheFields = [] } = cache
  const placed = new Set([...rowFields, ...colFields, ...pageFields.map(({ fld }) => fld)])
  const itemFilters = new Map<number, ShownItems>()
  const keep = (fieldIndex: number, shown: ShownItems): void => {
    const known = itemFilters.get(fieldIndex)
    itemFilters.set(fieldIndex, known ? shown.map((flag, item) => flag & (known[item] ?? 0)) : shown)
  }
  const sizeOf = (fieldIndex: number): number => cacheFields[fieldIndex]?.items?.size ?? 0
  for (const { fld = -1, item } of pageFields) {
    const x = item === undefined ? undefined : pivotFields[fld]?.items?.[item]?.x
    if (x === undefined) continue
    const shown = new Uint8Array(sizeOf(fld))
    shown[x] = 1
    keep(fld, shown)
  }
  pivotFields.forEach((field, fieldIndex) => {
    const shown = placed.has(fieldIndex) ? visibleItems(field, sizeOf(fieldIndex)) : undefined
    if (shown) keep(fieldIndex, shown)
  })
  const valueFilters: Readonly<PivotFilter>[] = []
  for (const filter of filters) {
    const { fld = -1, iMeasureFld } = filter
    if (!placed.has(fld)) continue
    if (iMeasureFld !== undefined) valueFilters.push(filter)
    else keep(fld, labelFilter(draft, filter, sizeOf(fld)))
  }
  const marks: (Uint8Array | undefined)[] = []
  for (const { sourceName, needsMarks } of pivotSlicers.of(workbook, sheet, table.name ?? '')) {
    const fieldIndex = cacheFields.findIndex(({ name }) => name === sourceName)
    const field = pivotFields[fieldIndex]
    if (!field) continue
    if (needsMarks) marks[fieldIndex] ??= new Uint8Array(sizeOf(fieldIndex))
    const shown =
      !placed.has(fieldIndex) && !itemFilters.has(fieldIndex) ? visibleItems(field, sizeOf(fieldIndex)) : undefined
    if (shown) keep(fieldIndex, shown)
  }
  return { itemFilters, valueFilters, marks }
}

/**
 * Marks the items that have data. An item has data if a record with this item passes the filters of all other fields.
 */
export function markItems(cache: Readonly<PivotCacheDefinition>, { itemFilters, marks }: RecordFilters): void {
  const count = cache.records?.columns ? cache.records.count : 0
  marks.forEach((mark, markedField) => {
    const markedItems = mark && itemsOfRecords(cache, markedField)
    if (!mark || !markedItems) return
    const others = Array.from(itemFilters).filter(([field]) => field !== markedField)
    const filters = others.map(([field, shown]) => ({ shown, items: itemsOfRecords(cache, field) }))
    records: for (let record = 0; record < count; record++) {
      for (const { shown, items } of filters) if (items && shown[items[record]! - 1] !== 1) continue records
      mark[markedItems[record]! - 1] = 1
    }
  })
}

/** Returns the visible items of a field, or undefined if none is hidden. */
function visibleItems({ items = [] }: Readonly<PivotField>, size: number): ShownItems | undefined {
  if (!items.some(({ h }) => h)) return undefined
  const shown = new Uint8Array(size)
  for (const { x, h } of items) if (x !== undefined && !h) shown[x] = 1
  return shown
}

/** Returns the conditions of a pivot filter, which are stored in the first column of its `autoFilter`. */
export const conditionsOf = ({ autoFilter }: Readonly<PivotFilter>): Readonly<FilterColumn> | undefined =>
  autoFilter?.filterColumns?.[0]

const { greaterThan, greaterThanOrEqual, lessThan, lessThanOrEqual } = FilterOperator
const orderOperators: ReadonlySet<FilterOperator | undefined> = new Set([
  greaterThan,
  greaterThanOrEqual,
  lessThan,
  lessThanOrEqual,
])

/** Whether all conditions compare by size, such as "greater than". */
const comparesOrder = ({ customFilters }: Readonly<FilterColumn>): boolean =>
  customFilters?.customFilters?.every(({ operator }) => orderOperators.has(operator)) ?? false

/** Returns the number that a label shows, or undefined for other labels. */
function numberOfLabel({ type, val }: PivotCacheValue, text: string): number | undefined {
  if (type === PivotValueType.Number && typeof val === 'number') return val
  return /^-?\d+(\.\d+)?$/.test(text) ? Number(text) : undefined
}

/**
 * Returns the items whose labels pass a filter. Labels are compared as the table shows them, except for dates and for
 * conditions such as "greater than 100", which use the values.
 */
function labelFilter({ sheet, table, cache }: PivotDraft, filter: Readonly<PivotFilter>, size: number): ShownItems {
  const { fld = -1, type = PivotFilterType.unknown } = filter
  const field = cache.cacheFields?.[fld]
  const { items = [], numFmt = field?.numFmt } = table.pivotFields?.[fld] ?? {}
  const isDateFilter = type >= PivotFilterType.dateEqual
  const conditions = conditionsOf(filter)?.withLimitsOf([])
  const shown = new Uint8Array(size).fill(1)
  if (!conditions || !field?.items) return shown
  const test = conditions.createTest(sheet.workbook.theme)
  const areNumbers = comparesOrder(conditions)
  const names = new Map(items.map(({ x, n }) => [x, n]))
  const probe = new FilterProbe(sheet)
  return shown.map((_, item) => {
    const value = field.items!.get(item)
    if (isDateFilter) return Number(probe.passes(test, value.toCellValue(), codeOfValue(value, field.numFmt)))
    const text = names.get(item) ?? textOfValue(value, numFmt)
    const number = areNumbers ? numberOfLabel(value, text) : undefined
    const isPassed = number !== undefined && probe.passes(test, CellValue.number(number))
    return Number(isPassed || probe.passesText(test, text))
  })
}

/** Tests values with cell filters although they aren't in a cell. */
export class FilterProbe {
  private readonly sheet: Worksheet

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  passes(test: RowTest, value: CellValue, code = generalCode): boolean {
    const format = code === generalCode ? undefined : styleCache.internFormat(formatWithCode(code))
    return test(this.cellWith(value, format))
  }

  passesText(test: RowTest, text: string): boolean {
    return test(this.cellWith(CellValue.text(text), undefined))
  }

  private cellWith({ type, number, text, runs }: CellValue, format: CellFormat | undefined): CellAccess {
    const { sheet } = this
    const position = { sheet, row: 0, column: 0, formula: undefined }
    return { ...position, valueType: type, number, text, runs, format, formatId: format?.id ?? 0 }
  }
}

const formatWithCode = (code: string): CellFormat => new CellFormat({ num: new CellNumberFormat({ code }) })
