/** Reads the properties of cells that filters compare. */
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { displayedText } from '../cells/displayed-text'
import { codeOf } from '../cells/typed-value'

/** Returns whether the row with this cell matches a filter. The cell is undefined if it doesn't exist. */
export type RowTest = (cell: CellAccess | undefined) => boolean

/** Whether the cell shows a date. Times without a date count as ordinary numbers. */
export function isDateCell({ valueType, format }: CellAccess): boolean {
  return valueType === CellValueType.Number && NumberFormatCache.get(codeOf(format)).kind === NumberFormatKind.Date
}

/** Returns the displayed text of a cell without spaces at its ends, or an empty text if the cell doesn't exist. */
export function shownText(cell: CellAccess | undefined): string {
  return cell ? displayedText(cell).trim() : ''
}

export function numberOf(cell: CellAccess | undefined): number | undefined {
  return cell?.valueType === CellValueType.Number ? cell.number : undefined
}
