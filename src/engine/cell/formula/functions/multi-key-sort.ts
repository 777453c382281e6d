import { countStep } from '../calculation-budget'
import { compareTexts } from '../comparisons'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { LongList } from './long-list'

export type SortOrder = 1 | -1

const kindOrder: Partial<Record<OperandType, number>> = {
  [OperandType.Number]: 0,
  [OperandType.String]: 1,
  [OperandType.Empty]: 2,
  [OperandType.Bool]: 3,
  [OperandType.Error]: 4,
}

/** Compares two values. Empty values come after numbers and texts in both orders, because lists often end in them. */
function compareForSort(left: ValueOperand, right: ValueOperand, order: SortOrder): number {
  const [first, second] = [kindOrder[left.type]!, kindOrder[right.type]!]
  if (first !== second) {
    const isBesideEmpty = Math.max(first, second) === kindOrder[OperandType.Empty]
    return isBesideEmpty ? first - second : (first - second) * order
  }
  if (left.type === OperandType.Error || left.type === OperandType.Empty) return 0
  if (left.type === OperandType.String) return compareTexts(left.value, String(right.value)) * order
  return (Number(left.value) - Number(right.value)) * order
}

/**
 * Returns the lines in sorted order. Each list of keys has a value for every line, and is only used for lines that are
 * equal by the keys before it.
 */
export function sortLines<Line>(
  lines: LongList<Line>,
  keys: readonly LongList<ValueOperand>[],
  orders: readonly SortOrder[],
): LongList<Line> {
  const { length } = lines
  const storedCount = Math.max(...[lines, ...keys].map(({ stored }) => stored.length))
  const sortedIndexes = Array.from({ length: storedCount }, (_line, index) => index).sort((a, b) => {
    countStep()
    for (const [i, key] of keys.entries()) {
      const order = compareForSort(key.at(a)!, key.at(b)!, orders[i]!)
      if (order !== 0) return order
    }
    return a - b
  })
  const sorted = sortedIndexes.map(index => lines.at(index)!)
  // The last stored line represents all lines after it, so they are inserted where it was sorted.
  const end = sortedIndexes.indexOf(storedCount - 1) + 1
  const upToThem = new LongList(sorted.slice(0, end), length - storedCount + end)
  return end === storedCount ? upToThem : upToThem.concat(new LongList(sorted.slice(end)))
}
