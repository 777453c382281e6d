/** Checks whether cells can be inserted, deleted or moved. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { CellFormat } from '../../format/cell-format'
import { type CellOffset, type CellRectangle, wholeSheet } from '../cell-rectangle'
import { hasFilteredRows } from '../lines/filtered-rows'
import type { Worksheet } from '../worksheet'
import { endArea, shiftedArea } from './cell-shift'
import { refusalOfFollowers, type BlockTransfer } from './structure-followers'

const { ArrayFormulaCutError, MergedAreaCutError, SheetEndError, SheetFilterOverlapError } = c_oZylError.ID

/**
 * Returns the reason why cells can't be inserted in the block or, with a negative offset, deleted from it. Returns
 * undefined if they can.
 */
export function refuseShift(sheet: Worksheet, block: CellRectangle, offset: CellOffset): ErrorId | undefined {
  const isInsertion = offset.rows + offset.columns > 0
  // Even in an empty sheet frozen rows and columns would have no room after an insertion as large as the sheet.
  if (isInsertion && (block.isEqual(wholeSheet) || !isEndFree(sheet, block, offset))) return SheetEndError
  if (cutsArray(sheet, block, offset)) return ArrayFormulaCutError
  return refusalOfFollowers(follower => follower.refuses?.(sheet, block, offset))
}

/** Whether an area would be torn apart because not all of its rows (or columns) move. */
export function isTorn(area: CellRectangle, block: CellRectangle, offset: CellOffset): boolean {
  if (!area.intersects(shiftedArea(block, offset))) return false
  return offset.rows === 0 ? area.r1 < block.r1 || area.r2 > block.r2 : area.c1 < block.c1 || area.c2 > block.c2
}

/** Whether the change would split an array formula, which can only be moved or deleted as a whole. */
function cutsArray(sheet: Worksheet, block: CellRectangle, offset: CellOffset): boolean {
  return arrayRanges(sheet).some(range => isTorn(range, block, offset) || isSplit(range, block, offset))
}

/**
 * Returns the ranges of array formulas that can't be split. Results that take as many cells as they need are only
 * included if their formula can't be calculated again.
 */
function arrayRanges({ id, workbook }: Worksheet): CellRectangle[] {
  return [...workbook.dependencyGraph.arrayFormulas].flatMap(formula => {
    const { sheet, array } = formula
    return array && sheet.id === id && (!array.wantedRange || !formula.isCalculable) ? [array.range] : []
  })
}

/** Whether the range contains results of an array formula that can't be split. */
export function hasArrayFormula(sheet: Worksheet, range: CellRectangle): boolean {
  return arrayRanges(sheet).some(area => area.intersects(range))
}

/** Whether inserting cells in the block would split the area, or deleting them would remove only a part of it. */
export function isSplit(area: CellRectangle, block: CellRectangle, { rows, columns }: CellOffset): boolean {
  if (!area.intersects(block)) return false
  if (rows + columns < 0) return !block.contains(area)
  return rows === 0 ? area.c1 < block.c1 : area.r1 < block.r1
}

/** Returns the reason why cells can't be moved or copied, or undefined if they can. */
export function refuseTransfer(transfer: BlockTransfer, isCopy: boolean): ErrorId | undefined {
  const { sheet, source, targetSheet, target } = transfer
  const isMovedWhole = (range: CellRectangle, on: Worksheet): boolean => {
    return !isCopy && on === sheet && source.contains(range)
  }
  // Areas in the target are overwritten, unless they are moved themselves.
  const isCut = (range: CellRectangle, on: Worksheet): boolean => {
    if (isMovedWhole(range, on)) return false
    return (
      (on === targetSheet && range.intersects(target) && !target.contains(range)) ||
      (!isCopy && on === sheet && range.intersects(source))
    )
  }
  if (!isCopy && tearsOffResults(sheet, source)) return ArrayFormulaCutError
  const sheets = new Set([sheet, targetSheet])
  for (const on of sheets) {
    if (arrayRanges(on).some(range => isCut(range, on))) return ArrayFormulaCutError
    const nearby = [
      ...(on === sheet ? on.merges.meeting(source) : []),
      ...(on === targetSheet ? on.merges.meeting(target) : []),
    ]
    if (nearby.some(({ range }) => isCut(range, on))) return MergedAreaCutError
  }
  return refusalOfFollowers(follower => follower.refusesTransfer?.(transfer, isCopy))
}

