/** Functions that write numbers as texts and read numbers from texts. */
import { buildCurrencyFormatCode, buildNumberFormatCode } from '../../format/numbers/format-codes'
import { overflowRuns, textOfRuns } from '../../format/numbers/format-runs'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { codeFromUser } from '../../format/numbers/user-codes'
import { spellThai } from '../../../word/text/numbering/spelled-numbers'
import { errorValue } from '../error-value'
import { registerFunctions } from '../function-registry'
import { OperandType } from '../operand-types'
import type { ErrorValue } from '../error-value'
import type { ValueOperand } from '../value-operands'
import { roundDecimal, withoutNoise } from './decimal-rounding'
import {
  bool,
  integer,
  number,
  optional,
  orEmpty,
  type PlainResult,
  scalarFunction,
  text,
  value,
} from './scalar-function'

/**
 * Formats a value by a number format code. A text is converted as if it were typed into a cell. A number that the
 * format can't show, such as a negative time, gives the #VALUE! error.
 */
function formatValue(shown: Exclude<ValueOperand, ErrorValue>, code: string): PlainResult {
  const format = NumberFormatCache.get(codeFromUser(code))
  const typed = shown.type === OperandType.Bool ? errorValue('value') : shown.toNumber()
  const plain = typed.type === OperandType.Error ? String(shown.toText().value) : typed.value
  // In a cell, an empty code is the general format, but here it turns a number into an empty text.
  if (code === '' && typeof plain === 'number') return ''
  const runs = format.format(plain, { withoutWidth: true })
  return format.valid && runs !== overflowRuns ? textOfRuns(runs) : errorValue('value')
}

const mostDecimals = 127

/**
 * Writes a number with `decimals` decimal places. If `decimals` is negative, digits before the decimal separator are
 * rounded.
 */
function writeRounded(amount: number, decimals: number, codeFor: (decimals: number) => string): PlainResult {
  if (decimals > mostDecimals) return errorValue('value')
  return NumberFormatCache.get(codeFor(Math.max(decimals, 0)))
    .formatToText(roundDecimal(amount, decimals))
    .trim()
}

function currencyCode(decimals: number): string {
  const locale = currentLocale()
  const code = buildCurrencyFormatCode(locale, decimals)
  return locale.currencyPattern === 0 ? `${code};(${code})` : code
}

/** Reads a number with the given separators, or with those of the user's language if `decimal` is empty. */
function readNumber(written: string, decimal: string, group: string): PlainResult {
  if (decimal.length > 1 || (decimal !== '' && group.includes(decimal)) || written === '') return errorValue('value')
  const [whole = '', fraction, ...rest] = decimal === '' ? [written] : written.split(decimal)
  if (rest.length > 0) return errorValue('value')
  const hasGroups = decimal !== '' && whole !== ''
  const digits = hasGroups
    ? whole
        .split('')
        .filter(character => !group.includes(character))
        .join('')
    : whole
  const joined = fraction === undefined ? digits : digits + currentLocale().decimalSeparator + fraction
  const withoutBlanks = joined.replace(/\s/g, '')
  const bare = withoutBlanks.replace(/%+$/, '')
  const typed = TypedNumberParser.parse(bare)
  if (typed === undefined) return errorValue('value')
  return withoutNoise(typed.value / 100 ** (withoutBlanks.length - bare.length))
}

const largestSpelled = 1e15

function spellBaht(amount: number): PlainResult {
  const rounded = Math.abs(roundDecimal(amount, 2))
  if (rounded >= largestSpelled) return errorValue('value')
  const baht = Math.floor(rounded)
  const satang = Math.round((rounded - baht) * 100)
  const spelledBaht = baht > 0 ? `${spellThai(baht)}บาท` : satang > 0 ? '' : 'ศูนย์บาท'
  return `${amount < 0 ? 'ลบ' : ''}${spelledBaht}${satang > 0 ? `${spellThai(satang)}สตางค์` : 'ถ้วน'}`
}

registerFunctions('TextAndData', [
  scalarFunction('TEXT', [value, text], formatValue),
  scalarFunction('VALUE', [value], argument =>
    argument.type === OperandType.Bool ? errorValue('value') : argument.toNumber(),
  ),
  scalarFunction(
    'NUMBERVALUE',
    [text, optional<string | undefined>(text, undefined), optional<string | undefined>(text, undefined)],
    (written, decimal = currentLocale().decimalSeparator, group = currentLocale().groupSeparator) =>
      readNumber(written, decimal, group),
    { isNewer: true },
  ),
  scalarFunction('FIXED', [number, orEmpty(integer, 2), optional(bool, false)], (amount, decimals, isPlain) =>
    writeRounded(amount, decimals, decimalPlaces =>
      buildNumberFormatCode({ kind: NumberFormatKind.Number, decimalPlaces, isGrouped: !isPlain }),
    ),
  ),
  scalarFunction('DOLLAR', [number, orEmpty(integer, 2)], (amount, decimals) =>
    writeRounded(amount, decimals, currencyCode),
  ),
  scalarFunction('BAHTTEXT', [number], spellBaht),
])
