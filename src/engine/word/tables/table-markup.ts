import { getCellMetrics, getCellSpacing } from './cell-edges'
import { partOf } from './row-layout'
import type { CellPlace, Table } from './table'
import { updateStructure } from './table-structure'

/** What rulers and handles show of a table. Lengths are in mm; x and tops are places on the page. */
export interface TableMarkup {
  readonly table: Table
  /** Counted from the document's start. */
  readonly page: number
  /** The first row that stands on the page; `row` and `rows` are counted from it. */
  readonly firstRow: number
  /** The cell with the cursor. */
  readonly row: number
  readonly cell: number
  /** Where the first cell of its row begins. */
  readonly x: number
  /** The width of each cell of its row. */
  readonly columns: readonly number[]
  /** What lies between the edges of each of these cells and its text. */
  readonly margins: readonly { readonly left: number; readonly right: number }[]
  readonly rows: readonly { readonly top: number; readonly height: number }[]
}

/** What rulers show while the cursor stands in that cell on a page of the table. Undefined before the first layout. */
export function getTableMarkup(table: Table, place: CellPlace, pageIndex: number): TableMarkup | undefined {
  updateStructure(table)
  const { layout, rows } = table
  const page = layout.pages[pageIndex]
  const row = rows[place.row]
  if (!page || !row || page.last < page.first) return undefined
  const metrics = row.cells.map(getCellMetrics)
  const spacing = getCellSpacing(row) ?? 0
  const last = row.cells.length - 1
  return {
    table,
    page: page.page,
    firstRow: page.first,
    row: place.row - page.first,
    cell: place.cell,
    x: page.x + (metrics[0]?.gridLeft ?? 0),
    columns: metrics.map(({ gridLeft, gridRight }) => gridRight - gridLeft),
    margins: metrics.map(({ left, right, textLeft, textRight }, i) => ({
      left: textLeft - left + (i === 0 ? spacing : spacing / 2),
      right: right - textRight + (i === last ? spacing : spacing / 2),
    })),
    rows: rows.slice(page.first, page.last + 1).map(held => {
      const { y, height } = partOf(held, pageIndex) ?? { y: 0, height: 0 }
      return { top: y, height }
    }),
  }
}

/** Shows the table in the rulers, with the page on which the cursor stands. */
export function updateRulerMarkup(table: Table): void {
  const { currentCell: cell } = table
  if (!cell?.row) return
  const { content, row, index } = cell
  const markup = getTableMarkup(table, { row: row.index, cell: index }, row.firstPage + content.currentPage)
  if (markup) table.parent?.viewPort?.setRulerTable(markup, content.transform)
}
