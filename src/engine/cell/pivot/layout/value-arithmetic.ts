/** Calculates with the values of a pivot table, which can be missing or errors. */
import { errorValue, type FormulaErrorKind } from '../../formula/error-value'
import { CellValueType } from '../../model/cells/cell-access'
import { CellValue, emptyValue } from '../../model/cells/cell-value'
import { numberValue } from './aggregate'

/** A value, or undefined if no record belongs to it. */
export type Value = CellValue | undefined

export const errorOf = (kind: FormulaErrorKind): CellValue => CellValue.error(errorValue(kind).value)
const isError = (value: Value): value is CellValue => value?.type === CellValueType.Error
const isMissing = (value: Value): boolean => !value || value.type === CellValueType.Empty
/** Returns the number of a value, or 0 for texts and other values. */
const numberOf = (value: Value): number => (value?.type === CellValueType.Number ? (value.number ?? 0) : 0)

export function divide(value: Value, by: Value): CellValue {
  if (isError(value)) return value
  if (isError(by)) return by
  return numberOf(by) === 0 ? errorOf('div') : numberValue(numberOf(value) / numberOf(by))
}

export function subtract(value: Value, other: Value): CellValue {
  if (isError(value)) return value
  return isError(other) ? other : numberValue(numberOf(value) - numberOf(other))
}

/** Compares a value with a base value by `ratio`. Errors and missing values are handled first. */
export function compared(value: Value, base: Value, ratio: (value: number, base: number) => number): CellValue {
  const noBase = isMissing(base) || isError(base)
  if (isError(base) && base.text === errorValue('na').value) return base
  if (isMissing(value)) return errorOf('nil')
  if (isError(value)) return value
  if (noBase) return emptyValue
  return numberOf(base) === 0 ? errorOf('div') : numberValue(ratio(numberOf(value), numberOf(base)))
}

/**
 * Returns running totals, or percentages if `whole` is given. If `whole` is null, they are percentages of the last
 * running total.
 */
export function runningTotals(values: readonly Value[], whole: CellValue | null | undefined): readonly Value[] {
  let sum: CellValue = CellValue.number(0)
  const sums = values.map(value => {
    if (isError(value)) sum = value
    else if (!isError(sum)) sum = numberValue(numberOf(sum) + numberOf(value))
    return sum
  })
  if (whole === undefined) return sums
  const by = whole ?? sum
  return sums.map(each => (!isError(by) && numberOf(by) === 0 ? emptyValue : divide(each, by)))
}

/** Returns the rank of each value. Equal numbers have the same rank, and no rank is skipped after them. */
export function ranks(values: readonly Value[], isAscending: boolean): readonly Value[] {
  const counted = values.filter(value => !isMissing(value) && !isError(value)).map(numberOf)
  const order = [...new Set(counted)].sort((a, b) => (isAscending ? a - b : b - a))
  const rankOfNumber = new Map(order.map((number, index) => [number, index + 1]))
  return values.map(value =>
    isMissing(value) || isError(value) ? emptyValue : CellValue.number(rankOfNumber.get(numberOf(value))!),
  )
}
