/** Finds out which cells of a total can change places without changing it. */
import { OperandType } from '../../formula/operand-types'
import type { CellRectangle } from '../cell-rectangle'
import { stackFrom } from '../cells/formula-results'
import { cellsOf, type FormulaCell, isSumOrSubtotal } from './column-totals'

/** Cells that a part of a formula reads, by what is calculated with them. */
type ReadCells = ReadonlyMap<string, readonly CellRectangle[]>

/** Functions whose arguments can change places, besides sums. */
const unorderedFunctions: ReadonlySet<string> = new Set([
  'AVERAGE',
  'COUNT',
  'COUNTA',
  'MAX',
  'MEDIAN',
  'MIN',
  'PRODUCT',
])

/** Joins the cells of several parts. `rename` changes the calculation of a part, which is an empty text for a sum. */
function joinParts(
  parts: readonly ReadCells[],
  rename = (calculation: string, _part: number) => calculation,
): ReadCells {
  const joined = new Map<string, readonly CellRectangle[]>()
  parts.forEach((part, i) => {
    for (const [calculation, cells] of part) {
      const name = rename(calculation, i)
      joined.set(name, [...(joined.get(name) ?? []), ...cells])
    }
  })
  return joined
}

const subtract = (calculation: string): string =>
  calculation.startsWith('-') ? calculation.slice(1) : `-${calculation}`

/**
 * Divides the cells that a total reads into groups in which their order doesn't matter, such as those that are added and
 * those that are subtracted.
 */
export function divideByOperator(
  cell: FormulaCell,
  cells: readonly CellRectangle[],
): readonly (readonly CellRectangle[])[] {
  const stack = cell.formula ? stackFrom(cell.formula, cell.row, cell.column) : []
  const parts: ReadCells[] = []
  let argumentCount = 0
  stack.forEach((entry, position) => {
    if (typeof entry === 'number') {
      argumentCount = entry
      return
    }
    switch (entry.type) {
      case OperandType.Parentheses:
      case OperandType.ArrayArgumentStart:
      case OperandType.ArrayArgumentEnd:
      case OperandType.ArgumentGate:
        return
      case OperandType.Function: {
        const read = parts.splice(Math.max(0, parts.length - argumentCount))
        const isUnordered = unorderedFunctions.has(entry.declaration.name)
        const rename = (calculation: string, i: number): string =>
          isUnordered ? `${calculation} ${position}` : `${calculation} ${position}.${i}`
        parts.push(joinParts(read, isSumOrSubtotal(entry) ? undefined : rename))
        return
      }
      case OperandType.Operator: {
        const read = parts.splice(Math.max(0, parts.length - entry.argumentCount))
        const last = entry.argumentCount - 1
        const isDifference = entry.name === '-' || entry.name === 'un_minus'
        const isSum = isDifference || entry.name === '+' || entry.name === 'un_plus'
        parts.push(
          joinParts(read, (calculation, i) => {
            if (!isSum) return `${calculation} ${position}.${i}`
            return isDifference && i === last ? subtract(calculation) : calculation
          }),
        )
        return
      }
      default:
        parts.push(new Map([['', cellsOf(entry, cell)]]))
    }
  })
  return [...joinParts(parts).values()].map(read => cells.filter(range => read.some(other => other.contains(range))))
}
