import { c_oZylMergeOptions, type MergeOption } from '../../common/base/constants/merge-options'
import type { CellRectangle } from '../model/cell-rectangle'
import { commentsIn } from '../model/comments/comment-changes'
import { hasFilteredRows, shownParts } from '../model/lines/filtered-rows'
import type { Worksheet } from '../model/worksheet'

/** Whether merging the selected cells would delete contents or comments. */
export function mergeLosesData(sheet: Worksheet, option: MergeOption): boolean {
  const { Merge, MergeCenter, MergeAcross } = c_oZylMergeOptions
  // Cells over filtered rows can't be merged, and separate rows are only merged if they are visible.
  const ranges = sheet.selection.ranges.flatMap(range => {
    if (option === MergeAcross) return shownParts(sheet, range)
    return hasFilteredRows(sheet, range) ? [] : range
  })
  return ranges.some(range => {
    if (commentsIn(sheet, range).length > 1) return true
    if (option === MergeAcross) return hasTwoContents(sheet, range, true)
    return (option === Merge || option === MergeCenter) && hasTwoContents(sheet, range, false)
  })
}

/**
 * Whether more than one cell has contents, of which merging would keep only one. With `inOneRow`, the cells must be in
 * the same row.
 */
function hasTwoContents(sheet: Worksheet, range: CellRectangle, inOneRow: boolean): boolean {
  let filledRow = -1
  const found = sheet.visitExistingCells(range, cell => {
    if (cell.isEmpty()) return undefined
    if (filledRow >= 0 && (!inOneRow || filledRow === cell.row)) return true
    filledRow = cell.row
    return undefined
  })
  return found ?? false
}
