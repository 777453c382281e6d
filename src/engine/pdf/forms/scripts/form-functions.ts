/** Functions that the scripts of forms can call, by their published names. */
import type { CPdfForm } from '../form'
import { translate } from '../../../common/base/translate'
import { dateFormats, formatDateValue, parseFormDate, timeFormats } from './form-dates'
import {
  formatNumberValue,
  formatPercentValue,
  formatSpecialValue,
  NegativeStyle,
  textOfValue,
} from './format-functions'
import { checkDate, checkMask, checkNumber, checkPercent, checkSpecial } from './keystroke-functions'
import type { FormEvent } from './script-event'

/**
 * Most results travel through the event, which the functions change. The arguments come straight
 * from a script and can have any type, so each function converts what it uses.
 */
type FormFunction = (event: FormEvent, form: CPdfForm, ...args: readonly unknown[]) => unknown

const formatDate = (event: FormEvent, pattern: unknown): void => {
  const text = textOfValue(event.value).trim()
  // An empty text and one that can't be read as a date both end up as an empty value.
  const date = text === '' ? undefined : parseFormDate(text, String(pattern))
  event.value = date === undefined ? '' : formatDateValue(date, String(pattern))
}

/**
 * Reads "2,5" as 2.5 and ignores what follows the number, as in "5 kg". Returns null if the text
 * doesn't start with a number.
 */
const makeNumber = (value: unknown): number | null => {
  const numericValue =
    typeof value === 'number' ? value : Number.parseFloat(textOfValue(value).trim().replace(',', '.'))
  return Number.isFinite(numericValue) ? numericValue : null
}

const sum = (values: readonly number[]): number => values.reduce((before, value) => before + value, 0)

/**
 * These need at least one value: an average of none would be NaN, and a minimum of none Infinity.
 * The caller handles that case.
 */
const calculations: Readonly<Record<string, (values: readonly number[]) => number>> = {
  SUM: sum,
  AVG: values => sum(values) / values.length,
  PRD: values => values.reduce((before, value) => before * value, 1),
  MIN: values => Math.min(...values),
  MAX: values => Math.max(...values),
}

/**
 * Accepts an array or a list in one text, so "a, b" and ["a", "b"] give the same names.
 */
const namesOf = (fields: unknown): readonly string[] =>
  (Array.isArray(fields) ? fields : textOfValue(fields).split(',')).map(name => textOfValue(name).trim())

/**
 * Factor with which results are rounded to six decimal places, because sums of decimal fractions are slightly inexact.
 */
const precision = 1e6

function calculate(event: FormEvent, form: CPdfForm, kind: unknown, fields: unknown): void {
  const calculation = calculations[String(kind)]
  if (!calculation) throw new TypeError('There is no such calculation')
  // One name can stand for several fields. Fields that are empty or contain no number count as 0,
  // so the average of 4 and an empty field is 2, and their product 0.
  const values = namesOf(fields).flatMap(name =>
    form.fieldsBelow(name).map(field => makeNumber(form.valueOf(field)) ?? 0),
  )
  // Without any field, a product is 1 and every other result 0.
  const result = values.length > 0 ? calculation(values) : kind === 'PRD' ? 1 : 0
  // For example, 0.1 + 0.2 gives 0.30000000000000004, which becomes 0.3 here.
  event.value = Math.round(result * precision) / precision
}

function checkRange(event: FormEvent, hasLeast?: unknown, least?: unknown, hasMost?: unknown, most?: unknown): void {
  const text = textOfValue(event.value)
  const value = makeNumber(event.value)
  // The range only concerns numbers. Empty fields and other texts pass.
  if (text === '' || value === null) return
  // A limit counts only if its flag is set, and the limit itself is still allowed.
  const isTooSmall = Boolean(hasLeast) && value < Number(least)
  const isTooLarge = Boolean(hasMost) && value > Number(most)
  if (!isTooSmall && !isTooLarge) return
  // Refuses the value. The message tells the user why.
  event.rc = false
  const pattern =
    hasLeast && hasMost
      ? 'The value must be from {0} to {1}'
      : hasLeast
        ? 'The value must be {0} or more'
        : 'The value must be {1} or less'
  // A pattern with one limit contains only one of the placeholders, so the other replacement has
  // no effect.
  event.message = translate(pattern).replace('{0}', textOfValue(least)).replace('{1}', textOfValue(most))
}

