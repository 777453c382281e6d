import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { formulaAt } from '../cells/formula-cells'
import type { Worksheet } from '../worksheet'
import { readInColumn } from './column-totals'
import { fromNamesBelow, hasNames } from './list-names'

/** Returns the columns of a range that are filled in a row, from left to right. */
export function filledColumns(sheet: Worksheet, { c1, c2 }: CellRectangle, row: number): readonly number[] {
  const columns: number[] = []
  sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
    if (!cell.isEmpty()) columns.push(cell.column)
  })
  return columns
}

const hasText = (sheet: Worksheet, row: number, column: number): boolean =>
  sheet.visitCell(row, column, cell => cell?.valueType === CellValueType.String)

/** Whether the first row of a list without names is a title: only there, all cells after the first one are empty. */
export function startsWithTitle(sheet: Worksheet, list: CellRectangle): boolean {
  const { c1, r1, c2, r2, height } = list
  if (!hasText(sheet, r1, c1) || filledColumns(sheet, list, r1).length > 1) return false
  const rows = new Set<number>()
  sheet.visitExistingCells(new CellRectangle(c1 + 1, r1 + 1, c2, r2), (cell, row) => {
    if (!cell.isEmpty()) rows.add(row)
  })
  return rows.size === height - 1
}

/**
 * Returns the first row of the titles directly above the names of a list, or the row of the names if there are none.
 * Titles are the only filled cells of their rows. The first row of `region` can have more, such as a date.
 */
export function firstTitleRow(sheet: Worksheet, region: CellRectangle, nameRow: number): number {
  let row = nameRow
  const isTitle = (above: number): boolean => above === region.r1 || filledColumns(sheet, region, above).length < 2
  while (row > region.r1 && isTitle(row - 1)) row--
  return row
}

/**
 * Whether a row has a number that is calculated from a column below it, with the name of the column between them. Other
 * formulas can be above the name, too.
 */
function hasTotalAboveName(sheet: Worksheet, { c1, c2, r2 }: CellRectangle, row: number): boolean {
  const found = sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
    const { valueType, column } = cell
    const read = valueType === CellValueType.Number ? readInColumn(cell, row + 1, r2) : []
    if (read.length === 0) return undefined
    let nameRow = row + 1
    while (formulaAt(sheet, nameRow, column)) nameRow++
    return (hasText(sheet, nameRow, column) && read.every(({ r1 }) => r1 > nameRow)) || undefined
  })
  return found === true
}

/**
 * Returns the list without the titles, totals, constants and names of several columns above its row of names. A title is
 * the only filled cell of its row. The first row with more cells has the names if it has one for each cell filled
 * directly below it. The first column needs no name.
 */
export function withoutTitle(sheet: Worksheet, range: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2, width } = range
  if (width === 1) return range
  let row = r1
  while (row < r2 && (filledColumns(sheet, range, row).length < 2 || hasTotalAboveName(sheet, range, row))) row++
  let rest = new CellRectangle(c1, row, c2, r2)
  for (let next = fromNamesBelow(sheet, rest); next; next = fromNamesBelow(sheet, rest)) rest = next
  if (rest.r1 > row) return rest
  if (row === r1 || row === r2) return range
  const isMerged = (sheet.merges.at(row - 1, c1)?.range.width ?? 1) > 1
  const names = filledColumns(sheet, range, row)
  const needed = filledColumns(sheet, range, row + 1).filter(column => column > c1 || names.includes(c1))
  return names.length >= needed.length && (isMerged || hasNames(sheet, rest)) ? rest : range
}
