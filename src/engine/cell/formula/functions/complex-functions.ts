/** Functions for complex numbers, which are texts in cells, such as "3+4i". */
import { type ErrorValue, errorValue } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { manyValues, visitArguments } from './argument-values'
import { ComplexNumber } from './complex-number'
import {
  type FunctionOptions,
  number,
  orEmpty,
  type PlainResult,
  resultOperand,
  scalarFunction,
  type ArgumentReader,
  text,
  value,
} from './scalar-function'

const complex: ArgumentReader<ComplexNumber> = {
  kind: 'text',
  // Errors from `text.read` and from `parse` are both passed on, so a compute function receives
  // only parsed numbers. An empty text is read as 0, while "3+4I" gives #NUM!, because `parse`
  // accepts the unit only as a small letter.
  read(operand, place) {
    const written = text.read(operand, place)
    return typeof written === 'string' ? ComplexNumber.parse(written) : written
  },
}

/**
 * Turns a result into the text for the cell, or into #NUM! if either part is infinite or NaN. The
 * arithmetic relies on this check: for IMLN("0"), `ln` returns a real part of -Infinity, and for
 * IMDIV("1","0"), `divide` returns NaN, since neither method tests for 0 itself.
 */
function write(result: ComplexNumber): PlainResult {
  return Number.isFinite(result.real) && Number.isFinite(result.imaginary) ? result.toString() : errorValue('num')
}

function ofOne(
  name: string,
  compute: (argument: ComplexNumber) => ComplexNumber | number | ErrorValue,
  options: FunctionOptions = {},
): FunctionDeclaration {
  return scalarFunction(
    name,
    [complex],
    argument => {
      const result = compute(argument)
      // Plain numbers stay numbers and don't become text: IMABS("3+4i") returns the number 5.
      // Errors chosen by `compute` also pass through unchanged.
      return result instanceof ComplexNumber ? write(result) : result
    },
    options,
  )
}

const newer = { isNewer: true } as const

/** Declares a function that returns 1 / `divisor(argument)`, or the #NUM! error if the argument is 0. */
function reciprocal(name: string, divisor: (argument: ComplexNumber) => ComplexNumber): FunctionDeclaration {
  return scalarFunction(
    name,
    [value],
    argument => {
      // Booleans are turned away before `toText`, because a text that is not a complex number
      // gives #NUM! and not #VALUE!.
      if (argument.type === OperandType.Bool) return errorValue('value')
      const written = argument.toText()
      const parsed = ComplexNumber.parse(written.value)
      if (!(parsed instanceof ComplexNumber)) return parsed
      // Only an argument of 0 is tested in advance. If the divisor becomes 0 or overflows in
      // another way, the quotient is not finite and `write` returns the error. The 1 is made from
      // `parsed` because `divide` keeps the unit of the number it is called on, so an argument in
      // "j" gives a result in "j".
      return parsed.size === 0 ? errorValue('num') : write(parsed.with(1, 0).divide(divisor(parsed)))
    },
    newer,
  )
}

/** Combines two complex numbers. Returns the #VALUE! error if one has the imaginary unit "i" and the other "j". */
function combine(
  first: ComplexNumber,
  second: ComplexNumber,
  compute: (first: ComplexNumber, second: ComplexNumber) => ComplexNumber,
): ComplexNumber | ErrorValue {
  // A real number such as "3" has no unit and therefore never conflicts with the other number.
  if (first.unit && second.unit && first.unit !== second.unit) return errorValue('value')
  const { real, imaginary } = compute(first, second)
  // The methods of `ComplexNumber` keep only the unit of the first number, so the result is built
  // again with the unit of either. For IMSUM("3","4j"), `add` returns a number without a unit,
  // which would be written as "3+4i". Here it gets the "j" of the second number and becomes
  // "3+4j".
  return new ComplexNumber(real, imaginary, first.unit ?? second.unit)
}

function ofTwo(
  name: string,
  compute: (first: ComplexNumber, second: ComplexNumber) => ComplexNumber,
): FunctionDeclaration {
  return scalarFunction(name, [complex, complex], (first, second) => {
    const result = combine(first, second, compute)
    return result instanceof ComplexNumber ? write(result) : result
  })
}

