/**
 * Declares worksheet functions by a name, the way each argument is taken, and a calculation with plain values. If a
 * single value is expected, the caller goes through areas and arrays element by element.
 */
import { ErrorValue, errorValue, type FormulaErrorKind } from '../error-value'
import type { ArgumentKind, FormulaPlace, FunctionDeclaration } from '../formula-function'
import { singleValue, toMatrix, valueOrArray } from '../function-arguments'
import { type Matrix, type MatrixOptions, type Operand, OperandType } from '../operand-types'
import { boolOperand, NumberOperand, StringOperand, type ValueOperand } from '../value-operands'

/**
 * A way of taking an argument. If it returns an error, this is the result of the function, unless `takesErrors` is
 * true.
 */
export interface Taking<Value> {
  readonly kind: ArgumentKind
  readonly take: (operand: Operand, place: FormulaPlace, leavesOut?: MatrixOptions) => Value | ErrorValue
  readonly takesErrors?: boolean
  /** Value if the argument is missing. With `countsForEmpty` it also replaces an empty argument, as in "A(1,,2)". */
  readonly fallback?: { readonly value: Value; readonly countsForEmpty: boolean }
}

function takeValue<Value>(kind: ArgumentKind, convert: (value: ValueOperand) => Value | ErrorValue): Taking<Value> {
  return { kind, take: (operand, { cell }) => convert(singleValue(operand, cell)) }
}

/** Returns the plain value of a converted operand, or its error. */
function plain<Value>(operand: { readonly type: number; readonly value: Value } | ErrorValue): Value | ErrorValue {
  return operand instanceof ErrorValue ? operand : operand.value
}

export const number: Taking<number> = takeValue('number', value => plain<number>(value.toNumber()))
/** Takes a number without its decimal places. */
export const integer: Taking<number> = takeValue('number', value => {
  const result = plain<number>(value.toNumber())
  return typeof result === 'number' ? Math.trunc(result) : result
})
export const text: Taking<string> = takeValue('text', value => plain<string>(value.toText()))
export const bool: Taking<boolean> = takeValue('bool', value => plain<boolean>(value.toBool()))
/** Takes a value of any type, which may be empty. */
export const value: Taking<Exclude<ValueOperand, ErrorValue>> = takeValue('any', operand => operand)
/** Takes any value, including errors. */
export const anyValue: Taking<ValueOperand> = {
  ...takeValue<ValueOperand>('any', operand => operand),
  takesErrors: true,
}
/** Takes all values as rows. A single value is one row with one element. */
export const matrix: Taking<Matrix> = {
  kind: 'array',
  take: (operand, _place, leavesOut) => toMatrix(operand, leavesOut),
}
/** Takes the argument unchanged: a reference, an array or a value, including errors. */
export const operand: Taking<Operand> = { kind: 'array', take: argument => argument, takesErrors: true }

/** Makes an argument optional. An argument with nothing between its commas is an empty value, like an empty cell. */
export function optional<Value>(taking: Taking<Value>, fallback: Value): Taking<Value> {
  return { ...taking, fallback: { value: fallback, countsForEmpty: false } }
}

/** Makes an argument optional. The fallback also replaces an argument with nothing between its commas. */
export function orEmpty<Value>(taking: Taking<Value>, fallback: Value): Taking<Value> {
  return { ...taking, fallback: { value: fallback, countsForEmpty: true } }
}

/** Result for a number out of range. It gives the #NUM! error, unless another argument is an error itself. */
const refusal = new ErrorValue('num')

/** Takes a number that must pass a test. */
export function only<Value extends number>(
  { kind, take }: Taking<number>,
  passes: (value: number) => value is Value,
): Taking<Value> {
  return {
    kind,
    take(operand, place) {
      const value = take(operand, place)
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

type TakenValues<Takings extends readonly Taking<unknown>[]> = {
  [Index in keyof Takings]: Takings[Index] extends Taking<infer Value> ? Value : never
}

export type FunctionOptions = Partial<Omit<FunctionDeclaration, 'evaluate'>>

/** Declares a function. Its arguments are taken in order, and the first error among them is the result. */
export function scalarFunction<const Takings extends readonly Taking<unknown>[]>(
  name: string,
  takings: Takings,
  compute: (...values: TakenValues<Takings>) => PlainResult,
  options: FunctionOptions = {},
): FunctionDeclaration {
  const firstOptional = takings.findIndex(({ fallback }) => fallback !== undefined)
  return {
    name,
    minArguments: firstOptional < 0 ? takings.length : firstOptional,
    maxArguments: takings.length,
    argumentKinds: takings.map(({ kind }) => kind),
    ...options,
    evaluate(args, place) {
      const values: unknown[] = []
      let isRefused = false
      for (const [index, { take, takesErrors, fallback }] of takings.entries()) {
        const argument = args[index]
        const isMissing = argument === undefined || (fallback?.countsForEmpty && argument.type === OperandType.Empty)
        const argumentValue = isMissing ? fallback?.value : take(argument, place, this.leavesOut)
        if (argumentValue === refusal) isRefused = true
        else if (!takesErrors && isError(argumentValue)) return argumentValue
        values.push(argumentValue)
      }
      return isRefused ? errorValue('num') : resultOperand(compute(...(values as TakenValues<Takings>)))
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
