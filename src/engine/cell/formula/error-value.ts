import { OperandType } from './operand-types'

/** The error's text in formulas and cells; "nil" is the empty intersection, "getdata" a result on its way. */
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

/** Names an error; its texts are looked up by it. */
export type FormulaErrorKind = keyof typeof errorTexts

export const errorKinds = Object.keys(errorTexts) as readonly FormulaErrorKind[]
const kindsByText = new Map<string, FormulaErrorKind>(errorKinds.map(kind => [errorTexts[kind], kind]))

/** Errors are values: a function that meets one among its arguments answers it. */
export class ErrorValue {
  readonly type = OperandType.Error
  readonly format = undefined
  readonly kind: FormulaErrorKind
  /** The error's text, such as "#DIV/0!". */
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

/** The error of the kind; always the same object. */
export function errorValue(kind: FormulaErrorKind): ErrorValue {
  return errorsByKind.get(kind)!
}

/** The error that a cell or a file holds as its text. A text that is no error's is kept, as the kind "na". */
export function errorValueOfText(text: string): ErrorValue {
  const kind = kindsByText.get(text)
  return kind === undefined ? new ErrorValue('na', text) : errorValue(kind)
}

/** In any case; "na" for a text that is no error's. */
export function errorKindOfText(text: string): FormulaErrorKind {
  return kindsByText.get(text.toUpperCase()) ?? 'na'
}

export function errorTextOfKind(kind: FormulaErrorKind): string {
  return errorTexts[kind]
}
