/** Texts that cells display, and the text with which the cell editor begins. */
import { maxDigits } from '../../format/numbers/decimal-digits'
import { secondsCode, shortDateCode } from '../../format/numbers/format-codes'
import { type RunList, textOfRuns as textWithWidths } from '../../format/numbers/format-runs'
import { TokenKind } from '../../format/numbers/format-tokens'
import { GeneralFormatter } from '../../format/numbers/general-format'
import { currentLocale } from '../../format/numbers/locales'
import {
  type FormatOptions,
  type NumberFormat,
  NumberFormatCache,
  NumberFormatKind,
} from '../../format/numbers/number-format'
import { millisecondsPerDay } from '../../format/numbers/serial-date'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { errorKindOfText } from '../../formula/error-value'
import { localWords } from '../../formula/text/formula-language'
import { type CellAccess, CellValueType } from './cell-access'
import { cellSeams } from './cell-seams'
import { textOfRuns } from './cell-value'
import { codeOf } from './typed-value'

/**
 * Returns the value as its number format displays it. `format` is the cell's own format, or a combined one if something
 * else sets the number format. The returned list is shared and must not be changed.
 */
export function displayedRuns(cell: CellAccess, format = cell.format, options?: FormatOptions): RunList {
  const { valueType, number = 0, text = '', runs } = cell
  switch (valueType) {
    case CellValueType.Empty:
      return []
    case CellValueType.Number:
      return NumberFormatCache.get(codeOf(format)).format(number, options)
    case CellValueType.Bool:
      return [{ text: localWords().truthWord(number !== 0) }]
    case CellValueType.Error:
      return [{ text: localWords().errorText(errorKindOfText(text)) }]
    case CellValueType.String:
      if (runs) return runs.map(run => ({ text: run.text, format: run.font }))
      return NumberFormatCache.get(codeOf(format)).format(text, options)
  }
}

/** Returns the displayed value as a single text, for places without fonts and column widths. */
export function displayedText(cell: CellAccess, format = cell.format): string {
  return textWithWidths(displayedRuns(cell, format, { withoutWidth: true }))
}

/** Returns the text for the cell editor. Typing it into the cell again changes nothing. */
export function editedText(cell: CellAccess): string {
  const { valueType, number = 0, text = '', runs, format, formula } = cell
  if (formula) return `=${cellSeams.getFormulaText(cell, 'screen')}`
  if (valueType === CellValueType.Number) return editedNumber(number, codeOf(format))
  if (valueType !== CellValueType.String) return displayedText(cell)
  return (format?.quotePrefix ? "'" : '') + (runs ? textOfRuns(runs) : text)
}

/**
 * Returns a number as the user edits it, with all digits. Percentages, dates and times are written in the style of
 * their formats, but in full, if they can be parsed again.
 */
export function editedNumber(value: number, formatCode: string): string {
  const format = NumberFormatCache.get(formatCode)
  for (const code of value >= 0 ? momentCodes(value, format) : []) {
    const text = NumberFormatCache.get(code).formatToText(value)
    if (TypedNumberParser.parse(text)) return text
  }
  if (format.kind === NumberFormatKind.Percent) {
    return `${GeneralFormatter.formatExactly(Number((value * 100).toPrecision(maxDigits)))}%`
  }
  return GeneralFormatter.formatExactly(value)
}

/**
 * Returns number formats that write a date or time in full, the best one first. They use a 12-hour clock if the cell
 * does. Returns none for a format that is neither a date nor a time.
 */
function momentCodes(value: number, { kind, positive }: NumberFormat): readonly string[] {
  const tokenIndexOf = (sought: TokenKind): number => positive.tokens.findIndex(token => token.kind === sought)
  const half = tokenIndexOf(TokenKind.Designator)
  const seconds = secondsCode(secondDecimalsOf(value))
  const clock = `h:mm:${seconds}`
  const twelveHours = half < tokenIndexOf(TokenKind.Hour) ? `AM/PM${clock}` : `${clock} AM/PM`
  const clocks = half < 0 ? [clock] : [twelveHours, clock]
  const times = value < 1 ? clocks : [`[h]:mm:${seconds}`]
  const day = shortDateCode(currentLocale())
  const dates = value % 1 === 0 ? [day] : clocks.map(each => `${day} ${each}`)
  if (kind === NumberFormatKind.Time) return [...times, ...dates]
  return kind === NumberFormatKind.Date ? [...dates, ...times] : []
}

/** Returns the number of decimal places that the seconds of a time need, up to milliseconds. */
function secondDecimalsOf(value: number): number {
  const milliseconds = Math.round(value * millisecondsPerDay)
  return [0, 1, 2].find(count => milliseconds % 10 ** (3 - count) === 0) ?? 3
}
