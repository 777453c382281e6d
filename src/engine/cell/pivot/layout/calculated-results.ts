/** Adds calculated items to the aggregation tree and calculates their formulas. */
import { errorValue, errorKindOfText, errorKinds } from '../../formula/error-value'
import type { ValueOperand } from '../../formula/value-operands'
import { NumberOperand } from '../../formula/value-operands'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import type { CellValue } from '../../model/cells/cell-value'
import { findCalculatedItem, type PathPart } from '../cache/calculated-items'
import { ItemFormula, type ItemName } from '../cache/item-formula'
import type { CalculatedItem, PivotCacheDefinition } from '../cache/pivot-cache'
import type { PivotDraft } from '../pivot-draft'
import { textOfValue } from '../table/item-texts'
import { valuesFieldOfAreas } from '../table/pivot-codes'
import { ValueKind } from './aggregate'
import type { AggregationTree } from './aggregation-tree'
import type { AxisNodes } from './axis-nodes'
import { operandOf, valueOfOperand } from './operands'
import type { RecordFilters } from './record-filters'

/** Largest number of nodes on an axis, because no sheet has room for more. */
const mostNodes = lastSheetRow + 1
/** Largest number of combinations for which formulas are calculated. */
const mostLeaves = 4 * (lastSheetColumn + 1) * 100

/** Returns the calculated items of a field, including hidden ones. */
function calculatedItemsOf({ cacheFields }: Readonly<PivotCacheDefinition>, field: number): readonly number[] {
  const items = cacheFields?.[field]?.sharedItems?.items
  return Array.from({ length: items?.size ?? 0 }, (_, item) => item).filter(item => items?.get(item).attributes?.f)
}

export const hasCalculatedItems = (cache: Readonly<PivotCacheDefinition>, field: number): boolean =>
  cache.calculatedItems !== undefined && calculatedItemsOf(cache, field).length > 0

/**
 * Adds a child for each calculated item to every node. Below a calculated item, also adds all items that occur
 * elsewhere on that level. Returns these nodes.
 */
function addCalculatedNodes({ cache }: PivotDraft, nodes: AxisNodes): ReadonlySet<number> {
  const calculated = new Set<number>()
  const met = nodes.fields.map(() => new Set<number>())
  for (let node = 1; node < nodes.size; node++) met[nodes.levels[node]! - 1]!.add(nodes.items[node]!)
  const items = nodes.fields.map(field => calculatedItemsOf(cache, field))
  for (let node = 0; node < nodes.size && nodes.size < mostNodes; node++) {
    const level = nodes.levels[node]!
    if (level === nodes.depth) continue
    const children = [...(calculated.has(node) ? met[level]! : []), ...items[level]!]
    for (const item of children) calculated.add(nodes.addChild(node, item))
  }
  return calculated
}

/** Adds all calculated items with their results. Call it after the records were added and before `tree.complete()`. */
export function addCalculatedItems(draft: PivotDraft, tree: AggregationTree, filters: RecordFilters): void {
  const { rows, columns } = tree
  const rowSet = addCalculatedNodes(draft, rows)
  const columnSet = addCalculatedNodes(draft, columns)
  if (rowSet.size + columnSet.size === 0) return
  const leavesOf = (nodes: AxisNodes): number[] =>
    nodes.levels.flatMap((level, node) => (level === nodes.depth ? [node] : []))
  const [rowLeaves, columnLeaves] = [leavesOf(rows), leavesOf(columns)]
  if (rowLeaves.length * columnLeaves.length > mostLeaves) return
  const results = new CalculatedResults(draft, tree)
  for (const row of rowLeaves) {
    for (const column of columnLeaves) {
      if (rowSet.has(row) || columnSet.has(column)) results.add(row, column)
    }
  }
  results.calculateAll()
  markCalculated(rows, rowSet, filters)
  markCalculated(columns, columnSet, filters)
}

/** Marks the items of the nodes as having data, unless they occur only inside hidden items. */
function markCalculated(
  nodes: AxisNodes,
  calculated: ReadonlySet<number>,
  { itemFilters, marks }: RecordFilters,
): void {
  const fieldOf = (node: number): number => nodes.fields[nodes.levels[node]! - 1]!
  const isShown = (node: number): boolean =>
    node === 0 || (itemFilters.get(fieldOf(node))?.[nodes.items[node]!] !== 0 && isShown(nodes.parents[node]!))
  for (const node of calculated) {
    const mark = marks[fieldOf(node)]
    if (mark && isShown(nodes.parents[node]!)) mark[nodes.items[node]!] = 1
  }
}

