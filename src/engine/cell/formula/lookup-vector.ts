import { compareTexts } from './comparisons'
import { OperandType } from './operand-types'
import type { ValueOperand } from './value-operands'

/** The immutable list of values that LOOKUP searches. */
export class LookupVector {
  private readonly elements: readonly ValueOperand[]
  /** Comparable elements for each type of lookup value. */
  private readonly candidates = new Map<OperandType, Candidates>()

  constructor(elements: readonly ValueOperand[]) {
    this.elements = elements
  }

  /**
   * Returns the index of the last element that is not larger than the lookup value, or -1 if there is none. The
   * elements must be in ascending order. Only elements of the same type are compared. For a number, texts that can be
   * read as numbers are compared too.
   */
  find(lookup: ValueOperand): number {
    const lookupKey = keyOf(lookup, lookup.type)
    if (lookupKey === undefined) return -1
    const { keys, indexes } = this.candidatesFor(lookup.type)
    const orderOf = (index: number): number => compareKeys(keys[index]!, lookupKey)
    let low = 0
    let high = keys.length - 1
    let below = -1
    while (low < high) {
      const middle = low + Math.floor((high - low) / 2)
      const order = orderOf(middle)
      if (order === 0) {
        let last = middle
        while (last + 1 < keys.length && orderOf(last + 1) === 0) last++
        return indexes[last]!
      }
      if (order > 0) high = middle
      else {
        below = middle
        low = middle + 1
      }
    }
    if (high >= 0 && orderOf(high) <= 0) return indexes[high]!
    return indexes[below] ?? -1
  }

  private candidatesFor(type: OperandType): Candidates {
    const known = this.candidates.get(type)
    if (known) return known
    const keys: Key[] = []
    const indexes: number[] = []
    for (const [index, element] of this.elements.entries()) {
      const key = keyOf(element, type)
      if (key === undefined) continue
      keys.push(key)
      indexes.push(index)
    }
    const candidates = { keys, indexes }
    this.candidates.set(type, candidates)
    return candidates
  }
}

/** Elements that can be compared. */
interface Candidates {
  readonly keys: readonly Key[]
  /** Index of each key in the whole list. */
  readonly indexes: readonly number[]
}

type Key = number | string

/** Returns the value to compare, or undefined if the element can't be compared with lookup values of this type. */
function keyOf(element: ValueOperand, type: OperandType): Key | undefined {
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
