/** Rounding functions. */
import { type ErrorValue, errorValue } from '../error-value'
import { registerFunctions } from '../function-registry'
import { roundDecimal, type RoundingMode, withoutNoise } from './decimal-rounding'
import { integer, number, numberFunction, optional, orEmpty, scalarFunction } from './scalar-function'

function rounding(name: string, mode: RoundingMode) {
  return scalarFunction(name, [number, integer], (value, places) => roundDecimal(value, places, mode))
}

/** Rounds a number to a multiple of `step`. `round` gets the number of steps. */
function toMultiple(value: number, step: number, round: (steps: number) => number): number {
  return withoutNoise(round(withoutNoise(value / step)) * step)
}

/** Returns the calculation of CEILING or FLOOR. A positive number with a negative step gives the #NUM! error. */
function classicMultiple(round: (steps: number) => number, whenZero: number | ErrorValue) {
  return (value: number, step: number): number | ErrorValue => {
    if (value === 0) return 0
    if (step === 0) return whenZero
    return value > 0 && step < 0 ? errorValue('num') : toMultiple(value, step, round)
  }
}

/** Declares a function that rounds to a multiple of the step, ignoring the sign of the step. */
function preciseMultiple(name: string, round: (steps: number) => number, fileName?: string) {
  return scalarFunction(
    name,
    [number, optional(number, 1)],
    (value, step) => (step === 0 ? 0 : toMultiple(value, Math.abs(step), round)),
    { isNewer: true, ...(fileName && { fileName }) },
  )
}

/** Declares CEILING.MATH or FLOOR.MATH. If the mode is not 0, negative numbers are rounded in the other direction. */
function mathMultiple(name: string, round: (steps: number) => number, roundNegative: (steps: number) => number) {
  return scalarFunction(
    name,
    [number, orEmpty(number, NaN), optional(number, 0)],
    (value, step, mode) => {
      if (value === 0 || step === 0) return 0
      const size = Number.isNaN(step) ? 1 : Math.abs(step)
      const isOtherWay = value < 0 && mode !== 0
      return toMultiple(value, size, isOtherWay ? roundNegative : round)
    },
    { isNewer: true },
  )
}

/** Returns a function that rounds away from zero to an even number (`remainder` 0) or an odd number (`remainder` 1). */
function toParity(remainder: 0 | 1) {
  return (value: number): number => {
    const size = Math.ceil(Math.abs(value))
    const result = size % 2 === remainder ? size : size + 1
    return value < 0 ? -result : result
  }
}

registerFunctions('Mathematical', [
  rounding('ROUND', 'half'),
  rounding('ROUNDDOWN', 'down'),
  rounding('ROUNDUP', 'up'),
  scalarFunction('TRUNC', [number, optional(integer, 0)], (value, places) => roundDecimal(value, places, 'down')),
  numberFunction('INT', Math.floor),
  numberFunction('EVEN', toParity(0)),
  numberFunction('ODD', toParity(1)),
  scalarFunction('MROUND', [number, number], (value, multiple) => {
    if (value === 0 || multiple === 0) return 0
    if (value * multiple < 0) return errorValue('num')
    return toMultiple(value, multiple, steps => roundDecimal(steps, 0))
  }),
  scalarFunction('CEILING', [number, number], classicMultiple(Math.ceil, 0)),
  scalarFunction('FLOOR', [number, number], classicMultiple(Math.floor, errorValue('div'))),
  mathMultiple('CEILING.MATH', Math.ceil, Math.floor),
  mathMultiple('FLOOR.MATH', Math.floor, Math.ceil),
  preciseMultiple('CEILING.PRECISE', Math.ceil),
  preciseMultiple('ISO.CEILING', Math.ceil, 'ISO.CEILING'),
  preciseMultiple('ECMA.CEILING', Math.ceil, 'ECMA.CEILING'),
  preciseMultiple('FLOOR.PRECISE', Math.floor),
])
