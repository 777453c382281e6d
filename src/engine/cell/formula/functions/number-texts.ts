/** Functions for numbers written in other bases and as Roman numerals. */
import { errorValue } from '../error-value'
import { isArea } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { OperandType } from '../operand-types'
import { boolOperand } from '../value-operands'
import {
  integer,
  numberOrError,
  operand,
  optional,
  type PlainResult,
  scalarFunction,
  text,
  value,
} from './scalar-function'

/**
 * Accepts the classic form with any number of leading M. Shorter forms such as IC, which
 * `writeRoman` can produce, do not match.
 */
const romanNumeral = /^M*(?:D?C{0,3}|C[MD])(?:L?X{0,3}|X[CL])(?:V?I{0,3}|I[XV])$/

/** Values of Roman digits. */
const romanDigits = { I: 1, V: 5, X: 10, L: 50, C: 100, D: 500, M: 1000 }
type RomanDigit = keyof typeof romanDigits
/**
 * Pairs of digits in which the first is subtracted from the second. Each item belongs to a shorter form of Roman
 * numerals than the one before. A form also allows the pairs of all items before its own.
 */
const romanPairs = ['IV IX XL XC CD CM', 'VL VC LD LM', 'IL IC XD XM', 'VD VM', 'ID IM']

/**
 * A token has one or two digits. In a pair the first is subtracted, so IV gives 5 - 1 = 4.
 */
function romanValue(token: string): number {
  const [first, second] = token.split('').map(digit => romanDigits[digit as RomanDigit])
  return second === undefined ? first! : second - first!
}

/**
 * Builds one list of tokens for each form, with the largest first. `writeRoman` depends on this
 * order, because it takes the first token that fits.
 */
const romanTokens = romanPairs.map((_pairs, form) =>
  [...Object.keys(romanDigits), ...romanPairs.slice(0, form + 1).flatMap(pairs => pairs.split(' '))]
    .map(token => ({ token, size: romanValue(token) }))
    .sort((a, b) => b.size - a.size),
)

function writeRoman(number: number, form: number): PlainResult {
  const tokens = romanTokens[form]
  // A form outside the list has no tokens and gives #VALUE!. The number 0 is allowed and gives an
  // empty text.
  if (number < 0 || number > 3999 || !tokens) return errorValue('value')
  let rest = number
  let result = ''
  for (const { token, size } of tokens) {
    // Takes the same token as long as it fits. 499 becomes CD, XC and IX in form 0, but the single
    // pair ID in form 4.
    while (rest >= size) {
      result += token
      rest -= size
    }
  }
  return result
}

function readRoman(numeral: string): PlainResult {
  const digits = numeral.trim().toUpperCase()
  // Number('') is 0, so an empty text gives 0 here. Roman digits give NaN, for which the
  // comparison is false, and go on to the pattern.
  if (Number(digits) < 1) return 0
  if (digits.length > 255 || !romanNumeral.test(digits)) return errorValue('value')
  // The pairs stand before the single digits in the pattern, or CM would be read as 100 and 1000.
  // MCMXCIV is split into M, CM, XC and IV, which gives 1994.
  return (digits.match(/CM|CD|XC|XL|IX|IV|[MDCLXVI]/g) ?? []).reduce((sum, token) => sum + romanValue(token), 0)
}

const longestNumber = 255

function writeInBase(number: number, radix: number, length: number): PlainResult {
  // Above 2 ** 53 not every integer can be stored exactly, so the written digits could be wrong.
  const isInRange = radix >= 2 && radix <= 36 && number >= 0 && number <= 2 ** 53
  if (!isInRange || length < 0 || length > longestNumber) return errorValue('num')
  // The length is a minimum: 5 in base 2 with length 8 gives 00000101, and a number that is
  // already longer is not cut.
  return number.toString(radix).toUpperCase().padStart(length, '0')
}

function readInBase(written: string, radix: number): PlainResult {
  if (radix < 2 || radix > 36) return errorValue('num')
  let digits = written.replace(/^ +/, '').toLowerCase()
  if (radix === 16) digits = digits.replace(/^0?x/, '')
  // The digits can end in the letter of their base.
  const suffix = radix === 2 ? 'b' : radix === 16 ? 'h' : undefined
  // Neither letter is a digit of its base, so removing it cannot change the number.
  if (suffix && digits.endsWith(suffix)) digits = digits.slice(0, -1)
  let result = 0
  for (const character of digits) {
    // A character that is no digit gets the value of the base itself, so the next check refuses
    // it. Spaces after the number end here too.
    const digit = /[0-9a-z]/.test(character) ? Number.parseInt(character, 36) : radix
    if (digit >= radix) return errorValue('num')
    // Each step moves the earlier digits up by one place: FF in base 16 gives 15, then 15 * 16 +
    // 15 = 255. Without digits the result stays 0.
    result = result * radix + digit
  }
  return result
}

registerFunctions('Mathematical', [
  scalarFunction(
    'ARABIC',
    [operand],
    argument => {
      if (isArea(argument)) return errorValue('value')
      if (argument.type === OperandType.Array) {
        // Elements of an array must be texts, and each failure becomes #VALUE! for that element
        // alone. A single argument is converted to text first.
        return argument.map(element => {
          const result = element.type === OperandType.String ? readRoman(element.value) : errorValue('value')
          return typeof result === 'number' ? numberOrError(result) : errorValue('value')
        })
      }
      const numeral = argument.toText()
      return numeral.type === OperandType.String ? readRoman(numeral.value) : numeral
    },
    { isNewer: true },
  ),
  scalarFunction('ROMAN', [integer, optional(value, boolOperand(true))], (number, form) => {
    // TRUE is the classic form, and FALSE is the shortest one.
    if (form.type === OperandType.Bool) return writeRoman(number, form.value ? 0 : romanPairs.length - 1)
    // A form given as a number loses its fraction and then selects one of the lists, from 0 for
    // the classic form to 4 for the shortest.
    const chosen = form.toNumber()
    return chosen.type === OperandType.Error ? chosen : writeRoman(number, Math.trunc(chosen.value))
  }),
  scalarFunction('BASE', [integer, integer, optional(integer, 0)], writeInBase, { isNewer: true }),
  scalarFunction('DECIMAL', [text, integer], readInBase, { isNewer: true }),
])
