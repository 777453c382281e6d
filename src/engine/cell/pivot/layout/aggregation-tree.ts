/** Aggregates the records of a pivot table for each combination of its row and column members. */
import type { CellValue } from '../../model/cells/cell-value'
import type { PivotDraft } from '../pivot-draft'
import { DataFieldFunction, valuesField } from '../table/pivot-codes'
import { Aggregates } from './aggregate'
import { AxisNodes } from './axis-nodes'
import { Measures } from './measures'
import type { RecordFilters } from './record-filters'
import { itemsOfRecords } from './record-items'

export class AggregationTree {
  readonly rows: AxisNodes
  readonly columns: AxisNodes
  readonly measures: Measures
  readonly aggregates = new Aggregates()
  /**
   * First group of each combination of nodes, by row node and column node. A combination has one group for each
   * measure.
   */
  private groups: Map<number, number>[] = []
  /** Combinations of nodes without children, as a flat list of row node, column node and first group. */
  private leaves: number[] = []
  /** Number of groups that belong to leaves. The groups after them are totals. */
  private leafEnd = 0

  constructor(draft: PivotDraft) {
    const { rowFields = [], colFields = [] } = draft.table
    this.rows = new AxisNodes(rowFields.filter(field => field !== valuesField))
    this.columns = new AxisNodes(colFields.filter(field => field !== valuesField))
    this.measures = new Measures(draft)
  }

  /** Adds all records that pass the filters, without creating an object for each. */
  addRecords({ cache }: PivotDraft, itemFilters: RecordFilters['itemFilters']): void {
    const { rows, columns, aggregates } = this
    const measures = this.measures.list
    const rowItems = rows.fields.map(field => itemsOfRecords(cache, field))
    const columnItems = columns.fields.map(field => itemsOfRecords(cache, field))
    const filters = Array.from(itemFilters, ([field, shown]) => ({ shown, items: itemsOfRecords(cache, field) }))
    const count = cache.records?.columns ? cache.records.count : 0
    records: for (let record = 0; record < count; record++) {
      for (const { shown, items } of filters) if (items && shown[items[record]! - 1] !== 1) continue records
      const row = leafOf(rows, rowItems, record)
      const column = leafOf(columns, columnItems, record)
      if (row < 0 || column < 0) continue
      const group = this.groups[row]?.get(column) ?? this.addLeaf(row, column)
      for (let measure = 0; measure < measures.length; measure++) {
        const { values } = measures[measure]!
        if (values) aggregates.add(group + measure, values.kinds[record]!, values.numbers[record]!)
      }
    }
  }

  /** Returns a test for the position of a record: whether its items are in the tree, and no filter has removed them. */
  recordTest({ cache }: PivotDraft): (record: number) => boolean {
    const [findRow, findColumn] = [this.rows, this.columns].map(nodes => {
      const items = nodes.fields.map(field => itemsOfRecords(cache, field))
      return (record: number) => nodes.find(items.map(ofField => (ofField?.[record] ?? 0) - 1))
    })
    return record => {
      const [row, column] = [findRow!(record), findColumn!(record)]
      return row !== undefined && column !== undefined && this.groupAt(row, column) !== undefined
    }
  }

  /** Adds the groups of a combination of leaf nodes that has no records yet, and returns the first of them. */
  addLeaf(row: number, column: number): number {
    const group = this.addGroup(row, column)
    this.leaves.push(row, column, group)
    return group
  }

  private addGroup(row: number, column: number): number {
    const first = this.aggregates.size
    for (let i = 0; i < this.measures.list.length; i++) this.aggregates.create()
    ;(this.groups[row] ??= new Map()).set(column, first)
    return first
  }

  /** Returns the first group of a combination of nodes, or undefined if no record belongs to it. */
  groupAt(row: number, column: number): number | undefined {
    return this.groups[row]?.get(column)
  }

  /** Calculates the totals of all combinations from their leaves. Call it when all leaves are added. */
  complete(): void {
    this.leafEnd = this.aggregates.size
    this.sumUp()
  }

  private sumUp(): void {
    const { rows, columns, aggregates, measures } = this
    const merge = (from: number, to: number): void => {
      for (let measure = 0; measure < measures.list.length; measure++) aggregates.merge(from + measure, to + measure)
    }
    for (let row = rows.size - 1; row > 0; row--) {
      const parent = rows.parents[row]!
      for (const [column, group] of this.groups[row] ?? []) {
        merge(group, this.groupAt(parent, column) ?? this.addGroup(parent, column))
      }
    }
    for (let row = 0; row < this.groups.length; row++) {
      const ofRow = this.groups[row]
      for (let level = columns.depth; ofRow && level > 0; level--) {
        for (const [column, group] of ofRow) {
          if (columns.levels[column] !== level) continue
          const parent = columns.parents[column]!
          merge(group, ofRow.get(parent) ?? this.addGroup(row, parent))
        }
      }
    }
  }

  /**
   * Recalculates the totals after nodes were removed, without the records of these nodes. Nodes that have no records
   * left are removed too.
   */
  forgetRemoved(): void {
    const { rows, columns, leaves } = this
    const [shownRows, shownColumns] = [rows.shown(), columns.shown()]
    this.leaves = []
    this.groups = []
    this.aggregates.truncate(this.leafEnd)
    for (let at = 0; at < leaves.length; at += 3) {
      const [row, column, group] = [leaves[at]!, leaves[at + 1]!, leaves[at + 2]!]
      if (!shownRows[row] || !shownColumns[column]) continue
      this.leaves.push(row, column, group)
      ;(this.groups[row] ??= new Map()).set(column, group)
    }
    this.sumUp()
    for (let row = rows.size - 1; row > 0; row--) if (!this.groups[row]) rows.remove(row)
    const used = this.groups[0]
    for (let column = columns.size - 1; column > 0; column--) if (!used?.has(column)) columns.remove(column)
  }

  /**
   * Returns the value of a data field for a combination of nodes, or undefined if no record belongs to it. `code`
   * replaces the function of the data field.
   */
  valueAt(dataField: number, row: number, column: number, code?: DataFieldFunction): CellValue | undefined {
    const group = this.groupAt(row, column)
    if (group === undefined) return undefined
    const { measures, aggregates } = this
    const calculated = measures.calculate(dataField, measure =>
      aggregates.valueOf(group + measure, DataFieldFunction.sum),
    )
    const plainValue = (): CellValue =>
      aggregates.valueOf(group + measures.positionOf(dataField), code ?? measures.functionOf(dataField))
    return calculated ?? plainValue()
  }
}

/** Returns the node to which a record belongs, which is created if necessary, or -1 if the record lacks an item. */
function leafOf(nodes: AxisNodes, items: readonly (Uint32Array | undefined)[], record: number): number {
  let node = 0
  for (let level = 0; level < items.length; level++) {
    const item = (items[level]?.[record] ?? 0) - 1
    if (item < 0) return -1
    node = nodes.child(node, item) ?? nodes.addChild(node, item)
  }
  return node
}
