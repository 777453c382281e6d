import { OperandType } from './operand-types'

/**
 * Texts of errors in formulas and cells. "nil" is an empty intersection, "getdata" a result that isn't available yet.
 */
const errorTexts = {
  value: '#VALUE!',
  nil: '#NULL!',
  div: '#DIV/0!',
  ref: '#REF!',
  name: '#NAME?',
  num: '#NUM!',
  na: '#N/A',
  getdata: '#GETTING_DATA',
  uf: '#UNSUPPORTED!',
  calc: '#CALC!',
  spill: '#SPILL!',
  busy: '#BUSY!',
} as const

export type FormulaErrorKind = keyof typeof errorTexts

export const errorKinds = Object.keys(errorTexts) as readonly FormulaErrorKind[]
const kindsByText = new Map<string, FormulaErrorKind>(errorKinds.map(kind => [errorTexts[kind], kind]))

/** An error as the value of a cell or formula. Most functions return an error that they get as an argument. */
export class ErrorValue {
  readonly type = OperandType.Error
  readonly format = undefined
  readonly kind: FormulaErrorKind
  /** Text of the error, such as "#DIV/0!". */
  readonly value: string

  constructor(kind: FormulaErrorKind, text: string = errorTexts[kind]) {
    this.kind = kind
    this.value = text
  }

  toNumber(): this {
    return this
  }

  toText(): this {
    return this
  }

  toBool(): this {
    return this
  }
}

const errorsByKind = new Map(errorKinds.map(kind => [kind, new ErrorValue(kind)]))

/** Returns the error of a kind, which is always the same object. */
export function errorValue(kind: FormulaErrorKind): ErrorValue {
  return errorsByKind.get(kind)!
}

/** Returns the error for the text in a cell or file. An unknown text is kept, with the kind "na". */
export function errorValueOfText(text: string): ErrorValue {
  const kind = kindsByText.get(text)
  return kind === undefined ? new ErrorValue('na', text) : errorValue(kind)
}

/** Returns the kind of an error text regardless of case, or "na" for an unknown text. */
export function errorKindOfText(text: string): FormulaErrorKind {
  return kindsByText.get(text.toUpperCase()) ?? 'na'
}

export function errorTextOfKind(kind: FormulaErrorKind): string {
  return errorTexts[kind]
}