/**
 * An index outside the list, or one that isn't a number, selects the first format.
 */
const dateFormatAt = (index: unknown): string => dateFormats[Number(index)] ?? dateFormats[0]
const timeFormatAt = (index: unknown): string => timeFormats[Number(index)] ?? timeFormats[0]

/**
 * Scripts pass arguments by position, so unused parameters must stay in place to keep the later
 * ones aligned.
 */
export const formFunctions: Readonly<Record<string, FormFunction>> = {
  AFNumber_Format(event, _form, decimals, separators, negative, _currencyStyle, currency, isCurrencyFirst) {
    // Must be read before the value is replaced below, because the formatted text may no longer be
    // readable as a number.
    const before = makeNumber(event.value)
    const style = Number(negative) || 0
    // Set in every call, so that the red colour also goes away when the number is no longer
    // negative. A text without a number counts as 0.
    event.isRed = (before ?? 0) < 0 && (style === NegativeStyle.Red || style === NegativeStyle.RedParentheses)
    event.value =
      formatNumberValue(
        event.value,
        ...([Number(decimals), Number(separators), style, textOfValue(currency), Boolean(isCurrencyFirst)] as const),
      ) ?? ''
  },
  AFNumber_Keystroke: (event, _form, _decimals, separators) => checkNumber(event, Number(separators)),
  AFPercent_Format(event, _form, decimals, separators) {
    // Nobody has filled in a field that is empty when the file is opened.
    if (event.value === '' && !event.willCommit) return
    event.value = formatPercentValue(event.value, Number(decimals), Number(separators)) ?? ''
  },
  AFPercent_Keystroke: (event, _form, _decimals, separators) => checkPercent(event, Number(separators)),
  AFDate_Format: (event, _form, index) => formatDate(event, dateFormatAt(index)),
  AFDate_FormatEx: (event, _form, pattern) => formatDate(event, pattern),
  // Uses the same lookup as the format function, so that an index means the same pattern when
  // checking and when showing a date.
  AFDate_Keystroke: (event, _form, index) => checkDate(event, dateFormatAt(index)),
  AFDate_KeystrokeEx: (event, _form, pattern) => checkDate(event, String(pattern)),
  AFTime_Format: (event, _form, index) => formatDate(event, timeFormatAt(index)),
  AFTime_FormatEx: (event, _form, pattern) => formatDate(event, pattern),
  AFTime_Keystroke: (event, _form, index) => checkDate(event, timeFormatAt(index)),
  AFTime_KeystrokeEx: (event, _form, pattern) => checkDate(event, String(pattern)),
  AFSpecial_Format(event, _form, kind) {
    event.value = formatSpecialValue(event.value, Number(kind))
  },
  AFSpecial_Keystroke: (event, _form, kind) => checkSpecial(event, Number(kind)),
  AFSpecial_KeystrokeEx: (event, _form, mask) => checkMask(event, mask),
  AFSimple_Calculate: calculate,
  AFRange_Validate: (event, _form, ...limits) => checkRange(event, ...limits),
  AFMakeNumber: (_event, _form, value) => makeNumber(value),
  AFExtractNums(_event, _form, value) {
    const text = textOfValue(value)
    // The added 0 makes ".5" yield "0" and "5" instead of only "5". A text without digits gives
    // null, not an empty array.
    return (/^[.,]/.test(text) ? `0${text}` : text).match(/\d+/g)
  },
  // On commit the value is already complete. While the user types, it is the text that the change
  // would lead to.
  AFMergeChange: event => (event.willCommit ? textOfValue(event.value) : event.proposed),
}
