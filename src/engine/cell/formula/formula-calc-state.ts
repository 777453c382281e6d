/** Tests that lead from formula to formula share this guard, because a phone's stack is small. */
export class FormulaCalcState {
  private depth = 0
  private readonly maximumDepth: number

  constructor(maximumDepth: number) {
    this.maximumDepth = maximumDepth
  }

  /** Runs one level deeper; too deep it runs nothing and answers the neutral value. */
  runDeeper<Result>(run: () => Result, neutral: Result): Result {
    if (this.depth >= this.maximumDepth) return neutral
    this.depth++
    try {
      return run()
    } finally {
      this.depth--
    }
  }
}

export const formulaCalcState = new FormulaCalcState(64)
