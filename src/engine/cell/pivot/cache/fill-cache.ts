/** Fills the fields and records of a pivot cache from the cells of its source. */
import { generalCode } from '../../format/numbers/format-tokens'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { isOnCalendar, SerialDate } from '../../format/numbers/serial-date'
import { errorKindOfText, errorKinds } from '../../formula/error-value'
import type { Cell } from '../../model/cells/cell'
import { CellValueType } from '../../model/cells/cell-access'
import { textOfRuns } from '../../model/cells/cell-value'
import type { SharedStrings } from '../../model/cells/shared-strings'
import { codeOf } from '../../model/cells/typed-value'
import type { Workbook } from '../../model/workbook'
import { withDefaults } from '../table/own-kinds'
import { PivotCacheField, SharedItems } from './cache-field'
import { PivotValueType } from './cache-value'
import { fieldNames } from './heading-names'
import { type PivotCacheDefinition, PivotCacheRecords } from './pivot-cache'
import { PivotCacheRecordStore } from './record-store'
import { findSourceCells, type SourceCells } from './source'
import { withSourceSheet } from './source-sheet'

const longestShortText = 255

/** Collects the values of one source column, and what `sharedItems` records about their types. */
class ColumnValues {
  readonly store: PivotCacheRecordStore
  private readonly strings: SharedStrings
  private hasText = false
  private hasBlank = false
  private hasLongText = false
  private areWhole = true
  private format: string | undefined
  /** Smallest and largest number, or undefined if there are no numbers. */
  private numbers: [number, number] | undefined
  /** Serial numbers of the first and last date, or undefined if there are no dates. */
  private dates: [number, number] | undefined
  /** Whether a cell format means dates, by format id. Shared by all columns. */
  private readonly dateFormats: Map<number, boolean>

  constructor(strings: SharedStrings, size: number, dateFormats: Map<number, boolean>) {
    this.strings = strings
    this.store = new PivotCacheRecordStore(strings, size)
    this.dateFormats = dateFormats
  }

  /** Adds missing values until the column has the given size. */
  fillTo(size: number): void {
    const missing = size - this.store.size
    if (missing <= 0) return
    this.hasBlank = true
    this.store.addMissing(missing)
  }

  add(cell: Cell): void {
    const { store } = this
    switch (cell.valueType) {
      case CellValueType.Number:
        return this.addNumber(cell, cell.number ?? 0)
      case CellValueType.String: {
        const text = cell.text ?? textOfRuns(cell.runs ?? [])
        const id = cell.text === undefined ? this.strings.intern(text) : cell.sharedTextId
        this.hasText = true
        this.hasLongText ||= text.length > longestShortText
        return store.addValue(PivotValueType.String, id)
      }
      case CellValueType.Bool:
        this.hasText = true
        return store.addValue(PivotValueType.Bool, cell.number ?? 0)
      case CellValueType.Error:
        this.hasText = true
        return store.addError(errorKinds.indexOf(errorKindOfText(cell.text ?? '')))
      default:
        this.fillTo(store.size + 1)
    }
  }

  private addNumber(cell: Cell, value: number): void {
    const isDate = isOnCalendar(value) && this.isDate(cell)
    this.format ??= codeOf(cell.format)
    const span = isDate ? (this.dates ??= [value, value]) : (this.numbers ??= [value, value])
    if (value < span[0]) span[0] = value
    if (value > span[1]) span[1] = value
    if (!isDate) this.areWhole &&= Number.isInteger(value)
    this.store.addValue(isDate ? PivotValueType.Date : PivotValueType.Number, value)
  }

  private isDate({ formatId, format }: Cell): boolean {
    let isDate = this.dateFormats.get(formatId)
    if (isDate === undefined) {
      isDate = NumberFormatCache.get(codeOf(format)).kind === NumberFormatKind.Date
      this.dateFormats.set(formatId, isDate)
    }
    return isDate
  }

