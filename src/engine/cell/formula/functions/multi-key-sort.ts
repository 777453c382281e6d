import { compareTexts } from '../comparisons'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { repeatedFrom } from './array-results'

export type SortOrder = 1 | -1

const kindOrder: Partial<Record<OperandType, number>> = {
  [OperandType.Number]: 0,
  [OperandType.String]: 1,
  [OperandType.Empty]: 2,
  [OperandType.Bool]: 3,
  [OperandType.Error]: 4,
}

/** Empty values come behind numbers and texts in both orders: lists often end in them. */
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
 * The lines in their new order. Of the keys, the next one decides where those in front are equal. Each is a list with a value for
 * every line, but of the lines at the end that are all the same, one is enough.
 */
export function sortLines<Line>(
  lines: readonly Line[],
  keys: readonly (readonly ValueOperand[])[],
  orders: readonly SortOrder[],
): readonly Line[] {
  const last = lines.length - 1
  // Whole columns end in a million lines that are all the same: one of them is sorted.
  const end = Math.max(...[lines, ...keys].map(repeatedFrom))
  const places = Array.from({ length: end + 1 }, (_place, index) => index).sort((a, b) => {
    for (const [i, key] of keys.entries()) {
      const order = compareForSort(key[a]!, key[b]!, orders[i]!)
      if (order !== 0) return order
    }
    return a - b
  })
  const sorted: readonly Line[] = places.map(place => lines[place]!)
  const at = places.indexOf(end)
  const same: readonly Line[] = new Array<Line>(last - end).fill(lines[last]!)
  return sorted.slice(0, at).concat(same, sorted.slice(at))
}