function ofMany(
  name: string,
  compute: (total: ComplexNumber, next: ComplexNumber) => ComplexNumber,
): FunctionDeclaration {
  const evaluate = (args: readonly Operand[]): ValueOperand | Operand => {
    // Stays undefined until the first value is read, which then becomes the total as it is. This
    // way no start value is needed, which would have to be 0 for a sum but 1 for a product.
    let total: ComplexNumber | undefined
    const error = visitArguments(args, argument => {
      const written = argument.toText()
      if (written.type === OperandType.Error) return written
      const next = ComplexNumber.parse(written.value)
      if (!(next instanceof ComplexNumber)) return next
      const result = total ? combine(total, next, compute) : next
      // Mixed units end up here: after "i" and "2i", the total has the unit "i", so a following
      // "3j" gives #VALUE!.
      if (!(result instanceof ComplexNumber)) return result
      total = result
      return undefined
    })
    // An error found during the visit takes precedence over the total. Without any values the
    // result is "0", for IMPRODUCT too. Overflow is tested only here, on the final total.
    return error ?? resultOperand(write(total ?? new ComplexNumber(0, 0)))
  }
  return { name, ...manyValues, evaluate }
}

// IMPOWER must refuse a base of 0 with an exponent of 0 itself, because `power` would return 1 for
// it. IMLOG10 and IMLOG2 divide the angle by the natural logarithm of their base, as the imaginary
// part of `ln` is the angle itself.
registerFunctions('Engineering', [
  scalarFunction('COMPLEX', [number, number, orEmpty(text, 'i')], (real, imaginary, letter) => {
    // An empty letter counts as "i". The comparison below is case-sensitive, so "J" gives #VALUE!.
    const unit = letter || 'i'
    return unit === 'i' || unit === 'j' ? new ComplexNumber(real, imaginary, unit).toString() : errorValue('value')
  }),
  ofOne('IMABS', argument => argument.size),
  ofOne('IMAGINARY', argument => argument.imaginary),
  ofOne('IMARGUMENT', argument => (argument.size === 0 ? errorValue('div') : argument.angle)),
  ofOne('IMCONJUGATE', argument => argument.with(argument.real, -argument.imaginary)),
  ofOne('IMCOS', argument => argument.cos()),
  ofOne('IMCOSH', argument => argument.cosh(), newer),
  reciprocal('IMCOT', argument => argument.sin().divide(argument.cos())),
  reciprocal('IMCSC', argument => argument.sin()),
  reciprocal('IMCSCH', argument => argument.sinh()),
  ofTwo('IMDIV', (first, second) => first.divide(second)),
  ofOne('IMEXP', argument => argument.exp()),
  ofOne('IMLN', argument => argument.ln()),
  ofOne('IMLOG10', argument => argument.with(Math.log10(argument.size), argument.angle / Math.LN10)),
  ofOne('IMLOG2', argument => argument.with(Math.log2(argument.size), argument.angle / Math.LN2)),
  scalarFunction('IMPOWER', [complex, number], (base, exponent) =>
    base.size === 0 && exponent <= 0 ? errorValue('num') : write(base.power(exponent)),
  ),
  ofMany('IMPRODUCT', (total, next) => total.multiply(next)),
  ofOne('IMREAL', argument => argument.real),
  ofOne('IMSEC', argument => argument.with(1, 0).divide(argument.cos()), newer),
  ofOne('IMSECH', argument => argument.with(1, 0).divide(argument.cosh()), newer),
  ofOne('IMSIN', argument => argument.sin()),
  ofOne('IMSINH', argument => argument.sinh(), newer),
  ofOne('IMSQRT', argument => argument.sqrt()),
  ofTwo('IMSUB', (first, second) => first.subtract(second)),
  ofMany('IMSUM', (total, next) => total.add(next)),
  ofOne('IMTAN', argument => argument.sin().divide(argument.cos()), newer),
])
