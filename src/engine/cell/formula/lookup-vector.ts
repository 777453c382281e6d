import { compareTexts } from './comparisons'
import { OperandType } from './operand-types'
import type { ValueOperand } from './value-operands'

/**
 * The index of the last element, in a list that ascends, that is not larger than the looked up value; -1 without one. Only
 * elements of the value's kind count; for a number, texts that can be read as one count too.
 */
export function lookupVectorSearch(lookup: ValueOperand, vector: readonly ValueOperand[]): number {
  const wanted = keyOf(lookup, lookup)
  if (wanted === undefined) return -1
  const candidates: { readonly index: number; readonly order: number }[] = []
  for (const [index, element] of vector.entries()) {
    const key = keyOf(element, lookup)
    if (key !== undefined) candidates.push({ index, order: compareKeys(key, wanted) })
  }
  let low = 0
  let high = candidates.length - 1
  let below = -1
  while (low < high) {
    const middle = low + Math.floor((high - low) / 2)
    const { order } = candidates[middle]!
    if (order === 0) return lastEqual(candidates, middle)
    if (order > 0) high = middle
    else {
      below = middle
      low = middle + 1
    }
  }
  const last = candidates[high]
  if (last && last.order <= 0) return last.index
  return candidates[below]?.index ?? -1
}

type Key = number | string

/** What is compared; undefined for an element that does not count for the looked up value. */
function keyOf(element: ValueOperand, { type }: ValueOperand): Key | undefined {
  if (type === OperandType.Number) {
    if (element.type !== OperandType.Number && element.type !== OperandType.String) return undefined
    const number = element.toNumber()
    return number.type === OperandType.Number ? number.value : undefined
  }
  if (element.type !== type) return undefined
  if (element.type === OperandType.Bool) return Number(element.value)
  return element.type === OperandType.String ? element.value : undefined
}

function compareKeys(left: Key, right: Key): number {
  return typeof left === 'string' && typeof right === 'string'
    ? compareTexts(left, right)
    : Number(left) - Number(right)
}

function lastEqual(candidates: readonly { readonly index: number; readonly order: number }[], from: number): number {
  let last = from
  while (candidates[last + 1]?.order === 0) last++
  return candidates[last]!.index
}
