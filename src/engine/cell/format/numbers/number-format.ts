import { onResetEngine } from '../../../common/base/reset-engine'
import { noteTextChars } from '../../../common/libfont/font-loader'
import { maxDigits } from './decimal-digits'
import { overflowRuns, type RunList, textOfRuns } from './format-runs'
import { generalCode, TokenKind } from './format-tokens'
import { currentLocale, findLocale, type LocaleInfo } from './locales'
import {
  type FormatContext,
  meetsCondition,
  NumberFormatSection,
  NumberFormatSyntax,
  type SectionOptions,
} from './number-format-section'
import { keepResult, type ShownValues } from './result-cache'
import { rewriteDecimals, printSection } from './section-code'
import { type DateSystem, DateSystemSetting } from './serial-date'

export { NumberFormatSyntax } from './number-format-section'

/** Kinds of number formats, as lists of formats group them. */
export const NumberFormatKind = {
  General: 0,
  Number: 1,
  Scientific: 2,
  Accounting: 3,
  Currency: 4,
  /** Date with or without a time. */
  Date: 5,
  /** Time without a date. */
  Time: 6,
  Percent: 7,
  Fraction: 8,
  Text: 9,
  /** Format that doesn't show any part of the value. */
  None: 10,
} as const
export type NumberFormatKind = (typeof NumberFormatKind)[keyof typeof NumberFormatKind]

export interface FormatOptions {
  /** Locale for names and separators. By default, the user's own. */
  readonly locale?: LocaleInfo
  /**
   * Largest number of significant digits in the "General" format. 15 by default, or fewer to make a number narrower.
   */
  readonly digits?: number
  /** Whether a text that looks like a number is shown as that number. By default, it is shown as a text. */
  readonly readsNumbers?: boolean
  /** Whether there is no cell to fill. Runs that fill a cell are left out then. */
  readonly withoutWidth?: boolean
  /** Date system of the value. By default, that of the open workbook. */
  readonly dateSystem?: DateSystem
  /** Whether the result is not cached. Used for values that will not be shown again. */
  readonly withoutCache?: boolean
}

/** Largest length of a valid code. */
const maxCodeLength = 255
const maxSections = 4
/**
 * Largest number of contexts with cached results. Limits the memory if a caller creates a new locale for every call.
 */
const maxContexts = 4

interface KnownContext extends FormatContext {
  readonly results: ShownValues
}

/**
 * Number format with its whole code: up to four sections for positive and negative numbers, zero and texts, or sections
 * with conditions. It is immutable. `NumberFormatCache` has one object for each code.
 */
export class NumberFormat {
  readonly code: string
  /** Whether the code is valid. If not, values are shown as without a format, and the code is kept unchanged. */
  readonly valid: boolean
  readonly positive: NumberFormatSection
  /** Section for negative numbers. The same object as `positive` if the code has none. */
  readonly negative: NumberFormatSection
  /** Section for zero. The same object as `positive` if the code has none. */
  readonly zero: NumberFormatSection
  /** Section for texts. The same object as `positive` if the code has none. */
  readonly text: NumberFormatSection
  /**
   * All sections in their order if one of them has a condition. `positive`, `negative`, `zero` and `text` are not used
   * then.
   */
  readonly conditionalSections: readonly NumberFormatSection[] | undefined
  readonly kind: NumberFormatKind
  /**
   * Section that determines the kind of the format. If there are conditions, the first section for dates has priority.
   */
  private readonly shownFirst: NumberFormatSection
  private readonly dependsOnFlag: boolean
  private contexts: KnownContext[] = []

  constructor(code: string, options: SectionOptions = {}) {
    this.code = code
    const parsed = parseSections(code, options)
    this.valid = parsed !== undefined
    const sections = parsed ?? parseSections(generalCode, {})!
    const last = sections.at(-1)!
    if (sections.length === maxSections) last.isTextSection = true
    const hasText = last.isTextSection
    const forNumbers = hasText && sections.length > 1 ? sections.slice(0, -1) : sections
    this.positive = forNumbers[0]!
    this.negative = forNumbers[1] ?? this.positive
    this.zero = forNumbers[2] ?? this.positive
    this.text = hasText ? last : this.positive
    this.conditionalSections = sections.some(section => section.condition) ? sections : undefined
    this.shownFirst = this.conditionalSections?.find(section => section.date) ?? this.positive
    this.kind = kindOf(this.shownFirst)
    this.dependsOnFlag = sections.some(section => section.dependsOnFlag)
    this.markNegativeSections(sections)
  }

