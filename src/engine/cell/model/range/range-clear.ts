/** Clearing of contents, formats, comments and links in a range. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { changedParts } from '../lines/filtered-rows'
import { sheetSeams } from '../sheet-seams'
import { reportRefusedContents } from './refused-contents'
import { emptyCells, removeCells } from './cell-removal'
import type { Range } from './range'
import { clearFormats } from './range-format'
import { clearHyperlinks } from './range-hyperlinks'
import { unmergeCells } from './range-merge'

/** Part of the cells that `clearRange` removes. Merged areas count as formats. */
export type ClearedPart = 'contents' | 'formats' | 'comments' | 'links' | 'all'

/**
 * Clears the cells of a range. If contents are to be removed, but some of them can't be changed, nothing is cleared and
 * an error is reported.
 */
export function clearRange(range: Range, part: ClearedPart): void {
  const { sheet, rectangle } = range
  if ((part === 'contents' || part === 'all') && reportRefusedContents(range, { empties: true })) return
  const pieces = changedParts(sheet, rectangle).map(({ r1, c1, r2, c2 }) => sheet.getRangeByIndexes(r1, c1, r2, c2))
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (part === 'contents' || part === 'all') {
      for (const piece of pieces) sheetSeams.removePivotTables(sheet, piece.rectangle)
    }
    if (part === 'contents') pieces.forEach(piece => emptyCells(sheet, piece.rectangle))
    // On a protected sheet the cells keep their formats here. `clearFormats` removes them but leaves unlocked cells
    // unlocked.
    const clearCells = sheet.isForbidden() ? emptyCells : removeCells
    if (part === 'all') pieces.forEach(piece => clearCells(sheet, piece.rectangle))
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
