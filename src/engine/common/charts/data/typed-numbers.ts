/** Converts numbers of a chart to texts that the user can edit, and back. */
import { NumberFormatCache, NumberFormatKind } from '../../../cell/format/numbers/number-format'
import { runWithDateSystem } from '../../../cell/format/numbers/serial-date'
import { TypedNumberParser } from '../../../cell/format/numbers/typed-numbers'
import { editedNumber } from '../../../cell/model/cells/displayed-text'
import type { CChartDrawing } from '../model/chart-drawing'

const general = 'General'

const isDateTime = (formatCode: string): boolean => NumberFormatCache.get(formatCode).isDateTime()

const withDatesOf = <Result>({ chartSpace }: CChartDrawing, run: () => Result): Result =>
  runWithDateSystem(chartSpace.date1904 ?? false, run)

/** Returns a number of the chart for a text field, with all digits. Dates and times are written as such. */
export function textOfNumber(chart: CChartDrawing, value: number, formatCode = general): string {
  return withDatesOf(chart, () => editedNumber(value, isDateTime(formatCode) ? formatCode : general))
}

/**
 * Returns the number that the user has typed, or undefined if the text is none. Dates and times are only accepted among
 * numbers with such a format, because "4.5" is a day in some languages.
 */
export function readTypedNumber(chart: CChartDrawing, text: string, formatCode = general): number | undefined {
  const typed = withDatesOf(chart, () => TypedNumberParser.parse(text))
  const isMoment = typed?.kind === NumberFormatKind.Date || typed?.kind === NumberFormatKind.Time
  if (typed && (!isMoment || isDateTime(formatCode))) return typed.value
  const plain = text.trim() === '' ? undefined : Number(text)
  return Number.isFinite(plain) ? plain : undefined
}
