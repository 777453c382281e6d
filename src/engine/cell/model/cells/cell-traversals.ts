/**
 * Functions that visit the cells of a sheet. If a callback returns something other than undefined, the traversal ends
 * and returns it.
 */
import type { CellRectangle } from '../cell-rectangle'
import { SheetRow } from '../lines/rows-columns'
import type { Worksheet } from '../worksheet'
import { type Cell, hasContentAt } from './cell'
import type { CellWalk, Visit, VisitExisting } from './cell-access'
import type { CellColumnStore } from './cell-column-store'
import { cellSeams } from './cell-seams'
import { CellIterator } from './row-cell-iterator'

/**
 * Calls `visit` with the cell at a position, or with undefined if there is none; unlike
 * `changeCell`, it creates no blank cell. This is the one function here that hides the contents of
 * withheld cells.
 */
export function visitCell<Result>(
  sheet: Worksheet,
  row: number,
  column: number,
  visit: (cell: Cell | undefined) => Result,
): Result {
  const { openCells } = sheet.workbook
  const open = openCells.find(sheet, row, column)
  // An open cell is passed on with its present state, including changes that an enclosing callback
  // has just made. It isn't checked again for being withheld.
  if (open) return visit(open)
  const accessor = openCells.open(sheet)
  try {
    if (!accessor.load(row, column)) return visit(undefined)
    if (cellSeams.isCellWithheld(sheet, row, column)) accessor.withhold()
    return visit(accessor)
  } finally {
    // Runs also when `visit` throws, so that no accessor stays open behind the caller's back.
    openCells.close()
  }
}

/** Calls `change` with the cell and returns the result. If there is no cell, `change` gets a blank one. */
export function changeCell<Result>(
  sheet: Worksheet,
  row: number,
  column: number,
  change: (cell: Cell) => Result,
): Result {
  return withAccessor(sheet, accessor => change(cellAt(accessor, row, column) ?? accessor.makeBlank(row, column)))
}

/**
 * Visits each position of the range row by row, with a blank cell where none exists. The range
 * isn't cut to the used area, so for a whole sheet the callback should return a result early.
 */
export function visitEveryCell<Result>(
  sheet: Worksheet,
  { r1, c1, r2, c2 }: CellRectangle,
  visit: Visit<Cell, Result>,
): Result | undefined {
  return withAccessor(sheet, accessor => {
    for (let row = r1; row <= r2; row++) {
      if (sheet.skipsHiddenRows && sheet.isRowHidden(row)) continue
      for (let column = c1; column <= c2; column++) {
        const cell = cellAt(accessor, row, column) ?? accessor.makeBlank(row, column)
        const result = visit(cell, row, column)
        // Released before the result is checked, so the cell is no longer open in either case.
        accessor.release()
        if (result !== undefined) return result
      }
    }
    return undefined
  })
}

/**
 * Like `visitEveryCell`, but the callback gets undefined for a missing cell, and the range is cut
 * to the used area. With cells up to C5, a range from B2 to the end of the sheet covers B2 to C5.
 */
export function visitPositions<Result>(
  sheet: Worksheet,
  { r1, c1, r2, c2 }: CellRectangle,
  visit: Visit<Cell | undefined, Result>,
): Result | undefined {
  // In a sheet without cells the count is 0 and the last index -1, so the loops don't run at all.
  const lastRow = Math.min(r2, sheet.cellRowCount - 1)
  const lastColumn = Math.min(c2, sheet.cellColumnCount - 1)
  return withAccessor(sheet, accessor => {
    for (let row = r1; row <= lastRow; row++) {
      if (sheet.skipsHiddenRows && sheet.isRowHidden(row)) continue
      for (let column = c1; column <= lastColumn; column++) {
        const result = visit(cellAt(accessor, row, column), row, column)
        accessor.release()
        if (result !== undefined) return result
      }
    }
    return undefined
  })
}

