/**
 * Declares worksheet functions by a name, the way each argument is read, and a calculation with plain values. If a
 * single value is expected, the caller goes through areas and arrays element by element.
 */
import { ErrorValue, errorValue, type FormulaErrorKind } from '../error-value'
import type { ArgumentKind, FormulaPlace, FunctionDeclaration } from '../formula-function'
import { singleValue, toMatrix, valueOrArray } from '../function-arguments'
import { type Matrix, type MatrixOptions, type Operand, OperandType } from '../operand-types'
import { boolOperand, NumberOperand, StringOperand, type ValueOperand } from '../value-operands'

/**
 * Reads an argument of a function. If it returns an error, this is the result of the function, unless `acceptsErrors`
 * is true.
 */
export interface ArgumentReader<Value> {
  readonly kind: ArgumentKind
  readonly read: (operand: Operand, place: FormulaPlace, leavesOut?: MatrixOptions) => Value | ErrorValue
  readonly acceptsErrors?: boolean
  /** Value if the argument is missing. With `countsForEmpty` it also replaces an empty argument, as in "A(1,,2)". */
  readonly fallback?: { readonly value: Value; readonly countsForEmpty: boolean }
}

function valueReader<Value>(
  kind: ArgumentKind,
  convert: (value: ValueOperand) => Value | ErrorValue,
): ArgumentReader<Value> {
  return { kind, read: (operand, { cell }) => convert(singleValue(operand, cell)) }
}

/** Returns the plain value of a converted operand, or its error. */
function plain<Value>(operand: { readonly type: number; readonly value: Value } | ErrorValue): Value | ErrorValue {
  return operand instanceof ErrorValue ? operand : operand.value
}

export const number: ArgumentReader<number> = valueReader('number', value => plain<number>(value.toNumber()))
/** Reads a number without its decimal places. */
export const integer: ArgumentReader<number> = valueReader('number', value => {
  const result = plain<number>(value.toNumber())
  return typeof result === 'number' ? Math.trunc(result) : result
})
export const text: ArgumentReader<string> = valueReader('text', value => plain<string>(value.toText()))
export const bool: ArgumentReader<boolean> = valueReader('bool', value => plain<boolean>(value.toBool()))
/** Reads a value of any type, which may be empty. */
export const value: ArgumentReader<Exclude<ValueOperand, ErrorValue>> = valueReader('any', operand => operand)
/** Reads any value, including errors. */
export const anyValue: ArgumentReader<ValueOperand> = {
  ...valueReader<ValueOperand>('any', operand => operand),
  acceptsErrors: true,
}
/** Reads all values as rows. A single value is one row with one element. */
export const matrix: ArgumentReader<Matrix> = {
  kind: 'array',
  read: (operand, _place, leavesOut) => toMatrix(operand, leavesOut),
}
/** Reads the argument unchanged: a reference, an array or a value, including errors. */
export const operand: ArgumentReader<Operand> = { kind: 'array', read: argument => argument, acceptsErrors: true }

/** Makes an argument optional. An argument with nothing between its commas is an empty value, like an empty cell. */
export function optional<Value>(reader: ArgumentReader<Value>, fallback: Value): ArgumentReader<Value> {
  return { ...reader, fallback: { value: fallback, countsForEmpty: false } }
}

/** Makes an argument optional. The fallback also replaces an argument with nothing between its commas. */
export function orEmpty<Value>(reader: ArgumentReader<Value>, fallback: Value): ArgumentReader<Value> {
  return { ...reader, fallback: { value: fallback, countsForEmpty: true } }
}

/** Result for a number out of range. It gives the #NUM! error, unless another argument is an error itself. */
const refusal = new ErrorValue('num')

/** Reads a number that must pass a test. */
export function only<Value extends number>(
  { kind, read }: ArgumentReader<number>,
  passes: (value: number) => value is Value,
): ArgumentReader<Value> {
  return {
    kind,
    read(operand, place) {
      const value = read(operand, place)
      if (typeof value !== 'number') return value
      return passes(value) ? value : refusal
    },
  }
}

/** Result of a calculation. A number that is not finite becomes the #NUM! error. */
export type PlainResult = number | string | boolean | Operand

export function resultOperand(result: PlainResult): Operand {
  if (typeof result === 'number') return numberOrError(result)
  if (typeof result === 'string') return new StringOperand(result)
  return typeof result === 'boolean' ? boolOperand(result) : result
}

/** Converts the result of a calculation that doesn't use operands: a number or the kind of an error. */
export function numberOrError(result: number | FormulaErrorKind): NumberOperand | ErrorValue {
  if (typeof result !== 'number') return errorValue(result)
  // Adding 0 turns -0 into 0.
  return Number.isFinite(result) ? new NumberOperand(result + 0) : errorValue('num')
}

type ArgumentValues<Readers extends readonly ArgumentReader<unknown>[]> = {
  [Index in keyof Readers]: Readers[Index] extends ArgumentReader<infer Value> ? Value : never
}

export type FunctionOptions = Partial<Omit<FunctionDeclaration, 'evaluate'>>

/** Declares a function. Its arguments are read in order, and the first error among them is the result. */
export function scalarFunction<const Readers extends readonly ArgumentReader<unknown>[]>(
  name: string,
  readers: Readers,
  compute: (...values: ArgumentValues<Readers>) => PlainResult,
  options: FunctionOptions = {},
): FunctionDeclaration {
  const firstOptional = readers.findIndex(({ fallback }) => fallback !== undefined)
  return {
    name,
    minArguments: firstOptional < 0 ? readers.length : firstOptional,
    maxArguments: readers.length,
    argumentKinds: readers.map(({ kind }) => kind),
    ...options,
    evaluate(args, place) {
      const values: unknown[] = []
      let isRefused = false
      for (const [index, { read, acceptsErrors, fallback }] of readers.entries()) {
        const argument = args[index]
        const isMissing = argument === undefined || (fallback?.countsForEmpty && argument.type === OperandType.Empty)
        const argumentValue = isMissing ? fallback?.value : read(argument, place, this.leavesOut)
        if (argumentValue === refusal) isRefused = true
        else if (!acceptsErrors && isError(argumentValue)) return argumentValue
        values.push(argumentValue)
      }
      return isRefused ? errorValue('num') : resultOperand(compute(...(values as ArgumentValues<Readers>)))
    },
  }
}

function isError(result: unknown): result is ErrorValue {
  return typeof result === 'object' && result !== null && 'type' in result && result.type === OperandType.Error
}

/**
 * Declares a function of one number. In an array, elements that can't be converted to a number give the #VALUE! error.
 */
export function numberFunction(
  name: string,
  compute: (value: number) => number | ErrorValue,
  options: FunctionOptions = {},
): FunctionDeclaration {
  const convert = (operand: ValueOperand): ValueOperand => {
    const result = operand.toNumber()
    if (result.type === OperandType.Error) return result
    const computed = compute(result.value)
    return typeof computed === 'number' ? numberOrError(computed) : computed
  }
  return {
    name,
    minArguments: 1,
    maxArguments: 1,
    argumentKinds: ['number'],
    returnKind: 'array',
    ...options,
    evaluate([argument], place) {
      const argumentValue = valueOrArray(argument!, place)
      if (argumentValue.type !== OperandType.Array) return convert(argumentValue)
      return argumentValue.map(element =>
        element.toNumber().type === OperandType.Error ? errorValue('value') : convert(element),
      )
    },
  }
}
