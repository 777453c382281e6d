/** Takes contents, formats and all else from the cells of a range. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { cellSeams } from '../cells/cell-seams'
import type { CellRectangle } from '../cell-rectangle'
import { changedParts } from '../lines/filtered-rows'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { BoundsData, LostCells } from '../history/undo-data'
import { sheetSeams } from '../sheet-seams'
import type { CellBlock } from '../structure/cell-block'
import { replaceCells } from '../structure/move-block'
import type { Worksheet } from '../worksheet'
import { reportArrayCut } from './array-parts'
import type { Range } from './range'
import { clearFormats } from './range-format'
import { clearHyperlinks } from './range-hyperlinks'
import { unmergeCells } from './range-merge'

/** Merged areas count as format. */
export type ClearedPart = 'contents' | 'formats' | 'comments' | 'links' | 'all'

/** Nothing happens when a part of an array formula would go; this is reported. */
export function clearRange(range: Range, part: ClearedPart): void {
  const { sheet, rectangle } = range
  if ((part === 'contents' || part === 'all') && reportArrayCut(range)) return
  const pieces = changedParts(sheet, rectangle).map(({ r1, c1, r2, c2 }) => sheet.getRangeByIndexes(r1, c1, r2, c2))
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (part === 'contents') pieces.forEach(clearContents)
    if (part === 'all') pieces.forEach(removeCells)
    if (part === 'formats' || part === 'all') {
      pieces.forEach(unmergeCells)
      clearFormats(range)
    }
    if (part === 'links' || part === 'all') pieces.forEach(clearHyperlinks)
    if (part === 'comments' || part === 'all') {
      for (const piece of pieces) sheetSeams.removeComments(sheet, piece.rectangle)
    }
  })
}

/** To be called in an action. What a formula outside of the range shows there stays. */
export function clearContents({ sheet, rectangle }: Range): void {
  const hasContents = sheet.visitExistingByColumn(
    rectangle,
    cell => (!cell.isEmpty() && !cellSeams.isSpilled(cell)) || undefined,
  )
  if (hasContents) {
    replaceRecorded(sheet, rectangle, ZylCH.Cell.ContentsRemoved, cells => cells.putFormatsBack(sheet))
  }
}

function removeCells({ sheet, rectangle }: Range): void {
  // Empty cells may stand here only to hide the formats of their columns.
  const isCleared = !sheet.visitExistingByColumn(rectangle, cell => !cell.isEmpty() || cell.formatId > 0 || undefined)
  if (!isCleared) replaceRecorded(sheet, rectangle, ZylCH.Sheet.BlockRemoved, () => {})
}

/** The history has one change for all of the cells. */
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
