/** A pivot table works out what it shows: its lines and columns, and what each of their cells comes to. */
import type { PivotDraft } from '../pivot-draft'
import { placePageFields } from '../table/page-fields'
import { PivotAxis } from '../table/pivot-codes'
import { AggregationTree } from './aggregation-tree'
import { type AxisLine, buildAxisLines, rowItemOf } from './axis-items'
import { addCalculatedItems } from './calculated-results'
import { buildRecordFilters } from './record-filters'
import { applyValueFilter } from './value-filters'

export interface PivotLayout {
  readonly tree: AggregationTree
  readonly rows: readonly AxisLine[]
  readonly columns: readonly AxisLine[]
  /** By field: 1 for each shared item that has data. Only for those of slicers that tell. */
  readonly marks: readonly (Uint8Array | undefined)[]
}

/** The draft's table gets the items of its lines and columns. */
export function updateLayout(draft: PivotDraft): PivotLayout {
  const { table, cache } = draft
  const filters = buildRecordFilters(draft)
  const tree = new AggregationTree(draft)
  tree.addRecords(draft, filters)
  if (cache.calculatedItems?.length) addCalculatedItems(draft, tree, filters)
  tree.complete()
  for (const filter of filters.valueFilters) applyValueFilter(draft, tree, filter)
  const rows = buildAxisLines(draft, tree, PivotAxis.axisRow)
  const columns = buildAxisLines(draft, tree, PivotAxis.axisCol)
  table.rowItems = rows.length > 0 ? rows.map(rowItemOf) : undefined
  table.colItems = columns.length > 0 ? columns.map(rowItemOf) : undefined
  placePageFields(table)
  return { tree, rows, columns, marks: filters.marks }
}