/**
 * Whether the cells contain results of a formula that fills several cells, but not the cell with the formula. The
 * results would stay where they are, while other formulas would follow the moved cells.
 */
function tearsOffResults({ id, workbook }: Worksheet, cells: CellRectangle): boolean {
  return [...workbook.dependencyGraph.arrayFormulas].some(({ sheet, array }) => {
    return array?.wantedRange && sheet.id === id && array.range.intersects(cells) && !cells.contains(array.base)
  })
}

/**
 * Returns the reason why the user can't move cells if a filter hides some of them, or some of those that would be
 * replaced. Cells move as one block, so hidden ones can't be left out.
 */
export function refuseFilteredMove({ sheet, source, targetSheet, target }: BlockTransfer): ErrorId | undefined {
  // In the same rows, hidden cells stay hidden.
  if (sheet === targetSheet && source.r1 === target.r1) return undefined
  const hasOwnFilter = sheet.autoFilters.owners.some(({ ref, filter }) => filter?.isApplied() && source.contains(ref))
  const takesHiddenCells = !hasOwnFilter && hasFilteredRows(sheet, source)
  return takesHiddenCells || hasFilteredRows(targetSheet, target) ? SheetFilterOverlapError : undefined
}

/** Whether the target has contents that would be overwritten, so that the user must be asked first. */
export function overwritesContents({ sheet, source, targetSheet, target }: BlockTransfer): boolean {
  const overwritten = sheet === targetSheet ? target.difference(source) : [target]
  return overwritten.some(range => targetSheet.hasContents(range))
}

/**
 * Whether an insertion pushes nothing visible off the sheet: no contents, and no links, merged areas or fills that end
 * there. Those that begin before it, such as a link on the rest of a column, only get shorter.
 */
function isEndFree(sheet: Worksheet, block: CellRectangle, offset: CellOffset): boolean {
  const end = endArea(block, offset)
  const isVertical = offset.rows !== 0
  const isLost = ({ range }: { readonly range: CellRectangle }): boolean =>
    isVertical ? range.r1 >= end.r1 : range.c1 >= end.c1
  if (sheet.merges.meeting(end).some(isLost) || sheet.hyperlinks.meeting(end).some(isLost)) return false
  const { rows, columns } = sheet
  if (isVertical) {
    const getBefore = () => rows.getFormat(end.r1 - 1)
    for (let row = end.r1; row <= Math.min(end.r2, rows.lastRow); row++) {
      if (losesFill(rows.getFormat(row), getBefore)) return false
    }
  } else if (columns.slice(end.c1, end.c2 + 1).some(one => losesFill(one?.format, () => columns[end.c1 - 1]?.format))) {
    return false
  }
  return !sheet.visitExistingByColumn(end, (cell, row, column) => {
    const [rowBefore, columnBefore] = isVertical ? [end.r1 - 1, column] : [row, end.c1 - 1]
    const getBefore = () => sheet.visitCell(rowBefore, columnBefore, before => before?.format)
    return !cell.isEmpty() || losesFill(cell.format, getBefore) ? true : undefined
  })
}

/** Whether a fill disappears with its cell, because the cell before it doesn't have the same one. */
function losesFill(
  format: Readonly<CellFormat> | undefined,
  getBefore: () => Readonly<CellFormat> | undefined,
): boolean {
  const { fill } = format ?? {}
  return fill !== undefined && fill.hasVisibleFill() && !getBefore()?.fill?.isEqual(fill)
}
