/** Which cells a paste fills: merged areas among them may stay, and so do rows that a filter hides. */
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
 * One selected range that the copied cells fill several times is filled with them; any other gets them once, from its first cell on.
 * Of several ranges each has to suit; undefined when one does not.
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

/** The target in blocks of the copied size. */
export function* blocksOf({ c1, r1, c2, r2 }: CellRectangle, { width, height }: CopiedSize): Generator<CellRectangle> {
  for (let row = r1; row <= r2; row += height) {
    for (let column = c1; column <= c2; column += width) {
      yield new CellRectangle(column, row, Math.min(column + width - 1, c2), Math.min(row + height - 1, r2))
    }
  }
}

/** Cells that come to what is selected, once or several times. */
export interface PastedBlocks extends CopiedSize {
  /** Where they come from. */
  readonly from?: Pick<BlockTransfer, 'sheet' | 'source'>
  /** Merged areas of the target go: the cells bring their own. */
  readonly replacesMerges: boolean
  /** Whether something stands so many rows and columns from their first cell. */
  isFilled(row: number, column: number): boolean
}

/** Where they go, or why they can't. */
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

/** Whole rows and columns are filled with smaller blocks as far as the sheet has cells: they end nowhere near. */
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

/** Of several cells, a merged area that stays would show only the first. */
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

/** `paste` gets each place for the copied cells, and `finish` what has been filled with them. Part of an action. */
export function fillTargets(
  sheet: Worksheet,
  targets: readonly CellRectangle[],
  blocks: PastedBlocks,
  paste: (place: CellRectangle) => void,
  finish?: (filled: CellRectangle) => void,
): void {
  for (const target of targets) {
    if (blocks.replacesMerges) for (const { range } of sheet.merges.inside(target)) removeMerge(sheet, range)
    // What fills several rows fills those that the user sees.
    const parts = blocks.height === 1 && target.height > 1 ? shownParts(sheet, target) : [target]
    for (const part of parts) {
      for (const place of blocksOf(part, blocks)) paste(place)
      finish?.(part)
    }
    if (!blocks.replacesMerges) emptyCoveredCells(sheet, target)
  }
}

/** What a single cell has left behind the first one of a merged area would count without being seen. */
function emptyCoveredCells(sheet: Worksheet, target: CellRectangle): void {
  const blank = new CellValueData(emptyValue)
  for (const { range } of sheet.merges.inside(target)) {
    sheet.visitExistingCells(range, cell => {
      const isShown = cell.row === range.r1 && cell.column === range.c1
      if (!isShown && !cell.isEmpty()) setValueData(cell, blank)
    })
  }
}
