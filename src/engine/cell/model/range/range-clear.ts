/** Takes contents, formats and all else from the cells of a range. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { cellSeams } from '../cells/cell-seams'
import { CellValueData, emptyValue } from '../cells/cell-value'
import { setValueData } from '../cells/cell-values'
import { changedParts } from '../lines/filtered-rows'
import { ZylCH } from '../history/change-kinds'
import { BoundsData, LostCells } from '../history/undo-data'
import { sheetSeams } from '../sheet-seams'
import { replaceCells } from '../structure/move-block'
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
    if (part === 'contents') clearContents(range)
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

export function clearContents({ sheet, rectangle }: Range): void {
  const empty = new CellValueData(emptyValue)
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    sheet.visitExistingCells(rectangle, cell => {
      if (!cell.isEmpty()) setValueData(cell, empty)
    })
  })
}

/** The history has one change for all of them. */
function removeCells({ sheet, rectangle }: Range): void {
  // Empty cells may stand here only to hide the formats of their columns.
  const isCleared = !sheet.visitExistingByColumn(rectangle, cell => !cell.isEmpty() || cell.formatId > 0 || undefined)
  if (isCleared) return
  const removed = replaceCells(sheet, rectangle, () => {})
  const data = BoundsData.of(rectangle, new LostCells(removed))
  sheet.workbook.history.addChange(ZylCH.Sheet.BlockRemoved, sheet.id, rectangle, data)
  cellSeams.contentsChanged(sheet, rectangle)
}
