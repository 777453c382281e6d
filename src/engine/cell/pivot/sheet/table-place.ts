/** Where a pivot table goes when its size changes, and what stands in its way there. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { cutsArrayFormula } from '../../model/range/refused-contents'
import { sheetSeams } from '../../model/sheet-seams'
import type { Worksheet } from '../../model/worksheet'
import type { PivotLayout } from '../layout/update-layout'
import type { PivotDraft } from '../pivot-draft'
import { withDefaults } from '../table/own-kinds'
import { pageCounts, pageFieldCells } from '../table/page-cells'
import { PivotLocation, type PivotTable } from '../table/pivot-table'
import { extentOf, type PivotExtent } from './layout-areas'

const { ArrayFormulaCutError, MergedAreaCutError, PivotTableChangeError, SheetEndError, TableCutError } = c_oZylError.ID

/** The cells that belong to the table alone: its own, then a pair for each page field. */
export function ownCells(table: Readonly<PivotTable>): readonly CellRectangle[] {
  const { ref } = table.location ?? {}
  if (!ref) return []
  return [ref, ...pageFieldCells(table).map(({ row, column }) => new CellRectangle(column, row, column + 1, row))]
}

/** The table gets its new place, from its first cell on. Undefined when the sheet ends before. */
export function placeTable({ table }: PivotDraft, { rows, columns }: PivotLayout): PivotExtent | undefined {
  const extent = extentOf(table, rows.length, columns.length)
  const { firstHeaderRow, firstDataRow, firstDataCol, width, height } = extent
  const { c1 = 0, r1 = 0 } = table.location?.ref ?? {}
  const pages = pageCounts(table).rows
  // Page fields need room above, with an empty row between.
  const top = Math.max(r1, pages > 0 ? pages + 1 : 0)
  const ref = new CellRectangle(c1, top, c1 + width - 1, top + height - 1)
  if (ref.c2 > lastSheetColumn || ref.r2 > lastSheetRow) return undefined
  const location = table.location?.copy() ?? withDefaults(PivotLocation)
  table.location = Object.assign(location, { ref, firstHeaderRow, firstDataRow, firstDataCol })
  return ownCells(table).every(({ c2 }) => c2 <= lastSheetColumn) ? extent : undefined
}

const without = (cells: readonly CellRectangle[], others: readonly CellRectangle[]): readonly CellRectangle[] =>
  others.reduce((left, other) => left.flatMap(each => each.difference(other)), cells)

/** A table with its cells before and after a change. */
export interface PlacedTable {
  readonly sheet: Worksheet
  readonly id: string
  readonly before: readonly CellRectangle[]
  readonly after: readonly CellRectangle[]
}

/** The cells that the table takes in addition. */
export const newCells = ({ before, after }: PlacedTable): readonly CellRectangle[] => without(after, before)
/** Those that it leaves. */
export const leftCells = ({ before, after }: PlacedTable): readonly CellRectangle[] => without(before, after)

/** What stays, whatever the user says. `placed`: all tables that change together. */
export function refusePlace(placed: PlacedTable, all: readonly PlacedTable[]): ErrorId | undefined {
  const { sheet, id } = placed
  const changing = new Map(all.map(other => [other.id, other.after]))
  const others = sheet.pivotTables.filter(table => table.id !== id)
  const othersCells = others.flatMap(table => changing.get(table.id ?? '') ?? ownCells(table))
  if (placed.after.some(cells => othersCells.some(other => other.intersects(cells)))) return PivotTableChangeError
  for (const cells of newCells(placed)) {
    if (sheetSeams.getTableRanges(sheet).some(range => range.intersects(cells))) return TableCutError
    if (cutsArrayFormula(sheet, cells)) return ArrayFormulaCutError
    if (sheet.merges.crossing(cells).length > 0) return MergedAreaCutError
  }
  return undefined
}

export const sheetEnd: ErrorId = SheetEndError

/** Somebody has to agree before these cells are cleared. */
export function overwrites(placed: PlacedTable): boolean {
  const { sheet } = placed
  return newCells(placed).some(
    cells =>
      sheet.merges.inside(cells).length > 0 ||
      sheet.visitExistingByColumn(cells, cell => (cell.isEmpty() ? undefined : true)) === true,
  )
}
