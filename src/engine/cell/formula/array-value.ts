import { errorValue } from './error-value'
import { type Matrix, OperandType } from './operand-types'
import type { ValueOperand } from './value-operands'

/**
 * Rows of values. An array that was made from whole columns, or calculated with them, stores no million rows: its last
 * stored row stands for all rows below it, and the last stored column for all columns to the right. Arrays never change.
 */
export class ArrayValue {
  readonly type = OperandType.Array
  readonly format = undefined
  readonly rowCount: number
  readonly columnCount: number
  private readonly rows: Matrix

  /** All rows have the same length and at least one element; the size is not below that of the rows. */
  constructor(rows: Matrix, rowCount = rows.length, columnCount = rows[0]?.length ?? 0) {
    this.rows = rows
    this.rowCount = rowCount
    this.columnCount = columnCount
  }

  static of(rowCount: number, columnCount: number, element: (row: number, column: number) => ValueOperand): ArrayValue {
    return new ArrayValue(makeRows(rowCount, columnCount, element))
  }

  /** How many rows and columns are stored, those that stand for others included. */
  get storedRowCount(): number {
    return this.rows.length
  }

  get storedColumnCount(): number {
    return this.rows[0]?.length ?? 0
  }

  /** Undefined outside the array. */
  getElement(row: number, column: number): ValueOperand | undefined {
    if (row >= this.rowCount || column >= this.columnCount) return undefined
    const { rows } = this
    const stored = rows[row < rows.length ? row : rows.length - 1]
    return stored?.[column < stored.length ? column : stored.length - 1]
  }

  /** The elements of the stored part, without what stands for others unless there is nothing else. */
  getMatrix(): Matrix {
    const { rows, storedColumnCount: width } = this
    const height = rows.length < this.rowCount ? Math.max(rows.length - 1, 1) : rows.length
    const isNarrower = width < this.columnCount && width > 1
    if (height === rows.length && !isNarrower) return rows
    return rows.slice(0, height).map(row => (isNarrower ? row.slice(0, -1) : row))
  }

  /**
   * Visits each stored element, row by row, with the number of positions that it stands for; sums over whole columns need
   * it. A result ends the walk.
   */
  visitElements<Result>(
    visit: (element: ValueOperand, count: number, row: number, column: number) => Result | undefined,
  ): Result | undefined {
    const { rows, rowCount, columnCount } = this
    for (const [r, row] of rows.entries()) {
      const rowsLike = r === rows.length - 1 ? rowCount - r : 1
      for (const [c, element] of row.entries()) {
        const columnsLike = c === row.length - 1 ? columnCount - c : 1
        const result = visit(element, rowsLike * columnsLike, r, c)
        if (result !== undefined) return result
      }
    }
    return undefined
  }

  /** An array of the same size. */
  map(convert: (element: ValueOperand, row: number, column: number) => ValueOperand): ArrayValue {
    const rows = this.rows.map((row, r) => row.map((element, c) => convert(element, r, c)))
    return new ArrayValue(rows, this.rowCount, this.columnCount)
  }

  toNumber(): ArrayValue {
    return this.map(element => element.toNumber())
  }

  toText(): ArrayValue {
    return this.map(element => element.toText())
  }

  toBool(): ArrayValue {
    return this.map(element => element.toBool())
  }
}

function makeRows(
  rowCount: number,
  columnCount: number,
  element: (row: number, column: number) => ValueOperand,
): ValueOperand[][] {
  return Array.from({ length: rowCount }, (_row, row) =>
    Array.from({ length: columnCount }, (_column, column) => element(row, column)),
  )
}

/** Counts how often something was calculated element by element: a formula that does so is an array formula. */
export const arrayWork = { count: 0 }

/**
 * Calculates an array of the size out of others: a single row or column counts for all rows or columns, and where an array
 * is too short its elements are the error "#N/A". What lies behind the stored parts is calculated once.
 */
export function combineArrays(
  sources: readonly ArrayValue[],
  { rowCount, columnCount }: Pick<ArrayValue, 'rowCount' | 'columnCount'>,
  combine: (elements: readonly ValueOperand[]) => ValueOperand,
): ArrayValue {
  arrayWork.count++
  const storedRows = sources.map(source => countDifferent(source.rowCount, source.storedRowCount, rowCount))
  const storedColumns = sources.map(source => countDifferent(source.columnCount, source.storedColumnCount, columnCount))
  const rows = makeRows(Math.max(1, ...storedRows), Math.max(1, ...storedColumns), (row, column) =>
    combine(
      sources.map(
        source =>
          source.getElement(source.rowCount === 1 ? 0 : row, source.columnCount === 1 ? 0 : column) ?? errorValue('na'),
      ),
    ),
  )
  return new ArrayValue(rows, rowCount, columnCount)
}

/** How many lines of a result have to be calculated for the sake of one source; the last of them stands for the rest. */
function countDifferent(count: number, stored: number, wanted: number): number {
  if (count === 1) return 1
  return count < wanted ? count + 1 : Math.min(stored, wanted)
}
