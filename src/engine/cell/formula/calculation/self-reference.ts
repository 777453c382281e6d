/**
 * Recognises formulas that read their own cell; the recalculation finds those that do so through others. Only typed formulas
 * are asked, whose calls are never deep inside of each other.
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

/** They read where their argument lies, and not what it holds. */
const positionFunctions = new Set(['ROW', 'ROWS', 'COLUMN', 'COLUMNS', 'AREAS', 'SHEET', 'SHEETS', 'ISREF', 'CELL'])

/** Whether the formula is nothing but one call that asks where its argument lies. */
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

/** Whether a part of a formula, calculated in the place with the present values, reads the formula's own cell. */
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

/** Where the function takes its values from when that is not the first range, and where its pairs of criteria begin. */
interface CriteriaArguments {
  readonly values?: number
  readonly firstPair: number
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

/** A sum over a column that the formula itself stands in reads its cell only when its own row meets all criteria. */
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
