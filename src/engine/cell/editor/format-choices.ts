/** The number formats that the screens offer. */
import { buildNumberFormatCode, shortDateCode } from '../format/numbers/format-codes'
import { currentLocale, type LocaleInfo } from '../format/numbers/locales'
import { NumberFormatCache, NumberFormatKind } from '../format/numbers/number-format'
import { localSerial } from '../format/numbers/serial-date'
import { CellValueType } from '../model/cells/cell-access'
import type { Worksheet } from '../model/worksheet'

export interface FormatChoice {
  /** The format code. */
  readonly value: string
  /** An example. */
  readonly displayValue: string
}

export interface NumberFormatChoice extends FormatChoice {
  readonly kind: NumberFormatKind
}

const { None: _none, ...offered } = NumberFormatKind

export function numberFormatChoices(sheet: Worksheet | undefined): readonly NumberFormatChoice[] {
  return Object.values(offered).map(kind => ({ kind, ...choice(sheet, buildNumberFormatCode({ kind })) }))
}

/** English of the United States, where the table lacks the user's language; its own dates then stand in front. */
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

/** Shows the value of the active cell or, where it holds no number, this very moment. */
function choice(sheet: Worksheet | undefined, code: string): FormatChoice {
  const { row, column } = sheet?.selection.activeCell ?? { row: 0, column: 0 }
  const own = sheet?.visitCell(row, column, cell =>
    cell?.valueType === CellValueType.Number ? cell.number : undefined,
  )
  return { value: code, displayValue: NumberFormatCache.get(code).formatToText(own ?? localSerial()) }
}
