/** Lays out a pivot table: determines its lines and columns, and aggregates its values. */
import type { PivotCacheRecords } from '../cache/pivot-cache'
import type { PivotDraft } from '../pivot-draft'
import { placePageFields } from '../table/page-fields'
import { PivotAxis, valuesField } from '../table/pivot-codes'
import { AggregationTree } from './aggregation-tree'
import { type AxisLine, buildAxisLines, rowItemOf } from './axis-items'
import type { AxisNodes } from './axis-nodes'
import { addCalculatedItems, hasCalculatedItems } from './calculated-results'
import { buildRecordFilters, markItems, type RecordFilters } from './record-filters'
import { applyValueFilter } from './value-filters'

export interface PivotLayout {
  readonly tree: AggregationTree
  readonly rows: readonly AxisLine[]
  readonly columns: readonly AxisLine[]
  /** For each field, a flag for each shared item: 1 if the item has data. Only for fields whose slicers show this. */
  readonly marks: readonly (Uint8Array | undefined)[]
}

interface KnownTree {
  /** Data and settings from which the tree was built. It is reused while these are the same. */
  readonly parts: readonly unknown[]
  readonly tree: AggregationTree
  readonly marks: PivotLayout['marks']
}

/**
 * Last tree for each set of records. It lets the layout change, for example when an item is collapsed, without reading
 * the records again.
 */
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
  if (known?.parts.length === parts.length && known.parts.every((part, index) => part === parts[index])) return known
  const tree = new AggregationTree(draft)
  // Calculated items also use the values of hidden items of their field, so these are removed afterwards.
  const isCalculated = (field: number): boolean =>
    hasCalculatedItems(cache, field) && [tree.rows, tree.columns].some(nodes => nodes.fields.includes(field))
  tree.addRecords(draft, new Map(Array.from(itemFilters).filter(([field]) => !isCalculated(field))))
  markItems(cache, filters)
  if (cache.calculatedItems?.length) addCalculatedItems(draft, tree, filters)
  tree.complete()
  const hasRemoved = [tree.rows, tree.columns].map(nodes => removeHidden(nodes, filters)).includes(true)
  if (hasRemoved) tree.forgetRemoved()
  for (const filter of valueFilters) applyValueFilter(draft, tree, filter)
  const layout = { parts, tree, marks }
  if (cache.records) lastTrees.set(cache.records, layout)
  return layout
}

/** Removes the nodes of items that a filter excludes. Returns whether there were any. */
function removeHidden(nodes: AxisNodes, { itemFilters }: RecordFilters): boolean {
  const shown = nodes.fields.map(field => itemFilters.get(field))
  let hasRemoved = false
  for (let node = 1; node < nodes.size; node++) {
    if (shown[nodes.levels[node]! - 1]?.[nodes.items[node]!] !== 0) continue
    nodes.remove(node)
    hasRemoved = true
  }
  return hasRemoved
}

/** Lays out the pivot table of a draft, and sets the `rowItems` and `colItems` of the table. */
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
