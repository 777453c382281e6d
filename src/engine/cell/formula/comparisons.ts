/** Comparison and order of values. Numbers come before texts, and texts before booleans. */
import { currentLocale, type LocaleInfo } from '../format/numbers/locales'
import type { ErrorValue } from './error-value'
import { OperandType } from './operand-types'
import type { ValueOperand } from './value-operands'

/** Largest difference, relative to the larger number, that is considered a rounding error of decimal fractions. */
const roundingError = 5e-16

/**
 * Returns the difference, or 0 if only a rounding error is left, as in 0.1 + 0.2 - 0.3. Whole numbers are subtracted
 * exactly.
 */
export function subtractNumbers(left: number, right: number): number {
  const difference = left - right
  if (difference === 0 || (Number.isInteger(left) && Number.isInteger(right))) return difference
  return Math.abs(difference) < roundingError * Math.max(Math.abs(left), Math.abs(right)) ? 0 : difference
}

let collator: Intl.Collator | undefined
let collatorLocale: LocaleInfo | undefined

/** Compares texts in the order of the user's language, regardless of case. Sorting uses this order too. */
export function compareTexts(left: string, right: string): number {
  if (left === right) return 0
  const [lowerLeft, lowerRight] = [left.toLowerCase(), right.toLowerCase()]
  if (lowerLeft === lowerRight) return 0
  const locale = currentLocale()
  if (collator === undefined || collatorLocale !== locale) {
    collator = new Intl.Collator(locale.tag || 'en', { ignorePunctuation: false })
    collatorLocale = locale
  }
  // Different texts are never equal, even if the language gives them the same position.
  return collator.compare(lowerLeft, lowerRight) || (lowerLeft < lowerRight ? -1 : 1)
}

export type ComparableOperand = Exclude<ValueOperand, ErrorValue>

/**
 * Compares two values. The result is negative if `left` comes first. An empty value is treated as 0, "" or false,
 * depending on the type of the other value.
 */
export function compareValues(left: ComparableOperand, right: ComparableOperand): number {
  if (left.type === OperandType.Empty) return right.type === OperandType.Empty ? 0 : -compareWithEmpty(right)
  if (right.type === OperandType.Empty) return compareWithEmpty(left)
  if (left.type === OperandType.Number && right.type === OperandType.Number) {
    return subtractNumbers(left.value, right.value)
  }
  if (left.type === OperandType.String && right.type === OperandType.String)
    return compareTexts(left.value, right.value)
  // The numeric values of the types are in the sorting order.
  return left.type === right.type ? Number(left.value) - Number(right.value) : left.type - right.type
}

function compareWithEmpty(operand: ComparableOperand): number {
  if (operand.type === OperandType.Number) return operand.value
  return operand.value ? 1 : 0
}
