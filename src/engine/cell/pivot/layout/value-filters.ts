/** Filters the items of a pivot field by their totals, such as the ten largest or all above a number. */
import { CellValueType } from '../../model/cells/cell-access'
import { CellValue } from '../../model/cells/cell-value'
import { TopFilter } from '../../model/filters/top-filter'
import type { PivotDraft } from '../pivot-draft'
import { PivotFilterType } from '../table/pivot-codes'
import type { PivotFilter } from '../table/pivot-table'
import type { AggregationTree } from './aggregation-tree'
import type { AxisNodes } from './axis-nodes'
import { conditionsOf, FilterProbe } from './record-filters'

/** Removes the nodes that don't pass the filter. Totals are recalculated without them. */
export function applyValueFilter(draft: PivotDraft, tree: AggregationTree, filter: Readonly<PivotFilter>): void {
  const { fld = -1 } = filter
  const areRows = tree.rows.fields.includes(fld)
  const nodes = areRows ? tree.rows : tree.columns
  const level = nodes.fields.indexOf(fld)
  if (level < 0 || !conditionsOf(filter)) return
  let hasRemoved = false
  // The list still contains nodes that an earlier filter has removed.
  const shown = nodes.shown()
  for (let node = 0; node < nodes.size; node++) {
    if (nodes.levels[node] !== level || !shown[node]) continue
    for (const child of rejected(draft, tree, filter, nodes, node, areRows)) {
      nodes.remove(child)
      hasRemoved = true
    }
  }
  if (hasRemoved) tree.forgetRemoved()
}

function rejected(
  { sheet }: PivotDraft,
  tree: AggregationTree,
  filter: Readonly<PivotFilter>,
  nodes: AxisNodes,
  parent: number,
  areRows: boolean,
): readonly number[] {
  const { iMeasureFld = 0, type } = filter
  const members = Array.from(nodes.childrenOf(parent).values(), node => {
    const value = tree.valueAt(iMeasureFld, areRows ? node : 0, areRows ? 0 : node)
    const isMissing = !value || value.type === CellValueType.Empty
    return { node, value: isMissing ? CellValue.number(0) : value }
  }).filter(({ value }) => value.type === CellValueType.Number)
  const conditions = conditionsOf(filter)!
  if (conditions.top10 && type === PivotFilterType.sum) {
    const keptNodes = reachingSum(members, conditions.top10)
    return members.flatMap(({ node }) => (keptNodes.has(node) ? [] : node))
  }
  const numbers = members.map(({ value }) => value.number ?? 0)
  const test = conditions.withLimitsOf(numbers).createTest(sheet.workbook.theme)
  const probe = new FilterProbe(sheet)
  return members.flatMap(({ node, value }) => (probe.passes(test, value) ? [] : node))
}

/** Selects members, beginning with the largest or smallest, until their sum reaches the value of the filter. */
function reachingSum(
  members: readonly { readonly node: number; readonly value: CellValue }[],
  { top = true, val = 0 }: Readonly<TopFilter>,
): ReadonlySet<number> {
  const numberOf = ({ value }: { readonly value: CellValue }): number => value.number ?? 0
  const sorted = members.toSorted((a, b) => (top ? numberOf(b) - numberOf(a) : numberOf(a) - numberOf(b)))
  const keptNodes = new Set<number>()
  let sum = 0
  for (const member of sorted) {
    if (sum >= val) break
    sum += numberOf(member)
    keptNodes.add(member.node)
  }
  return keptNodes
}
