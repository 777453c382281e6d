/** Creates the lists of number formats that the user can choose from. */
import { buildNumberFormatCode, shortDateCode } from '../format/numbers/format-codes'
import { currentLocale, type LocaleInfo } from '../format/numbers/locales'
import { NumberFormatCache, NumberFormatKind } from '../format/numbers/number-format'
import { localSerial } from '../format/numbers/serial-date'
import { CellValueType } from '../model/cells/cell-access'
import type { Worksheet } from '../model/worksheet'
import { editedCellOf } from '../view/book/edited-cell'

export interface FormatChoice {
  /** Format code, such as "0.00". */
  readonly value: string
  /** Example of a value in this format. */
  readonly displayValue: string
}

export interface NumberFormatChoice extends FormatChoice {
  readonly kind: NumberFormatKind
}

const { None: _none, ...offered } = NumberFormatKind

export function numberFormatChoices(sheet: Worksheet | undefined): readonly NumberFormatChoice[] {
  return Object.values(offered).map(kind => ({ kind, ...choice(sheet, buildNumberFormatCode({ kind })) }))
}

/**
 * Language whose formats are offered if the table lacks the user's language: English (United States). The short and the
 * long date of the user's language are listed before them.
 */
const fallbackLcid = 1033

export async function dateFormatChoices(
  sheet: Worksheet | undefined,
  kind: 'date' | 'time',
): Promise<readonly FormatChoice[]> {
  const { DateFormatsByLcid, TimeFormatsByLcid } = await import('../format/numbers/date-time-codes')
  const table = kind === 'date' ? DateFormatsByLcid : TimeFormatsByLcid
  const locale = currentLocale()
  const codes = table.get(locale.lcid) ?? [
    ...(kind === 'date' && locale.tag !== '' ? ownDateCodes(locale) : []),
    ...(table.get(fallbackLcid) ?? []),
  ]
  return codes.map(code => choice(sheet, code))
}

function ownDateCodes(locale: LocaleInfo): readonly string[] {
  return [shortDateCode(locale), `[$-${locale.lcid.toString(16)}]${locale.longDateCode}`]
}

/** Formats that count hours beyond 24. */
const countsHours = /\[h+\]/i

/**
 * Returns a format with an example, which is the number in the active cell or otherwise the current date and time.
 * Examples of formats that count hours have more than 24 of them, because others look like the time of a clock.
 */
function choice(sheet: Worksheet | undefined, code: string): FormatChoice {
  const { row, column } = sheet ? editedCellOf(sheet) : { row: 0, column: 0 }
  const cellNumber = sheet?.visitCell(row, column, cell =>
    cell?.valueType === CellValueType.Number ? cell.number : undefined,
  )
  const value = cellNumber ?? localSerial()
  const shown = countsHours.test(code) && (cellNumber === undefined || cellNumber < 1) ? 1 + (value % 1) : value
  return { value: code, displayValue: NumberFormatCache.get(code).formatToText(shown) }
}
