/** What a single cell can give to a calculation. None of these ever changes. */
import { GeneralFormatter } from '../format/numbers/general-format'
import { TypedNumberParser } from '../format/numbers/typed-numbers'
import { type ErrorValue, errorValue } from './error-value'
import { localWords } from './text/formula-language'
import { OperandType } from './operand-types'

export class NumberOperand {
  readonly type = OperandType.Number
  readonly value: number
  /** Id of the number format that a function wants for its result. */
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

  /** What typing the text into a cell gives: a number, a share, a date or a time. */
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

/** An empty cell, a missing argument, or what an array has outside its stored part. */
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

/** The truth value; always the same two objects. */
export function boolOperand(value: boolean): BoolOperand {
  return value ? trueOperand : falseOperand
}

/** What typing the text into a cell gives: a number, date or time, a truth value, an error, or else the text itself. */
export function valueOfTypedText(text: string): Exclude<ValueOperand, EmptyOperand> {
  const number = TypedNumberParser.parse(text)
  if (number !== undefined) return new NumberOperand(number.value)
  const words = localWords()
  const truth = words.readTruthWord(text)
  if (truth !== undefined) return boolOperand(truth)
  const error = words.readErrorText(text)
  return error === undefined ? new StringOperand(text) : errorValue(error)
}
