/*
 * Registers the trigonometric and hyperbolic functions and the conversions between degrees and
 * radians. Most hand over a function of `Math` directly, while those it lacks are derived from
 * others, for example as reciprocals. ATAN2 takes x before y, the reverse of `Math.atan2`, so its
 * arguments are swapped.
 */
import { type ErrorValue, errorValue } from '../error-value'
import { registerFunctions } from '../function-registry'
import { number, numberFunction, scalarFunction } from './scalar-function'

/** Limit of angles, in radians. From here on, COT, CSC and SEC give the #NUM! error. */
const angleLimit = 2 ** 27

/**
 * Zero is tested first, since most of these divisors vanish there. Cosine and hyperbolic cosine
 * are 1 at zero, so SEC and SECH turn the test off. The limit itself is already an error.
 */
function reciprocal(divisor: (value: number) => number, { limit = Infinity, atZero = true } = {}) {
  return (value: number): number | ErrorValue => {
    if (atZero && value === 0) return errorValue('div')
    return Math.abs(value) >= limit ? errorValue('num') : 1 / divisor(value)
  }
}

// ACOT subtracts from π/2 to stay between 0 and π: ACOT(-1) is 3π/4, where the arctangent of the
// reciprocal would give -π/4.
registerFunctions('Mathematical', [
  numberFunction('ACOS', Math.acos),
  numberFunction('ACOSH', Math.acosh),
  numberFunction('ACOT', value => Math.PI / 2 - Math.atan(value), { isNewer: true }),
  numberFunction('ACOTH', value => Math.atanh(1 / value), { isNewer: true }),
  numberFunction('ASIN', Math.asin),
  numberFunction('ASINH', Math.asinh),
  numberFunction('ATAN', Math.atan),
  scalarFunction('ATAN2', [number, number], (x, y) => (x === 0 && y === 0 ? errorValue('div') : Math.atan2(y, x))),
  numberFunction('ATANH', Math.atanh),
  numberFunction('COS', Math.cos),
  numberFunction('COSH', Math.cosh),
  numberFunction('COT', reciprocal(Math.tan, { limit: angleLimit }), { isNewer: true }),
  numberFunction('COTH', reciprocal(Math.tanh), { isNewer: true }),
  numberFunction('CSC', reciprocal(Math.sin, { limit: angleLimit }), { isNewer: true }),
  numberFunction('CSCH', reciprocal(Math.sinh), { isNewer: true }),
  numberFunction('DEGREES', value => (value * 180) / Math.PI),
  numberFunction('RADIANS', value => (value * Math.PI) / 180),
  numberFunction('SEC', reciprocal(Math.cos, { limit: angleLimit, atZero: false }), { isNewer: true }),
  numberFunction('SECH', reciprocal(Math.cosh, { atZero: false }), { isNewer: true }),
  numberFunction('SIN', Math.sin),
  numberFunction('SINH', Math.sinh),
  numberFunction('TAN', Math.tan),
  numberFunction('TANH', Math.tanh),
])
