import type { ParsedFormula } from '../parsed-formula'

/** What must happen to a queued formula after parsing. */
interface Waiting {
  mustCalculate: boolean
  /** Whether the formula was registered when it was queued. If it no longer is, it was removed. */
  isListening: boolean
}

/** Formulas from a file or another user. They are parsed when everything exists that they can refer to. */
export class ReparseQueue {
  private waiting = new Map<ParsedFormula, Waiting>()

  add(formula: ParsedFormula, { mustCalculate, isListening }: Readonly<Waiting>): void {
    const known = this.waiting.get(formula)
    this.waiting.set(formula, {
      mustCalculate: mustCalculate || known?.mustCalculate === true,
      isListening: isListening || known?.isListening === true,
    })
  }

  /** Calls `parse` for all queued formulas, including those that are queued during these calls. */
  flush(parse: (formula: ParsedFormula, waiting: Readonly<Waiting>) => void): void {
    while (this.waiting.size > 0) {
      const { waiting } = this
      this.waiting = new Map()
      for (const [formula, details] of waiting) parse(formula, details)
    }
  }
}
