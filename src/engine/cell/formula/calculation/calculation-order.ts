// Determines the order in which formulas are calculated. A formula that reads another one which is still out of date
// waits for it. Formulas that read themselves, directly or through others, are settled together.

/** A cell with a formula that has to be calculated. */
export interface FormulaCell {
  readonly sheetId: string
  readonly row: number
  readonly column: number
}

export interface CellCalculation<Value> {
  /**
   * Calculates the formula without storing the result. Each cell with a formula must be passed to
   * `CalculationOrder.update` before it is read.
   */
  calculate(cell: FormulaCell): Value
  store(cell: FormulaCell, value: Value): void
  /** Settles cells that read each other in a circle. None of them has been stored yet. */
  settleCircle(cells: readonly FormulaCell[]): void
  getState(cell: FormulaCell): CellState
  setState(cell: FormulaCell, state: CellState): void
}

export const CellState = { UpToDate: 0, OutOfDate: 1, InWork: 2, InCircle: 3 } as const
export type CellState = (typeof CellState)[keyof typeof CellState]

/** Maximum number of nested formula calculations. It is limited because a phone's stack is small. */
const maximumDepth = 64

/** A cell that is being calculated or belongs to a circle that isn't settled yet. */
interface Step {
  readonly cell: FormulaCell
  /** Position in the chain. */
  readonly chainIndex: number
  /** Position in the chain of the first cell that this one reads in a circle, or Infinity if there is none. */
  circleStart: number
}

/** Finds steps by their cells. This must be fast, because in a circle of thousands each cell can read all others. */
class StepTable {
  private readonly sheets = new Map<string, Map<number, Step>>()

  get(cell: FormulaCell): Step | undefined {
    return this.sheets.get(cell.sheetId)?.get(cellNumber(cell))
  }

  add(step: Step): void {
    const { sheetId } = step.cell
    let steps = this.sheets.get(sheetId)
    if (!steps) this.sheets.set(sheetId, (steps = new Map()))
    steps.set(cellNumber(step.cell), step)
  }

  remove({ cell }: Step): void {
    this.sheets.get(cell.sheetId)?.delete(cellNumber(cell))
  }
}

/** A number that is larger than the column count of any sheet. */
const columnLimit = 2 ** 20
const cellNumber = ({ row, column }: FormulaCell): number => row * columnLimit + column

export class CalculationOrder<Value> {
  private readonly calculation: CellCalculation<Value>
  /**
   * Cells that are being calculated. Each waits for the next one. Those before `depthStart` were given up and will be
   * calculated again.
   */
  private readonly chain: Step[] = []
  private depthStart = 0
  /**
   * Cell that must be calculated first, because nested calculations went too deep. The calculations that were given up
   * follow it.
   */
  private deepest: FormulaCell | undefined
  /** Cells of circles that are not settled yet. */
  private circling: Step[] = []
  /**
   * Finds the first `indexedCount` steps of the chain and those of `circling`. Further steps are only added when a
   * circle needs them.
   */
  private readonly steps = new StepTable()
  private indexedCount = 0
  private isSettling = false
  /** Number of circles that are being settled, one inside the other. */
  private settling = 0

  constructor(calculation: CellCalculation<Value>) {
    this.calculation = calculation
  }

  /** Whether the running calculations will be discarded because another cell must be calculated first. */
  get isGivingUp(): boolean {
    return this.deepest !== undefined
  }

  /**
   * Whether the values that the running calculation has read so far are final. They aren't if it depends on a circle or
   * is being given up.
   */
  get readsFinalValues(): boolean {
    return (
      this.deepest === undefined && this.settling === 0 && (this.chain.at(-1)?.circleStart ?? Infinity) === Infinity
    )
  }

