/** Finds the cells that a paste fills. Merged areas in them, and rows that a filter hides, can be left unchanged. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { CellValueData, emptyValue } from '../../model/cells/cell-value'
import { setValueData } from '../../model/cells/cell-values'
import { isRowFiltered, shownParts } from '../../model/lines/filtered-rows'
import { removeMerge } from '../../model/range/area-changes'
import { refuseTransfer } from '../../model/structure/structure-checks'
import type { BlockTransfer } from '../../model/structure/structure-followers'
import type { Worksheet } from '../../model/worksheet'

const { ArrayFormulaCutError, CopyRangesError, MergedAreaCutError, PasteOutsideSheetError } = c_oZylError.ID

export interface CopiedSize {
  readonly width: number
  readonly height: number
}

/**
 * Returns the ranges that the copied cells fill. A selected range whose size is a multiple of the copied size is filled
 * completely. Cells selected in a single column stand for their rows, and those in a single row for their columns, so
 * it is enough to select where each copy begins. Any other range gets the cells once, beginning at its first cell. If
 * several ranges are selected and one has an unsuitable size, undefined is returned. Rows that a filter hides don't
 * count, and are included in the ranges.
 */
export function pasteTargetRanges(
  sheet: Worksheet,
  selected: readonly CellRectangle[],
  { width, height }: CopiedSize,
): readonly CellRectangle[] | undefined {
  const rowCountOf = (range: CellRectangle): number =>
    range.height > lastSheetRow ? range.height : countShownRows(sheet, range) || range.height
  const targets = selected.map(range => {
    const { c1, r1, c2, r2 } = range
    const fitsColumns = range.width % width === 0
    const fitsRows = rowCountOf(range) % height === 0
    const isMerged = sheet.merges.at(r1, c1)?.range.isEqual(range) === true
    const areCells = range.getType() === c_oZylSelectionType.RangeCells && !isMerged
    const fillsColumns = fitsColumns && (fitsRows || (areCells && rowCountOf(range) === 1))
    const fillsRows = fitsRows && (fitsColumns || (areCells && range.width === 1))
    const lastRow = fillsRows ? r2 : lastRowFor(sheet, r1, height)
    const isSuitable = fillsColumns || fillsRows || range.isOneCell()
    return { isSuitable, cells: new CellRectangle(c1, r1, fillsColumns ? c2 : c1 + width - 1, lastRow) }
  })
  return targets.length === 1 || targets.every(({ isSuitable }) => isSuitable)
    ? targets.map(({ cells }) => cells)
    : undefined
}

function countShownRows(sheet: Worksheet, range: CellRectangle): number {
  return shownParts(sheet, range).reduce((count, { height }) => count + height, 0)
}

/**
 * Returns the last row of a target that begins at `first` and has room for `count` rows between those that a filter
 * hides. Hidden rows never push the target over the end of the sheet.
 */
function lastRowFor(sheet: Worksheet, first: number, count: number): number {
  let row = first
  let missing = count
  // After the last row record, no row is hidden by a filter.
  for (; missing > 0 && row <= sheet.rows.lastRow; row++) if (!isRowFiltered(sheet, row)) missing--
  return Math.min(row + missing - 1, Math.max(lastSheetRow, first + count - 1))
}

function isOnSheet({ c2, r2 }: CellRectangle): boolean {
  return c2 <= lastSheetColumn && r2 <= lastSheetRow
}

/** Divides the target into blocks of the copied size. */
export function* blocksOf({ c1, r1, c2, r2 }: CellRectangle, { width, height }: CopiedSize): Generator<CellRectangle> {
  for (let row = r1; row <= r2; row += height) {
    for (let column = c1; column <= c2; column += width) {
      yield new CellRectangle(column, row, Math.min(column + width - 1, c2), Math.min(row + height - 1, r2))
    }
  }
}

/** Cells that are pasted into the selected ranges, once or several times. */
export interface PastedBlocks extends CopiedSize {
  /** Source of the cells. Undefined for text. */
  readonly from?: Pick<BlockTransfer, 'sheet' | 'source'>
  /** Whether merged areas of the target are removed, because the cells bring their own. */
  readonly replacesMerges: boolean
  /** Whether the copied cell at this distance from the first one has contents. */
  isFilled(row: number, column: number): boolean
}

/** Returns the ranges that the cells fill, or the error that prevents the paste. */
export function findTargets(sheet: Worksheet, blocks: PastedBlocks): readonly CellRectangle[] | ErrorId {
  const { ranges } = sheet.selection
  const targets = pasteTargetRanges(sheet, ranges, blocks)?.map(target => withinCells(sheet, target, blocks))
  if (!targets) return CopyRangesError
  if (!targets.every(isOnSheet)) return PasteOutsideSheetError
  for (const target of targets) {
    const refuse = (cells: CellRectangle): ErrorId | undefined =>
      refuseTransfer({ ...(blocks.from ?? { sheet, source: cells }), targetSheet: sheet, target: cells }, true)
    const error = refuse(target)
    if (error !== undefined) return error
    const parts = filledParts(sheet, target, blocks)
    // A filter can hide some of the results of an array formula.
    const cutsArray = parts.some(({ range }) => !range.isEqual(target) && refuse(range) === ArrayFormulaCutError)
    if (cutsArray) return ArrayFormulaCutError
    if (hidesContents(sheet, parts, blocks)) return MergedAreaCutError
  }
  return targets
}

