/** Finds the cells for a new chart. */
import { CellRectangle, lastSheetRow } from '../../../cell/model/cell-rectangle'
import { type CellAccess, CellValueType } from '../../../cell/model/cells/cell-access'
import { hasNumbers, isPlainSum, referencesOf } from '../../../cell/model/filters/column-totals'
import { currentRegion, listInColumns, trimEmptyEdges } from '../../../cell/model/filters/current-region'
import { isTitle } from '../../../cell/model/filters/list-names'
import { readList } from '../../../cell/model/filters/list-rows'
import { Range } from '../../../cell/model/range/range'
import { sheetSeams } from '../../../cell/model/sheet-seams'
import type { Worksheet } from '../../../cell/model/worksheet'
import { toGrid } from './range-grid'
import { guessLayout, isMeasured } from './series-from-range'

/**
 * Returns the cells for a new chart: the selected ones without a title, or the list around the cell if only one is
 * selected. Whole columns are reduced to their list if there is anything above it.
 */
export function chartCells(sheet: Worksheet, selected: readonly CellRectangle[]): readonly CellRectangle[] {
  const areas = selected.map(area => listCells(sheet, area))
  // Several areas have to stay equally high or wide.
  return areas.length > 1 ? areas : areas.map(area => withoutTitle(sheet, area))
}

function listCells(sheet: Worksheet, selected: CellRectangle): CellRectangle {
  if (selected.isOneCell()) {
    const pivotData = sheetSeams.findPivotData(sheet, selected)
    return pivotData ?? withoutRowSums(sheet, readList(sheet, currentRegion(sheet, selected), selected).range)
  }
  const block = listInColumns(sheet, selected) ?? smallListInColumns(sheet, selected)
  const list = block && readList(sheet, block, selected).range
  if (!list || list.r1 === 0) return selected
  // The list goes on after empty rows, unless it ends with its sums. These can be separated from it by an empty row, too.
  const whole = list.r2 < block.r2 ? list : readList(sheet, toLastNumber(sheet, list, selected), selected).range
  const { r1, r2 } = trimEmptyEdges(sheet, whole)
  return new CellRectangle(selected.c1, r1, selected.c2, r2)
}

/** Leaves out the first row or column if only its first cell is filled, and the next row or column has more. */
function withoutTitle(sheet: Worksheet, cells: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2 } = cells
  if (!sheet.hasContents(new CellRectangle(c1, r1))) return cells
  const rowAt = (row: number): CellRectangle => new CellRectangle(c1, row, c2, row)
  const columnAt = (column: number): CellRectangle => new CellRectangle(column, r1, column, r2)
  if (r1 < r2 && isTitle(sheet, rowAt(r1), rowAt(r1 + 1))) return new CellRectangle(c1, r1 + 1, c2, r2)
  if (c1 < c2 && isTitle(sheet, columnAt(c1), columnAt(c1 + 1))) return new CellRectangle(c1 + 1, r1, c2, r2)
  return cells
}

/** Extends a list in these whole columns to the last row with a number. Tables aren't extended, and end the list. */
function toLastNumber(sheet: Worksheet, list: CellRectangle, { c1, c2 }: CellRectangle): CellRectangle {
  let { r2 } = list
  const below = new CellRectangle(c1, r2 + 1, c2, lastSheetRow)
  const tables = sheet.tables.flatMap(({ ref }) => ref ?? [])
  if (tables.some(table => table.intersects(list))) return list
  const end = Math.min(...tables.filter(table => table.intersects(below)).map(({ r1 }) => r1))
  sheet.visitExistingCells(below, (cell, row) => {
    if (row < end && isMeasured(cell)) r2 = Math.max(r2, row)
  })
  return new CellRectangle(list.c1, list.r1, list.c2, r2)
}

/**
 * Returns the first block with numbers in whole columns, which can be a single column or row. Undefined if its numbers
 * have no names.
 */
function smallListInColumns(sheet: Worksheet, columns: CellRectangle): CellRectangle | undefined {
  const hasMeasured = (region: CellRectangle): boolean =>
    sheet.visitExistingCells(region, cell => isMeasured(cell) || undefined) === true
  const list = listInColumns(sheet, columns, hasMeasured)
  const grid = list && toGrid([new Range(sheet, list)])
  if (!grid) return undefined
  const { hasLabelRow, hasLabelColumn } = guessLayout(grid)
  return hasLabelRow || hasLabelColumn ? list : undefined
}

/** Returns the list without columns at its end that only add up other columns. */
function withoutRowSums(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  let last = c2
  while (last > c1 + 1 && addsRowsUp(sheet, new CellRectangle(c1, r1, last, r2))) last--
  return new CellRectangle(c1, r1, last, r2)
}

/**
 * Whether all numbers in the last column are sums of their rows. Differences, averages and sums of only some columns
 * count as data.
 */
function addsRowsUp(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): boolean {
  const isSumOfRow = (cell: CellAccess): boolean => {
    const { row } = cell
    const [summed, ...others] = isPlainSum(cell) ? referencesOf(cell) : []
    if (summed?.r1 !== row || summed.r2 !== row || summed.width === 1 || others.length > 0) return false
    // The first column can contain names that are numbers, such as years.
    return !hasNumbers(sheet, new CellRectangle(c1 + 1, row, summed.c1 - 1, row))
  }
  let hasSums = false
  const hasOthers = sheet.visitExistingCells(new CellRectangle(c2, r1, c2, r2), cell => {
    if (!cell.formula && cell.valueType !== CellValueType.Number) return undefined
    hasSums = true
    return !isSumOfRow(cell) || undefined
  })
  return hasSums && !hasOthers
}