  /** Calculates the cell if it is out of date. */
  run(cell: FormulaCell): void {
    const { calculation, chain, depthStart, isSettling } = this
    if (calculation.getState(cell) !== CellState.OutOfDate) return
    const firstIndex = chain.length
    // Positions in the chain of the first cells whose calculations were given up for a deeper cell.
    const givenUp: number[] = []
    this.isSettling = false
    try {
      let next: FormulaCell | undefined = cell
      while (next) {
        this.depthStart = chain.length
        const deeper = this.calculate(next)
        if (deeper) {
          givenUp.push(this.depthStart)
          this.deepest = undefined
          next = deeper
        } else {
          const chainIndex = givenUp.pop()
          next = chainIndex === undefined ? undefined : chain[chainIndex]!.cell
          if (chainIndex !== undefined) this.dropSteps(chainIndex)
        }
      }
    } finally {
      this.deepest = undefined
      this.dropSteps(firstIndex)
      this.depthStart = depthStart
      this.isSettling = isSettling
    }
  }

  /** Brings a cell with a formula up to date. Call it before reading the value. */
  update(cell: FormulaCell): void {
    // A calculation that was given up continues until its end. Its result is discarded.
    if (this.deepest) return
    const { calculation, chain } = this
    const state = calculation.getState(cell)
    if (state === CellState.UpToDate) return
    if (state === CellState.OutOfDate) {
      if (chain.length === 0 || this.isSettling) this.run(cell)
      else if (chain.length - this.depthStart >= maximumDepth) this.deepest = cell
      else this.calculate(cell)
      return
    }
    const step = this.stepOf(cell)
    const start = state === CellState.InWork ? step.chainIndex : step.circleStart
    const reader = chain.at(-1)
    if (reader) reader.circleStart = Math.min(reader.circleStart, start)
  }

  private stepOf(cell: FormulaCell): Step {
    const { chain, steps } = this
    while (this.indexedCount < chain.length) steps.add(chain[this.indexedCount++]!)
    return steps.get(cell)!
  }

  /** Calculates a cell. If this had to be given up, it returns the cell that must be calculated first. */
  private calculate(cell: FormulaCell): FormulaCell | undefined {
    const { calculation, chain } = this
    const chainIndex = chain.length
    const step: Step = { cell, chainIndex, circleStart: Infinity }
    chain.push(step)
    calculation.setState(cell, CellState.InWork)
    const value = calculation.calculate(cell)
    if (this.deepest) return this.deepest
    chain.pop()
    const isIndexed = chainIndex < this.indexedCount
    if (isIndexed) this.indexedCount = chainIndex
    if (step.circleStart === Infinity) {
      if (isIndexed) this.steps.remove(step)
      calculation.setState(cell, CellState.UpToDate)
      calculation.store(cell, value)
      return undefined
    }
    calculation.setState(cell, CellState.InCircle)
    if (!isIndexed) this.steps.add(step)
    this.circling.push(step)
    const reader = chain.at(-1)
    if (step.circleStart >= chainIndex) this.settle(chainIndex)
    else if (reader) reader.circleStart = Math.min(reader.circleStart, step.circleStart)
    return undefined
  }

  /** Settles the circles that begin at this position in the chain. They are complete now. */
  private settle(chainIndex: number): void {
    const { calculation, isSettling } = this
    const complete: FormulaCell[] = []
    this.circling = this.circling.filter(step => {
      if (step.circleStart < chainIndex) return true
      this.steps.remove(step)
      complete.push(step.cell)
      return false
    })
    for (const cell of complete) calculation.setState(cell, CellState.UpToDate)
    this.isSettling = true
    this.settling++
    try {
      calculation.settleCircle(complete)
    } finally {
      this.settling--
      this.isSettling = isSettling
    }
  }

  private dropSteps(from: number): void {
    this.indexedCount = Math.min(this.indexedCount, from)
    for (const step of this.chain.splice(from)) {
      const { cell } = step
      if (this.steps.get(cell) === step) this.steps.remove(step)
      if (this.calculation.getState(cell) === CellState.InWork) this.calculation.setState(cell, CellState.OutOfDate)
    }
  }
}
