import { c_oZylSelectionType } from '../base/constants/selection-type'
import { CellRectangle } from '../../cell/model/cell-rectangle'
import type { Cell } from '../../cell/model/cells/cell'
import type { CellPosition } from '../../cell/model/sheet-selection'
import type { Worksheet } from '../../cell/model/worksheet'
import { copiesShownRowsOnly } from '../binary/xlsy/save-context'

/** The copied rows and columns of a sheet. There can be gaps between them. */
export interface CopiedGrid {
  readonly sheet: Worksheet
  readonly rows: readonly number[]
  readonly columns: readonly number[]
}

/**
 * Whether several ranges can be copied together. They must have the same rows or the same columns, and must not
 * overlap.
 */
export function canCopyRanges(ranges: readonly CellRectangle[]): boolean {
  const [first, ...others] = ranges
  if (!first || others.length === 0) return true
  if (ranges.some((range, i) => ranges.slice(0, i).some(other => other.intersects(range)))) return false
  return others.every(range => hasSameRows(range, first)) || others.every(range => hasSameColumns(range, first))
}

const hasSameRows = (one: CellRectangle, other: CellRectangle): boolean => one.r1 === other.r1 && one.r2 === other.r2
const hasSameColumns = (one: CellRectangle, other: CellRectangle): boolean => one.c1 === other.c1 && one.c2 === other.c2

/**
 * Returns the rows and columns to copy. Empty cells at the end are left out, and on a filtered sheet also hidden rows.
 */
export function copiedGrid(sheet: Worksheet, ranges: readonly CellRectangle[]): CopiedGrid {
  const rows = new Set<number>()
  const columns = new Set<number>()
  const skipsHidden = copiesShownRowsOnly({ sheet })
  for (const range of ranges) {
    const { r1, c1 } = range
    const { row: lastRow, column: lastColumn } = lastCellOf(sheet, range)
    for (let row = r1; row <= lastRow; row++) if (!skipsHidden || !sheet.isRowHidden(row)) rows.add(row)
    for (let column = c1; column <= lastColumn; column++) columns.add(column)
  }
  const inOrder = (lines: ReadonlySet<number>): readonly number[] => [...lines].sort((one, other) => one - other)
  return { sheet, rows: inOrder(rows), columns: inOrder(columns) }
}

/**
 * Returns the last cell to copy of a range. Whole columns and whole rows end with their own last cell, other ranges at
 * the latest with the last used row and column of the sheet.
 */
function lastCellOf(sheet: Worksheet, range: CellRectangle): CellPosition {
  const { r1, c1, r2, c2 } = range
  const type = range.getType()
  const { RangeCells, RangeCol, RangeRow } = c_oZylSelectionType
  let row = type === RangeCells || type === RangeRow ? sheet.cellRowCount - 1 : r1
  let column = type === RangeCells || type === RangeCol ? sheet.cellColumnCount - 1 : c1
  if (type !== RangeCells) {
    sheet.visitExistingByColumn(range, cell => {
      row = Math.max(row, cell.row)
      column = Math.max(column, cell.column)
    })
  }
  return { row: Math.max(r1, Math.min(r2, row)), column: Math.max(c1, Math.min(c2, column)) }
}

/** Returns a value for each copied column of the row: the result of `read` for an existing cell, otherwise `blank`. */
export function readRow<Value>(
  { sheet, columns }: CopiedGrid,
  row: number,
  blank: Value,
  read: (cell: Cell) => Value,
): Value[] {
  const values = columns.map(() => blank)
  let start = 0
  for (const [first, last] of linesInRuns(columns)) {
    const offset = start - first
    sheet.visitExistingCells(new CellRectangle(first, row, last, row), cell => {
      values[cell.column + offset] = read(cell)
    })
    start += last - first + 1
  }
  return values
}

/** Returns the first and last number of each run of consecutive rows or columns. `lines` must be in ascending order. */
export function linesInRuns(lines: readonly number[]): readonly (readonly [first: number, last: number])[] {
  const runs: [number, number][] = []
  for (const line of lines) {
    const run = runs.at(-1)
    if (run?.[1] === line - 1) run[1] = line
    else runs.push([line, line])
  }
  return runs
}
