/** Converts the values of cells for scripts, and those of scripts for cells. */
import { formatProperties } from '../format/style-manager'
import type { Cell } from '../model/cells/cell'
import { type CellAccess, CellValueType } from '../model/cells/cell-access'
import { setFormatPart } from '../model/cells/cell-changes'
import { CellValue, CellValueData, textOfRuns } from '../model/cells/cell-value'
import { setTypedText, setValueData } from '../model/cells/cell-values'

export type ScriptValue = number | boolean | string

/** Returns the value of a cell. An error is returned as its text in the language of files, and an empty cell as "". */
export function valueOfCell(cell: CellAccess | undefined): ScriptValue {
  const { valueType = CellValueType.Empty, number = 0, text = '', runs } = cell ?? {}
  if (valueType === CellValueType.Number) return number
  if (valueType === CellValueType.Bool) return number !== 0
  return runs ? textOfRuns(runs) : text
}

/**
 * Sets the value of a cell. A text is read as if it were typed, except formulas, which are written as in files. Returns
 * false if a formula is wrong, which has then been reported.
 */
export function putValue(cell: Cell, value: unknown): boolean {
  const plain =
    typeof value === 'boolean'
      ? CellValue.bool(value)
      : typeof value === 'number' && Number.isFinite(value)
        ? CellValue.number(value)
        : undefined
  if (!plain)
    return setTypedText(cell, value === undefined || value === null ? '' : asText(value), { isScripted: true })
  setValueData(cell, new CellValueData(plain))
  if (cell.format?.quotePrefix) setFormatPart(cell, formatProperties.quotePrefix, undefined)
  return true
}

/** Returns a value as text. Numbers have a decimal point in every language. */
export function asText(value: unknown): string {
  return typeof value === 'string' ? value : String(value)
}

const { MAX_SAFE_INTEGER: largest } = Number

/**
 * Returns the position that a script gives, or undefined if it isn't a number. The decimals of a fraction are ignored,
 * and infinity becomes the largest whole number.
 */
export function positionOf(value: unknown): number | undefined {
  if (typeof value !== 'number' || Number.isNaN(value)) return undefined
  return Math.max(-largest, Math.min(Math.trunc(value), largest))
}

/**
 * Whether a script gives a position that isn't a number. A call must not treat it like a missing one, which often means
 * all cells or the whole text.
 */
export function isWrongPosition(value: unknown): boolean {
  return value !== undefined && value !== null && positionOf(value) === undefined
}