/** Rows of the copied cells that are pasted together, counted from the first copied row. */
export interface CopiedRows {
  readonly first: number
  readonly count: number
}

export interface FilledPart {
  /** Visible cells, which are filled with the copied rows once or several times. */
  readonly range: CellRectangle
  readonly rows: CopiedRows
}

/**
 * Divides a target into the parts between rows that a filter hides, and at the copied rows that don't fit completely
 * before such a row.
 */
function filledParts(sheet: Worksheet, target: CellRectangle, { height }: CopiedSize): readonly FilledPart[] {
  const shown = shownParts(sheet, target)
  const parts: FilledPart[] = []
  let first = 0
  // A target that is completely hidden was selected on purpose.
  for (const { c1, r1, c2, r2 } of shown.length > 0 ? shown : [target]) {
    for (let top = r1; top <= r2;) {
      const room = r2 - top + 1
      const count = Math.min(height - first, room)
      const copies = count === height ? Math.floor(room / height) : 1
      const bottom = top + copies * count - 1
      parts.push({ range: new CellRectangle(c1, top, c2, bottom), rows: { first, count } })
      first = (first + count) % height
      top = bottom + 1
    }
  }
  return parts
}

/** Limits whole rows and columns to the used part of the sheet if they are filled with smaller blocks. */
function withinCells(sheet: Worksheet, target: CellRectangle, { width, height }: CopiedSize): CellRectangle {
  const { c1, r1, c2, r2 } = target
  const { cellColumnCount, cellRowCount } = sheet
  const hasManyRows = target.height > lastSheetRow && height <= lastSheetRow
  const hasManyColumns = target.width > lastSheetColumn && width <= lastSheetColumn
  const wholeCopies = (size: number, count: number): number => Math.max(1, Math.ceil(count / size)) * size
  const usedRows = (): number => countShownRows(sheet, new CellRectangle(0, 0, 0, cellRowCount - 1))
  return new CellRectangle(
    c1,
    r1,
    hasManyColumns ? wholeCopies(width, cellColumnCount) - 1 : c2,
    hasManyRows ? lastRowFor(sheet, 0, wholeCopies(height, usedRows())) : r2,
  )
}

/** Whether a merged area that is kept would hide the contents of pasted cells. */
function hidesContents(sheet: Worksheet, parts: readonly FilledPart[], blocks: PastedBlocks): boolean {
  const { width, height, replacesMerges } = blocks
  if (replacesMerges || width * height === 1) return false
  return parts.some(({ range: part, rows: { first, count } }) =>
    sheet.merges.meeting(part).some(({ range: merge }) => {
      const { r1, c1, r2, c2 } = merge.intersection(part)!
      for (let row = r1; row <= r2; row++) {
        for (let column = c1; column <= c2; column++) {
          const isShown = row === merge.r1 && column === merge.c1
          const isFilled = blocks.isFilled(first + ((row - part.r1) % count), (column - part.c1) % width)
          if (!isShown && isFilled) return true
        }
      }
      return false
    }),
  )
}

/**
 * Calls `paste` for each block that receives the copied cells, with the copied rows that belong there, and then `finish`
 * with all filled parts. Must be called in an action.
 */
export function fillTargets(
  sheet: Worksheet,
  targets: readonly CellRectangle[],
  blocks: PastedBlocks,
  paste: (block: CellRectangle, rows: CopiedRows) => void,
  finish?: (parts: readonly FilledPart[]) => void,
): void {
  // Pasted tables could change which rows are hidden.
  const parts = targets.flatMap(target => filledParts(sheet, target, blocks))
  for (const { range: part, rows } of parts) {
    if (blocks.replacesMerges) for (const { range } of sheet.merges.meeting(part)) removeMerge(sheet, range)
    for (const block of blocksOf(part, { width: blocks.width, height: rows.count })) paste(block, rows)
    if (!blocks.replacesMerges) emptyCoveredCells(sheet, part)
  }
  finish?.(parts)
}

/**
 * Clears the cells that merged areas hide. Contents pasted there would be included in calculations without being
 * visible.
 */
function emptyCoveredCells(sheet: Worksheet, filled: CellRectangle): void {
  const blank = new CellValueData(emptyValue)
  for (const { range } of sheet.merges.meeting(filled)) {
    sheet.visitExistingCells(range.intersection(filled)!, cell => {
      const isShown = cell.row === range.r1 && cell.column === range.c1
      if (!isShown && !cell.isEmpty()) setValueData(cell, blank)
    })
  }
}
