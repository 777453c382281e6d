import { compareTexts } from '../comparisons'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { hasWildcards } from '../wildcard-match'
import { findFirstEqual, type Line, lineElement, lineIndexOf, lineLength } from './line-index'

/**
 * What a lookup finds if no value is equal: nothing, the next smaller or greater value, or a text that matches a
 * pattern.
 */
const MatchMode = { Exact: 0, Smaller: -1, Greater: 1, Wildcard: 2 } as const

/**
 * How a lookup searches: from the first or the last position, or by binary search in an ascending or descending line.
 */
export const SearchMode = { First: 1, Last: -1, Ascending: 2, Descending: -2 } as const

export function isLookupMode(matchMode: number, searchMode: number): boolean {
  const isIn = (modes: Readonly<Record<string, number>>, mode: number): boolean => Object.values(modes).includes(mode)
  return isIn(MatchMode, Math.trunc(matchMode)) && isIn(SearchMode, Math.trunc(searchMode))
}

export const lookupCache = {
  /**
   * Returns the position of an equal value or of a text that matches a pattern. If `isApproximate` is true, the line
   * must be ascending, and the result is the position of the last value that is not greater. The result is -1 if
   * nothing is found.
   */
  find(line: Line, value: ValueOperand, isApproximate: boolean): number {
    if (isApproximate) return lineIndexOf(line).findInOrder(value)
    return hasPattern(value) ? lineIndexOf(line).findPattern(value.value) : findFirstEqual(line, value)
  },

  /** Returns the position that XLOOKUP and XMATCH find, or -1. An empty value finds an empty element. */
  findByMode(line: Line, value: ValueOperand, matchMode: number, searchMode: number): number {
    if (searchMode === SearchMode.Ascending || searchMode === SearchMode.Descending) {
      return halve(line, value, matchMode, searchMode === SearchMode.Descending)
    }
    const isFromLast = searchMode === SearchMode.Last
    if (!isFromLast && searchMode !== SearchMode.First) return -1
    if (value.type === OperandType.Empty) return findEmpty(line, isFromLast)
    if (matchMode === MatchMode.Smaller || matchMode === MatchMode.Greater) {
      return lineIndexOf(line).findNearest(value, matchMode, isFromLast)
    }
    if (matchMode === MatchMode.Wildcard && hasPattern(value)) {
      return lineIndexOf(line).findPattern(value.value, isFromLast)
    }
    return isFromLast ? lineIndexOf(line).findEqual(value, true) : findFirstEqual(line, value)
  },
}

export function hasPattern(value: ValueOperand): value is Extract<ValueOperand, { value: string }> {
  return value.type === OperandType.String && hasWildcards(value.value)
}

function findEmpty(line: Line, isFromLast: boolean): number {
  const length = lineLength(line)
  for (let i = 0; i < length; i++) {
    const position = isFromLast ? length - 1 - i : i
    if (lineElement(line, position).type === OperandType.Empty) return position
  }
  return -1
}

/**
 * Searches a sorted line by binary search. If several values match, it finds the first in an ascending line and the
 * last in a descending one.
 */
function halve(line: Line, value: ValueOperand, matchMode: number, isDescending: boolean): number {
  let low = 0
  let high = lineLength(line) - 1
  let found = -1
  let candidate = -1
  while (low <= high) {
    const middle = (low + high) >> 1
    const element = lineElement(line, middle)
    const order = compareByKind(element, value)
    if (order === 0) found = middle
    // An empty cell or a value of another type is never the next smaller or greater one.
    if (element.type === value.type && order * matchMode > 0) candidate = middle
    if (isDescending ? order >= 0 : order < 0) low = middle + 1
    else high = middle - 1
  }
  return found < 0 && Math.abs(matchMode) === 1 ? candidate : found
}

function compareByKind(left: ValueOperand, right: ValueOperand): number {
  if (left.type !== right.type) return left.type - right.type
  if (left.type === OperandType.String) return compareTexts(left.value, String(right.value))
  return left.type === OperandType.Error || left.type === OperandType.Empty
    ? 0
    : Number(left.value) - Number(right.value)
}
