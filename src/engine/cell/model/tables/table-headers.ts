/** Keeps the header and totals cells of tables equal to the columns. A change of such a cell changes the column. */
import { CellRectangle } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import { cellSeams, registerCellSeams } from '../cells/cell-seams'
import { setTotalsRowCells } from '../filters/totals-row'
import type { Worksheet } from '../worksheet'
import { replaceTable } from './table-changes'
import { containsText, headerText, makeUniqueColumnName, uniqueNameFromHeader, writeHeader } from './table-column-names'
import type { TableColumn, TablePart } from './table-part'

registerCellSeams({
  contentChanged: ({ sheet, row, column }) => followCells(sheet, new CellRectangle(column, row)),
  contentsChanged: followCells,
})

/** Sheet on which `changeTogether` is changing cells. */
let changingSheet: Worksheet | undefined

/**
 * Runs a change that writes the cells of the ranges one by one. Columns of tables are only renamed at its end, so that
 * they can exchange their names.
 */
export function changeTogether(sheet: Worksheet, ranges: readonly CellRectangle[], change: () => void): void {
  const before = changingSheet
  changingSheet = sheet
  try {
    change()
  } finally {
    changingSheet = before
  }
  for (const range of ranges) followCells(sheet, range)
}

function followCells(sheet: Worksheet, range: CellRectangle): void {
  if (sheet.tables.length === 0 || sheet === changingSheet) return
  nameColumns(sheet, range)
  for (const table of sheet.tables) {
    if (table.hasTotalsRow && table.ref?.intersects(range)) setTotalsRowCells(sheet, table, range)
  }
}

/** Renames the table columns whose header cells are in the range. */
function nameColumns(sheet: Worksheet, range: CellRectangle): void {
  for (const table of sheet.tables) {
    const { ref, hasHeaderRow } = table
    const headers = ref && hasHeaderRow && new CellRectangle(ref.c1, ref.r1, ref.c2, ref.r1).intersection(range)
    if (headers) nameColumnsOf(sheet, table, headers, range.r2 >= (table.dataRange?.r2 ?? ref.r1))
  }
}

/**
 * Renames table columns to the texts of their header cells. If the data below have changed too, formulas go on reading
 * columns with the same names. Otherwise they follow the columns, even if these exchange their names.
 */
function nameColumnsOf(
  sheet: Worksheet,
  table: Readonly<TablePart>,
  { r1, c1, width }: CellRectangle,
  haveNewData: boolean,
): void {
  const { columns = [], ref } = table
  const first = c1 - ref!.c1
  const columnIndexes = Array.from({ length: width }, (_, i) => first + i)
  // This check saves time for a new table, which writes the names of its columns one by one. There can be thousands.
  const containsName = (index: number): boolean =>
    sheet.visitCell(r1, ref!.c1 + index, cell => containsText(cell, columns[index]?.name))
  if (columnIndexes.every(containsName)) return
  const changed = [...columns]
  // Names that are being replaced can be used for other columns.
  const named = columns.toSpliced(first, width)
  for (const index of columnIndexes) {
    const column = columns[index]
    if (!column) continue
    const text = sheet.visitCell(r1, ref!.c1 + index, textOf)
    const name = text === '' ? makeUniqueColumnName(named) : uniqueNameFromHeader(text, named)
    const next = column.name === name ? column : Object.assign(column.copy(), { name })
    changed[index] = next
    named.push(next)
  }
  if (changed.some((column, index) => column !== columns[index])) {
    const present = haveNewData ? table : withFreeNames(sheet, table, changed)
    replaceTable(sheet, present, Object.assign(table.copy(), { columns: changed }))
  }
  // Numbers and formulas in header cells become texts.
  for (const index of columnIndexes) {
    const { name } = changed[index] ?? {}
    if (name !== undefined) writeHeader(sheet, r1, ref!.c1 + index, name)
  }
}

/**
 * Gives the columns other names for a moment if `next` uses their names for different columns. Formulas then follow
 * both changes.
 */
function withFreeNames(
  sheet: Worksheet,
  table: Readonly<TablePart>,
  next: NonNullable<TablePart['columns']>,
): Readonly<TablePart> {
  const { columns = [] } = table
  const isTaken = ({ name }: Readonly<TableColumn>, index: number): boolean =>
    next.some((other, i) => i !== index && other.name === name)
  if (!columns.some(isTaken)) return table
  const usedColumns = [...columns, ...next]
  const renamed = columns.map((column, index) => {
    if (!isTaken(column, index)) return column
    const free = Object.assign(column.copy(), { name: makeUniqueColumnName(usedColumns) })
    usedColumns.push(free)
    return free
  })
  const changed = Object.assign(table.copy(), { columns: renamed }).share()
  replaceTable(sheet, table, changed)
  return changed
}

function textOf(cell: CellAccess | undefined): string {
  return cell?.formula ? `=${cellSeams.getFormulaText(cell, 'screen')}` : headerText(cell)
}
