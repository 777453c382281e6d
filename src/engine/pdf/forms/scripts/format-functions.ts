/** Formats numbers, percentages and values such as phone numbers for form fields. */
import { buildNumberFormatCode } from '../../../cell/format/numbers/format-codes'
import { type LocaleInfo, neutralLocale } from '../../../cell/format/numbers/locales'
import { NumberFormatCache, NumberFormatKind } from '../../../cell/format/numbers/number-format'

/** Decimal and group separators. Forms identify them by their index. */
const separators: readonly (readonly [decimal: string, group: string])[] = [
  ['.', ','],
  ['.', ''],
  [',', '.'],
  [',', ''],
  ['.', "'"],
]

const locales: readonly LocaleInfo[] = separators.map(([decimalSeparator, groupSeparator]) => ({
  ...neutralLocale,
  decimalSeparator,
  groupSeparator,
  groupSizes: [3],
}))

const mostDecimals = 20

function formatNumber(value: string | number, decimals: number, separatorStyle: number): string | undefined {
  const decimalPlaces = Math.min(Math.max(Math.trunc(decimals) || 0, 0), mostDecimals)
  const locale = locales[separatorStyle] ?? locales[0]!
  const isGrouped = locale.groupSeparator !== ''
  const code = buildNumberFormatCode({ kind: NumberFormatKind.Number, decimalPlaces, isGrouped })
  const [first] = NumberFormatCache.get(code).format(value, { locale, readsNumbers: true })
  return first?.text || undefined
}

export const NegativeStyle = { Minus: 0, Red: 1, Parentheses: 2, RedParentheses: 3 } as const

/** Formats a number, or returns undefined if there is nothing to show. The first comma counts as a decimal point. */
export function formatNumberValue(
  value: unknown,
  decimals: number,
  separatorStyle: number,
  negativeStyle: number,
  currency = '',
  isCurrencyFirst = false,
): string | undefined {
  const text = textOfValue(value).replace(',', '.')
  const number = text === '' ? undefined : formatNumber(text, decimals, separatorStyle)
  if (number === undefined) return undefined
  const shown = isCurrencyFirst ? currency + number : number + currency
  const inParentheses = negativeStyle === NegativeStyle.Parentheses || negativeStyle === NegativeStyle.RedParentheses
  return inParentheses && shown.includes('-') ? `(${shown.replace('-', '')})` : shown
}

/** Formats a percentage. An empty value counts as 0. Returns undefined if the value doesn't begin with a number. */
export function formatPercentValue(value: unknown, decimals: number, separatorStyle: number): string | undefined {
  const number = Number.parseFloat(textOfValue(value).replace(',', '.') || '0')
  if (Number.isNaN(number)) return undefined
  const shown = formatNumber(Number((100 * number).toPrecision(15)), decimals, separatorStyle)
  return shown && `${shown}%`
}

export const SpecialKind = { Zip: 0, ZipPlusFour: 1, Phone: 2, SocialSecurity: 3 } as const

/** Formats the digits of a value, and ignores all other characters. */
export function formatSpecialValue(value: unknown, kind: number): string {
  const digits = textOfValue(value).replaceAll(/\D/g, '')
  const part = (from: number, to?: number): string => digits.slice(from, to)
  const { length } = digits
  switch (kind) {
    case SpecialKind.Zip:
      return part(0, 5)
    case SpecialKind.ZipPlusFour:
      return length > 5 ? `${part(0, 5)}-${part(5, 9)}` : digits
    case SpecialKind.Phone:
      if (length > 6) return `(${part(0, 3)}) ${part(3, 6)}-${part(6, 10)}`
      return length > 3 ? `(${part(0, 3)}) ${part(3)}` : digits
    case SpecialKind.SocialSecurity:
      if (length > 5) return `${part(0, 3)}-${part(3, 5)}-${part(5, 9)}`
      return length > 2 ? `${part(0, 3)}-${part(3)}` : digits
    default:
      return digits
  }
}

const plainNumber = /^-?(?:0|[1-9]\d*)(?:\.\d+)?$/

/**
 * Converts a text such as "12.5" to a number, so that scripts can add it up. Other values, and numbers with too many
 * digits, stay the same.
 */
export function toScriptValue(value: unknown): unknown {
  if (typeof value !== 'string' || !plainNumber.test(value)) return value
  const number = Number(value)
  return Math.abs(number) <= Number.MAX_SAFE_INTEGER ? number : value
}

export const textOfValue = (value: unknown): string =>
  value === undefined || value === null ? '' : typeof value === 'object' ? '' : String(value)
