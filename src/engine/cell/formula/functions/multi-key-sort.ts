import { compareTexts } from '../comparisons'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'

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
 * The places of the items in their new order. Of the keys, each a list with a value for every item, the next one decides where
 * those in front are equal.
 */
export function multiKeySort(
  keys: readonly (readonly ValueOperand[])[],
  orders: readonly SortOrder[],
): readonly number[] {
  const count = keys[0]!.length
  // Whole columns end in a million cells that are all the same: one of them is sorted.
  let sorted = count
  while (sorted > 1 && keys.every(key => key[sorted - 2] === key[count - 1])) sorted--
  const places = Array.from({ length: sorted }, (_place, index) => index).sort((a, b) => {
    for (const [i, key] of keys.entries()) {
      const order = compareForSort(key[a]!, key[b]!, orders[i]!)
      if (order !== 0) return order
    }
    return a - b
  })
  if (sorted === count) return places
  const at = places.indexOf(sorted - 1) + 1
  const same = Array.from({ length: count - sorted }, (_place, index) => sorted + index)
  return places.slice(0, at).concat(same, places.slice(at))
}
