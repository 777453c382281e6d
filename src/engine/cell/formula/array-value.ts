import { countStep, stopCalculation } from './calculation-budget'
import { type ErrorValue, errorValue } from './error-value'
import { type AreaOperand, OperandType, type RefOperand } from './operand-types'
import type { ValueOperand } from './value-operands'

/** An element of an array: a value, or a reference that hasn't been read yet. */
export type ArrayElement = ValueOperand | RefOperand | AreaOperand

type Rows<Element> = readonly (readonly Element[])[]

type ElementAt<Element> = (row: number, column: number) => Element

/**
 * An immutable array, usually of values. An array from whole columns doesn't store a million rows: its last stored row
 * is repeated for all rows below it, and the last stored column for all columns to the right.
 */
export class ArrayValue<Element extends ArrayElement = ValueOperand> {
  readonly type = OperandType.Array
  readonly format = undefined
  readonly rowCount: number
  readonly columnCount: number
  /** Undefined as long as nobody has needed all elements of a calculated array at once. */
  private rows: Rows<Element> | undefined
  /** Calculates an element. Undefined if the array was created with rows. */
  private elementAt: ElementAt<Element> | undefined

  /**
   * Creates an array. All rows must have the same length and at least one element, and the size must not be smaller
   * than `rows`.
   */
  constructor(rows: Rows<Element>, rowCount = rows.length, columnCount = rows[0]?.length ?? 0) {
    this.rows = rows
    this.rowCount = rowCount
    this.columnCount = columnCount
  }

  static of(rowCount: number, columnCount: number, element: ElementAt<ValueOperand>): ArrayValue {
    return new ArrayValue(makeRows(rowCount, columnCount, element))
  }

  /**
   * Returns an array whose elements are only calculated when they are read. `element` must always return the same for
   * the same position.
   */
  static calculated(rowCount: number, columnCount: number, element: ElementAt<ValueOperand>): ArrayValue {
    const array = new ArrayValue<ValueOperand>([], rowCount, columnCount)
    array.rows = undefined
    array.elementAt = element
    return array
  }

  /** Number of different rows, including a last one that is repeated. */
  get storedRowCount(): number {
    return this.rows?.length ?? this.rowCount
  }

  /** Number of different columns, including a last one that is repeated. */
  get storedColumnCount(): number {
    return this.rows ? (this.rows[0]?.length ?? 0) : this.columnCount
  }

  /** Returns an element, or undefined outside the array. */
  getElement(row: number, column: number): Element | undefined {
    if (row >= this.rowCount || column >= this.columnCount) return undefined
    const { rows } = this
    if (!rows) return this.elementAt?.(row, column)
    const stored = rows[row < rows.length ? row : rows.length - 1]
    return stored?.[column < stored.length ? column : stored.length - 1]
  }

  private allRows(): Rows<Element> {
    const { elementAt, rowCount, columnCount } = this
    return (this.rows ??= elementAt ? makeRows(rowCount, columnCount, elementAt) : [])
  }

  /** Returns the stored elements, without a last row or column that is repeated, unless it is the only one. */
  getMatrix(): Rows<Element> {
    const rows = this.allRows()
    const { storedColumnCount: width } = this
    const height = rows.length < this.rowCount ? Math.max(rows.length - 1, 1) : rows.length
    const isNarrower = width < this.columnCount && width > 1
    if (height === rows.length && !isNarrower) return rows
    return rows.slice(0, height).map(row => (isNarrower ? row.slice(0, -1) : row))
  }

  /**
   * Visits each stored element, row by row. `count` is the number of positions in the array that have this element,
   * which sums over whole columns need. Stops at the first result that is not undefined, and returns it.
   */
  visitElements<Result>(
    visit: (element: Element, count: number, row: number, column: number) => Result | undefined,
  ): Result | undefined {
    const { rowCount, columnCount, storedRowCount: height, storedColumnCount: width } = this
    for (let row = 0; row < height; row++) {
      const rowsLike = row === height - 1 ? rowCount - row : 1
      for (let column = 0; column < width; column++) {
        countStep()
        const columnsLike = column === width - 1 ? columnCount - column : 1
        const result = visit(this.getElement(row, column)!, rowsLike * columnsLike, row, column)
        if (result !== undefined) return result
      }
    }
    return undefined
  }

  /** Returns an array of the same size with converted elements. */
  map(convert: (element: Element, row: number, column: number) => ValueOperand): ArrayValue {
    const rows = this.allRows().map((row, r) =>
      row.map((element, c) => {
        countStep()
        return convert(element, r, c)
      }),
    )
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

/** Largest number of elements that an array stores: those of four whole columns. */
export const maximumElements = 2 ** 22

/** Creates the rows of an array. If there are too many elements or they take too long, the formula is stopped. */
function makeRows<Element>(rowCount: number, columnCount: number, element: ElementAt<Element>): Element[][] {
  if (rowCount * columnCount > maximumElements) stopCalculation()
  // With whole columns, this is much faster than `Array.from`.
  const rows = new Array<Element[]>(rowCount)
  for (let row = 0; row < rowCount; row++) {
    const elements = new Array<Element>(columnCount)
    for (let column = 0; column < columnCount; column++) {
      countStep()
      elements[column] = element(row, column)
    }
    rows[row] = elements
  }
  return rows
}

/** Number of calculations element by element so far. A formula that increases it is an array formula. */
export const arrayWork = { count: 0 }

/**
 * Calculates an array of the given size from others. A single row or column is repeated, and elements that are missing
 * in an array are the error "#N/A". Repeated parts are calculated only once.
 */
export function combineArrays<Source extends ArrayElement, Result extends ArrayElement>(
  sources: readonly ArrayValue<Source>[],
  { rowCount, columnCount }: Pick<ArrayValue, 'rowCount' | 'columnCount'>,
  combine: (elements: readonly (Source | ErrorValue)[]) => Result,
): ArrayValue<Result> {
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

/**
 * Returns how many rows or columns of a result must be calculated because of one source. The last one is repeated for
 * the rest.
 */
function countDifferent(count: number, stored: number, resultCount: number): number {
  if (count === 1) return 1
  return count < resultCount ? count + 1 : Math.min(stored, resultCount)
}
