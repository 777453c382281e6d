/** Keeps the header and totals cells of tables equal to the columns. A change of such a cell changes the column. */
import { CellRectangle } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import { cellSeams, registerCellSeams } from '../cells/cell-seams'
import { setTotalsRowCells } from '../filters/totals-row'
import type { Worksheet } from '../worksheet'
import { replaceTable } from './table-changes'
import { containsText, headerText, makeUniqueColumnName, uniqueNameFromHeader, writeHeader } from './table-column-names'
import type { TablePart } from './table-part'

registerCellSeams({
  contentChanged: ({ sheet, row, column }) => followCells(sheet, new CellRectangle(column, row)),
  contentsChanged: followCells,
})

function followCells(sheet: Worksheet, range: CellRectangle): void {
  if (sheet.tables.length === 0) return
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
    if (headers) nameColumnsOf(sheet, table, headers)
  }
}

function nameColumnsOf(sheet: Worksheet, table: Readonly<TablePart>, { r1, c1, width }: CellRectangle): void {
  const { columns = [], ref } = table
  const first = c1 - ref!.c1
  const places = Array.from({ length: width }, (_, i) => first + i)
  // This check saves time for a new table, which writes the names of its columns one by one. There can be thousands.
  const containsName = (place: number): boolean =>
    sheet.visitCell(r1, ref!.c1 + place, cell => containsText(cell, columns[place]?.name))
  if (places.every(containsName)) return
  const changed = [...columns]
  // Names that are being replaced can be used for other columns.
  const named = columns.toSpliced(first, width)
  for (const place of places) {
    const column = columns[place]
    if (!column) continue
    const text = sheet.visitCell(r1, ref!.c1 + place, textOf)
    const name = text === '' ? makeUniqueColumnName(named) : uniqueNameFromHeader(text, named)
    const next = column.name === name ? column : Object.assign(column.copy(), { name })
    changed[place] = next
    named.push(next)
  }
  if (changed.some((column, place) => column !== columns[place])) {
    replaceTable(sheet, table, Object.assign(table.copy(), { columns: changed }))
  }
  // Numbers and formulas in header cells become texts.
  for (const place of places) {
    const { name } = changed[place] ?? {}
    if (name !== undefined) writeHeader(sheet, r1, ref!.c1 + place, name)
  }
}

function textOf(cell: CellAccess | undefined): string {
  return cell?.formula ? `=${cellSeams.getFormulaText(cell, 'screen')}` : headerText(cell)
}
