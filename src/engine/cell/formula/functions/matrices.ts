/** Functions for products, determinants and inverses of matrices. */
import { type ErrorValue, errorValue } from '../error-value'
import { isArea, isCell } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { NumberOperand } from '../value-operands'
import { fitsArray, makeArray } from './array-results'
import { integer, numberOrError, operand, type PlainResult, scalarFunction } from './scalar-function'

/** Returns the numbers of the argument. An empty cell, a text or a boolean among them gives the #VALUE! error. */
function numbersOf(argument: Operand): number[][] | ErrorValue {
  // Callers recognize an error by Array.isArray. Otherwise they get new rows of equal length,
  // which they are free to change.
  if (argument.type === OperandType.Error) return argument
  if (isArea(argument) && argument.sheet !== argument.lastSheet) return errorValue('value')
  const source = isArea(argument) ? argument.toArrayValue() : argument
  if (source.type !== OperandType.Array) {
    // A single cell or value becomes a matrix of 1 by 1, under the same rule that only real
    // numbers count.
    const value = isCell(source) ? source.getValue() : source
    if (value.type === OperandType.Error) return value
    return value.type === OperandType.Number ? [[value.value]] : errorValue('value')
  }
  // The size is checked before the loops, so that a table that is too large is not walked through.
  if (!fitsArray(source.rowCount, source.columnCount)) return errorValue('value')
  const rows: number[][] = []
  for (let row = 0; row < source.rowCount; row++) {
    const numbers: number[] = []
    for (let column = 0; column < source.columnCount; column++) {
      const element = source.getElement(row, column)!
      if (element.type === OperandType.Error) return element
      if (element.type !== OperandType.Number) return errorValue('value')
      numbers.push(element.value)
    }
    rows.push(numbers)
  }
  return rows
}

/** Largest size of a square matrix. Larger ones would block the page for seconds. */
const maximumSquare = 512

/**
 * Brings a square matrix into triangular form by elimination. Any columns to the right of the square are changed in the
 * same way. Returns the determinant. If it is 0, elimination stops early.
 */
function eliminate(rows: number[][]): number {
  // The size is the number of rows and not their width, because `invert` passes rows that are
  // twice as wide.
  const size = rows.length
  let determinant = 1
  for (let step = 0; step < size; step++) {
    let pivot = step
    for (let row = step + 1; row < size; row++) {
      // Choosing the largest number of the column as the divisor keeps the factors at 1 or below,
      // which limits rounding errors.
      if (Math.abs(rows[row]![step]!) > Math.abs(rows[pivot]![step]!)) pivot = row
    }
    if (pivot !== step) {
      ;[rows[pivot], rows[step]] = [rows[step]!, rows[pivot]!]
      // Swapping two rows reverses the sign of the determinant.
      determinant = -determinant
    }
    const leading = rows[step]!
    const divisor = leading[step]!
    // The pivot is the largest number left in this column, so 0 means that the others are 0 too
    // and the matrix has no inverse.
    if (divisor === 0) return 0
    // The determinant is the product of the pivots. For the rows 1, 2 and 3, 4, the swap gives -1,
    // the pivots are 3 and 2/3, and the result is -2.
    determinant *= divisor
    for (let row = step + 1; row < size; row++) {
      const changed = rows[row]!
      const factor = changed[step]! / divisor
      if (factor === 0) continue
      // Columns before `step` are already eliminated and are not needed again. The loop runs to
      // the end of the row, so that it also changes the columns beside the square.
      for (let column = step; column < changed.length; column++) changed[column]! -= factor * leading[column]!
    }
  }
  return determinant
}

function determinantOf(argument: Operand): PlainResult {
  const rows = numbersOf(argument)
  if (!Array.isArray(rows)) return rows
  return rows.length === rows[0]!.length && rows.length <= maximumSquare ? eliminate(rows) : errorValue('value')
}

function invert(argument: Operand): PlainResult {
  const rows = numbersOf(argument)
  if (!Array.isArray(rows)) return rows
  const size = rows.length
  if (size !== rows[0]!.length || size > maximumSquare) return errorValue('value')
  // Appends the identity matrix to the right: the rows 1, 2 and 3, 4 become 1, 2, 1, 0 and 3, 4,
  // 0, 1.
  const extended = rows.map((row, index) => [...row, ...row.map((_value, column) => Number(column === index))])
  // This call also transforms `extended` in place. The loops below rely on its triangular form,
  // which is complete only if the result is not 0.
  if (eliminate(extended) === 0) return errorValue('num')
  // Solves from the last row upwards, because each row needs the finished results of the rows
  // below it. In the example, the last row gives 1.5 and -0.5, and from these the first row gets
  // -2 and 1.
  for (let step = size - 1; step >= 0; step--) {
    const row = extended[step]!
    for (let column = size; column < 2 * size; column++) {
      let value = row[column]!
      for (let below = step + 1; below < size; below++) value -= row[below]! * extended[below]![column]!
      row[column] = value / row[step]!
    }
  }
  return makeArray(size, size, (row, column) => numberOrError(extended[row]![size + column]!))
}

/** Largest number of single multiplications. More of them would block the page. */
const maximumProducts = 2 ** 28

function multiply(first: Operand, second: Operand): PlainResult {
  const left = numbersOf(first)
  if (!Array.isArray(left)) return left
  const right = numbersOf(second)
  if (!Array.isArray(right)) return right
  const count = right.length
  // The left matrix needs as many columns as the right one has rows. Two matrices of 512 by 512
  // need 2 ** 27 multiplications and pass, while two of 1000 by 1000 are refused.
  if (left[0]!.length !== count || left.length * count * right[0]!.length > maximumProducts) return errorValue('value')
  return makeArray(left.length, right[0]!.length, (row, column) => {
    let sum = 0
    for (let i = 0; i < count; i++) sum += left[row]![i]! * right[i]![column]!
    return numberOrError(sum)
  })
}

/**
 * MUNIT uses these two operands for all its elements instead of creating one for each.
 */
const zero = new NumberOperand(0)
const one = new NumberOperand(1)

registerFunctions('Mathematical', [
  scalarFunction('MDETERM', [operand], determinantOf),
  scalarFunction('MINVERSE', [operand], invert, { givesSeveral: 'always' }),
  scalarFunction('MMULT', [operand, operand], multiply, { givesSeveral: 'always' }),
  {
    ...scalarFunction('MUNIT', [integer], size =>
      makeArray(size, size, (row, column) => (row === column ? one : zero)),
    ),
    isNewer: true,
    givesSeveral: 'always',
  },
])
