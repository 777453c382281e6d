import { getCellMetrics, getCellSpacing } from './cell-edges'
import { partOf } from './row-layout'
import type { CellPlace, Table } from './table'
import { updateStructure } from './table-structure'

/**
 * Positions of a table's rows and columns for the rulers and for the handles that resize them. All lengths are in mm,
 * and positions are relative to the page.
 */
export interface TableMarkup {
  readonly table: Table
  /** Index of the page, counted from the document's start. */
  readonly page: number
  /** Index of the first row of the table's part. */
  readonly firstRow: number
  /** Row with the cursor, counted from `firstRow`. */
  readonly row: number
  /** Index of the cell with the cursor in its row. */
  readonly cell: number
  /** Left edge of the first cell in the row with the cursor. */
  readonly x: number
  /** Width of each cell in the row with the cursor. */
  readonly columns: readonly number[]
  /** Distances between the edges of each of these cells and its text. */
  readonly margins: readonly { readonly left: number; readonly right: number }[]
  /** Position and height of each row on the page. */
  readonly rows: readonly { readonly top: number; readonly height: number }[]
}

/**
 * Returns the positions to show while the cursor is in the given cell in a part of the table. Undefined before the
 * first layout.
 */
export function getTableMarkup(table: Table, place: CellPlace, partIndex: number): TableMarkup | undefined {
  updateStructure(table)
  const { layout, rows } = table
  const part = layout.parts[partIndex]
  const row = rows[place.row]
  if (!part || !row || part.last < part.first) return undefined
  const metrics = row.cells.map(getCellMetrics)
  const spacing = getCellSpacing(row) ?? 0
  const last = row.cells.length - 1
  return {
    table,
    page: part.page,
    firstRow: part.first,
    row: place.row - part.first,
    cell: place.cell,
    x: part.x + (metrics[0]?.gridLeft ?? 0),
    columns: metrics.map(({ gridLeft, gridRight }) => gridRight - gridLeft),
    margins: metrics.map(({ left, right, textLeft, textRight }, i) => ({
      left: textLeft - left + (i === 0 ? spacing : spacing / 2),
      right: right - textRight + (i === last ? spacing : spacing / 2),
    })),
    rows: rows.slice(part.first, part.last + 1).map(tableRow => {
      const { y, height } = partOf(tableRow, partIndex) ?? { y: 0, height: 0 }
      return { top: y, height }
    }),
  }
}

/** Shows the table in the rulers, as it is on the page with the cursor. */
export function updateRulerMarkup(table: Table): void {
  const { currentCell: cell } = table
  if (!cell?.row) return
  const { content, row, index } = cell
  const markup = getTableMarkup(table, { row: row.index, cell: index }, row.firstPart + content.currentColumn)
  if (markup) table.parent?.viewPort?.setRulerTable?.(markup, content.transform)
}
