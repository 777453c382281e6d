/**
 * Conversions between numbers and texts in base 2, 8 and 16. A text of ten digits can be a negative number in two's
 * complement.
 */
import { type ErrorValue, errorValue, type FormulaErrorKind } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { registerFunctions } from '../function-registry'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { anyValue, optional, type PlainResult, scalarFunction } from './scalar-function'

/**
 * The settings that reading and writing share for one base. Both directions take the same object,
 * so the accepted digits and the negative range can't differ between them.
 */
interface Base {
  readonly radix: number
  /**
   * Accepts one to ten digits, so an empty text fails and has to be replaced before the test.
   */
  readonly digits: RegExp
  /** Number of values that ten digits can express. The upper half of them represents negative numbers. */
  readonly count: number
}

/**
 * The keys become parts of the function names, as in BIN2OCT. Each count is the radix to the power
 * of ten, for example 8 ** 10 = 2 ** 30.
 */
const bases = {
  BIN: { radix: 2, digits: /^[01]{1,10}$/, count: 2 ** 10 },
  OCT: { radix: 8, digits: /^[0-7]{1,10}$/, count: 2 ** 30 },
  HEX: { radix: 16, digits: /^[0-9A-F]{1,10}$/i, count: 2 ** 40 },
} satisfies Record<string, Base>
type BaseName = keyof typeof bases

const mostPlaces = 10

/** Returns the smallest number of digits to write, or an error. */
function readPlaces(places: ValueOperand | undefined): number | ErrorValue {
  if (places === undefined) return 1
  const number = places.toNumber()
  if (number.type === OperandType.Error) return errorValue('value')
  // The range is checked before rounding down, so 10.5 is an error, while 0.5 passes as 0 and adds
  // no padding.
  return number.value > 0 && number.value <= mostPlaces ? Math.floor(number.value) : errorValue('num')
}

function readDigits(argument: ValueOperand, { radix, digits, count }: Base, conversionError: FormulaErrorKind) {
  const text = argument.toText()
  if (text.type === OperandType.Error) return errorValue(conversionError)
  // An empty text counts as zero.
  const written = text.value === '' ? '0' : text.value
  if (!digits.test(written)) return errorValue('num')
  const value = Number.parseInt(written, radix)
  // The upper half wraps around to negative numbers. The binary text 1000000000 is 512, which is
  // not below 1024 / 2, so it becomes 512 - 1024 = -512.
  return value >= count / 2 ? value - count : value
}

/** Writes a number with at least `places` digits. A negative number always has ten digits. */
function writeDigits(value: number, { radix, count }: Base, places: number): PlainResult {
  // The range is lopsided, as usual in two's complement: binary allows -512 to 511.
  if (value < -count / 2 || value >= count / 2) return errorValue('num')
  // Adding the count moves a negative number into the upper half, where numbers have ten digits in
  // each of these bases. In binary, -1 becomes 1023, which is written as 1111111111.
  const written = (value < 0 ? value + count : value).toString(radix).toUpperCase()
  return written.padStart(places, '0')
}

function betweenBases(from: BaseName, to: BaseName): FunctionDeclaration {
  const conversionError = from === 'BIN' ? 'num' : 'value'
  return scalarFunction(
    `${from}2${to}`,
    [anyValue, optional<ValueOperand | undefined>(anyValue, undefined)],
    (argument, places) => {
      const value = readDigits(argument, bases[from], conversionError)
      const length = readPlaces(places)
      // If both arguments are wrong, the error of the number wins over that of the places.
      if (typeof value !== 'number') return value
      return typeof length === 'number' ? writeDigits(value, bases[to], length) : length
    },
  )
}

function toDecimal(from: BaseName): FunctionDeclaration {
  return scalarFunction(`${from}2DEC`, [anyValue], argument => readDigits(argument, bases[from], 'value'))
}

function fromDecimal(to: BaseName): FunctionDeclaration {
  return scalarFunction(
    `DEC2${to}`,
    [anyValue, optional<ValueOperand | undefined>(anyValue, undefined)],
    (argument, places) => {
      const value = argument.toNumber()
      if (value.type === OperandType.Error) return errorValue('value')
      const length = readPlaces(places)
      return typeof length === 'number' ? writeDigits(Math.floor(value.value), bases[to], length) : length
    },
  )
}

const names = Object.keys(bases) as readonly BaseName[]

// Three functions to decimal, three from decimal, and six for the ordered pairs of different
// bases.
registerFunctions('Engineering', [
  ...names.map(toDecimal),
  ...names.map(fromDecimal),
  ...names.flatMap(from => names.filter(to => to !== from).map(to => betweenBases(from, to))),
])
