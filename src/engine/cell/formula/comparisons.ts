/** How values are compared and ordered: numbers come before texts, and texts before truth values. */
import { currentLocale, type LocaleInfo } from '../format/numbers/locales'
import type { ErrorValue } from './error-value'
import { OperandType } from './operand-types'
import type { ValueOperand } from './value-operands'

/** Relative to the larger number; what is left below it comes from the rounding of decimal fractions. */
const roundingError = 5e-16

/** 0 when nothing but rounding errors is left, as in 0.1 + 0.2 - 0.3. Whole numbers are exact. */
export function subtractNumbers(left: number, right: number): number {
  const difference = left - right
  if (difference === 0 || (Number.isInteger(left) && Number.isInteger(right))) return difference
  return Math.abs(difference) < roundingError * Math.max(Math.abs(left), Math.abs(right)) ? 0 : difference
}

let collator: Intl.Collator | undefined
let collatorLocale: LocaleInfo | undefined

/** The order of the user's language, without case. Sorting uses it too. */
export function compareTexts(left: string, right: string): number {
  if (left === right) return 0
  const [lowerLeft, lowerRight] = [left.toLowerCase(), right.toLowerCase()]
  if (lowerLeft === lowerRight) return 0
  const locale = currentLocale()
  if (collator === undefined || collatorLocale !== locale) {
    collator = new Intl.Collator(locale.tag || 'en', { ignorePunctuation: false })
    collatorLocale = locale
  }
  // Different texts are never equal, even where the language orders them alike.
  return collator.compare(lowerLeft, lowerRight) || (lowerLeft < lowerRight ? -1 : 1)
}

/** Any value but an error. */
export type ComparableOperand = Exclude<ValueOperand, ErrorValue>

/** Negative when the left one comes first. An empty operand takes the other side's kind. */
export function compareValues(left: ComparableOperand, right: ComparableOperand): number {
  if (left.type === OperandType.Empty) return right.type === OperandType.Empty ? 0 : -compareWithEmpty(right)
  if (right.type === OperandType.Empty) return compareWithEmpty(left)
  if (left.type === OperandType.Number && right.type === OperandType.Number) {
    return subtractNumbers(left.value, right.value)
  }
  if (left.type === OperandType.String && right.type === OperandType.String)
    return compareTexts(left.value, right.value)
  // The numbers of the kinds stand in the order of the kinds.
  return left.type === right.type ? Number(left.value) - Number(right.value) : left.type - right.type
}

function compareWithEmpty(operand: ComparableOperand): number {
  if (operand.type === OperandType.Number) return operand.value
  return operand.value ? 1 : 0
}
