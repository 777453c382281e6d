/** Criteria of COUNTIF and similar functions, such as ">5", "<>x" or "A*". */
import { compareValues, type ComparableOperand } from './comparisons'
import { type ComparisonName, testComparison } from './operators'
import { OperandType } from './operand-types'
import { type ValueOperand, valueOfTypedText } from './value-operands'
import { hasWildcards, wildcardMatcher } from './wildcard-match'

export interface Criterion {
  readonly operator: ComparisonName
  /** Value to compare with. The text of a criterion is converted as if it were typed into a cell. */
  readonly value: ValueOperand
  matches(value: ValueOperand): boolean
}

export function matchCriteria(value: ValueOperand, criterion: Criterion): boolean {
  return criterion.matches(value)
}

export function parseCriteria(criteria: ValueOperand): Criterion {
  if (criteria.type !== OperandType.String) {
    const value = criteria.type === OperandType.Empty ? criteria.toNumber() : criteria
    return { operator: '=', value, matches: other => isSame(other, value) }
  }
  // The criterion "" also matches an empty text that a formula returns.
  if (criteria.value === '') return { operator: '=', value: criteria, matches: showsNothing }
  const [, operator = '=', text = ''] = /^(<>|<=|>=|<|>|=)?(.*)$/s.exec(criteria.value)!
  const value = valueOfTypedText(text)
  const name = operator as ComparisonName
  if (name === '=' || name === '<>') {
    const isEqual = equalityTest(text, value)
    return { operator: name, value, matches: name === '=' ? isEqual : other => !isEqual(other) }
  }
  // Only values of the same type have an order.
  const matches = (other: ValueOperand): boolean =>
    other.type === value.type &&
    other.type !== OperandType.Error &&
    value.type !== OperandType.Error &&
    testComparison(name, other, value)
  return { operator: name, value, matches }
}

function showsNothing({ type, value }: ValueOperand): boolean {
  return type === OperandType.Empty || value === ''
}

/**
 * Returns a test for equality with the criterion. An empty text matches only cells without content. A number also
 * matches a text with the same characters.
 */
function equalityTest(text: string, value: ValueOperand): (other: ValueOperand) => boolean {
  if (text === '') return other => other.type === OperandType.Empty
  const matchesText = hasWildcards(text) ? wildcardMatcher(text) : undefined
  const lowerText = text.toLowerCase()
  return other => {
    if (other.type !== OperandType.String) return isSame(other, value)
    return matchesText ? matchesText(other.value) : other.value.toLowerCase() === lowerText
  }
}

function isSame(left: ValueOperand, right: ValueOperand): boolean {
  if (left.type !== right.type) return false
  if (left.type === OperandType.Error) return right.type === OperandType.Error && left.kind === right.kind
  return compareValues(left, right as ComparableOperand) === 0
}