  /**
   * Marks the sections that no number from 0 on uses. To find them, it tests 0, each positive limit of a condition, and
   * a number above each of these.
   */
  private markNegativeSections(sections: readonly NumberFormatSection[]): void {
    const limits = sections.flatMap(({ condition }) => (condition && condition.value > 0 ? [condition.value] : []))
    const steps = [0, ...limits.sort((a, b) => a - b)]
    const tries = steps.flatMap((step, index) => [step, (step + (steps[index + 1] ?? 2 * step + 2)) / 2])
    const reached = new Set(tries.map(value => this.chooseSection(value)))
    for (const section of sections) section.isOnlyForNegatives = !reached.has(section)
  }

  /** Returns the section for a value, or undefined if the code has conditions and none is met. */
  chooseSection(value: number | string): NumberFormatSection | undefined {
    if (this.conditionalSections) return chooseConditional(this.conditionalSections, value)
    if (typeof value === 'string') return this.text
    return value > 0 ? this.positive : value < 0 ? this.negative : this.zero
  }

  /**
   * Returns the runs that a cell, a label or a field shows. The list is shared and must not be changed. Only results
   * for numbers are cached.
   */
  format(value: number | string, options: FormatOptions = {}): RunList {
    const { locale = currentLocale(), digits = maxDigits, dateSystem = DateSystemSetting.system } = options
    const isWithoutWidth = options.withoutWidth === true && this.dependsOnFlag
    const shown = shownValue(value, options.readsNumbers === true)
    if (options.withoutCache || typeof shown === 'string') {
      return this.formatUncached(shown, { locale, digits, isWithoutWidth, dateSystem })
    }
    const context = this.findContext(locale, digits, isWithoutWidth, dateSystem)
    let runs = context.results.get(shown)
    if (!runs) {
      runs = this.formatUncached(shown, context)
      keepResult(context.results, shown, runs)
    }
    return runs
  }

  /** Returns the formatted value as one text, for places without fonts and widths. */
  formatToText(value: number | string, options: FormatOptions = {}): string {
    return textOfRuns(this.format(value, { ...options, withoutWidth: true }))
  }

  private formatUncached(value: number | string, context: FormatContext): RunList {
    const section = this.chooseSection(value)
    if (section) return section.format(value, context)
    if (typeof value === 'string') return [{ text: value }]
    // A single condition is meant for some numbers only, and the others are shown as "General". Several conditions must
    // cover all numbers.
    return this.conditionalSections?.length === 1
      ? NumberFormatCache.get(generalCode).formatUncached(value, context)
      : overflowRuns
  }

  private findContext(
    locale: LocaleInfo,
    digits: number,
    isWithoutWidth: boolean,
    dateSystem: DateSystem,
  ): KnownContext {
    for (const context of this.contexts) {
      const isSame =
        context.locale === locale &&
        context.digits === digits &&
        context.isWithoutWidth === isWithoutWidth &&
        context.dateSystem === dateSystem
      if (isSame) return context
    }
    const context: KnownContext = { locale, digits, isWithoutWidth, dateSystem, results: new Map() }
    this.contexts = [context, ...this.contexts.slice(0, maxContexts - 1)]
    return context
  }

  isGeneral(): boolean {
    return this.kind === NumberFormatKind.General
  }

  isText(): boolean {
    return this.kind === NumberFormatKind.Text
  }

  /** Whether the format shows a date, a time or both. */
  isDateTime(): boolean {
    return this.shownFirst.date !== undefined
  }

  showsTime(): boolean {
    return this.shownFirst.date?.showsTime ?? false
  }

  /**
   * Returns the code with `change` more decimal places, or fewer if `change` is negative. `shown` is the value in the
   * cell, which determines the decimal places of "General". Returns undefined if nothing changes.
   */
  rewriteCode(change: number, shown: number): string | undefined {
    if (!this.valid) return undefined
    let hasChanged = false
    const codes = this.printedSections().map(section => {
      const code = rewriteDecimals(section, change, shown)
      if (code !== undefined) hasChanged = true
      return code ?? section.code
    })
    return hasChanged ? codes.join(';') : undefined
  }

  /**
   * Returns the code in the syntax of spreadsheets. If `separators` is given, it has the separators of that locale, as
   * users type them.
   */
  toString(separators?: LocaleInfo): string {
    if (!this.valid) return this.code
    const codes = this.printedSections().map(section => printSection(section, separators))
    // An empty code would mean "General".
    return codes.join(';') || '""'
  }

  private printedSections(): readonly NumberFormatSection[] {
    const { positive, negative, zero, text } = this
    return this.conditionalSections ?? [positive, ...[negative, zero, text].filter(section => section !== positive)]
  }

