/** Dates and times of East Asia, in which a unit follows each number: 2020年1月2日, 下午1时30分. */
import { findEraYear } from './calendars'
import { readCjkNumber } from './cjk-numerals'

interface Unit {
  /** Matches a number and the character of the unit after it. */
  readonly pattern: RegExp
  /** Format code of the number, such as "yyyy". */
  readonly code: string
}

const unit = (characters: string, code: string): Unit => ({
  pattern: new RegExp(`^(\\s*)(\\S+?)\\s*([${characters}])`),
  code,
})
const yearUnit = unit('年년', 'yyyy')
export const dayUnits = [yearUnit, unit('月월', 'm'), unit('日号號일', 'd')]
export const timeUnits = [unit('时時시', 'h'), unit('分분', 'mm'), unit('秒초', 'ss')]

const anyUnit = /[年년月월日号號일时時시分분秒초]/

export function hasUnit(text: string): boolean {
  return anyUnit.test(text)
}

interface UnitNumbers {
  /** Numbers in the order of the units. Undefined for units that the text doesn't have. */
  readonly numbers: readonly (number | undefined)[]
  /** Format code that shows the numbers as they were typed, or "" if there are none. */
  readonly code: string
  /** Text after the numbers. */
  readonly rest: string
}

/** Reads the numbers at the start of a text, which can be digits or numerals. Years can be those of an era. */
export function readUnitNumbers(text: string, units: readonly Unit[], languageTag: string): UnitNumbers {
  const numbers: (number | undefined)[] = []
  let code = ''
  let rest = text
  for (const each of units) {
    const [whole = '', blank = '', numeral = '', character = ''] = each.pattern.exec(rest) ?? []
    const eraYear = each === yearUnit ? findEraYear(numeral, languageTag) : undefined
    const number = eraYear ?? readCjkNumber(numeral, each === yearUnit)
    numbers.push(number)
    if (number === undefined) continue
    code += `${blank && ' '}${eraYear === undefined ? each.code : 'ggge'}"${character}"`
    rest = rest.slice(whole.length)
  }
  return { numbers, code, rest: rest.trim() }
}
