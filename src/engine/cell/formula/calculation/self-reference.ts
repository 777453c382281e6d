/**
 * Detects formulas that read their own cell directly. The recalculation finds those that do so through other cells.
 * This is only used for typed formulas, whose calls are never deeply nested.
 */
import { parseCriteria } from '../criteria'
import { evaluateStack } from '../evaluate-formula'
import type { FormulaPlace } from '../formula-function'
import { sheetsBetween } from '../formula-sheets'
import { isArea, singleValue } from '../function-arguments'
import { OperandType } from '../operand-types'
import { type FormulaReference, isFormulaReference } from '../text/parse-result'
import { branchesOf } from './branch-analysis'
import { callAt, type CallParts, type StackPart } from './call-groups'

/** Functions that read the position of their argument and not its value. */
const positionFunctions = new Set(['ROW', 'ROWS', 'COLUMN', 'COLUMNS', 'AREAS', 'SHEET', 'SHEETS', 'ISREF', 'CELL'])

/** Whether the formula consists of a single call that asks for the position of its argument. */
export function isSinglePositionCall(stack: StackPart): boolean {
  const heads = stack.flatMap((entry, index) => {
    if (typeof entry === 'number') return []
    if (entry.type === OperandType.Operator) return entry.name.startsWith('un_') ? [] : [index]
    return entry.type === OperandType.Function ? [index] : []
  })
  const call = heads.length === 1 ? callAt(stack, heads[0]!) : undefined
  return call !== undefined && readsPosition(call)
}

function readsPosition({ name, args }: CallParts): boolean {
  if (name !== 'CELL') return positionFunctions.has(name)
  const [info] = args[0] ?? []
  const isText = typeof info === 'object' && info.type === OperandType.String
  return !(isText && info.value.toLowerCase() === 'contents' && args.length === 2)
}

/** Whether a part of a formula, calculated with the current values, reads the formula's own cell. */
export function readsOwnCell(part: StackPart, place: FormulaPlace): boolean {
  for (let i = part.length - 1; i >= 0; i--) {
    const entry = part[i]!
    if (isFormulaReference(entry)) {
      if (containsOwnCell(entry, place)) return true
      continue
    }
    if (typeof entry === 'number' || entry.type !== OperandType.Function || !isJudgedAsWhole(entry.declaration.name)) {
      continue
    }
    const call = callAt(part, i)!
    if (callReadsOwnCell(call, place)) return true
    i = call.start
  }
  return false
}

function isJudgedAsWhole(name: string): boolean {
  return positionFunctions.has(name) || criteriaFunctions.has(name) || name === 'IF' || name === 'SWITCH'
}

function callReadsOwnCell(call: CallParts, place: FormulaPlace): boolean {
  const { name, args } = call
  if (positionFunctions.has(name)) return !readsPosition(call) && args.some(part => readsOwnCell(part, place))
  const branches = branchesOf(name, args)
  if (!branches) return criteriaReadOwnCell(call, place)
  if (branches.conditions.some(part => readsOwnCell(part, place))) return true
  const chosen = branches.choose(place)
  return chosen !== undefined && readsOwnCell(chosen, place)
}

function containsOwnCell(reference: FormulaReference, place: FormulaPlace): boolean {
  const cells = 'resolveToArea' in reference ? reference.resolveToArea(place.cell) : reference
  if (!('range' in cells)) return false
  const { range, sheet, lastSheet } = cells
  return range.contains(place.cell) && (sheet === place.sheet || sheetsBetween(sheet, lastSheet).includes(place.sheet))
}

/** Positions of the arguments of a function with criteria, such as SUMIF. */
interface CriteriaArguments {
  /** Index of the argument with the values. Undefined for functions that only count. */
  readonly values?: number
  /** Index of the first range that is compared with a criterion. The criterion is the next argument. */
  readonly firstPair: number
  /** Whether the function has only one range with a criterion. */
  readonly hasOnePair?: boolean
}

const criteriaFunctions: ReadonlyMap<string, CriteriaArguments> = new Map([
  ['COUNTIF', { firstPair: 0, hasOnePair: true }],
  ['SUMIF', { values: 2, firstPair: 0, hasOnePair: true }],
  ['AVERAGEIF', { values: 2, firstPair: 0, hasOnePair: true }],
  ['COUNTIFS', { firstPair: 0 }],
  ['SUMIFS', { values: 0, firstPair: 1 }],
  ['AVERAGEIFS', { values: 0, firstPair: 1 }],
  ['MAXIFS', { values: 0, firstPair: 1 }],
  ['MINIFS', { values: 0, firstPair: 1 }],
])

/**
 * Whether a function with criteria reads the formula's own cell. For a sum over a column that contains the formula,
 * this is only so if the formula's row meets all criteria.
 */
function criteriaReadOwnCell({ name, args }: CallParts, place: FormulaPlace): boolean {
  const { values, firstPair, hasOnePair } = criteriaFunctions.get(name)!
  const valuesPart = values === undefined ? undefined : args[values]
  const others = args.filter(part => part !== valuesPart)
  if (others.some(part => readsOwnCell(part, place))) return true
  if (!valuesPart || !readsOwnCell(valuesPart, place)) return false
  const area = evaluateStack(valuesPart, place)
  if (!('range' in area)) return true
  const rowOffset = place.cell.r1 - area.range.r1
  const columnOffset = place.cell.c1 - area.range.c1
  const end = hasOnePair ? firstPair + 2 : args.length
  for (let i = firstPair; i + 1 < end; i += 2) {
    const range = evaluateStack(args[i]!, place)
    const criterion = parseCriteria(singleValue(evaluateStack(args[i + 1]!, place), place.cell))
    const value = isArea(range) ? range.getElement(rowOffset, columnOffset) : singleValue(range, place.cell)
    if (!value || !criterion.matches(value)) return false
  }
  return true
}
