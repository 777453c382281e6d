/** Engineering functions: the error function and comparisons. */
import { erfcValue, erfValue } from '../error-function'
import { registerFunctions } from '../function-registry'
import { number, optional, scalarFunction } from './scalar-function'

/**
 * Shared options of the PRECISE variants, which take one argument only.
 */
const newer = { isNewer: true } as const

// An omitted second limit must stay undefined instead of becoming 0, because ERF(1,0) is the
// negative of ERF(1). With two limits, the result is the difference, so exchanging them changes
// the sign.
registerFunctions('Engineering', [
  scalarFunction('ERF', [number, optional<number | undefined>(number, undefined)], (from, to) =>
    to === undefined ? erfValue(from) : erfValue(to) - erfValue(from),
  ),
  scalarFunction('ERF.PRECISE', [number], erfValue, newer),
  scalarFunction('ERFC', [number], erfcValue),
  scalarFunction('ERFC.PRECISE', [number], erfcValue, newer),
  scalarFunction('DELTA', [number, optional(number, 0)], (first, second) => Number(first === second)),
  scalarFunction('GESTEP', [number, optional(number, 0)], (value, step) => Number(value >= step)),
])
