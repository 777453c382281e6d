import type { ValueOperand } from '../../value-operands'
import { OperandType } from '../../operand-types'

/** Statistics of a set of values. Sets can be merged without going through their values again. */
export class DatabaseAggregate {
  min = Infinity
  max = -Infinity
  sum = 0
  product = 1
  mean = 0
  /** Sum of the squared deviations from the mean. */
  squares = 0
  /** Number of all values. */
  count = 0
  /** Number of values that are numbers. */
  numericCount = 0
  hasError = false
  /** The flag that was given to the last call of merge(). */
  mergeFlag = false

  static ofNumber(number: number): DatabaseAggregate {
    const one = new DatabaseAggregate()
    one.min = one.max = one.sum = one.product = one.mean = number
    one.count = one.numericCount = 1
    return one
  }

  static ofValue(value: ValueOperand): DatabaseAggregate {
    if (value.type === OperandType.Number) return DatabaseAggregate.ofNumber(value.value)
    const one = new DatabaseAggregate()
    one.count = 1
    one.hasError = value.type === OperandType.Error
    return one
  }

  merge(other: DatabaseAggregate, flag: unknown = false): this {
    this.mergeFlag = Boolean(flag)
    this.min = Math.min(this.min, other.min)
    this.max = Math.max(this.max, other.max)
    this.sum += other.sum
    this.product *= other.product
    const distance = other.mean - this.mean
    const numericCount = this.numericCount + other.numericCount
    if (numericCount > 0) {
      const share = other.numericCount / numericCount
      this.mean += distance * share
      this.squares += other.squares + distance * distance * this.numericCount * share
    }
    this.count += other.count
    this.numericCount = numericCount
    this.hasError ||= other.hasError
    return this
  }

  /** Returns the variance of a sample or of a whole population, or "div" if there are too few numbers. */
  variance(isPopulation: boolean): number | 'div' {
    const divisor = this.numericCount - Number(!isPopulation)
    return divisor > 0 ? this.squares / divisor : 'div'
  }

  deviation(isPopulation: boolean): number | 'div' {
    const variance = this.variance(isPopulation)
    return variance === 'div' ? variance : Math.sqrt(variance)
  }
}
