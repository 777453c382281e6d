import { generalCode, TokenKind } from '../../format/numbers/format-tokens'
import { type NumberFormat, NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { DefaultStyles } from '../../format/style-cache'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { errorTextOfKind } from '../../formula/error-value'
import { localWords } from '../../formula/text/formula-language'
import type { CellFormat } from '../../format/cell-format'
import { CellValue, emptyValue, MaxCellTextLength } from './cell-value'

/** Content of a cell for a typed text that is not a formula. */
export interface TypedContent {
  readonly value: CellValue
  /** Number format of the typed text, or undefined if it is not a number. See takesTypedFormat(). */
  readonly code?: string
  /** Whether the typed text began with an apostrophe, which marks the rest as text and is not part of the value. */
  readonly hasApostrophe: boolean
}

/** Whether a typed text is meant as a formula. East Asian keyboards write the equals sign in full width. */
export const beginsFormula = (text: string): boolean => /^[=＝]/.test(text)

/**
 * Converts a text that is typed into a cell with this format to a value. In the text format, numbers are also text. A
 * text that is too long is cut off.
 */
export function readTypedText(typed: string, format: Readonly<CellFormat> | undefined): TypedContent {
  const hasApostrophe = typed.startsWith("'")
  const text = typed.slice(Number(hasApostrophe), Number(hasApostrophe) + MaxCellTextLength)
  if (hasApostrophe) return { value: CellValue.text(text), hasApostrophe }
  if (text === '') return { value: emptyValue, hasApostrophe }
  if (isTextFormat(format)) return { value: CellValue.text(text), hasApostrophe }
  const number = TypedNumberParser.parse(withWholeNumber(text, format))
  if (number) return { value: CellValue.number(number.value), code: number.code, hasApostrophe }
  const words = localWords()
  const truth = words.readTruthWord(text)
  if (truth !== undefined) return { value: CellValue.bool(truth), hasApostrophe }
  const error = words.readErrorText(text)
  return { value: error ? CellValue.error(errorTextOfKind(error)) : CellValue.text(text), hasApostrophe }
}

/** Returns "1/2" as "0 1/2" for a cell that shows fractions. In other cells it is a date. */
function withWholeNumber(text: string, format: Readonly<CellFormat> | undefined): string {
  const isFraction = NumberFormatCache.get(codeOf(format)).kind === NumberFormatKind.Fraction
  return isFraction ? text.trim().replace(/^([-+]?)(\d+\/\d+)$/, (_, sign, part) => `${sign}0 ${part}`) : text
}

/** Kinds of quantities that number formats express. Other formats don't tell what a number means. */
const meanings: ReadonlyMap<NumberFormatKind, 'day' | 'time' | 'share' | 'money'> = new Map([
  [NumberFormatKind.Date, 'day'],
  [NumberFormatKind.Time, 'time'],
  [NumberFormatKind.Percent, 'share'],
  [NumberFormatKind.Currency, 'money'],
  [NumberFormatKind.Accounting, 'money'],
])

/** Returns what numbers with a format are: "day", "time", "share", or "amount" for money and all others. */
export function quantityOf(format: Readonly<CellFormat> | undefined): string {
  const meaning = meanings.get(NumberFormatCache.get(codeOf(format)).kind)
  return meaning === undefined || meaning === 'money' ? 'amount' : meaning
}

/** Letters that formats use instead of a currency sign. */
const currencyLetters: ReadonlyMap<string, readonly string[]> = new Map([
  ['$', ['USD', 'AUD', 'CAD', 'HKD', 'NZD', 'SGD']],
  ['€', ['EUR']],
  ['£', ['GBP']],
  ['¥', ['JPY', 'CNY', 'RMB']],
])

/** Whether the typed sign can mean the currency that the cell shows. "$" is also a part of signs such as "A$". */
function isSameCurrency(cellSign = '', typed = ''): boolean {
  return cellSign.includes(typed) || currencyLetters.get(typed)?.includes(cellSign) === true
}

/** Returns the number of decimal places that a format shows for seconds. */
function secondDecimals({ positive }: NumberFormat): number {
  return Math.max(0, ...positive.tokens.map(token => (token.kind === TokenKind.SecondFraction ? token.value : 0)))
}

/**
 * Whether a cell takes the format of a typed number. It keeps its own format, unless that would show a date or a
 * percentage as something else, an amount in another currency, or a time without its fraction of a second.
 */
export function takesTypedFormat(cellCode: string, typed: string): boolean {
  const [cellFormat, typedFormat] = [NumberFormatCache.get(cellCode), NumberFormatCache.get(typed)]
  const { kind, positive } = cellFormat
  if (kind === NumberFormatKind.General) return typed !== generalCode
  const [before, now] = [meanings.get(kind), meanings.get(typedFormat.kind)]
  if (now === undefined || kind === NumberFormatKind.None) return false
  if (now === before) {
    if (now === 'time') return secondDecimals(typedFormat) > secondDecimals(cellFormat)
    return now === 'money' && !isSameCurrency(positive.currencySign, typedFormat.positive.currencySign)
  }
  return before !== undefined || now !== 'money'
}

/** Whether everything that is typed into cells with this format becomes text. */
export function isTextFormat(format: Readonly<CellFormat> | undefined): boolean {
  return NumberFormatCache.get(codeOf(format)).isText()
}

/** Returns the number format code of a format, or the default code if it has none. */
export function codeOf(format: Readonly<CellFormat> | undefined): string {
  return format?.num?.code ?? DefaultStyles.num.code ?? ''
}
