/** Iteration over the parts of a range that have records: rows, columns and cells. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import { changedParts } from '../lines/filtered-rows'
import type { Worksheet } from '../worksheet'
import type { Range } from './range'

/** A row or column of a sheet. */
export interface LinePlace {
  /** Zero-based index, or -1 for all rows or columns that have no record. */
  readonly index: number
  readonly isRow: boolean
}

interface TraversalOptions {
  /** Whether to include rows, columns and cells that have no record yet. Changing them creates one. */
  readonly creates?: boolean
}

const { RangeRow, RangeCol, RangeMax } = c_oZylSelectionType

/**
 * Calls `visit` for the whole rows and columns that the range consists of. A range of cells has none. For the whole
 * sheet, it first visits the defaults for all rows, if they have a format, and the defaults for all columns. Their
 * index is -1. After that, it visits only rows and columns with a record.
 */
export function visitLines(
  { sheet, rectangle, kind }: Range,
  visit: (line: LinePlace) => void,
  options?: TraversalOptions,
): void {
  const { r1, r2, c1, c2 } = rectangle
  const creates = options?.creates === true && kind !== RangeMax
  if (kind === RangeMax) {
    if (sheet.allRows.format) visit({ index: -1, isRow: true })
    visit({ index: -1, isRow: false })
  }
  if (kind === RangeMax || kind === RangeRow) {
    for (let index = r1; index <= (creates ? r2 : Math.min(r2, sheet.rows.lastRow)); index++) {
      if (creates || sheet.rows.records.hasRecord(index)) visit({ index, isRow: true })
    }
  }
  if (kind === RangeMax || kind === RangeCol) {
    for (let index = c1; index <= (creates ? c2 : Math.min(c2, sheet.columns.length - 1)); index++) {
      if (creates || sheet.columns[index]) visit({ index, isRow: false })
    }
  }
}

interface CellPart {
  readonly cells: CellRectangle
  /** Whether the part includes cells that have no record yet. */
  readonly creates: boolean
}

/**
 * Returns the cells of the range in parts, without hidden rows if the sheet skips them. With `creates`, whole rows and
 * columns also include new cells where formatted rows and columns cross. Such a cell would otherwise show only one of
 * the two formats.
 */
export function cellParts({ sheet, rectangle, kind }: Range, { creates = false }: TraversalOptions = {}): CellPart[] {
  const { r1, r2, c1, c2 } = rectangle
  const parts: CellPart[] = []
  if (creates && kind === RangeRow) {
    for (const [first, last] of spansOf(formattedColumns(sheet))) {
      parts.push({ cells: new CellRectangle(first, r1, last, r2), creates })
    }
  } else if (creates && kind === RangeCol) {
    for (const [first, last] of spansOf(formattedRows(sheet))) {
      parts.push({ cells: new CellRectangle(c1, first, c2, last), creates })
    }
  }
  parts.push({ cells: rectangle, creates: creates && kind === c_oZylSelectionType.RangeCells })
  return parts.flatMap(part => changedParts(sheet, part.cells).map(cells => ({ ...part, cells })))
}

export function visitCells(range: Range, visit: (cell: Cell) => void, options?: TraversalOptions): void {
  for (const { cells, creates } of cellParts(range, options)) {
    if (creates) range.sheet.visitEveryCell(cells, cell => visit(cell))
    else range.sheet.visitExistingCells(cells, cell => visit(cell))
  }
}

/** Whether a row or column format applies to blank cells of the range. */
export function hasLineFormats({ sheet, rectangle }: Range): boolean {
  if (sheet.allColumns.format ?? sheet.allRows.format) return true
  const { r1, r2, c1, c2 } = rectangle
  return formattedRows(sheet, r1, r2).length > 0 || formattedColumns(sheet).some(column => c1 <= column && column <= c2)
}

function formattedRows({ rows }: Worksheet, first = 0, last = lastSheetRow): number[] {
  const formatted: number[] = []
  for (let row = Math.max(first, rows.records.firstRow); row <= Math.min(last, rows.lastRow); row++)
    if (rows.getFormat(row)) formatted.push(row)
  return formatted
}

/** Returns the indexes of columns whose format differs from the format of all columns. */
function formattedColumns({ columns, allColumns }: Worksheet): number[] {
  return columns.flatMap(column => (column && column.format !== allColumns.format ? column.index : []))
}

/** Groups consecutive numbers into pairs of the first and the last one. */
function spansOf(sorted: readonly number[]): [number, number][] {
  const spans: [number, number][] = []
  for (const value of sorted) {
    const span = spans.at(-1)
    if (span && span[1] === value - 1) span[1] = value
    else spans.push([value, value])
  }
  return spans
}

export function rectangleOf({ index, isRow }: LinePlace): CellRectangle {
  const [first, last] = index < 0 ? [0, isRow ? lastSheetRow : lastSheetColumn] : [index, index]
  return isRow ? new CellRectangle(0, first, lastSheetColumn, last) : new CellRectangle(first, 0, last, lastSheetRow)
}
