/** Why cells cannot be inserted, deleted or moved. Undefined: they can. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { CellFormat } from '../../format/cell-format'
import type { CellOffset, CellRectangle } from '../cell-rectangle'
import { sheetSeams } from '../sheet-seams'
import type { Worksheet } from '../worksheet'
import { endArea, shiftedArea } from './cell-shift'
import { refusalOfFollowers } from './structure-followers'

const { ArrayFormulaCutError, PivotTableChangeError, SheetEndError } = c_oZylError.ID

/** Cells are to be inserted in the block or, with a negative offset, deleted from it. */
export function refuseShift(sheet: Worksheet, block: CellRectangle, offset: CellOffset): ErrorId | undefined {
  const isInsertion = offset.rows + offset.columns > 0
  if (isInsertion && !isEndFree(sheet, block, offset)) return SheetEndError
  if (cutsArray(sheet, block, offset)) return ArrayFormulaCutError
  if (cutsPivotTable(sheet, block, offset)) return PivotTableChangeError
  return refusalOfFollowers(sheet, block, offset)
}

/** Whether an area would be torn apart because not all of its rows (or columns) move. */
export function isTorn(area: CellRectangle, block: CellRectangle, offset: CellOffset): boolean {
  if (!area.intersects(shiftedArea(block, offset))) return false
  return offset.rows === 0 ? area.r1 < block.r1 || area.r2 > block.r2 : area.c1 < block.c1 || area.c2 > block.c2
}

/** An array formula stays in one piece: it moves as a whole, or goes as a whole. */
function cutsArray({ id, workbook }: Worksheet, block: CellRectangle, offset: CellOffset): boolean {
  return [...workbook.dependencyGraph.arrayFormulas].some(({ sheet, array }) => {
    if (sheet.id !== id || !array || array.wanted) return false
    return isTorn(array.range, block, offset) || isSplit(array.range, block, offset)
  })
}

/** The change would take place within the area. */
function isSplit(area: CellRectangle, block: CellRectangle, { rows, columns }: CellOffset): boolean {
  if (!area.intersects(block)) return false
  if (rows + columns < 0) return !block.contains(area)
  return rows === 0 ? area.c1 < block.c1 : area.r1 < block.r1
}

function cutsPivotTable(sheet: Worksheet, block: CellRectangle, offset: CellOffset): boolean {
  return sheetSeams.getPivotRanges(sheet).some(range => isTorn(range, block, offset) || isSplit(range, block, offset))
}

/** An insertion may drop empty cells at the end of the sheet, but nothing that can be seen. */
function isEndFree(sheet: Worksheet, block: CellRectangle, offset: CellOffset): boolean {
  const end = endArea(block, offset)
  const isVertical = offset.rows !== 0
  // Areas over all rows, or all columns, lose nothing.
  const isLost = ({ range }: { readonly range: CellRectangle }): boolean =>
    isVertical ? range.r1 > 0 || range.r2 < end.r2 : range.c1 > 0 || range.c2 < end.c2
  if (sheet.merges.meeting(end).some(isLost) || sheet.hyperlinks.meeting(end).some(isLost)) return false
  if (isVertical) {
    for (let row = end.r1; row <= Math.min(end.r2, sheet.rows.lastRow); row++) {
      if (isFilled(sheet.rows.getFormat(row))) return false
    }
  } else if (sheet.columns.slice(end.c1, end.c2 + 1).some(column => isFilled(column?.format))) return false
  return !sheet.visitExistingByColumn(end, cell => (cell.isEmpty() && !isFilled(cell.format) ? undefined : true))
}

function isFilled(format: Readonly<CellFormat> | undefined): boolean {
  return format?.fill?.hasVisibleFill() ?? false
}
