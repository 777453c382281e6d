import type { ParsedFormula } from '../parsed-formula'

/** What a formula in the queue needs besides being parsed. */
interface Waiting {
  mustCalculate: boolean
  /** It listened when it came into the queue. One that does not any more is gone. */
  isListening: boolean
}

/** Formulas that came out of a file or from another user: they are parsed when all that they may name is there. */
export class ReparseQueue {
  private waiting = new Map<ParsedFormula, Waiting>()

  add(formula: ParsedFormula, { mustCalculate, isListening }: Readonly<Waiting>): void {
    const known = this.waiting.get(formula)
    this.waiting.set(formula, {
      mustCalculate: mustCalculate || known?.mustCalculate === true,
      isListening: isListening || known?.isListening === true,
    })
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
