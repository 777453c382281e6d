import { compareTexts } from './comparisons'
import { OperandType } from './operand-types'
import type { ValueOperand } from './value-operands'

/** The values of a line that LOOKUP searches. They never change. */
export class LookupVector {
  private readonly elements: readonly ValueOperand[]
  /** By the kind of the looked up value. */
  private readonly candidates = new Map<OperandType, Candidates>()

  constructor(elements: readonly ValueOperand[]) {
    this.elements = elements
  }

  /**
   * The index of the last element, in a list that ascends, that is not larger than the looked up value; -1 without one. Only
   * elements of the value's kind count; for a number, texts that can be read as one count too.
   */
  find(lookup: ValueOperand): number {
    const wanted = keyOf(lookup, lookup.type)
    if (wanted === undefined) return -1
    const { keys, indexes } = this.candidatesFor(lookup.type)
    const orderOf = (place: number): number => compareKeys(keys[place]!, wanted)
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

/** The elements that can be compared, with their places in the line. */
interface Candidates {
  readonly keys: readonly Key[]
  readonly indexes: readonly number[]
}

type Key = number | string

/** What is compared; undefined for an element that does not count for looked up values of the type. */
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
