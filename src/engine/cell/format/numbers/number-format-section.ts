import type { Numerals } from '../../../common/base/east-asian-numerals'
import { indexedColor } from '../cell-colors'
import { eastAsianWriting, findNumerals } from './cjk-numerals'
import { convertFieldDatePattern, convertFormDatePattern } from './date-patterns'
import { writeDate } from './date-output'
import { overflowRuns, type RunList, RunWriter } from './format-runs'
import { type BracketToken, type FormatToken, TokenKind } from './format-tokens'
import { tokenizeCode } from './format-tokenizer'
import { GeneralFormatter } from './general-format'
import { currencySigns, currentLocale, findLocale, type LocaleInfo, neutralLocale } from './locales'
import { writeNumber } from './number-output'
import { checkSection, type DateLayout, type NumberLayout } from './section-checks'
import type { DateSystem } from './serial-date'

/** The ways in which codes are written. */
export const NumberFormatSyntax = {
  SpreadsheetCode: 0,
  /** Dates and times in text documents. */
  FieldDatePattern: 1,
  /** Dates and times in PDF forms. */
  FormDatePattern: 2,
  /** Numbers in text documents: like a spreadsheet's code, but "#" leaves the room of a missing digit. */
  DigitPattern: 3,
} as const
export type NumberFormatSyntax = (typeof NumberFormatSyntax)[keyof typeof NumberFormatSyntax]

export interface SectionOptions {
  readonly locale?: LocaleInfo
  readonly syntax?: NumberFormatSyntax
  /** The code is written with the separators of the locale, as users type it. */
  readonly usesLocaleSeparators?: boolean
}

/** What a value is shown with. */
export interface FormatContext {
  readonly locale: LocaleInfo
  /** The significant digits that a number without a layout may take. */
  readonly digits: number
  /** There is no cell to fill, so characters that do are left out. */
  readonly isWithoutWidth: boolean
  readonly dateSystem: DateSystem
}

/** Longer ones first, so that none hides another. */
const operators = ['<=', '>=', '<>', '<', '>', '='] as const

interface SectionCondition {
  readonly operator: (typeof operators)[number]
  readonly value: number
}

/** "<=100"; undefined for other brackets. */
function readCondition(text: string): SectionCondition | undefined {
  const operator = operators.find(each => text.startsWith(each))
  const number = operator && text.slice(operator.length).trim()
  return operator && number && Number.isFinite(Number(number)) ? { operator, value: Number(number) } : undefined
}

export function meetsCondition(number: number, { operator, value }: SectionCondition): boolean {
  switch (operator) {
    case '=':
      return number === value
    case '<>':
      return number !== value
    case '<':
      return number < value
    case '<=':
      return number <= value
    case '>':
      return number > value
    case '>=':
      return number >= value
  }
}

const colorNames = new Map([
  ['black', 0x000000],
  ['blue', 0x0000ff],
  ['cyan', 0x00ffff],
  ['green', 0x00ff00],
  ['magenta', 0xff00ff],
  ['red', 0xff0000],
  ['white', 0xffffff],
  ['yellow', 0xffff00],
])
/** "[Color1]" is the first colour of the palette; eight numbers before it repeat the first ones. */
const colorOffset = 7

function readColor(name: string): number | undefined {
  const paletteNumber = /^color ?([1-9]\d?)$/.exec(name)?.[1]
  return paletteNumber === undefined ? colorNames.get(name) : indexedColor(Number(paletteNumber) + colorOffset)
}

/** Locale ids that stand for the user's own date and time, whatever code follows. */
const systemDateLcid = 0xf800
const systemTimeLcid = 0xf400

/** One part of a number format's code, with what it says about the values that come to it. */
export class NumberFormatSection {
  /** Of this section alone. */
  code = ''
  tokens: readonly FormatToken[] = []
  valid = false
  /** The language of names and digits, where the code names one. */
  lcid: number | undefined
  currencyString: string | undefined
  hasCurrency = false
  /** Number of the digit set; 0 for none. */
  dbNum = 0
  /** 0xRRGGBB; -1 for that of the cell. */
  color = -1
  condition: SectionCondition | undefined
  isTextSection = false
  /** The integer stands in front of the fraction, not in it. */
  showsIntegerPart = false
  /** The result differs where there is no cell to fill. */
  dependsOnFlag = false
  syntax: NumberFormatSyntax = NumberFormatSyntax.SpreadsheetCode
  /** Only negative numbers come to this section, which then shows them without a minus sign. */
  isOnlyForNegatives = false
  number: NumberLayout | undefined
  date: DateLayout | undefined

