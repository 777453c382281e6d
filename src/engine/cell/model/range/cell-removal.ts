/** Cells are emptied, or go, all at once: the history has one change for them. To be called in an action. */
import type { CellRectangle } from '../cell-rectangle'
import { cellSeams } from '../cells/cell-seams'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { BoundsData, LostCells } from '../history/undo-data'
import type { CellBlock } from '../structure/cell-block'
import { replaceCells } from '../structure/move-block'
import type { Worksheet } from '../worksheet'
import { freeOfLinks } from './range-hyperlinks'

/** What a formula outside of the range shows there stays. */
export function clearContents(sheet: Worksheet, range: CellRectangle): void {
  const hasContents = sheet.visitExistingByColumn(
    range,
    cell => (!cell.isEmpty() && !cellSeams.isSpilled(cell)) || undefined,
  )
  if (hasContents) replaceRecorded(sheet, range, ZylCH.Cell.ContentsRemoved, cells => cells.putFormatsBack(sheet))
}

/** What the user empties has no links either: nobody would see them until the next text. */
export function emptyCells(sheet: Worksheet, range: CellRectangle): void {
  clearContents(sheet, range)
  freeOfLinks(sheet, range)
}

export function removeCells(sheet: Worksheet, range: CellRectangle): void {
  // Empty cells may stand here only to hide the formats of their columns.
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