  /**
   * Creates the field. If the column has texts, booleans or errors, its values are replaced by positions of shared
   * items.
   */
  toField(name: string): PivotCacheField {
    const { store, strings, hasText, hasBlank, numbers, dates } = this
    const items = new PivotCacheRecordStore(strings)
    if (hasText) store.convertToIndexes(items)
    const sharedItems = withDefaults(SharedItems, {
      containsSemiMixedTypes: hasText || hasBlank,
      containsString: hasText,
      containsNonDate: hasText || numbers !== undefined,
      containsDate: dates !== undefined,
      containsNumber: numbers !== undefined,
      containsBlank: hasBlank,
      containsInteger: numbers !== undefined && this.areWhole,
      containsMixedTypes: Number(hasText) + Number(numbers !== undefined) + Number(dates !== undefined) > 1,
      longText: this.hasLongText,
      minValue: numbers?.[0],
      maxValue: numbers?.[1],
      minDate: dates && SerialDate.fromSerial(dates[0]),
      maxDate: dates && SerialDate.fromSerial(dates[1]),
      items,
    })
    return withDefaults(PivotCacheField, { name, numFmt: this.format ?? generalCode, sharedItems })
  }
}

function readColumns({ sheet, range }: SourceCells): readonly ColumnValues[] {
  const { strings, size } = { strings: sheet.workbook.sharedStrings, size: Math.min(range.height, sheet.cellRowCount) }
  const dateFormats = new Map<number, boolean>()
  const columns = Array.from({ length: range.width }, () => new ColumnValues(strings, size, dateFormats))
  sheet.visitExistingByColumn(range, (cell, row, column) => {
    if (cell.valueType === CellValueType.Empty) return
    const values = columns[column - range.c1]!
    values.fillTo(row - range.r1)
    values.add(cell)
  })
  const end = Math.max(...columns.map(({ store }) => store.size))
  for (const values of columns) values.fillTo(end)
  return columns
}

/**
 * Returns a copy of the cache with the current contents of its source, or undefined if the source isn't valid. Groups
 * and calculated items of its fields are dropped.
 */
export function filledCache(
  workbook: Workbook,
  oldCache: Readonly<PivotCacheDefinition>,
): Readonly<PivotCacheDefinition> | undefined {
  const cache = withSourceSheet(workbook, oldCache)
  const cells = findSourceCells(workbook, cache)
  const known = cache.cacheFields?.map(({ name = '' }) => name)
  const names = cells && fieldNames(cells, known ?? [])
  if (!cells || !names) return undefined
  const columns = readColumns(cells)
  if (columns[0]!.store.size === 0) return undefined
  const fields = columns.map((values, i) => values.toField(names[i]!))
  const stores = columns.map(({ store }) => store)
  const columnsBefore = cache.records?.knownColumns
  const filled = cache.copy()
  filled.late = undefined
  filled.cacheFields = fields
  // Reuses unchanged columns of the old cache, which undo keeps in memory.
  const shared = stores.map(store => columnsBefore?.find(column => column?.isEqual(store)) ?? store)
  filled.records = new PivotCacheRecords(shared)
  return filled.share()
}

/**
 * Returns a copy of the cache with records read from its source. Used for caches that arrive without records, from
 * another user or from a file that was saved without them. Known items keep their positions and new items are appended.
 * If the source isn't available, there are no records.
 */
export function withSourceRecords(
  workbook: Workbook,
  cache: Readonly<PivotCacheDefinition>,
): Readonly<PivotCacheDefinition> {
  const { sharedStrings: strings } = workbook
  const cells = findSourceCells(workbook, withSourceSheet(workbook, cache))
  const columns = cells ? readColumns(cells) : []
  const received = cache.copy()
  let next = 0
  const stores: (PivotCacheRecordStore | undefined)[] = []
  received.cacheFields = cache.cacheFields?.map(field => {
    const { sharedItems, fieldGroup } = field
    const items = sharedItems?.items?.withStrings(strings).copy()
    const column = field.databaseField === false ? undefined : columns[next++]?.store
    if (column && items && items.size > 0) column.convertToIndexes(items)
    stores.push(column)
    const groupItems = fieldGroup?.groupItems?.withStrings(strings)
    return Object.assign(field.copy(), {
      sharedItems: sharedItems && Object.assign(sharedItems.copy(), { items }),
      fieldGroup: fieldGroup && Object.assign(fieldGroup.copy(), { groupItems }),
    })
  })
  received.records = columns.length > 0 ? new PivotCacheRecords(stores) : undefined
  return received.share()
}
