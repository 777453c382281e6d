/*
 * Finds where a jump from a cell along its row or column ends. A cell stops the jump only if its
 * displayed text isn't empty, so a formula that shows nothing is passed over. Downwards and to the
 * right, the sheet visits its existing cells; upwards and to the left, loops walk back through the
 * stored columns. The starting cell isn't tested, and the edge of the sheet is the fallback.
 */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { hasContentAt } from '../model/cells/cell'
import type { CellAccess } from '../model/cells/cell-access'
import { displayedText } from '../model/cells/displayed-text'
import type { CellPosition } from '../model/sheet-selection'
import type { Worksheet } from '../model/worksheet'

const showsText = (cell: CellAccess | undefined): boolean => cell !== undefined && displayedText(cell) !== ''

/**
 * Returns the next cell in the given direction that displays something, or the last cell of the sheet in that
 * direction. Returns undefined if `direction` is unknown.
 */
export function endFrom(sheet: Worksheet, { row, column }: CellPosition, direction: unknown): CellPosition | undefined {
  switch (direction) {
    case 'xlUp':
      return { row: rowAbove(sheet, row, column), column }
    case 'xlToLeft':
      return { row, column: columnBefore(sheet, row, column) }
    case 'xlDown':
      // The search leaves out the last row, because that row is the result whether or not it shows
      // something.
      return (
        firstIn(sheet, new CellRectangle(column, row + 1, column, lastSheetRow - 1)) ?? { row: lastSheetRow, column }
      )
    case 'xlToRight':
      return (
        firstIn(sheet, new CellRectangle(column + 1, row, lastSheetColumn - 1, row)) ?? { row, column: lastSheetColumn }
      )
    default:
      return undefined
  }
}

function firstIn(sheet: Worksheet, cells: CellRectangle): CellPosition | undefined {
  return sheet.visitExistingByColumn(cells, (cell, row, column) => (showsText(cell) ? { row, column } : undefined))
}

function rowAbove(sheet: Worksheet, row: number, column: number): number {
  const store = sheet.cellColumns[column]
  // Starting at the last stored row skips empty ones: from row 100 with `lastRow` 4, the loop
  // begins at 4. Without a store the result is 0.
  for (let above = Math.min(row - 1, store?.lastRow ?? -1); store && above > 0; above--) {
    if (hasContentAt(store, above) && sheet.visitCell(above, column, showsText)) return above
  }
  return 0
}

function columnBefore(sheet: Worksheet, row: number, column: number): number {
  for (let before = Math.min(column, sheet.cellColumnCount) - 1; before > 0; before--) {
    const store = sheet.cellColumns[before]
    if (store && hasContentAt(store, row) && sheet.visitCell(row, before, showsText)) return before
  }
  return 0
}
