/** A limit: the sum of coefficient × variable must not be greater than `limit`. */
export interface LimitRow {
  readonly coefficients: ArrayLike<number>
  readonly limit: number
}

/** Numbers up to this size count as 0, because they are rounding errors of differences. */
const tiny = 1e-16

/**
 * A linear plan, which is solved by exchanging a variable that is 0 for one that is not. Each row is a variable that
 * depends on the variables of the columns. Row 0 is the objective, which grows, and column 0 contains the values of the
 * rows. The plan's own variables have the first numbers. Each limit has a further variable, which is the distance of
 * its row from the limit and must not be negative.
 */
export class SimplexTableau {
  readonly matrix: readonly Float64Array[]
  /** The variable of each row, from index 1 on. */
  readonly rowLabels: number[]
  /** The variable of each column, from index 1 on. */
  readonly columnLabels: number[]
  /** The row of each variable, or -1 if it has none. */
  readonly rowOf: Int32Array
  /** The column of each variable, or -1 if it has none. */
  readonly columnOf: Int32Array
  hasFeasibleBasis: boolean | undefined
  isOptimal = false
  isUnbounded = false
  /**
   * Whether each choice takes the variable with the smallest number. This is slower, but can't repeat the same steps
   * forever.
   */
  takesSmallest = false
  private readonly planSize: number
  private readonly precision: number
  private readonly pivotHistory: string[] = []
  private readonly pivotPlaces = new Map<string, number[]>()

  constructor(objective: ArrayLike<number>, rows: readonly LimitRow[], precision: number) {
    const size = objective.length
    this.planSize = size
    this.precision = precision
    this.matrix = [{ coefficients: objective, limit: 0 }, ...rows].map(({ coefficients, limit }) => {
      const row = new Float64Array(size + 1)
      row[0] = limit
      row.set(Array.from(coefficients), 1)
      return row
    })
    this.columnLabels = [-1, ...Array.from({ length: size }, (_column, k) => k)]
    this.rowLabels = [-1, ...rows.map((_row, i) => size + i)]
    this.rowOf = new Int32Array(size + rows.length).fill(-1)
    this.columnOf = new Int32Array(size + rows.length).fill(-1)
    for (let c = 1; c <= size; c++) this.columnOf[c - 1] = c
    for (let r = 1; r <= rows.length; r++) this.rowOf[size + r - 1] = r
  }

  /**
   * Moves the plan's variables to rows, where they may also be negative. A variable without a limit stays in its
   * column. If the objective depends on it, the objective is unbounded.
   */
  bringInVariables(): void {
    for (let variable = 0; variable < this.planSize; variable++) {
      const column = this.columnOf[variable]!
      let largest = 0
      for (let r = 1; r < this.matrix.length; r++) {
        if (!this.isFree(this.rowLabels[r]!)) largest = Math.max(largest, Math.abs(this.matrix[r]![column]!))
      }
      // The search starts at the end, because limits of single variables come last and keep the matrix sparse.
      let row = this.matrix.length - 1
      while (row > 0 && !this.canLeave(row, column, largest)) row--
      if (row > 0 && largest > this.precision) this.pivotExchange(row, column)
    }
  }

  private canLeave(row: number, column: number, largest: number): boolean {
    return !this.isFree(this.rowLabels[row]!) && Math.abs(this.matrix[row]![column]!) >= largest * 1e-6
  }

  private isFree(variable: number): boolean {
    return variable < this.planSize
  }

  /**
   * Takes one step towards values that meet all limits. Returns true if there are no such values. `hasFeasibleBasis`
   * becomes true when they are found, and false when there are none.
   */
  feasibilityStep(): boolean {
    const { matrix, precision } = this
    let row = 0
    for (let r = 1; r < matrix.length; r++) {
      const value = matrix[r]![0]!
      if (this.isFree(this.rowLabels[r]!) || value >= -precision) continue
      const isBetter = this.takesSmallest ? this.rowLabels[r]! < this.rowLabels[row]! : value < matrix[row]![0]!
      if (row === 0 || isBetter) row = r
    }
    if (row === 0) {
      this.hasFeasibleBasis = true
      return false
    }
    let column = 0
    let largest = 0
    for (let c = 1; c < this.columnLabels.length; c++) {
      const entry = matrix[row]![c]!
      if (this.isFree(this.columnLabels[c]!) || entry >= -precision) continue
      const ratio = -matrix[0]![c]! / entry
      const isBetter = this.takesSmallest ? this.columnLabels[c]! < this.columnLabels[column]! : ratio > largest
      if (column === 0 || isBetter) [column, largest] = [c, ratio]
    }
    if (column === 0) {
      this.hasFeasibleBasis = false
      return true
    }
    this.exchangeAndRemember(row, column)
    return false
  }

