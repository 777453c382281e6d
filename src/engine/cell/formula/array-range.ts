import { CellRectangle } from '../model/cell-rectangle'
import { visitFormulaCells } from '../model/cells/formula-cells'
import type { DependencyGraph } from './calculation/dependency-graph'
import { recordFormula } from './changes/formula-repairs'
import type { ParsedFormula } from './parsed-formula'

/**
 * Shrinks the range of an array formula to the cells that still have it, and makes the first of them its base. If none
 * is left, the formula is unregistered.
 */
export function repairArrayRange(graph: DependencyGraph, formula: ParsedFormula): void {
  const { array, sheet } = formula
  if (!array) return
  let range: CellRectangle | undefined
  let base: CellRectangle | undefined
  visitFormulaCells(sheet, array.range, (other, row, column) => {
    if (other !== formula) return
    const cell = new CellRectangle(column, row)
    base ??= cell
    range = range?.union(cell) ?? cell
  })
  if (!range || !base) {
    graph.unregister(formula)
    return
  }
  const repaired = { range, base }
  if (range.isEqual(array.range) && base.isEqual(array.base)) return
  recordFormula(graph, formula, { holder: base })
  graph.changeFormula(formula, () => {
    formula.array = repaired
  })
  graph.markFormulaDirty(formula)
}
