import { errorValue } from '../error-value'
import { registerFunctions } from '../function-registry'
import { number, type PlainResult, scalarFunction } from './scalar-function'

const newer = { isNewer: true } as const
/** Arguments must be below this limit, so they have at most 48 bits. */
const bitLimit = 2 ** 48

function combineBits(combine: (first: bigint, second: bigint) => bigint) {
  return (first: number, second: number): PlainResult => {
    const isUsable = [first, second].every(value => Number.isInteger(value) && value >= 0 && value < bitLimit)
    return isUsable ? Number(combine(BigInt(first), BigInt(second))) : errorValue('num')
  }
}

/** Shifts a number to the left by `distance` bits, or to the right if `distance` is negative. */
function shift(value: number, distance: number): PlainResult {
  const whole = Math.floor(value)
  if (whole < 0) return errorValue('num')
  const result = Math.floor(whole * 2 ** Math.floor(distance))
  return Number.isNaN(result) ? errorValue('value') : result
}

registerFunctions('Engineering', [
  scalarFunction(
    'BITAND',
    [number, number],
    combineBits((first, second) => first & second),
    newer,
  ),
  scalarFunction(
    'BITOR',
    [number, number],
    combineBits((first, second) => first | second),
    newer,
  ),
  scalarFunction(
    'BITXOR',
    [number, number],
    combineBits((first, second) => first ^ second),
    newer,
  ),
  scalarFunction('BITLSHIFT', [number, number], shift, newer),
  scalarFunction('BITRSHIFT', [number, number], (value, distance) => shift(value, -Math.floor(distance)), newer),
])