interface PendingCell {
  readonly row: number
  readonly column: number
  isBegun: boolean
}

class CalculatedResults {
  private readonly draft: PivotDraft
  private readonly tree: AggregationTree
  /** Combinations that aren't calculated yet, by their first group. */
  private readonly pending = new Map<number, PendingCell>()
  private readonly formulas = new Map<Readonly<CalculatedItem>, ItemFormula>()
  /** Shared items by their upper-case texts, for each field. */
  private readonly names = new Map<number, ReadonlyMap<string, number>>()

  constructor(draft: PivotDraft, tree: AggregationTree) {
    this.draft = draft
    this.tree = tree
  }

  add(row: number, column: number): void {
    this.pending.set(this.tree.addLeaf(row, column), { row, column, isBegun: false })
  }

  calculateAll(): void {
    for (const group of [...this.pending.keys()]) this.calculate(group)
  }

  private calculate(group: number): void {
    const cell = this.pending.get(group)
    if (!cell || cell.isBegun) return
    cell.isBegun = true
    const { rows, columns, measures, aggregates } = this.tree
    const path: PathPart[] = [
      ...rows.path(cell.row).map((item, level) => ({ field: rows.fields[level]!, item })),
      ...columns.path(cell.column).map((item, level) => ({ field: columns.fields[level]!, item })),
    ]
    const hasSeveral = (this.draft.table.dataFields?.length ?? 0) > 1
    measures.list.forEach(({ dataField }, measure) => {
      const ofValues = hasSeveral && dataField !== undefined ? [{ field: valuesFieldOfAreas, item: dataField }] : []
      const item = findCalculatedItem(this.draft.cache, [...path, ...ofValues])
      if (!item) return
      let formula = this.formulas.get(item)
      if (!formula) this.formulas.set(item, (formula = new ItemFormula(item.formula ?? '', this.draft.sheet)))
      const result = valueOfOperand(formula.calculate(name => this.neighbour(item, name, path, measure)))
      aggregates.add(group + measure, ...kindOf(result))
    })
    this.pending.delete(group)
  }

  /** Returns the value of the combination in which the item called `name` replaces the item of the same field. */
  private neighbour(
    { pivotArea }: Readonly<CalculatedItem>,
    { field: fieldName, name }: ItemName,
    path: readonly PathPart[],
    measure: number,
  ): ValueOperand {
    const { cacheFields = [] } = this.draft.cache
    const named = fieldName?.toUpperCase()
    const areaFields = pivotArea?.references?.map(({ field }) => field) ?? []
    const fields = path.map(part => part.field)
    const candidates =
      named === undefined
        ? [
            ...fields.filter(field => areaFields.includes(field)),
            ...fields.filter(field => !areaFields.includes(field)),
          ]
        : fields.filter(field => cacheFields[field]?.name?.toUpperCase() === named)
    const field = candidates.find(each => this.itemsOf(each).has(name.toUpperCase()))
    if (field === undefined) return errorValue('name')
    const item = this.itemsOf(field).get(name.toUpperCase())!
    const { rows, columns, aggregates } = this.tree
    const items = path.map(part => (part.field === field ? item : part.item))
    const row = rows.find(items.slice(0, rows.depth))
    const column = columns.find(items.slice(rows.depth))
    const group = row === undefined || column === undefined ? undefined : this.tree.groupAt(row, column)
    if (group === undefined) return new NumberOperand(0)
    if (this.pending.get(group)?.isBegun) return errorValue('ref')
    this.calculate(group)
    const value = aggregates.valueOf(group + measure, this.tree.measures.list[measure]!.subtotal)
    return value.type === CellValueType.Empty ? new NumberOperand(0) : operandOf(value)
  }

  private itemsOf(fieldIndex: number): ReadonlyMap<string, number> {
    let known = this.names.get(fieldIndex)
    if (!known) {
      const field = this.draft.cache.cacheFields?.[fieldIndex]
      const items = field?.items
      const texts = Array.from({ length: items?.size ?? 0 }, (_, item): [string, number] => [
        textOfValue(items!.get(item), field?.numFmt).toUpperCase(),
        item,
      ])
      this.names.set(fieldIndex, (known = new Map(texts)))
    }
    return known
  }
}

function kindOf({ type, number = 0, text = '' }: CellValue): [kind: number, number: number] {
  if (type === CellValueType.Number) return [ValueKind.Number, number]
  if (type === CellValueType.Error) return [ValueKind.firstError + errorKinds.indexOf(errorKindOfText(text)), 0]
  return [type === CellValueType.Empty ? ValueKind.Blank : ValueKind.Other, 0]
}
