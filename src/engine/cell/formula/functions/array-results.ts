import { ArrayValue, maximumElements } from '../array-value'
import { type ErrorValue, errorValue } from '../error-value'
import type { ValueOperand } from '../value-operands'

/** Whether an array can have this size. It must be neither empty nor too large. */
export function fitsArray(rowCount: number, columnCount: number): boolean {
  return rowCount >= 1 && columnCount >= 1 && rowCount * columnCount <= maximumElements
}

/** Creates an array of the given size. Returns the #VALUE! error if it is too large or empty. */
export function makeArray(
  rowCount: number,
  columnCount: number,
  element: (row: number, column: number) => ValueOperand,
): ArrayValue | ErrorValue {
  return fitsArray(rowCount, columnCount) ? ArrayValue.of(rowCount, columnCount, element) : errorValue('value')
}
