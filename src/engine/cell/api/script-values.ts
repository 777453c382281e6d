/** Values of cells as scripts see them, and the other way round. */
import { formatProperties } from '../format/style-manager'
import type { Cell } from '../model/cells/cell'
import { type CellAccess, CellValueType } from '../model/cells/cell-access'
import { setFormatPart } from '../model/cells/cell-changes'
import { CellValue, CellValueData, textOfRuns } from '../model/cells/cell-value'
import { setTypedText, setValueData } from '../model/cells/cell-values'

export type ScriptValue = number | boolean | string

/** Errors are their text in the language of files, empty cells "". */
export function valueOfCell(cell: CellAccess | undefined): ScriptValue {
  const { valueType = CellValueType.Empty, number = 0, text = '', runs } = cell ?? {}
  if (valueType === CellValueType.Number) return number
  if (valueType === CellValueType.Bool) return number !== 0
  return runs ? textOfRuns(runs) : text
}

/** Texts count as typed, but for formulas, which are written as in files. False when one is wrong; that was told. */
export function putValue(cell: Cell, value: unknown): boolean {
  const plain =
    typeof value === 'boolean'
      ? CellValue.bool(value)
      : typeof value === 'number' && Number.isFinite(value)
        ? CellValue.number(value)
        : undefined
  if (!plain)
    return setTypedText(cell, value === undefined || value === null ? '' : textOf(value), { isScripted: true })
  setValueData(cell, new CellValueData(plain))
  if (cell.format?.quotePrefix) setFormatPart(cell, formatProperties.quotePrefix, undefined)
  return true
}

/** With a decimal point, whatever the user's language is. */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : String(value)
}

/** A place that scripts count from 1; undefined for what is none. */
export function placeOf(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isInteger(value) ? value : undefined
}