/** Visits the existing cells row by row. If `visit` is undefined, only the rows that have a record are visited. */
export function visitExistingCells<Result>(
  sheet: Worksheet,
  { r1, c1, r2, c2 }: CellRectangle,
  visit: VisitExisting<Cell, Result> | undefined,
  { skipHiddenRows = false, visitRow }: CellWalk<Result> = {},
): Result | undefined {
  const skips = skipHiddenRows || sheet.skipsHiddenRows
  // Rows with a record can lie below the last cell, so the larger of both limits counts.
  const lastRow = Math.min(r2, Math.max(sheet.cellRowCount - 1, sheet.rows.lastRow))
  const columns = visit && new CellIterator(sheet.cellColumns, c1, c2)
  // One record object serves all rows. `visitRow` must not keep it, since the next row is loaded
  // into it.
  const rowAccessor = visitRow && new SheetRow(-1)
  let skippedRows = 0
  return withAccessor(sheet, accessor => {
    for (let row = r1; row <= lastRow; row++) {
      // Checked before the record is loaded, so `visitRow` never gets a hidden row. The count runs
      // on over the whole traversal and isn't reset after a visited row.
      if (skips && sheet.isRowHidden(row)) {
        skippedRows++
        continue
      }
      if (visitRow && sheet.rows.load(row, rowAccessor)) {
        const result = visitRow(rowAccessor!, skippedRows)
        // Stored before the result is checked, so changes are kept even if `visitRow` ends the
        // traversal. If it throws, they aren't stored.
        sheet.rows.store(rowAccessor!)
        if (result !== undefined) return result
      }
      if (!columns) continue
      for (const { column, store } of columns.columnsAt(row)) {
        const cell = cellAt(accessor, row, column, store)
        // `cellAt` can also return an accessor that is already open, so `exists` is checked in
        // addition to undefined.
        if (!cell?.exists) continue
        const result = visit(cell, row, column, skippedRows)
        accessor.release()
        if (result !== undefined) return result
      }
    }
    return undefined
  })
}

/**
 * Visits the existing cells column by column, from top to bottom in each. `visitRow` has no place
 * here, because a row would come up once per column.
 */
export function visitExistingByColumn<Result>(
  sheet: Worksheet,
  { r1, c1, r2, c2 }: CellRectangle,
  visit: VisitExisting<Cell, Result>,
  { skipHiddenRows = false }: CellWalk<never> = {},
): Result | undefined {
  const skips = skipHiddenRows || sheet.skipsHiddenRows
  return withAccessor(sheet, accessor => {
    for (let column = c1; column <= Math.min(c2, sheet.cellColumns.length - 1); column++) {
      const store = sheet.cellColumns[column]
      if (!store) continue
      let skippedRows = 0
      // When hidden rows are skipped, the loop begins at `r1` even if the column's first cell is
      // lower, so that hidden rows above it are counted. With rows 2 and 3 hidden and a first cell
      // in row 7, that cell gets 2. Otherwise the count stays 0 and the rows above can be left
      // out.
      for (let row = skips ? r1 : Math.max(r1, store.firstRow); row <= Math.min(r2, store.lastRow); row++) {
        if (skips && sheet.isRowHidden(row)) {
          skippedRows++
          continue
        }
        const cell = cellAt(accessor, row, column, store)
        if (!cell?.exists) continue
        const result = visit(cell, row, column, skippedRows)
        accessor.release()
        if (result !== undefined) return result
      }
    }
    return undefined
  })
}

/**
 * Looks directly into the column stores without opening an accessor, and ends at the first content
 * found. Hidden rows count as well.
 */
export function hasContents({ cellColumns }: Worksheet, { r1, c1, r2, c2 }: CellRectangle): boolean {
  for (let column = c1; column <= Math.min(c2, cellColumns.length - 1); column++) {
    const store = cellColumns[column]
    if (!store) continue
    const lastRow = Math.min(r2, store.lastRow)
    for (let row = Math.max(r1, store.firstRow); row <= lastRow; row++) if (hasContentAt(store, row)) return true
  }
  return false
}

/**
 * Opens an accessor for the duration of `walk` and closes it even after an exception. Calls can be
 * nested, so each `open` needs exactly one `close`.
 */
function withAccessor<Result>(sheet: Worksheet, walk: (accessor: Cell) => Result): Result {
  const { openCells } = sheet.workbook
  const accessor = openCells.open(sheet)
  try {
    return walk(accessor)
  } finally {
    openCells.close()
  }
}

/**
 * Returns the cell at a position, or undefined if it doesn't exist. A cell that is already open keeps its accessor;
 * otherwise `accessor` is loaded with it.
 */
function cellAt(accessor: Cell, row: number, column: number, store?: CellColumnStore): Cell | undefined {
  const { sheet } = accessor
  // Open cells come first: a second accessor for the same position wouldn't know the changes made
  // in the first.
  const open = sheet.workbook.openCells.find(sheet, row, column)
  return open ?? (accessor.load(row, column, store) ? accessor : undefined)
}
