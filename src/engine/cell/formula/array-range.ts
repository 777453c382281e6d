import { CellRectangle } from '../model/cell-rectangle'
import { visitFormulaCells } from '../model/cells/formula-cells'
import type { DependencyGraph } from './dependency-graph'
import { recordFormula } from './formula-repairs'
import type { ParsedFormula } from './parsed-formula'

/** Gives the array formula the smallest range around the cells that still have it; without any it does not listen any more. */
export function repairArrayRange(graph: DependencyGraph, formula: ParsedFormula): void {
  const { array, sheet } = formula
  if (!array) return
  let range: CellRectangle | undefined
  visitFormulaCells(sheet, array.range, (other, row, column) => {
    if (other !== formula) return
    const cell = new CellRectangle(column, row)
    range = range?.union(cell) ?? cell
  })
  if (!range) graph.unregister(formula)
  else if (!range.isEqual(array.range)) setArrayRange(graph, formula, range)
}

/** Nothing happens when the formula has this range already. Its text stays written for the same cell. */
export function setArrayRange(graph: DependencyGraph, formula: ParsedFormula, range: CellRectangle): void {
  if (formula.array?.range.isEqual(range)) return
  recordFormula(graph, formula)
  graph.changeFormula(formula, () => {
    formula.array = { range, base: new CellRectangle(range.c1, range.r1) }
  })
}
