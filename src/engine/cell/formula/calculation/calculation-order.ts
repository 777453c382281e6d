// Which formula is calculated when. A formula that reads another one which is still out of date waits for it; formulas
// that read themselves, over however many others, are settled together.

/** A cell with a formula that has to be calculated. */
export interface FormulaCell {
  readonly sheetId: string
  readonly row: number
  readonly column: number
}

export interface CellCalculation<Value> {
  /** Calculates the formula and stores nothing. Each cell with a formula that it reads goes through `update` first. */
  calculate(cell: FormulaCell): Value
  store(cell: FormulaCell, value: Value): void
  /** These read each other in a circle, and none of them has been stored. */
  settleCircle(cells: readonly FormulaCell[]): void
  getState(cell: FormulaCell): CellState
  setState(cell: FormulaCell, state: CellState): void
}

export const CellState = { UpToDate: 0, OutOfDate: 1, InWork: 2, InCircle: 3 } as const
export type CellState = (typeof CellState)[keyof typeof CellState]

/** How deep formulas are calculated inside of one another. A phone's stack is small. */
const maximumDepth = 64

interface Step {
  readonly cell: FormulaCell
  /** In the chain. */
  readonly place: number
  /** The place in the chain of the first cell that this one reads in a circle; Infinity when there is none. */
  circleStart: number
}

/** Finds steps by their cells: in a circle of thousands, each cell reads all others. */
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

/** No sheet has as many columns. */
const columnLimit = 2 ** 20
const cellNumber = ({ row, column }: FormulaCell): number => row * columnLimit + column

export class CalculationOrder<Value> {
  private readonly calculation: CellCalculation<Value>
  /** Each cell waits for the next one. Those in front of `depthStart` were given up and will be calculated anew. */
  private readonly chain: Step[] = []
  private depthStart = 0
  /** Where calculations went too deep: this cell comes first, then those that were given up. */
  private deepest: FormulaCell | undefined
  /** Cells of circles that are not settled yet. */
  private circling: Step[] = []
  /** Steps of the chain, up to `indexedCount`, and those of `circling`. Only circles ask for the others. */
  private readonly steps = new StepTable()
  private indexedCount = 0
  private isSettling = false
  /** How many circles are being settled, one inside the other. */
  private settling = 0

  constructor(calculation: CellCalculation<Value>) {
    this.calculation = calculation
  }

  /** What is being calculated will be thrown away, because another cell has to come first. */
  get isGivingUp(): boolean {
    return this.deepest !== undefined
  }

  /** What the running calculation has read so far will not change any more: it hangs on no circle, and is not given up. */
  get readsFinalValues(): boolean {
    return (
      this.deepest === undefined && this.settling === 0 && (this.chain.at(-1)?.circleStart ?? Infinity) === Infinity
    )
  }

  /** Calculates the cell if it is out of date. */
  run(cell: FormulaCell): void {
    const { calculation, chain, depthStart, isSettling } = this
    if (calculation.getState(cell) !== CellState.OutOfDate) return
    const firstPlace = chain.length
    // Where the cells begin in the chain that were given up for a deeper one.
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
          const place = givenUp.pop()
          next = place === undefined ? undefined : chain[place]!.cell
          if (place !== undefined) this.dropSteps(place)
        }
      }
    } finally {
      this.deepest = undefined
      this.dropSteps(firstPlace)
      this.depthStart = depthStart
      this.isSettling = isSettling
    }
  }

  /** To be called before the value of a cell with a formula is read. */
  update(cell: FormulaCell): void {
    // What is given up reads on until it ends, and its result is thrown away.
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
    const start = state === CellState.InWork ? step.place : step.circleStart
    const reader = chain.at(-1)
    if (reader) reader.circleStart = Math.min(reader.circleStart, start)
  }

  private stepOf(cell: FormulaCell): Step {
    const { chain, steps } = this
    while (this.indexedCount < chain.length) steps.add(chain[this.indexedCount++]!)
    return steps.get(cell)!
  }

  /** Answers the cell that has to be calculated first when this one had to be given up. */
  private calculate(cell: FormulaCell): FormulaCell | undefined {
    const { calculation, chain } = this
    const place = chain.length
    const step: Step = { cell, place, circleStart: Infinity }
    chain.push(step)
    calculation.setState(cell, CellState.InWork)
    const value = calculation.calculate(cell)
    if (this.deepest) return this.deepest
    chain.pop()
    const isIndexed = place < this.indexedCount
    if (isIndexed) this.indexedCount = place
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
    if (step.circleStart >= place) this.settle(place)
    else if (reader) reader.circleStart = Math.min(reader.circleStart, step.circleStart)
    return undefined
  }

  /** The circles that begin at this place of the chain are complete. */
  private settle(place: number): void {
    const { calculation, isSettling } = this
    const complete: FormulaCell[] = []
    this.circling = this.circling.filter(step => {
      if (step.circleStart < place) return true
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
