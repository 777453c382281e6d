/** What cells show, and what their editor begins with. */
import type { CellFormat } from '../../format/cell-format'
import { maxDigits } from '../../format/numbers/decimal-digits'
import { shortDateCode } from '../../format/numbers/format-codes'
import { type RunList, textOfRuns as textWithWidths } from '../../format/numbers/format-runs'
import { GeneralFormatter } from '../../format/numbers/general-format'
import { currentLocale } from '../../format/numbers/locales'
import { type FormatOptions, NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { errorKindOfText } from '../../formula/error-value'
import { localWords } from '../../formula/text/formula-language'
import { type CellAccess, CellValueType } from './cell-access'
import { cellSeams } from './cell-seams'
import { textOfRuns } from './cell-value'
import { codeOf } from './typed-value'

/**
 * The value through its number format. `format`: the cell's with what lies over it, where that brings a number format. The
 * list is shared: nobody changes it.
 */
export function displayedRuns(cell: CellAccess, format = cell.format, options?: FormatOptions): RunList {
  const { valueType, number = 0, text = '', runs } = cell
  switch (valueType) {
    case CellValueType.Empty:
      return []
    case CellValueType.Number:
      return NumberFormatCache.get(codeOf(format)).format(number, options)
    case CellValueType.Bool:
      return [{ text: localWords().truthWord(number !== 0) }]
    case CellValueType.Error:
      return [{ text: localWords().errorText(errorKindOfText(text)) }]
    case CellValueType.String:
      if (runs) return runs.map(run => ({ text: run.text, format: run.font }))
      return NumberFormatCache.get(codeOf(format)).format(text, options)
  }
}

/** The same as one text, for places without fonts and widths. */
export function displayedText(cell: CellAccess, format = cell.format): string {
  return textWithWidths(displayedRuns(cell, format, { withoutWidth: true }))
}

/** The text in the cell editor. Typed into the cell again, it changes nothing. */
export function editedText(cell: CellAccess): string {
  const { valueType, number = 0, text = '', runs, format, formula } = cell
  if (formula) return `=${cellSeams.getFormulaText(cell, 'screen')}`
  if (valueType === CellValueType.Number) return editedNumber(number, format)
  if (valueType !== CellValueType.String) return displayedText(cell)
  return (format?.quotePrefix ? "'" : '') + (runs ? textOfRuns(runs) : text)
}

/** All digits of a number; shares, dates and times as their formats show them, but in full, where they can be read again. */
function editedNumber(value: number, format: Readonly<CellFormat> | undefined): string {
  const locale = currentLocale()
  const { kind } = NumberFormatCache.get(codeOf(format))
  const time = '[h]:mm:ss'
  const date = shortDateCode(locale) + (value % 1 === 0 ? '' : ' h:mm:ss')
  const codes = kind === NumberFormatKind.Time ? [time, date] : kind === NumberFormatKind.Date ? [date, time] : []
  for (const code of value >= 0 ? codes : []) {
    const text = NumberFormatCache.get(code).formatToText(value)
    if (TypedNumberParser.parse(text)) return text
  }
  if (kind === NumberFormatKind.Percent) {
    return `${GeneralFormatter.format(Number((value * 100).toPrecision(maxDigits)), locale)}%`
  }
  return GeneralFormatter.format(value, locale)
}
