import type { ParsedFormula } from './formula-owner'

/**
 * The formulas of a workbook's cells, numbered from 1; 0 stands for none. A formula keeps its number for good, also when
 * no cell has it any more: undo names it.
 */
export class FormulaRegistry {
  private readonly formulas: ParsedFormula[] = []
  private readonly ids = new Map<ParsedFormula, number>()

  get(id: number): ParsedFormula | undefined {
    return this.formulas[id - 1]
  }

  /** The number of this very formula, which it gets now unless it has one. */
  add(formula: ParsedFormula): number {
    let id = this.ids.get(formula)
    if (id === undefined) this.ids.set(formula, (id = this.formulas.push(formula)))
    return id
  }
}
