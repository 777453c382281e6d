/** Finds the cells that a paste fills. Merged areas in them, and rows that a filter hides, can be left unchanged. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { CellValueData, emptyValue } from '../../model/cells/cell-value'
import { setValueData } from '../../model/cells/cell-values'
import { shownParts } from '../../model/lines/filtered-rows'
import { removeMerge } from '../../model/range/area-changes'
import { refuseTransfer } from '../../model/structure/structure-checks'
import type { BlockTransfer } from '../../model/structure/structure-followers'
import type { Worksheet } from '../../model/worksheet'

const { CopyRangesError, MergedAreaCutError, PasteOutsideSheetError } = c_oZylError.ID

export interface CopiedSize {
  readonly width: number
  readonly height: number
}

/**
 * Returns the ranges that the copied cells fill. A selected range whose size is a multiple of the copied size is filled
 * completely; any other range gets the cells once, beginning at its first cell. If several ranges are selected and one
 * has an unsuitable size, undefined is returned.
 */
export function pasteTargetRanges(
  selected: readonly CellRectangle[],
  { width, height }: CopiedSize,
): readonly CellRectangle[] | undefined {
  const fits = (range: CellRectangle): boolean =>
    range.isOneCell() ||
    (range.width % width === 0 && (range.height % height === 0 || height === 1)) ||
    (range.height % height === 0 && width === 1)
  if (selected.length > 1 && !selected.every(fits)) return undefined
  return selected.map(range => {
    const { c1, r1 } = range
    const isFilled = range.width % width === 0 && range.height % height === 0
    return isFilled ? range : new CellRectangle(c1, r1, c1 + width - 1, r1 + height - 1)
  })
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
  const targets = pasteTargetRanges(sheet.selection.ranges, blocks)?.map(target => withinCells(sheet, target, blocks))
  if (!targets) return CopyRangesError
  if (!targets.every(isOnSheet)) return PasteOutsideSheetError
  for (const target of targets) {
    const from = blocks.from ?? { sheet, source: target }
    const error = refuseTransfer({ ...from, targetSheet: sheet, target }, true)
    if (error !== undefined) return error
    if (hidesContents(sheet, target, blocks)) return MergedAreaCutError
  }
  return targets
}

/** Limits whole rows and columns to the used part of the sheet if they are filled with smaller blocks. */
function withinCells(sheet: Worksheet, target: CellRectangle, { width, height }: CopiedSize): CellRectangle {
  const { c1, r1, c2, r2 } = target
  const hasManyRows = target.height > lastSheetRow && height <= lastSheetRow
  const hasManyColumns = target.width > lastSheetColumn && width <= lastSheetColumn
  const endOf = (size: number, count: number): number => Math.max(1, Math.ceil(count / size)) * size - 1
  return new CellRectangle(
    c1,
    r1,
    hasManyColumns ? endOf(width, sheet.cellColumnCount) : c2,
    hasManyRows ? endOf(height, sheet.cellRowCount) : r2,
  )
}

/** Whether a merged area that is kept would hide the contents of pasted cells. */
function hidesContents(sheet: Worksheet, target: CellRectangle, blocks: PastedBlocks): boolean {
  const { width, height, replacesMerges } = blocks
  if (replacesMerges || width * height === 1) return false
  return sheet.merges.inside(target).some(({ range: { r1, c1, r2, c2 } }) => {
    for (let row = r1; row <= r2; row++) {
      for (let column = c1; column <= c2; column++) {
        const isShown = row === r1 && column === c1
        if (!isShown && blocks.isFilled((row - target.r1) % height, (column - target.c1) % width)) return true
      }
    }
    return false
  })
}

/**
 * Calls `paste` for each block that receives the copied cells, and `finish` for each filled range. Must be called in an
 * action.
 */
export function fillTargets(
  sheet: Worksheet,
  targets: readonly CellRectangle[],
  blocks: PastedBlocks,
  paste: (place: CellRectangle) => void,
  finish?: (filled: CellRectangle) => void,
): void {
  for (const target of targets) {
    if (blocks.replacesMerges) for (const { range } of sheet.merges.inside(target)) removeMerge(sheet, range)
    // A single row that fills several rows fills only the visible ones.
    const parts = blocks.height === 1 && target.height > 1 ? shownParts(sheet, target) : [target]
    for (const part of parts) {
      for (const place of blocksOf(part, blocks)) paste(place)
      finish?.(part)
    }
    if (!blocks.replacesMerges) emptyCoveredCells(sheet, target)
  }
}

/**
 * Clears the cells that merged areas hide. Contents pasted there would be included in calculations without being
 * visible.
 */
function emptyCoveredCells(sheet: Worksheet, target: CellRectangle): void {
  const blank = new CellValueData(emptyValue)
  for (const { range } of sheet.merges.inside(target)) {
    sheet.visitExistingCells(range, cell => {
      const isShown = cell.row === range.r1 && cell.column === range.c1
      if (!isShown && !cell.isEmpty()) setValueData(cell, blank)
    })
  }
}
