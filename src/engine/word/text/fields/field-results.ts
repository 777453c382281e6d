import { buildContentsEntries } from './contents-entries'
import { currentDocument, type FieldDocument, type FormulaContext } from './field-document'
import { lastRunOf, type TextField } from './field-manager'
import { textOfResult, type FieldResult } from './field-result'
import { FieldKind } from './instruction-rows'
import { layoutPlaceOf } from './layout-places'
import { pageNumberText } from './page-number-text'
import { calcNoteRefResult, calcPageRefResult, calcRefResult } from './reference-results'
import { formatFieldNumber, formatFieldValue } from './result-formats'
import { calcSeqResult } from './sequence-list'
import { calcStyleRefResult } from './style-reference'
import { platform } from '../../../common/base/platform'
import { findLocale, type LocaleInfo } from '../../../cell/format/numbers/locales'
import { NumberFormatCache, NumberFormatSyntax } from '../../../cell/format/numbers/number-format'
import { DateSystem, serialOfDay } from '../../../cell/format/numbers/serial-date'
import { compiledRunProps } from '../paragraph/compiled-props'

type CalcResult = (field: TextField, document: FieldDocument) => FieldResult | undefined

/** Functions that calculate the results of fields, by kind. Fields of other kinds keep their old results. */
const results: ReadonlyMap<FieldKind, CalcResult> = new Map<FieldKind, CalcResult>([
  [FieldKind.Page, calcPageResult],
  [
    FieldKind.NumPages,
    ({ instruction }, document) => formatFieldNumber(document.getPageCount(), instruction.argumentsOf('*')),
  ],
  [FieldKind.Toc, buildContentsEntries],
  [FieldKind.PageRef, calcPageRefResult],
  [FieldKind.Ref, calcRefResult],
  [FieldKind.Time, field => calcDateTimeResult(field) || undefined],
  [FieldKind.Date, field => calcDateTimeResult(field) || undefined],
  [FieldKind.Formula, calcFormulaField],
  [FieldKind.Seq, calcSeqResult],
  [FieldKind.StyleRef, calcStyleRefResult],
  [FieldKind.NoteRef, (field, document) => [calcNoteRefResult(field, document)]],
])

/**
 * Returns the result of a field. Undefined if the field is incomplete, or if its kind or the document has no result for
 * it.
 */
export function calcFieldContent(field: TextField): FieldResult | undefined {
  const calc = results.get(field.instruction.kind)
  return calc && currentDocument && lastRunOf(field) ? calc(field, currentDocument) : undefined
}

/**
 * Returns the result of a field as text, or "" for tables of contents and for kinds that aren't calculated. Undefined
 * if the field is incomplete.
 */
export function calcFieldResult(field: TextField): string | undefined {
  if (!lastRunOf(field)) return undefined
  if (field.instruction.kind === FieldKind.Toc) return ''
  const result = calcFieldContent(field)
  return result === undefined ? '' : textOfResult(result)
}

/**
 * Returns the number of the page that contains the field. In a header or footer, the field shows the number of each
 * page instead.
 */
function calcPageResult(field: TextField): string {
  const run = lastRunOf(field)
  const page = (run?.paragraph && layoutPlaceOf(run, run.paragraph)?.page) ?? 0
  return pageNumberText(field.instruction.argumentsOf('*'), run?.paragraph, page)
}

/** Returns the result of a formula, or its error message. */
function calcFormulaField(field: TextField, document: FieldDocument): string {
  const { instruction, paragraph } = field
  if (!paragraph) return ''
  const { listSeparator, decimalSeparator } = document
  const hasOwn = listSeparator !== undefined && decimalSeparator !== undefined && listSeparator !== decimalSeparator
  const separators = hasOwn ? { listSeparator, decimalSeparator } : separatorsOfLanguage(field)
  const format = instruction.argumentOf('#') ?? ''
  const result = document.evaluateFormula(instruction.args[0] ?? '', { paragraph, ...separators, format })
  if ('error' in result) return result.error
  return formatFieldValue(result.text, instruction.argumentsOf('*'))
}

function separatorsOfLanguage(field: TextField): Pick<FormulaContext, 'listSeparator' | 'decimalSeparator'> {
  const hasComma = localeOf(field)?.decimalSeparator === ','
  return hasComma ? { listSeparator: ';', decimalSeparator: ',' } : { listSeparator: ',', decimalSeparator: '.' }
}

/** Returns the locale for the language at the end of the field. */
function localeOf(field: TextField): LocaleInfo | undefined {
  const run = lastRunOf(field)
  const language = (run && compiledRunProps(run).Lang.Val) || americanEnglish
  return findLocale(language) ?? findLocale(americanEnglish)
}

const millisecondsPerMinute = 60_000
const secondsPerDay = 86_400
const americanEnglish = 1033

/**
 * Returns a date and time in the format of the field and in the language at its end, or "" if the field has no valid
 * format. `date` is read as UTC. If missing, the current local time is used.
 */
export function calcDateTimeResult(field: TextField, date?: Date): string {
  const pattern = field.instruction.argumentOf('@')
  if (pattern === undefined) return ''
  const format = NumberFormatCache.get(pattern, NumberFormatSyntax.FieldDatePattern)
  if (!format.valid) return ''
  return format.formatToText(serialOf(date), {
    locale: localeOf(field),
    dateSystem: DateSystem.From1900,
    withoutCache: true,
  })
}

function serialOf(date: Date | undefined): number {
  const now = new Date(platform.now())
  const time = date ?? new Date(now.getTime() - now.getTimezoneOffset() * millisecondsPerMinute)
  const day = serialOfDay(time.getUTCFullYear(), time.getUTCMonth() + 1, time.getUTCDate(), DateSystem.From1900)
  const seconds = 3600 * time.getUTCHours() + 60 * time.getUTCMinutes() + time.getUTCSeconds()
  return (day ?? 0) + seconds / secondsPerDay
}
