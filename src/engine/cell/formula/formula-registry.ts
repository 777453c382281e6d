import type { ParsedFormula } from './formula-owner'

/**
 * The formulas of a workbook's cells, numbered from 1. The number 0 means no formula. A formula keeps its number even
 * if no cell has it any more, because undo refers to it.
 */
export class FormulaRegistry {
  private readonly formulas: ParsedFormula[] = []
  private readonly ids = new Map<ParsedFormula, number>()

  get(id: number): ParsedFormula | undefined {
    return this.formulas[id - 1]
  }

  /** Returns the number of the formula. A new formula gets the next one. */
  add(formula: ParsedFormula): number {
    let id = this.ids.get(formula)
    if (id === undefined) this.ids.set(formula, (id = this.formulas.push(formula)))
    return id
  }
}
