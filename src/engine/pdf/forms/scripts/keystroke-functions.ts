/** Checks whether typed text fits the format of its field. The results are stored in the event. */
import { currentLocale } from '../../../cell/format/numbers/locales'
import { TextFormMask } from '../../../word/text/containers/text-form-mask'
import { parseFormDate } from './form-dates'
import { SpecialKind, textOfValue } from './format-functions'
import type { FormEvent } from './script-event'

const number = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i
/** Text that can still become a number, such as "-". */
const beginningOfNumber = /^[+-]?\d*\.?\d*(?:e[+-]?\d*)?$/i
const otherNumber = /^0(?:x[\da-f]+|o[0-7]+|b[01]+)$/i

function isNumber(text: string, isTyped: boolean): boolean {
  if (text === '' || (isTyped && beginningOfNumber.test(text))) return true
  return (number.test(text) || otherNumber.test(text)) && Number.isFinite(Number(text))
}

/** Separator styles of numbers with a decimal comma. */
export const stylesWithComma: ReadonlySet<number> = new Set([2, 3])

function fitsNumber(text: string, separatorStyle: number, isTyped: boolean): boolean {
  if (stylesWithComma.has(separatorStyle)) return !text.includes('.') && isNumber(text.replaceAll(',', '.'), isTyped)
  return ![0, 1, 4].includes(separatorStyle) || isNumber(text, isTyped)
}

/**
 * Checks a number. If the user types the decimal separator of their own language, it becomes the one of the field.
 * Other separators that are refused cause a notice, because "12,5" would otherwise silently become 125.
 */
export function checkNumber(event: FormEvent, separatorStyle: number): void {
  checkSeparated(event, separatorStyle, text => text)
}

/** Checks a percentage in the same way as a number, but allows spaces around it, and explains every refusal. */
export function checkPercent(event: FormEvent, separatorStyle: number): void {
  checkSeparated(event, separatorStyle, text => text.trim())
  if (!event.rc) event.message = event.misfitNotice
}

function checkSeparated(event: FormEvent, separatorStyle: number, numberIn: (proposed: string) => string): void {
  if (event.change === currentLocale().decimalSeparator) event.change = stylesWithComma.has(separatorStyle) ? ',' : '.'
  event.rc = event.isDeletion || fitsNumber(numberIn(event.proposed), separatorStyle, !event.willCommit)
  if (!event.rc && /[.,]/.test(event.change)) event.message = event.misfitNotice
}

/** Patterns for each kind of value: one for the final entry, and one while the user types. */
const specialForms: ReadonlyMap<number, readonly [whole: RegExp, beginning: RegExp]> = new Map([
  [SpecialKind.Zip, [/^\d{5}$/, /^\d{0,5}$/]],
  [SpecialKind.ZipPlusFour, [/^\d{5}[-\s.]?(\d{4})?$/, /^\d{0,5}[-\s.]?(\d{0,4})?$/]],
  [SpecialKind.Phone, [/^\(?\d{3}\)?[\s.-]?\d{3}[\s.-]?\d{4}$/, /^\(?\d{0,3}?\)?[\s.-]?\d{0,3}?[\s.-]?\d{0,4}?$/]],
  [SpecialKind.SocialSecurity, [/^\d{3}[-\s.]?\d{2}[-\s.]?\d{4}$/, /^\d{0,3}?[-\s.]?\d{0,2}?[-\s.]?\d{0,4}$/]],
])

export function checkSpecial(event: FormEvent, kind: number): void {
  const { proposed, willCommit, isDeletion } = event
  const [whole, beginning] = specialForms.get(kind) ?? []
  event.rc = proposed === '' || isDeletion || (willCommit ? whole : beginning)?.test(proposed) === true
}

/** Checks text against a mask, and adds the fixed characters of the mask that were not typed. */
export function checkMask(event: FormEvent, format: unknown): void {
  const mask = typeof format === 'string' ? TextFormMask.ofFormat(format) : undefined
  event.format = textOfValue(format) || undefined
  if (!mask) {
    event.rc = false
    return
  }
  const { proposed, willCommit, change, selStart } = event
  const value = textOfValue(event.value)
  if (willCommit && value !== '' && !mask.isComplete(value)) {
    event.rc = false
    return
  }
  event.rc = mask.accepts(proposed)
  if (event.rc || change === '') return
  const completed = mask.correct(proposed)
  if (completed === undefined) return
  event.rc = true
  event.change = completed.slice(selStart, selStart + completed.length - value.length + (event.selEnd - selStart))
}

/**
 * Checks a date. While the user types, any text is accepted, because it can still become a date. An empty text is
 * always accepted.
 */
export function checkDate(event: FormEvent, pattern: string): void {
  const text = event.proposed.trim()
  event.rc = !event.willCommit || text === '' || parseFormDate(text, pattern) !== undefined
  event.format = pattern
}
