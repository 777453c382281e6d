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

/** Syntaxes of format codes. */
export const NumberFormatSyntax = {
  SpreadsheetCode: 0,
  /** Dates and times in text documents. */
  FieldDatePattern: 1,
  /** Dates and times in PDF forms. */
  FormDatePattern: 2,
  /** Numbers in text documents. Like a spreadsheet code, but "#" becomes a space if its digit is missing. */
  DigitPattern: 3,
} as const
export type NumberFormatSyntax = (typeof NumberFormatSyntax)[keyof typeof NumberFormatSyntax]

export interface SectionOptions {
  readonly locale?: LocaleInfo
  readonly syntax?: NumberFormatSyntax
  /** Whether the code has the separators of the locale. Used for codes that users have typed. */
  readonly usesLocaleSeparators?: boolean
}

/** Settings with which a value is shown. */
export interface FormatContext {
  readonly locale: LocaleInfo
  /** Number of significant digits that fit, for formats that don't specify their digits. */
  readonly digits: number
  /** Whether there is no cell to fill. Characters that fill a cell are left out then. */
  readonly isWithoutWidth: boolean
  readonly dateSystem: DateSystem
}

/** Longer operators come first, because the first match is used. */
const operators = ['<=', '>=', '<>', '<', '>', '='] as const

interface SectionCondition {
  readonly operator: (typeof operators)[number]
  readonly value: number
}

/** Reads a condition such as "<=100". Returns undefined for other brackets. */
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
/**
 * Difference between the number in "[Color1]" and the number of the same colour in the palette, which begins with 8.
 * The numbers from 0 to 7 repeat the first colours.
 */
const colorOffset = 7

function readColor(name: string): number | undefined {
  const paletteNumber = /^color ?([1-9]\d?)$/.exec(name)?.[1]
  return paletteNumber === undefined ? colorNames.get(name) : indexedColor(Number(paletteNumber) + colorOffset)
}

/** Locale id that means the user's own date format, whatever code follows. */
const systemDateLcid = 0xf800
/** Locale id that means the user's own time format, whatever code follows. */
const systemTimeLcid = 0xf400

/** One section of a number format's code, and how it shows the values to which it applies. */
export class NumberFormatSection {
  /** Code of this section alone. */
  code = ''
  tokens: readonly FormatToken[] = []
  valid = false
  /** Locale id for names and digits. Undefined if the code has none. */
  lcid: number | undefined
  currencyString: string | undefined
  hasCurrency = false
  /** Symbol or letters of the currency that values are shown with. Undefined if there is none. */
  currencySign: string | undefined
  /** Number of the digit set, such as 1 for "[DBNum1]", or 0 if there is none. */
  dbNum = 0
  /** 0xRRGGBB, or -1 for the colour of the cell. */
  color = -1
  condition: SectionCondition | undefined
  isTextSection = false
  /** Whether the integer part is shown before the fraction instead of being included in it. */
  showsIntegerPart = false
  /** Whether the result is different if there is no cell to fill. */
  dependsOnFlag = false
  syntax: NumberFormatSyntax = NumberFormatSyntax.SpreadsheetCode
  /** Whether only negative numbers use this section. They are then shown without a minus sign. */
  isOnlyForNegatives = false
  number: NumberLayout | undefined
  date: DateLayout | undefined

  /** Parses the code and returns whether it is valid. */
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
    this.currencySign = this.currencyString ?? signs.find(sign => visibleText.includes(sign))
    this.hasCurrency = this.currencySign !== undefined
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

  /** Returns the locale for names and digits. */
  namesLocale(context: FormatContext): LocaleInfo {
    return (this.lcid === undefined ? undefined : findLocale(this.lcid)) ?? context.locale
  }

  /**
   * Returns the locale for the codes "mmm" and "ddd". In East Asian workbooks this is English, because "aaa" is the
   * code for weekdays there, and months are written as numbers.
   */
  letterNamesLocale(context: FormatContext): LocaleInfo {
    const isOfWorkbook = this.syntax === NumberFormatSyntax.SpreadsheetCode && this.lcid === undefined
    return isOfWorkbook && eastAsianWriting(context.locale.tag) ? neutralLocale : this.namesLocale(context)
  }

  /** Returns the numerals that replace digits. Undefined if the code doesn't ask for them or the language has none. */
  numerals(context: FormatContext): Numerals | undefined {
    return this.dbNum === 0 ? undefined : findNumerals(this.dbNum, this.namesLocale(context).tag)
  }

  /** Returns the runs that show a value. A text is unchanged unless this is a text section. */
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

  /** Returns the section for the user's own date or time, or undefined if the code doesn't ask for it. */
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