  /** Takes one step towards a larger objective. Returns true if there is nothing more to do. */
  optimalityStep(): boolean {
    const { matrix, precision } = this
    const objective = matrix[0]!
    let column = 0
    for (let c = 1; c < objective.length; c++) {
      if (this.isFree(this.columnLabels[c]!)) {
        if (Math.abs(objective[c]!) <= precision) continue
        this.isUnbounded = true
        return true
      }
      if (objective[c]! <= precision) continue
      const isBetter = this.takesSmallest
        ? this.columnLabels[c]! < this.columnLabels[column]!
        : objective[c]! > objective[column]!
      if (column === 0 || isBetter) column = c
    }
    if (column === 0) {
      this.isOptimal = true
      return true
    }
    const row = this.leavingRow(column)
    if (row === 0) {
      this.isUnbounded = true
      return true
    }
    this.exchangeAndRemember(row, column)
    return false
  }

  /** Returns the row that is the first to reach 0 when the column's variable grows, or 0 if there is none. */
  private leavingRow(column: number): number {
    const { matrix, precision } = this
    let row = 0
    let smallest = Infinity
    for (let r = 1; r < matrix.length; r++) {
      const entry = matrix[r]![column]!
      if (this.isFree(this.rowLabels[r]!) || entry < precision) continue
      const value = matrix[r]![0]!
      const ratio = value < precision ? 0 : value / entry
      const isTie = this.takesSmallest && ratio === smallest && this.rowLabels[r]! < this.rowLabels[row]!
      if (ratio < smallest || isTie) [row, smallest] = [r, ratio]
    }
    return row
  }

  private exchangeAndRemember(row: number, column: number): void {
    const pair = `${this.rowLabels[row]},${this.columnLabels[column]}`
    const historyIndexes = this.pivotPlaces.get(pair)
    if (historyIndexes) historyIndexes.push(this.pivotHistory.length)
    else this.pivotPlaces.set(pair, [this.pivotHistory.length])
    this.pivotHistory.push(pair)
    if (!this.takesSmallest && this.detectCycle()) this.takesSmallest = true
    this.pivotExchange(row, column)
  }

  /** Whether the last exchanges repeat the ones before them. */
  private detectCycle(): boolean {
    const history = this.pivotHistory
    const last = history.length - 1
    return this.pivotPlaces.get(history[last]!)!.some(index => {
      const period = last - index
      if (period === 0 || index - period < -1) return false
      for (let i = 0; i < period; i++) if (history[last - i] !== history[index - i]) return false
      return true
    })
  }

  /** Swaps the variables of a row and a column. */
  pivotExchange(row: number, column: number): void {
    const { matrix, rowLabels, columnLabels } = this
    const [leaving, entering] = [rowLabels[row]!, columnLabels[column]!]
    rowLabels[row] = entering
    columnLabels[column] = leaving
    this.rowOf[entering] = row
    this.columnOf[entering] = -1
    this.rowOf[leaving] = -1
    this.columnOf[leaving] = column

    const pivotRow = matrix[row]!
    const pivot = pivotRow[column]!
    const filled: number[] = []
    for (let c = 0; c < pivotRow.length; c++) {
      if (Math.abs(pivotRow[c]!) <= tiny) pivotRow[c] = 0
      else {
        pivotRow[c]! /= pivot
        if (c !== column) filled.push(c)
      }
    }
    pivotRow[column] = 1 / pivot
    for (const [r, other] of matrix.entries()) {
      const factor = other[column]!
      if (r === row || Math.abs(factor) <= tiny) continue
      for (const c of filled) other[c]! -= factor * pivotRow[c]!
      other[column] = -factor / pivot
    }
  }

  /** Values of the plan's variables. */
  get values(): number[] {
    return Array.from({ length: this.planSize }, (_value, k) => {
      const row = this.rowOf[k]!
      return row < 0 ? 0 : this.matrix[row]![0]!
    })
  }
}