  /** Answers `valid`. */
  parse(code: string, options: SectionOptions = {}): boolean {
    const { locale = currentLocale(), syntax = NumberFormatSyntax.SpreadsheetCode, usesLocaleSeparators } = options
    this.code = code
    this.syntax = syntax
    const tokens = tokenize(code, syntax, usesLocaleSeparators ? locale : undefined)
    const layout = tokens && checkSection(tokens)
    this.valid = layout !== undefined
    if (!layout) return false
    this.tokens = layout.tokens
    this.number = layout.number
    this.date = layout.date
    this.isTextSection = layout.isText
    this.showsIntegerPart = layout.number?.fraction !== undefined && layout.number.integerPlaces > 0
    this.dependsOnFlag = layout.tokens.some(token => token.kind === TokenKind.Repeat)
    this.readSettings(locale)
    return true
  }

  private readSettings(locale: LocaleInfo): void {
    let visibleText = ''
    for (const token of this.tokens) {
      if (token.kind === TokenKind.Literal) visibleText += token.value
      else if (token.kind === TokenKind.Bracket) this.readBracket(token)
    }
    const signs = [...currencySigns, locale.currencySymbol].filter(sign => sign !== '')
    if (this.currencyString !== undefined || signs.some(sign => visibleText.includes(sign))) this.hasCurrency = true
  }

  private readBracket({ value, currency, localeText }: BracketToken): void {
    const digitSet = /^DBNum(\d)/i.exec(value)
    if (digitSet) {
      this.dbNum = Number(digitSet[1])
      return
    }
    if (currency !== undefined) this.currencyString = currency
    if (localeText !== undefined) this.lcid = Number.parseInt(localeText, 16) & 0xffff
    this.condition = readCondition(value.trim()) ?? this.condition
    this.color = readColor(value.toLowerCase()) ?? this.color
  }

  /** The language of names and digits. */
  namesLocale(context: FormatContext): LocaleInfo {
    return (this.lcid === undefined ? undefined : findLocale(this.lcid)) ?? context.locale
  }

  /**
   * The language of "mmm" and "ddd". In East Asian workbooks these are English names: "aaa" is the weekday there, and a month has a
   * number.
   */
  letterNamesLocale(context: FormatContext): LocaleInfo {
    const isOfWorkbook = this.syntax === NumberFormatSyntax.SpreadsheetCode && this.lcid === undefined
    return isOfWorkbook && eastAsianWriting(context.locale.tag) ? neutralLocale : this.namesLocale(context)
  }

  /** The numerals that stand for digits, where the code asks for them and the language has them. */
  numerals(context: FormatContext): Numerals | undefined {
    return this.dbNum === 0 ? undefined : findNumerals(this.dbNum, this.namesLocale(context).tag)
  }

  /** A text is shown as it is, unless this is a text section. */
  format(value: number | string, context: FormatContext): RunList {
    if (typeof value === 'string') return this.isTextSection ? this.formatText(value, context) : [{ text: value }]
    if (this.isTextSection) return this.formatAsGeneral(value, context)
    const { tokens, number, date } = this.systemSection(context.locale) ?? this
    if (number) return writeNumber(this, number, value, context)
    return (date && writeDate(this, tokens, date, value, context)) ?? overflowRuns
  }

  private formatAsGeneral(value: number, { locale, digits }: FormatContext): RunList {
    const writer = new RunWriter(this.color)
    writer.add(GeneralFormatter.format(value, locale, digits))
    return writer.finish()
  }

  private formatText(text: string, { isWithoutWidth }: FormatContext): RunList {
    const writer = new RunWriter(this.color)
    for (const token of this.tokens) {
      if (token.kind === TokenKind.CellText || token.kind === TokenKind.General) writer.add(text)
      else writer.addFixed(token, isWithoutWidth)
    }
    return writer.finish()
  }

  /** The user's own date or time, where the code asks for it. */
  private systemSection(locale: LocaleInfo): NumberFormatSection | undefined {
    if (this.lcid === systemDateLcid) return parsedSection(locale.longDateCode)
    return this.lcid === systemTimeLcid ? parsedSection(locale.timeCode) : undefined
  }
}

const systemSections = new Map<string, NumberFormatSection>()

function parsedSection(code: string): NumberFormatSection {
  let section = systemSections.get(code)
  if (!section) {
    section = new NumberFormatSection()
    section.parse(code)
    systemSections.set(code, section)
  }
  return section
}

function tokenize(
  code: string,
  syntax: NumberFormatSyntax,
  separators: LocaleInfo | undefined,
): FormatToken[] | undefined {
  switch (syntax) {
    case NumberFormatSyntax.FieldDatePattern:
      return convertFieldDatePattern(code)
    case NumberFormatSyntax.FormDatePattern:
      return convertFormDatePattern(code)
    case NumberFormatSyntax.DigitPattern:
      return tokenizeCode(code, { blankDigit: '#' })
    case NumberFormatSyntax.SpreadsheetCode:
      return tokenizeCode(code, { blankDigit: '?', separators })
  }
}
