/** The criteria of COUNTIF and its kin, such as ">5", "<>x" or "A*". */
import { compareValues, type ComparableOperand } from './comparisons'
import { type ComparisonName, testComparison } from './operators'
import { OperandType } from './operand-types'
import { type ValueOperand, valueOfTypedText } from './value-operands'
import { hasWildcards, wildcardMatcher } from './wildcard-match'

export interface Criterion {
  readonly operator: ComparisonName
  /** What to compare with; of a text, what typing it gives. */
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
  // Alone, an empty text also means the one that a formula gives.
  if (criteria.value === '') return { operator: '=', value: criteria, matches: showsNothing }
  const [, operator = '=', text = ''] = /^(<>|<=|>=|<|>|=)?(.*)$/s.exec(criteria.value)!
  const value = valueOfTypedText(text)
  const name = operator as ComparisonName
  if (name === '=' || name === '<>') {
    const isEqual = equalityTest(text, value)
    return { operator: name, value, matches: name === '=' ? isEqual : other => !isEqual(other) }
  }
  // An order has a meaning among values of one kind only.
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

/** An empty text stands for cells without content. A number also equals the text that looks like it in the criterion. */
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
