/** The number formats that the screens offer. */
import { buildNumberFormatCode } from '../format/numbers/format-codes'
import { currentLocale } from '../format/numbers/locales'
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

/** English of the United States, where the table lacks the user's language. */
const fallbackLcid = 1033

export async function dateFormatChoices(
  sheet: Worksheet | undefined,
  kind: 'date' | 'time',
): Promise<readonly FormatChoice[]> {
  const { DateFormatsByLcid, TimeFormatsByLcid } = await import('../format/numbers/date-time-codes')
  const codes = kind === 'date' ? DateFormatsByLcid : TimeFormatsByLcid
  return (codes.get(currentLocale().lcid) ?? codes.get(fallbackLcid) ?? []).map(code => choice(sheet, code))
}

/** Shows the value of the active cell or, where it holds no number, this very moment. */
function choice(sheet: Worksheet | undefined, code: string): FormatChoice {
  const { row, column } = sheet?.selection.activeCell ?? { row: 0, column: 0 }
  const own = sheet?.visitCell(row, column, cell =>
    cell?.valueType === CellValueType.Number ? cell.number : undefined,
  )
  return { value: code, displayValue: NumberFormatCache.get(code).formatToText(own ?? localSerial()) }
}
