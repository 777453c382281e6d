/** Creates slicers for pivot tables, and updates slicers when their pivot tables change. */
import type { AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import type { CellPosition } from '../../model/sheet-selection'
import { restoreOnUndo } from '../../model/structure/structure-followers'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { PivotCacheExtension } from '../cache/pivot-cache'
import { filterValues } from '../edits/field-filters'
import { PivotDraft } from '../pivot-draft'
import { findCacheOfSlicers, findPivotCache, findPivotTable } from '../pivot-store'
import { registerPivotSlicers } from '../slicer-seam'
import { listItems } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import { PivotSortType } from '../table/pivot-codes'
import type { PivotField } from '../table/pivot-field'
import type { PivotTable } from '../table/pivot-table'
import { connectedTables, findSlicedField } from './sliced-field'
import { replaceSlicerCache, type SlicerSource } from './slicer-changes'
import { CrossFilter, SlicedPivotTable, SlicerCacheInfo, TabularData, TabularItem } from './slicer-records'
import { cachesOfPivotTable } from './slicer-registry'
import { applySelection, isApplying } from './slicer-selection'

type Cache = Readonly<SlicerCacheInfo>
type Values = readonly AutoFilterValueItem[]

// New slicers

function tableAt(sheet: Worksheet, { row, column }: CellPosition): Readonly<PivotTable> | undefined {
  return findPivotTable(sheet, sheet.getPivotTableAt(row, column)?.id)
}

/**
 * Returns the names of the fields for which the pivot table at the cell can have slicers. Calculated fields are left
 * out.
 */
export function pivotFieldsAt(sheet: Worksheet, cell: CellPosition): readonly string[] {
  const cache = findPivotCache(sheet.workbook, tableAt(sheet, cell)?.cache)
  return cache?.cacheFields?.flatMap(({ name = '', formula }) => (formula === undefined ? name : [])) ?? []
}

/**
 * Returns the source of a slicer for a field of the pivot table at the cell, or undefined if there is no such field. An
 * existing slicer cache for the field is shared, so that it filters this table too.
 */
export function pivotFieldSource(sheet: Worksheet, cell: CellPosition, name: string): SlicerSource | undefined {
  const { workbook } = sheet
  const draft = PivotDraft.open(sheet, tableAt(sheet, cell)?.id)
  const fieldIndex = draft?.cache.cacheFields?.findIndex(field => field.name === name) ?? -1
  if (!draft || fieldIndex < 0) return undefined
  const reference = new SlicedPivotTable({ sheetId: sheet.id, name: draft.table.name }).share()
  return {
    name,
    isSource: ({ tabular, sourceName }) =>
      sourceName === name &&
      tabular?.pivotCacheId !== undefined &&
      tabular.pivotCacheId === findPivotCache(workbook, draft.cache.id)?.extension?.pivotCacheId,
    join(cache) {
      const { pivotTables = [] } = cache
      if (pivotTables.some(each => each.isEqual(reference))) return
      replaceSlicerCache(workbook, cache, Object.assign(cache.copy(), { pivotTables: [...pivotTables, reference] }))
    },
    createCache() {
      listItems(draft, fieldIndex)
      const pivotCacheId = draft.cache.extension?.pivotCacheId ?? newCacheNumber(workbook)
      const before = draft.cache.extension ?? withDefaults(PivotCacheExtension)
      draft.cache.extension = Object.assign(before.copy(), { pivotCacheId, slicerData: true })
      draft.commit()
      const items = inOrder(filterValues(draft, fieldIndex, undefined), draft.table.pivotFields?.[fieldIndex]).map(
        ({ val, visible }) => new TabularItem({ x: Number(val), s: visible }),
      )
      return new SlicerCacheInfo({ pivotTables: [reference], tabular: new TabularData({ pivotCacheId, items }) })
    },
  }
}

/** Returns the values of a pivot field in the order of a slicer's buttons. The field can have its own sort order. */
function inOrder(values: Values, field: Readonly<PivotField> | undefined, isDescending = false): Values {
  const isFieldDescending = field?.sortType === PivotSortType.descending && !field.autoSortScope
  return isFieldDescending === isDescending ? values : values.toReversed()
}

function newCacheNumber(workbook: Workbook): number {
  let number
  do number = 1 + Math.floor(Math.random() * 0x7ffffffe)
  while (findCacheOfSlicers(workbook, number))
  return number
}

// Changes of pivot tables

/**
 * Items for which each pivot table had data in its last layout, by the name of the slicer cache and the id of the
 * table.
 */
const knownMarks = new WeakMap<Workbook, Map<string, Map<string, Uint8Array>>>()

/**
 * Marks the items for which no connected pivot table has data. For tables that haven't been laid out yet, the marks
 * from the file are used.
 */
function withMarks(workbook: Workbook, cache: Cache, tableId: string, marks: Uint8Array): Cache {
  const { tabular, name = '' } = cache
  if (!tabular?.items) return cache
  let caches = knownMarks.get(workbook)
  if (!caches) knownMarks.set(workbook, (caches = new Map()))
  const ofTables = caches.get(name) ?? new Map<string, Uint8Array>()
  caches.set(name, ofTables)
  ofTables.set(tableId, marks)
  const known = connectedTables(workbook, cache).map(({ id }) => ofTables.get(id))
  const items = tabular.items.map(item => {
    const { x = -1, nd = false } = item
    const isMissing = known.every(mark => (mark ? mark[x] !== 1 : nd))
    return isMissing === nd ? item : Object.assign(item.copy(), { nd: isMissing })
  })
  if (items.every((item, i) => item === tabular.items![i])) return cache
  return Object.assign(cache.copy(), { tabular: Object.assign(tabular.copy(), { items }) }).share()
}

/**
 * Returns the items of a field with their visibility in the pivot table, in the order of the slicer. Returns undefined
 * if the field has no list of items yet.
 */
function shownValues(
  workbook: Workbook,
  table: Readonly<PivotTable>,
  fieldIndex: number,
  { options }: Cache,
): Values | undefined {
  const cache = findPivotCache(workbook, table.cache)
  const field = table.pivotFields?.[fieldIndex]
  if (!cache || !field?.items) return undefined
  const page = table.pageFields?.find(({ fld }) => fld === fieldIndex)?.item
  return inOrder(
    filterValues({ table: table.copy(), cache: cache.copy() }, fieldIndex, page),
    field,
    options.isDescending,
  )
}

/** Updates the items of the slicer if a refresh has changed them. They get the order of the values. */
function withItemsOf(cache: Cache, values: Values): Cache {
  const { tabular } = cache
  const known = new Map(tabular?.items?.map(item => [String(item.x), item]))
  if (!tabular || (known.size === values.length && values.every(({ val }) => known.has(val)))) return cache
  const items = values.map(({ val, visible }) => known.get(val) ?? new TabularItem({ x: Number(val), s: visible }))
  return Object.assign(cache.copy(), { tabular: Object.assign(tabular.copy(), { items }) }).share()
}

function isSelectedAlike({ tabular }: Cache, values: Values): boolean {
  const selected = new Map(tabular?.items?.map(({ x, s }) => [String(x), s ?? false]))
  return values.every(({ val, visible }) => selected.get(val) === visible)
}

/**
 * Disconnects a pivot table from a slicer cache, because it uses a different pivot cache or no longer has the field.
 */
function leaveTable(sheet: Worksheet, cache: Cache, tableName: string | undefined): void {
  const pivotTables = cache.pivotTables?.filter(each => each.sheetId !== sheet.id || each.name !== tableName)
  replaceSlicerCache(sheet.workbook, cache, Object.assign(cache.copy(), { pivotTables }))
}

registerPivotSlicers({
  of: (workbook, sheet, tableName) =>
    cachesOfPivotTable(workbook, sheet, tableName).map(({ sourceName = '', options, hideList }) => {
      return { sourceName, needsMarks: hideList !== undefined || options.crossFilter !== CrossFilter.none }
    }),

  laidOut(sheet, table, marks, isConfirmed) {
    const { workbook } = sheet
    for (const cache of cachesOfPivotTable(workbook, sheet, table.name ?? '')) {
      // Another table changed in the same action has filtered this one again, and the slicers are already up to date.
      const current = findPivotTable(sheet, table.id)
      if (current?.pivotFields !== table.pivotFields && !current?.isEqual(table)) return undefined
      const found = findSlicedField(workbook, cache)
      if (!found) continue
      if (found.cache.id !== table.cache) {
        leaveTable(sheet, cache, table.name)
        continue
      }
      const values = isApplying() ? undefined : shownValues(workbook, table, found.fieldIndex, cache)
      const listed = values ? withItemsOf(cache, values) : cache
      const mark = marks[found.fieldIndex]
      const marked = mark ? withMarks(workbook, listed, table.id ?? '', mark) : listed
      replaceSlicerCache(workbook, cache, marked)
      if (!values || isSelectedAlike(marked, values)) continue
      const refusal = applySelection(workbook, marked, values, { except: table.id, isConfirmed })
      if (refusal && (refusal.error !== undefined || refusal.needsConfirmation)) return refusal
    }
    return undefined
  },

  renamed(sheet, from, to) {
    for (const cache of cachesOfPivotTable(sheet.workbook, sheet, from)) {
      const pivotTables = cache.pivotTables?.map(each =>
        each.sheetId === sheet.id && each.name === from ? Object.assign(each.copy(), { name: to }) : each,
      )
      replaceSlicerCache(sheet.workbook, cache, Object.assign(cache.copy(), { pivotTables }))
    }
  },

  moved(sheet, target, tableNames) {
    const { workbook } = sheet
    const { slicerCaches: before } = workbook
    const leadThere = (reference: Readonly<SlicedPivotTable>): Readonly<SlicedPivotTable> =>
      reference.sheetId === sheet.id && tableNames.has(reference.name)
        ? Object.assign(reference.copy(), { sheetId: target.id })
        : reference
    workbook.slicerCaches = before.map(cache =>
      cache.pivotTables
        ? Object.assign(cache.copy(), { pivotTables: cache.pivotTables.map(leadThere) }).share()
        : cache,
    )
    restoreOnUndo(sheet, () => (workbook.slicerCaches = before))
  },

  itemsMoved(workbook, pivotCacheId, { oldName, name, items: newPositions }) {
    for (const cache of workbook.slicerCaches) {
      const { tabular, sourceName } = cache
      if (tabular?.pivotCacheId !== pivotCacheId || sourceName !== oldName) continue
      const items = tabular.items?.flatMap(item => {
        const x = newPositions.get(item.x ?? -1)
        return x === undefined ? [] : Object.assign(item.copy(), { x })
      })
      const moved = Object.assign(tabular.copy(), { items })
      replaceSlicerCache(workbook, cache, Object.assign(cache.copy(), { sourceName: name, tabular: moved }))
    }
  },

  fieldsLost(sheet, tableName, fieldNames) {
    for (const cache of cachesOfPivotTable(sheet.workbook, sheet, tableName)) {
      if (fieldNames.includes(cache.sourceName ?? '')) leaveTable(sheet, cache, tableName)
    }
  },

  cacheUsers: workbook =>
    workbook.sheets.flatMap(sheet =>
      sheet.slicers.flatMap(({ cache: name }) => {
        const { tabular, olap } = workbook.slicerCaches.find(cache => cache.name === name) ?? {}
        const { pivotCacheId } = tabular ?? olap ?? {}
        const id = pivotCacheId === undefined ? undefined : findCacheOfSlicers(workbook, pivotCacheId)?.id
        return id === undefined ? [] : { sheet, kind: 'slicer', cache: { id } }
      }),
    ),
})
