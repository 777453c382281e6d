/** Functions that empty or remove all cells of a range, recorded as a single change. Call them inside an action. */
import type { CellRectangle } from '../cell-rectangle'
import { cellSeams } from '../cells/cell-seams'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { BoundsData, LostCells } from '../history/undo-data'
import type { CellBlock } from '../structure/cell-block'
import { replaceCells } from '../structure/move-block'
import type { Worksheet } from '../worksheet'
import { freeOfLinks } from './range-hyperlinks'

/**
 * Removes values and formulas and keeps the formats. Does nothing if the cells are empty or only show results of
 * formulas outside the range.
 */
export function clearContents(sheet: Worksheet, range: CellRectangle): void {
  const hasContents = sheet.visitExistingByColumn(
    range,
    cell => (!cell.isEmpty() && !cellSeams.isSpilled(cell)) || undefined,
  )
  if (hasContents) replaceRecorded(sheet, range, ZylCH.Cell.ContentsRemoved, cells => cells.putFormatsBack(sheet))
}

/** Removes the contents and the links of the cells. */
export function emptyCells(sheet: Worksheet, range: CellRectangle): void {
  clearContents(sheet, range)
  freeOfLinks(sheet, range)
}

/** Removes the cells with their contents and formats. */
export function removeCells(sheet: Worksheet, range: CellRectangle): void {
  // Empty cells without a format don't count, because they can exist to override the format of their column.
  const isCleared = !sheet.visitExistingByColumn(range, cell => !cell.isEmpty() || cell.formatId > 0 || undefined)
  if (!isCleared) replaceRecorded(sheet, range, ZylCH.Sheet.BlockRemoved, () => {})
}

function replaceRecorded(
  sheet: Worksheet,
  range: CellRectangle,
  kind: ChangeKind<BoundsData>,
  put: (overwritten: CellBlock) => void,
): void {
  const data = BoundsData.of(range, new LostCells(replaceCells(sheet, range, put)))
  sheet.workbook.history.addChange(kind, sheet.id, range, data)
  cellSeams.contentsChanged(sheet, range)
}
