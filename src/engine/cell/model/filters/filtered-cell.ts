/** What filters see of a cell. */
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { displayedText } from '../cells/displayed-text'
import { codeOf } from '../cells/typed-value'

/** Whether the row with this cell stays. Undefined where the sheet has no cell. */
export type RowTest = (cell: CellAccess | undefined) => boolean

/** It shows a day; times alone are ordinary numbers. */
export function isDateCell({ valueType, format }: CellAccess): boolean {
  return valueType === CellValueType.Number && NumberFormatCache.get(codeOf(format)).kind === NumberFormatKind.Date
}

/** What the cell shows, without blanks at its ends; empty without a cell. */
export function shownText(cell: CellAccess | undefined): string {
  return cell ? displayedText(cell).trim() : ''
}

export function numberOf(cell: CellAccess | undefined): number | undefined {
  return cell?.valueType === CellValueType.Number ? cell.number : undefined
}
