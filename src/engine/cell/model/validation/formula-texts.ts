/** Converts the formulas of a validation rule between the form in files and the form that users see and type. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { shortDateCode } from '../../format/numbers/format-codes'
import { ValidationOperator } from '../../format/format-names'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { numberFormatDateParts } from '../../format/numbers/serial-date'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { ParsedFormula } from '../../formula/parsed-formula'
import { isNumberText } from '../conditional/cond-format-rule'
import type { Worksheet } from '../worksheet'
import { ValidationFormula } from './validation-formula'
import { ValidationType, type ValidationRule } from './validation-rule'

type Rule = Readonly<ValidationRule>

const quotedText = /^"(?:[^"]|"")*"$/

/** Returns the content of a quoted text, or undefined if the text is anything else. */
export function unquoted(text: string): string | undefined {
  return quotedText.test(text) ? text.slice(1, -1).replaceAll('""', '"') : undefined
}

const quoted = (text: string): string => `"${text.replaceAll('"', '""')}"`

/** Returns the rule with both formulas as the user edits them. */
export function toInterfaceForm(rule: Rule, sheet: Worksheet): Rule {
  return rewritten(rule, text => {
    const plain = unquoted(text) ?? text
    if (isNumberText(plain)) return shownNumber(Number(plain), rule.type) ?? plain
    if (plain !== text || text === '""') return plain
    const formula = new ParsedFormula(text, undefined, sheet)
    return `=${formula.parse({ isFromFile: true }).isFormula ? formula.getText('screen') : text}`
  })
}

/**
 * Returns the value as a date or time if the rule has that type. A date with a time part shows both. Returns undefined
 * for other types, and for numbers that aren't a date or time.
 */
function shownNumber(value: number, type: ValidationType | undefined): string | undefined {
  const through = (code: string): string | undefined => NumberFormatCache.get(code).format(value)[0]?.text
  if (type === ValidationType.time) return value >= 0 && value < 1 ? through('h:mm:ss AM/PM') : undefined
  if (type !== ValidationType.date || value < 1 || !numberFormatDateParts(value)) return undefined
  // Day, month and year have the order that is usual in the user's language.
  return through(shortDateCode(currentLocale()) + (value % 1 === 0 ? '' : ' h:mm:ss'))
}

/** Returns the rule with both formulas as they are stored. */
export function toStoredForm(rule: Rule, sheet: Worksheet): Rule {
  const isList = rule.type === ValidationType.list
  return rewritten(rule, text => {
    const isFormula = text.startsWith('=')
    const rest = isFormula ? text.slice(1) : text
    if (isNumberText(rest)) return isList ? quoted(rest) : rest
    if (isFormula) {
      const formula = new ParsedFormula(rest, undefined, sheet)
      return formula.parse({ form: 'screen' }).isFormula ? formula.text : quoted(rest)
    }
    const typed = isList ? undefined : TypedNumberParser.parse(text)
    return typed ? String(typed.value) : quoted(text)
  })
}

function rewritten(rule: Rule, change: (text: string) => string): Rule {
  const next = rule.copy()
  for (const name of ['formula1', 'formula2'] as const) {
    const text = rule[name]?.text
    if (text !== undefined) next[name] = new ValidationFormula({ text: change(text) })
  }
  return next.share()
}

/** Returns an error if the minimum is above the maximum and both are numbers, otherwise `No`. */
export function checkMinMax({ type, operator = ValidationOperator.between, formula1, formula2 }: Rule): ErrorId {
  const { No, MinimumAboveMaximumError } = c_oZylError.ID
  const hasLimits = operator === ValidationOperator.between || operator === ValidationOperator.notBetween
  if (type === ValidationType.list || type === ValidationType.custom || !hasLimits) return No
  const [least, most] = [formula1, formula2].map(formula => {
    const { text = '' } = formula ?? {}
    return isNumberText(text) ? Number(text) : TypedNumberParser.parse(text)?.value
  })
  return least !== undefined && most !== undefined && most < least ? MinimumAboveMaximumError : No
}
