/** Positions of the page fields, which are above a pivot table with an empty row between. */
import { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { PivotTable } from './pivot-table'

type Table = Readonly<Pick<PivotTable, 'pageFields' | 'pageWrap' | 'pageOverThenDown' | 'location'>>

/** Number of columns for each page field: one for its name, one for its value, and a gap. */
const columnsOfField = 3

/** Returns the number of rows and columns in which the page fields are arranged. */
export function pageCounts({ pageFields = [], pageWrap = 0, pageOverThenDown }: Table): {
  rows: number
  columns: number
} {
  const count = pageFields.length
  if (count === 0) return { rows: 0, columns: 0 }
  const along = pageWrap > 0 ? Math.min(count, pageWrap) : count
  const across = Math.ceil(count / along)
  return pageOverThenDown ? { rows: across, columns: along } : { rows: along, columns: across }
}

/** Returns the cell with the name of each page field. Its value is in the next column. */
export function pageFieldCells(table: Table): readonly CellPosition[] {
  const { pageFields = [], pageOverThenDown, location } = table
  const { r1 = 0, c1 = 0 } = location?.ref ?? {}
  const { rows, columns } = pageCounts(table)
  const first = r1 - rows - 1
  return pageFields.map((_, k) => {
    const [down, over] = pageOverThenDown ? [Math.floor(k / columns), k % columns] : [k % rows, Math.floor(k / rows)]
    return { row: Math.max(0, first + down), column: c1 + over * columnsOfField }
  })
}

/** Returns the cells that belong to a pivot table: its range, and the name and value of each page field. */
export function ownCells(table: Table): readonly CellRectangle[] {
  const { ref } = table.location ?? {}
  if (!ref) return []
  return [ref, ...pageFieldCells(table).map(({ row, column }) => new CellRectangle(column, row, column + 1, row))]
}

/**
 * Returns the range that contains the pivot table and all of its page fields. It can also contain other cells between
 * and beside them: see `ownCells`.
 */
export function cellsOfPivotTable(table: Table): CellRectangle | undefined {
  const [ref, ...pages] = ownCells(table)
  return pages.reduce((all, page) => all?.union(page), ref)
}
