/** Finds all cells of a label, to which its format applies. A label can extend beyond the cell with its text. */
import type { CellPosition } from '../../model/sheet-selection'
import { toTheEnd } from '../layout/area-formats'
import { isOutline } from '../layout/axis-items'
import type { PivotLayout } from '../layout/update-layout'
import type { PivotTable } from '../table/pivot-table'
import type { PivotLabel } from './labels'
import type { PivotExtent } from './layout-areas'

export interface LabelCell extends CellPosition {
  readonly label: PivotLabel
  /** Position among the cells of the label, with `toTheEnd` for the last row or column. */
  readonly offset: CellPosition | undefined
}

/**
 * Returns the cells of all labels, counted from the first cell of the pivot table. Each label begins with the cell that
 * has its text.
 */
export function* cellsOfLabels(
  table: Readonly<PivotTable>,
  { rows, columns }: PivotLayout,
  { firstDataRow, firstDataCol, width }: PivotExtent,
  labels: readonly PivotLabel[],
): Generator<LabelCell> {
  const { rowFields = [] } = table
  const occupiedCells = new Set(labels.map(({ row, column }) => row * width + column))
  const isFree = (row: number, column: number): boolean => !occupiedCells.has(row * width + column)
  for (const label of labels) {
    const { row, column, level } = label
    if (level === undefined) {
      yield { row, column, label, offset: undefined }
      continue
    }
    const isOfRow = column < firstDataCol
    // The label extends up to the values or to the label of the next field.
    let length = 1
    if (isOfRow) while (column + length < firstDataCol && isFree(row, column + length)) length++
    else while (row + length < firstDataRow && isFree(row + length, column)) length++
    // In tabular form, and for column labels, the label also extends over the lines inside its item.
    const [lines, first] = isOfRow ? [rows, row - firstDataRow] : [columns, column - firstDataCol]
    const continues = !isOfRow || !isOutline(table, rowFields[level]!)
    let last = first
    while (continues && (lines[last + 1]?.repeated ?? 0) > level) last++
    const at = (along: number, line: number): LabelCell => {
      const [alongOffset, lineOffset] = [
        along === length - 1 ? toTheEnd : along,
        line === last ? toTheEnd : line - first,
      ]
      return isOfRow
        ? { row: firstDataRow + line, column: column + along, label, offset: { row: lineOffset, column: alongOffset } }
        : { row: row + along, column: firstDataCol + line, label, offset: { row: alongOffset, column: lineOffset } }
    }
    for (let along = 0; along < length; along++) yield at(along, first)
    for (let line = first + 1; line <= last; line++) {
      const cell = at(0, line)
      if (isFree(cell.row, cell.column)) yield cell
    }
  }
}
