/** Selects the cells that meet criteria, for functions such as SUMIFS and COUNTIFS. */
import { subtractNumbers } from '../comparisons'
import { type Criterion, parseCriteria } from '../criteria'
import { type ErrorValue, errorValue } from '../error-value'
import type { FormulaPlace } from '../formula-function'
import { operandOfCell } from '../cell-reading'
import { isReference, type Reference, singleValue } from '../function-arguments'
import { type Operand, OperandType } from '../operand-types'
import { emptyOperand, NumberOperand, type ValueOperand } from '../value-operands'
import { hasWildcards } from '../wildcard-match'
import { visitAreaValues } from './area-values'
import { type CriteriaEntry, criteriaResults } from './criteria-result-cache'
import { type Positions, type ValueIndex, valueIndexOf } from './value-index'

interface CriteriaPair {
  readonly range: Reference
  readonly criterion: ValueOperand
}

/**
 * Selected cells of a range. If `isExcept` is true, all cells except `positions` are selected. This is needed because
 * an empty cell can meet criteria, and a whole column has a million of them.
 */
export interface CriteriaSelection {
  readonly positions: Positions
  readonly isExcept: boolean
}

/** Kinds of arguments that alternate between ranges and criteria. Each criterion may be an array. */
export const pairKinds = Array.from({ length: 254 }, (_kind, index) => (index % 2 === 0 ? 'reference' : 'any'))

/**
 * Reads alternating ranges and criteria from the arguments. Each range must be on one sheet and have the same size as
 * `sizedLike`, or as the first range. Otherwise the #VALUE! error is returned.
 */
export function readCriteriaPairs(
  args: readonly Operand[],
  { cell }: FormulaPlace,
  sizedLike?: Reference,
): readonly CriteriaPair[] | ErrorValue {
  const pairs: CriteriaPair[] = []
  for (let i = 0; i + 1 < args.length; i += 2) {
    const range = args[i]!
    if (range.type === OperandType.Error) return range
    if (!isOneSheetReference(range)) return errorValue('value')
    const { width, height } = (sizedLike ?? pairs[0]?.range ?? range).range
    if (range.range.width !== width || range.range.height !== height) return errorValue('value')
    pairs.push({ range, criterion: singleValue(args[i + 1]!, cell) })
  }
  return pairs
}

export function isOneSheetReference(argument: Operand | undefined): argument is Reference {
  return isReference(argument) && argument.sheet === argument.lastSheet
}

/** Returns the cells that meet all criteria. There must be at least one pair. */
export function selectByCriteria(pairs: readonly CriteriaPair[]): CriteriaSelection {
  let selection: CriteriaSelection | undefined
  let entry: CriteriaEntry | undefined
  for (const { range, criterion } of pairs) {
    const pairEntry = criteriaResults.getEntry(range, criterion)
    const before = selection
    const selectAlone = () => criteriaResults.getResult(pairEntry, range, () => select(range, criterion))
    entry = before ? criteriaResults.getEntry(range, criterion, entry) : pairEntry
    selection = before ? criteriaResults.getResult(entry, range, () => intersect(before, selectAlone())) : selectAlone()
  }
  return selection!
}

/**
 * Returns the number of selected cells. The range must have the same size as those that were compared with criteria.
 */
export function countSelected({ positions, isExcept }: CriteriaSelection, { range }: Reference): number {
  return isExcept ? range.width * range.height - positions.length : positions.length
}

/** Visits the numbers in the selected cells of the area. An error in one of them ends the visit and is returned. */
export function visitSelectedNumbers(
  area: Reference,
  { positions, isExcept }: CriteriaSelection,
  visit: (value: number) => void,
): ErrorValue | undefined {
  const { range, sheet } = area
  const { c1, r1, width } = range
  if (isExcept || positions.length > range.height / 8) {
    let next = 0
    return visitAreaValues(area, {
      number(value, row, column) {
        if (isSelected(row, column)) visit(value)
      },
      other: (value, row, column) => (value.type === OperandType.Error && isSelected(row, column) ? value : undefined),
    })
    // This works because cells are visited in the order of the positions.
    function isSelected(row: number, column: number): boolean {
      const position = (row - r1) * width + column - c1
      while (next < positions.length && positions[next]! < position) next++
      return (positions[next] === position) !== isExcept
    }
  }
  for (const position of positions) {
    const value = sheet.visitCell(r1 + Math.floor(position / width), c1 + (position % width), operandOfCell)
    if (value.type === OperandType.Error) return value
    if (value.type === OperandType.Number) visit(value.value)
  }
  return undefined
}