  /**
   * Remembers the characters that this format can show, so that the fonts that contain them are loaded together with
   * the next fonts.
   */
  registerCharacters(): void {
    noteTextChars(this.code)
    for (const { lcid } of this.printedSections()) {
      const locale = lcid === undefined ? undefined : findLocale(lcid)
      if (locale)
        noteTextChars([locale.monthNames, locale.weekdayNames, locale.amDesignator, locale.pmDesignator].join())
    }
  }
}

/** Returns the sections of a code, or undefined if the code is invalid. */
function parseSections(code: string, options: SectionOptions): NumberFormatSection[] | undefined {
  if (code.length > maxCodeLength) return undefined
  const isPattern =
    options.syntax === NumberFormatSyntax.FieldDatePattern || options.syntax === NumberFormatSyntax.FormDatePattern
  const parts = isPattern ? [code] : splitCode(code === '' ? generalCode : code)
  if (parts.length > maxSections) return undefined
  const sections = parts.map(part => {
    const section = new NumberFormatSection()
    section.parse(part, options)
    return section
  })
  return sections.every(section => section.valid) ? sections : undefined
}

/** Splits a code into its sections. A ";" doesn't separate them in quotes and brackets, or after "\", "_" and "*". */
function splitCode(code: string): string[] {
  const parts: string[] = []
  let start = 0
  for (let i = 0; i < code.length; i++) {
    const character = code[i]!
    if (character === ';') {
      parts.push(code.slice(start, i))
      start = i + 1
    } else if (character === '"' || character === '[') {
      const end = code.indexOf(character === '"' ? '"' : ']', i + 1)
      if (end < 0) break
      i = end
    } else if (character === '\\' || character === '_' || character === '*') i++
  }
  return [...parts, code.slice(start)]
}

function chooseConditional(
  sections: readonly NumberFormatSection[],
  value: number | string,
): NumberFormatSection | undefined {
  const isForText = (section: NumberFormatSection | undefined): boolean =>
    section !== undefined && section.isTextSection && !section.condition
  if (typeof value === 'string') return sections.find(isForText) ?? sections[maxSections - 1]

  let fallback: NumberFormatSection | undefined
  for (const [index, section] of sections.entries()) {
    if (isForText(section)) continue
    if (section.condition) {
      if (meetsCondition(value, section.condition)) return section
    } else if (index === 0) {
      if (value > 0) return section
    } else if (index === 1 && sections.length > 2 && !sections[2]!.isTextSection) {
      if (value < 0) return section
    } else fallback = section
  }
  return fallback
}

/**
 * Returns the value to show. Numbers that are not finite become texts. With `readsNumbers`, texts that look like
 * numbers become numbers.
 */
function shownValue(value: number | string, readsNumbers: boolean): number | string {
  if (typeof value === 'number') return Number.isFinite(value) ? value : String(value)
  if (!readsNumbers || value.trim() === '') return value
  const number = Number(value)
  return Number.isFinite(number) ? number : value
}

function kindOf(section: NumberFormatSection): NumberFormatKind {
  const has = (kind: TokenKind): boolean => section.tokens.some(token => token.kind === kind)
  if (section.isTextSection) return NumberFormatKind.Text
  if (section.date) return section.date.showsDay ? NumberFormatKind.Date : NumberFormatKind.Time
  if (section.hasCurrency) return has(TokenKind.Repeat) ? NumberFormatKind.Accounting : NumberFormatKind.Currency
  if (has(TokenKind.Fraction)) return NumberFormatKind.Fraction
  if (has(TokenKind.Exponent)) return NumberFormatKind.Scientific
  if (has(TokenKind.Percent)) return NumberFormatKind.Percent
  if (has(TokenKind.General)) return NumberFormatKind.General
  return has(TokenKind.Placeholder) ? NumberFormatKind.Number : NumberFormatKind.None
}

const maxFormats = 5000
const formats = new Map<string, NumberFormat>()
/** Locale of the cached formats. Its currency symbol determines which formats are currencies. */
let localeOfFormats = currentLocale()
onResetEngine(() => formats.clear())

/** Parsed formats, which all callers share. */
export const NumberFormatCache = {
  get(code: string, syntax: NumberFormatSyntax = NumberFormatSyntax.SpreadsheetCode): NumberFormat {
    if (localeOfFormats !== currentLocale()) {
      formats.clear()
      localeOfFormats = currentLocale()
    }
    const key = `${syntax}${code}`
    let format = formats.get(key)
    if (!format) {
      if (formats.size === maxFormats) formats.clear()
      format = new NumberFormat(code, { syntax })
      formats.set(key, format)
    }
    return format
  },
}
