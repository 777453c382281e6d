/** A pivot table works out what it shows: its lines and columns, and what each of their cells comes to. */
import type { PivotCacheRecords } from '../cache/pivot-cache'
import type { PivotDraft } from '../pivot-draft'
import { placePageFields } from '../table/page-fields'
import { PivotAxis, valuesField } from '../table/pivot-codes'
import { AggregationTree } from './aggregation-tree'
import { type AxisLine, buildAxisLines, rowItemOf } from './axis-items'
import { addCalculatedItems } from './calculated-results'
import { buildRecordFilters, markItems } from './record-filters'
import { applyValueFilter } from './value-filters'

export interface PivotLayout {
  readonly tree: AggregationTree
  readonly rows: readonly AxisLine[]
  readonly columns: readonly AxisLine[]
  /** By field: 1 for each shared item that has data. Only for those of slicers that tell. */
  readonly marks: readonly (Uint8Array | undefined)[]
}

interface KnownTree {
  /** What it was made from. */
  readonly parts: readonly unknown[]
  readonly tree: AggregationTree
  readonly marks: PivotLayout['marks']
}

/** Of the last layout: folding an item, or another form, needs no look at the records. */
const lastTrees = new WeakMap<PivotCacheRecords, KnownTree>()

function treeOf(draft: PivotDraft): Omit<KnownTree, 'parts'> {
  const { table, cache } = draft
  const filters = buildRecordFilters(draft)
  const { itemFilters, valueFilters, marks } = filters
  const shown = Array.from(itemFilters, ([field, items]) => `${field}:${items.join('')}`)
  const marked = marks.flatMap((mark, field) => (mark ? field : []))
  const fields = [table.rowFields, table.colFields].map(list => list?.filter(field => field !== valuesField).join())
  const names = [shown, marked, fields].map(list => list.join(' ')).join(';')
  const parts = [cache.cacheFields, cache.calculatedItems, table.dataFields, names, ...valueFilters]
  const known = cache.records && lastTrees.get(cache.records)
  if (known?.parts.length === parts.length && known.parts.every((part, place) => part === parts[place])) return known
  const tree = new AggregationTree(draft)
  tree.addRecords(draft, filters)
  markItems(cache, filters)
  if (cache.calculatedItems?.length) addCalculatedItems(draft, tree, filters)
  tree.complete()
  for (const filter of valueFilters) applyValueFilter(draft, tree, filter)
  const made = { parts, tree, marks }
  if (cache.records) lastTrees.set(cache.records, made)
  return made
}

/** The draft's table gets the items of its lines and columns. */
export function updateLayout(draft: PivotDraft): PivotLayout {
  const { table } = draft
  const { tree, marks } = treeOf(draft)
  const rows = buildAxisLines(draft, tree, PivotAxis.axisRow)
  const columns = buildAxisLines(draft, tree, PivotAxis.axisCol)
  table.rowItems = rows.length > 0 ? rows.map(rowItemOf) : undefined
  table.colItems = columns.length > 0 ? columns.map(rowItemOf) : undefined
  placePageFields(table)
  return { tree, rows, columns, marks }
}