function select(range: Reference, criterionValue: ValueOperand): CriteriaSelection {
  const criterion = parseCriteria(criterionValue)
  const index = valueIndexOf(range)
  const isExcept = criterion.matches(emptyOperand)
  const equality = isExcept ? '<>' : '='
  const equals = criterion.operator === equality ? findEqual(index, criterionValue, criterion) : undefined
  return { isExcept, positions: equals ?? findByTest(index, criterion, !isExcept) }
}

/**
 * Returns the positions of the values that equal the criterion's value, whether its operator is "=" or "<>". Returns
 * undefined if all values must be tested.
 */
function findEqual(index: ValueIndex, source: ValueOperand, { value }: Criterion): Positions | undefined {
  const isText = source.type === OperandType.String
  const text = isText ? source.value.replace(/^(?:<>|=)/, '') : String(source.toText().value)
  if (text === '' || (isText && hasWildcards(text))) return undefined
  if (value.type !== OperandType.Number && value.type !== OperandType.String) return undefined
  const numbers = value.type === OperandType.Number ? index.findNumber(value.value) : []
  // A criterion that is a number matches only numbers.
  const texts = isText ? index.findText(text) : []
  return mergePositions(numbers, texts)
}

function findByTest(index: ValueIndex, criterion: Criterion, mustMatch: boolean): Positions {
  const meets = numberTest(criterion)
  return index.findPassing(
    value => criterion.matches(value) === mustMatch,
    number => meets(number) === mustMatch,
  )
}

/** Returns a test for plain numbers, which compares most of them without creating an object for each. */
function numberTest({ operator, value, matches }: Criterion): (number: number) => boolean {
  if (value.type !== OperandType.Number) return number => matches(new NumberOperand(number))
  const limit = value.value
  switch (operator) {
    case '<':
      return number => subtractNumbers(number, limit) < 0
    case '<=':
      return number => subtractNumbers(number, limit) <= 0
    case '>':
      return number => subtractNumbers(number, limit) > 0
    case '>=':
      return number => subtractNumbers(number, limit) >= 0
    default:
      return number => matches(new NumberOperand(number))
  }
}

function intersect(first: CriteriaSelection, second: CriteriaSelection): CriteriaSelection {
  if (first.isExcept && second.isExcept) {
    return { isExcept: true, positions: union(first.positions, second.positions) }
  }
  if (first.isExcept || (!second.isExcept && second.positions.length < first.positions.length)) {
    return intersect(second, first)
  }
  const test = membership(second.positions, first.positions.length)
  return { isExcept: false, positions: first.positions.filter(position => test(position) !== second.isExcept) }
}

/**
 * Returns a function that tells whether `positions` contains a position. It must be called with ascending positions. If
 * only a few calls are expected, it uses a binary search.
 */
function membership(positions: Positions, askedCount: number): (position: number) => boolean {
  let next = 0
  if (askedCount * 16 > positions.length) {
    return position => {
      while (next < positions.length && positions[next]! < position) next++
      return positions[next] === position
    }
  }
  return position => {
    let high = positions.length
    while (next < high) {
      const middle = (next + high) >> 1
      if (positions[middle]! < position) next = middle + 1
      else high = middle
    }
    return positions[next] === position
  }
}

/** Merges two lists that have no position in common. */
export function mergePositions(first: Positions, second: Positions): Positions {
  if (first.length === 0) return second
  return second.length === 0 ? first : [...first, ...second].sort((a, b) => a - b)
}

function union(first: Positions, second: Positions): Positions {
  const test = membership(first, Infinity)
  return mergePositions(
    first,
    second.filter(position => !test(position)),
  )
}
