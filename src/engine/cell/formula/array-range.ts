import { CellRectangle } from '../model/cell-rectangle'
import { visitFormulaCells } from '../model/cells/formula-cells'
import type { DependencyGraph } from './dependency-graph'
import { recordFormula } from './formula-repairs'
import type { ParsedFormula } from './parsed-formula'

/**
 * Gives the array formula the smallest range around the cells that still have it, one of which it is calculated for; without
 * any it does not listen any more.
 */
export function repairArrayRange(graph: DependencyGraph, formula: ParsedFormula): void {
  const { array, sheet } = formula
  if (!array) return
  const cells: CellRectangle[] = []
  visitFormulaCells(sheet, array.range, (other, row, column) => {
    if (other === formula) cells.push(new CellRectangle(column, row))
  })
  const [first] = cells
  if (!first) {
    graph.unregister(formula)
    return
  }
  const range = cells.reduce((all, cell) => all.union(cell))
  const base = cells.find(cell => cell.isEqual(array.base)) ?? first
  if (range.isEqual(array.range) && base.isEqual(array.base)) return
  recordFormula(graph, formula)
  graph.changeFormula(formula, () => {
    formula.array = { range, base }
  })
  graph.markFormulaDirty(formula)
}
