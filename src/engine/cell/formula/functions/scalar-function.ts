/**
 * Worksheet functions as rows: a name, the ways of taking each argument, and a computation on plain values. Areas and arrays
 * where a single value is wanted are worked through by the caller, element by element.
 */
import { ErrorValue, errorValue, type FormulaErrorKind } from '../error-value'
import type { ArgumentKind, FormulaPlace, FunctionDeclaration } from '../formula-function'
import { singleValue, toMatrix, valueOrArray } from '../function-arguments'
import { type Matrix, type MatrixOptions, type Operand, OperandType } from '../operand-types'
import { boolOperand, NumberOperand, StringOperand, type ValueOperand } from '../value-operands'

/** A way of taking an argument. What it answers as an error is the function's result, unless it `takesErrors`. */
export interface Taking<Value> {
  readonly kind: ArgumentKind
  readonly take: (operand: Operand, place: FormulaPlace, leavesOut?: MatrixOptions) => Value | ErrorValue
  readonly takesErrors?: boolean
  /** Without the argument, its value. */
  readonly fallback?: { readonly value: Value; readonly countsForEmpty: boolean }
}

function takeValue<Value>(kind: ArgumentKind, convert: (value: ValueOperand) => Value | ErrorValue): Taking<Value> {
  return { kind, take: (operand, { cell }) => convert(singleValue(operand, cell)) }
}

/** The plain value of what an operand was converted to, or the error. */
function plain<Value>(operand: { readonly type: number; readonly value: Value } | ErrorValue): Value | ErrorValue {
  return operand instanceof ErrorValue ? operand : operand.value
}

export const number: Taking<number> = takeValue('number', value => plain<number>(value.toNumber()))
/** Cut towards zero. */
export const integer: Taking<number> = takeValue('number', value => {
  const result = plain<number>(value.toNumber())
  return typeof result === 'number' ? Math.trunc(result) : result
})
export const text: Taking<string> = takeValue('text', value => plain<string>(value.toText()))
export const bool: Taking<boolean> = takeValue('bool', value => plain<boolean>(value.toBool()))
/** The value as it is, which may be empty. */
export const value: Taking<Exclude<ValueOperand, ErrorValue>> = takeValue('any', operand => operand)
/** An error is a value like any other. */
export const anyValue: Taking<ValueOperand> = {
  ...takeValue<ValueOperand>('any', operand => operand),
  takesErrors: true,
}
/** All values by rows; a single value is one row with one element. */
export const matrix: Taking<Matrix> = {
  kind: 'array',
  take: (operand, _place, leavesOut) => toMatrix(operand, leavesOut),
}
/** The argument as it stands: a reference, an array or a value. An error among them is handed over too. */
export const operand: Taking<Operand> = { kind: 'array', take: argument => argument, takesErrors: true }

/** The argument may be missing; two commas with nothing between them give an empty value, as an empty cell does. */
export function optional<Value>(taking: Taking<Value>, fallback: Value): Taking<Value> {
  return { ...taking, fallback: { value: fallback, countsForEmpty: false } }
}

/** The fallback also stands for an argument with nothing between its commas. */
export function orEmpty<Value>(taking: Taking<Value>, fallback: Value): Taking<Value> {
  return { ...taking, fallback: { value: fallback, countsForEmpty: true } }
}

/** What a taking answers to a value out of its range: the num error, unless another argument is an error itself. */
const refusal = new ErrorValue('num')

/** Takes a number that has to pass a test. */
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

/** What a computation may answer. A number that is not finite becomes the num error. */
export type PlainResult = number | string | boolean | Operand

export function resultOperand(result: PlainResult): Operand {
  if (typeof result === 'number') return numberOrError(result)
  if (typeof result === 'string') return new StringOperand(result)
  return typeof result === 'boolean' ? boolOperand(result) : result
}

/** The result of a kernel, which knows no operands: a number, or the kind of an error. */
export function numberOrError(result: number | FormulaErrorKind): NumberOperand | ErrorValue {
  if (typeof result !== 'number') return errorValue(result)
  // Adding 0 takes the sign off a negative zero.
  return Number.isFinite(result) ? new NumberOperand(result + 0) : errorValue('num')
}

type TakenValues<Takings extends readonly Taking<unknown>[]> = {
  [Index in keyof Takings]: Takings[Index] extends Taking<infer Value> ? Value : never
}

export type FunctionOptions = Partial<Omit<FunctionDeclaration, 'evaluate'>>

/** Arguments are taken in their order, and the first error among them is the result. */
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
        const taken = isMissing ? fallback?.value : take(argument, place, this.leavesOut)
        if (taken === refusal) isRefused = true
        else if (!takesErrors && isError(taken)) return taken
        values.push(taken)
      }
      return isRefused ? errorValue('num') : resultOperand(compute(...(values as TakenValues<Takings>)))
    },
  }
}

function isError(taken: unknown): taken is ErrorValue {
  return typeof taken === 'object' && taken !== null && 'type' in taken && taken.type === OperandType.Error
}

/** A function of one number. In an array, whatever is no number is the value error, in its own place only. */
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
      const taken = valueOrArray(argument!, place)
      if (taken.type !== OperandType.Array) return convert(taken)
      return taken.map(element =>
        element.toNumber().type === OperandType.Error ? errorValue('value') : convert(element),
      )
    },
  }
}
