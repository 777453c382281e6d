/** Recognises the format of a text field by its scripts. */
import { PdfTriggerType } from '../module/pdf-codes'
import type { CPdfField } from './field'
import { scriptOf } from './field-actions'
import { dateFormats } from './scripts/form-dates'
import { toScriptValue } from './scripts/format-functions'
import { stylesWithComma } from './scripts/keystroke-functions'
import { readPlainCalls } from './scripts/plain-calls'
import { readFieldMeta } from './field-meta'

export const PdfFormatKind = {
  None: 0,
  Number: 1,
  Percent: 2,
  Date: 3,
  Time: 4,
  Special: 5,
  RegularExpression: 6,
  Custom: 7,
} as const
export type PdfFormatKind = (typeof PdfFormatKind)[keyof typeof PdfFormatKind]

const beginnings: readonly (readonly [string, PdfFormatKind])[] = [
  ['AFNumber_Format', PdfFormatKind.Number],
  ['AFPercent_Format', PdfFormatKind.Percent],
  ['AFDate_Format', PdfFormatKind.Date],
  ['AFTime_Format', PdfFormatKind.Time],
  ['AFSpecial_Format', PdfFormatKind.Special],
]

export function getFormatKind(field: CPdfField): PdfFormatKind {
  if (readFieldMeta(field).regular) return PdfFormatKind.RegularExpression
  const [format, keystroke] = [PdfTriggerType.Format, PdfTriggerType.Keystroke].map(trigger => scriptOf(field, trigger))
  const known = beginnings.find(([name]) => format!.startsWith(name))
  if (known) return known[1]
  if (keystroke!.startsWith('AFSpecial_KeystrokeEx')) return PdfFormatKind.Special
  return format === '' ? PdfFormatKind.None : PdfFormatKind.Custom
}

/** Whether numbers are typed into the field with a decimal comma. */
export function hasDecimalComma(field: CPdfField): boolean {
  const [call] = readPlainCalls(scriptOf(field, PdfTriggerType.Keystroke), () => true) ?? []
  const isNumeric = call?.name === 'AFNumber_Keystroke' || call?.name === 'AFPercent_Keystroke'
  return isNumeric && stylesWithComma.has(Number(call.args[1]))
}

/**
 * Returns a value of a field as scripts get it. Texts with a number become this number if possible, in fields with a
 * decimal comma also "12,5".
 */
export function scriptValueOf(field: CPdfField, value: unknown): unknown {
  const hasComma = typeof value === 'string' && /^[+-]?\d*,\d*$/.test(value) && hasDecimalComma(field)
  return toScriptValue(hasComma ? value.replace(',', '.') : value)
}

/** Returns the pattern for dates, such as "dd.mm.yyyy", or undefined if the field is not for dates. */
export function datePatternOf(field: CPdfField): string | undefined {
  if (getFormatKind(field) !== PdfFormatKind.Date) return undefined
  const [call] = readPlainCalls(scriptOf(field, PdfTriggerType.Format), () => true) ?? []
  const [argument] = call?.args ?? []
  return call?.name === 'AFDate_FormatEx' ? String(argument) : (dateFormats[Number(argument)] ?? dateFormats[0])
}

/** Whether the value can also be chosen from a calendar. */
export const hasCalendar = (field: CPdfField): boolean => getFormatKind(field) === PdfFormatKind.Date
