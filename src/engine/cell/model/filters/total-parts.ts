/** Finds out which cells of a total can change places without changing it. */
import { groupBy } from '../../../common/base/groups'
import { type FunctionOperand, OperandType, type OperatorOperand } from '../../formula/operand-types'
import { reduceStack } from '../../formula/reduce-stack'
import { CellRectangle } from '../cell-rectangle'
import { stackFrom } from '../cells/formula-results'
import { cellsOf, type FormulaCell, isSumOrSubtotal } from './column-totals'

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

/** Cells that a formula reads, and how it uses them: an empty text if it adds them, "-" if it subtracts them. */
interface ReadPart {
  readonly range: CellRectangle
  readonly use: string
}

/** Signs of the operands of a sum or a difference. */
const signs: ReadonlyMap<string, readonly string[]> = new Map([
  ['+', ['', '']],
  ['-', ['', '-']],
  ['un_plus', ['']],
  ['un_minus', ['-']],
])

/** Returns how a function or an operator uses one of its operands. `id` tells it from others in the same formula. */
function useOf(entry: FunctionOperand | OperatorOperand, operand: number, id: number): string {
  if (entry.type === OperandType.Operator) return signs.get(entry.name)?.[operand] ?? ` ${id}.${operand}`
  if (isSumOrSubtotal(entry)) return ''
  return unorderedFunctions.has(entry.declaration.name) ? ` ${id}` : ` ${id}.${operand}`
}

/**
 * Divides the cells that a total reads into groups in which their order doesn't matter, such as those that are added and
 * those that are subtracted.
 */
export function divideByOperator(
  { formula, sheet, row, column }: FormulaCell,
  cells: readonly CellRectangle[],
): readonly (readonly CellRectangle[])[] {
  let nextId = 0
  const read = reduceStack<readonly ReadPart[]>(
    formula ? stackFrom(formula, row, column) : [],
    entry => cellsOf(entry, sheet, new CellRectangle(column, row)).map(range => ({ range, use: '' })),
    (entry, operands) => {
      const id = nextId++
      return operands.flatMap((parts, i) =>
        parts.map(({ range, use }) => ({ range, use: `${use}${useOf(entry, i, id)}`.replace('--', '') })),
      )
    },
  )
  const groups = groupBy(read ?? [], ({ use }) => use)
  return [...groups.values()].map(group => cells.filter(range => group.some(other => other.range.contains(range))))
}
