/** Statistics on the cells of a rule, such as their average. Each value is calculated when it is first needed. */
import { visitAreaValues } from '../../formula/functions/area-values'
import { OperandType } from '../../formula/operand-types'
import { referenceTo } from '../../formula/reference-operands'
import type { ValueOperand } from '../../formula/value-operands'
import type { Worksheet } from '../worksheet'
import type { RangeList } from './range-list'

/** Returns a key that is equal for contents that count as the same, or undefined for an empty cell. */
export function contentKey({ type, value }: ValueOperand): number | string | undefined {
  if (type === OperandType.Number) return value
  return type === OperandType.Empty ? undefined : `${type}${String(value).toLowerCase()}`
}

export class RuleStatistics {
  private readonly sheet: Worksheet
  private readonly ranges: RangeList
  private foundNumbers: Float64Array | undefined
  private foundSorted: Float64Array | undefined
  private foundMoments: Moments | undefined
  private foundCounts: ReadonlyMap<number | string, number> | undefined

  /** `ranges` must not overlap, so that each cell counts once. */
  constructor(sheet: Worksheet, ranges: RangeList) {
    this.sheet = sheet
    this.ranges = ranges
  }

  /** Whether any of the values was needed, so that results of the rule depend on all of its cells. */
  get isUsed(): boolean {
    return (this.foundNumbers ?? this.foundCounts) !== undefined
  }

  get numbers(): Float64Array {
    if (this.foundNumbers) return this.foundNumbers
    let numbers = new Float64Array(256)
    let count = 0
    const number = (value: number): undefined => {
      if (count === numbers.length) {
        const larger = new Float64Array(count * 2)
        larger.set(numbers)
        numbers = larger
      }
      numbers[count++] = value
    }
    for (const range of this.ranges) visitAreaValues(referenceTo(range, this.sheet), { number })
    return (this.foundNumbers = numbers.subarray(0, count))
  }

  get sorted(): Float64Array {
    return (this.foundSorted ??= this.numbers.slice().sort())
  }

  get moments(): Moments {
    return (this.foundMoments ??= momentsOf(this.numbers))
  }

  /** Number of cells with the same content, by `contentKey`. */
  get counts(): ReadonlyMap<number | string, number> {
    if (this.foundCounts) return this.foundCounts
    const counts = new Map<number | string, number>()
    const add = (key: number | string | undefined): undefined => {
      if (key !== undefined) counts.set(key, (counts.get(key) ?? 0) + 1)
    }
    for (const range of this.ranges) {
      visitAreaValues(referenceTo(range, this.sheet), { number: add, other: value => add(contentKey(value)) })
    }
    return (this.foundCounts = counts)
  }
}

interface Moments {
  /** Smallest number. All fields are 0 if there are no numbers. */
  readonly min: number
  readonly max: number
  readonly mean: number
  /** Standard deviation of a sample. */
  readonly deviation: number
}

function momentsOf(numbers: Float64Array): Moments {
  const { length } = numbers
  if (length === 0) return { min: 0, max: 0, mean: 0, deviation: 0 }
  let [min, max, sum] = [Infinity, -Infinity, 0]
  for (const number of numbers) {
    if (number < min) min = number
    if (number > max) max = number
    sum += number
  }
  const mean = sum / length
  let squares = 0
  for (const number of numbers) squares += (number - mean) ** 2
  return { min, max, mean, deviation: length > 1 ? Math.sqrt(squares / (length - 1)) : 0 }
}
