/** Determines the new range of a pivot table when its size changes, and whether other contents are in the way. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { cutsArrayFormula } from '../../model/range/refused-contents'
import { sheetSeams } from '../../model/sheet-seams'
import type { Worksheet } from '../../model/worksheet'
import type { PivotLayout } from '../layout/update-layout'
import type { PivotDraft } from '../pivot-draft'
import { withDefaults } from '../table/own-kinds'
import { ownCells, pageCounts } from '../table/page-cells'
import { PivotLocation } from '../table/pivot-table'
import { extentOf, type PivotExtent } from './layout-areas'

const { ArrayFormulaCutError, MergedAreaCutError, PivotTableOverlapError, SheetEndError, TableCutError } =
  c_oZylError.ID

/**
 * Updates the location of a pivot table, starting from its current first cell. Returns undefined if the sheet is too
 * small.
 */
export function placeTable({ table }: PivotDraft, { rows, columns }: PivotLayout): PivotExtent | undefined {
  const extent = extentOf(table, rows.length, columns.length)
  const { firstHeaderRow, firstDataRow, firstDataCol, width, height } = extent
  const { c1 = 0, r1 = 0 } = table.location?.ref ?? {}
  const pages = pageCounts(table).rows
  // Page fields need room above the table, with an empty row between.
  const top = Math.max(r1, pages > 0 ? pages + 1 : 0)
  const ref = new CellRectangle(c1, top, c1 + width - 1, top + height - 1)
  if (ref.c2 > lastSheetColumn || ref.r2 > lastSheetRow) return undefined
  const location = table.location?.copy() ?? withDefaults(PivotLocation)
  table.location = Object.assign(location, { ref, firstHeaderRow, firstDataRow, firstDataCol })
  return ownCells(table).every(({ c2 }) => c2 <= lastSheetColumn) ? extent : undefined
}

const without = (cells: readonly CellRectangle[], others: readonly CellRectangle[]): readonly CellRectangle[] =>
  others.reduce((left, other) => left.flatMap(each => each.difference(other)), cells)

/** A pivot table with its cells before and after a change. */
export interface PlacedTable {
  readonly sheet: Worksheet
  readonly id: string
  readonly before: readonly CellRectangle[]
  readonly after: readonly CellRectangle[]
}

/** Returns the cells that the table needs in addition to its old ones. */
export const newCells = ({ before, after }: PlacedTable): readonly CellRectangle[] => without(after, before)
/** Returns the cells that the table no longer uses. */
export const leftCells = ({ before, after }: PlacedTable): readonly CellRectangle[] => without(before, after)

/**
 * Returns an error if the new cells contain something that can't be overwritten even with the user's consent. `all` are
 * the tables that change together.
 */
export function refusePlace(placed: PlacedTable, all: readonly PlacedTable[]): ErrorId | undefined {
  const { sheet, id } = placed
  const changing = new Map(all.map(other => [other.id, other.after]))
  const others = sheet.pivotTables.filter(table => table.id !== id)
  const othersCells = others.flatMap(table => changing.get(table.id ?? '') ?? ownCells(table))
  if (placed.after.some(cells => othersCells.some(other => other.intersects(cells)))) return PivotTableOverlapError
  for (const cells of newCells(placed)) {
    if (sheetSeams.getTableRanges(sheet).some(range => range.intersects(cells))) return TableCutError
    if (cutsArrayFormula(sheet, cells)) return ArrayFormulaCutError
    if (sheet.merges.crossing(cells).length > 0) return MergedAreaCutError
  }
  return undefined
}

export const sheetEnd: ErrorId = SheetEndError

/** Whether the table would overwrite cells with contents, which the user must confirm. */
export function overwrites(placed: PlacedTable): boolean {
  const { sheet } = placed
  return newCells(placed).some(cells => sheet.merges.inside(cells).length > 0 || sheet.hasContents(cells))
}
