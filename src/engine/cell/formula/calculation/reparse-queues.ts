import type { ParsedFormula } from '../parsed-formula'

/** What a formula in the queue needs besides being parsed. */
interface Waiting {
  mustCalculate: boolean
}

/** Formulas that came out of a file or from another user: they are parsed when all that they may name is there. */
export class ReparseQueue {
  private waiting = new Map<ParsedFormula, Waiting>()

  add(formula: ParsedFormula, { mustCalculate = false } = {}): void {
    const known = this.waiting.get(formula)
    if (known) known.mustCalculate ||= mustCalculate
    else this.waiting.set(formula, { mustCalculate })
  }

  remove(formula: ParsedFormula): void {
    this.waiting.delete(formula)
  }

  /** Parsing one formula may bring others into the queue. */
  flush(parse: (formula: ParsedFormula, waiting: Readonly<Waiting>) => void): void {
    while (this.waiting.size > 0) {
      const { waiting } = this
      this.waiting = new Map()
      for (const [formula, details] of waiting) parse(formula, details)
    }
  }
}
