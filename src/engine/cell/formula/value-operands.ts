/** Immutable values that a single cell can have in a calculation. */
import { GeneralFormatter } from '../format/numbers/general-format'
import { TypedNumberParser } from '../format/numbers/typed-numbers'
import { type ErrorValue, errorValue } from './error-value'
import { localWords } from './text/formula-language'
import { OperandType } from './operand-types'

export class NumberOperand {
  readonly type = OperandType.Number
  readonly value: number
  /** Id of the number format that a function gives to its result. */
  readonly format: number | undefined

  constructor(value: number, format?: number) {
    this.value = value
    this.format = format
  }

  toNumber(): this {
    return this
  }

  toText(): StringOperand {
    return new StringOperand(GeneralFormatter.format(this.value))
  }

  toBool(): BoolOperand {
    return boolOperand(this.value !== 0)
  }
}

export class StringOperand {
  readonly type = OperandType.String
  readonly value: string
  readonly format: number | undefined

  constructor(value: string, format?: number) {
    this.value = value
    this.format = format
  }

  /**
   * Returns the number that a cell would get if the text were typed into it. This includes percentages, dates and
   * times.
   */
  toNumber(): NumberOperand | ErrorValue {
    const typed = TypedNumberParser.parse(this.value)
    return typed === undefined ? errorValue('value') : new NumberOperand(typed.value)
  }

  toText(): this {
    return this
  }

  toBool(): BoolOperand | ErrorValue {
    const value = localWords().readTruthWord(this.value)
    return value === undefined ? errorValue('value') : boolOperand(value)
  }
}

export class BoolOperand {
  readonly type = OperandType.Bool
  readonly format = undefined
  readonly value: boolean

  constructor(value: boolean) {
    this.value = value
  }

  toNumber(): NumberOperand {
    return new NumberOperand(this.value ? 1 : 0)
  }

  toText(): StringOperand {
    return new StringOperand(localWords().truthWord(this.value))
  }

  toBool(): this {
    return this
  }
}

/** The value of an empty cell, of a missing argument, or of the part of an array after its last stored element. */
export class EmptyOperand {
  readonly type = OperandType.Empty
  readonly format = undefined
  readonly value = undefined

  toNumber(): NumberOperand {
    return new NumberOperand(0)
  }

  toText(): StringOperand {
    return new StringOperand('')
  }

  toBool(): BoolOperand {
    return boolOperand(false)
  }
}

export type ValueOperand = NumberOperand | StringOperand | BoolOperand | ErrorValue | EmptyOperand

export const emptyOperand = new EmptyOperand()
const trueOperand = new BoolOperand(true)
const falseOperand = new BoolOperand(false)
/** Result of IF without a third argument. Statistics don't count it among the numbers of an array. */
export const missingBranch = new BoolOperand(false)

/** Returns one of the two shared boolean values. */
export function boolOperand(value: boolean): BoolOperand {
  return value ? trueOperand : falseOperand
}

/**
 * Returns the value that a cell would get if the text were typed into it: a number (also for dates and times), a
 * boolean, an error or the text itself.
 */
export function valueOfTypedText(text: string): Exclude<ValueOperand, EmptyOperand> {
  const number = TypedNumberParser.parse(text)
  if (number !== undefined) return new NumberOperand(number.value)
  const words = localWords()
  const truth = words.readTruthWord(text)
  if (truth !== undefined) return boolOperand(truth)
  const error = words.readErrorText(text)
  return error === undefined ? new StringOperand(text) : errorValue(error)
}
