/** Dragging the fill handle: repeats the source, continues it as a series, or shortens it. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { shownParts } from '../lines/filtered-rows'
import { reportRefusedContents } from '../range/refused-contents'
import { emptyCells } from '../range/cell-removal'
import type { Range } from '../range/range'
import { callFollowers } from '../structure/structure-followers'
import type { FillDateUnit } from './date-steps'
import { fillCells } from './fill-core'
import { checkFillMergedAreas, type FillTarget } from './merged-area-check'

/**
 * Returns the cells that the fill handle would change, or undefined if merged areas prevent it or the sheet ends there.
 * `count` is the distance from the first row (or column) of the source to the last one of the target. For a single
 * cell, 2 fills the next two cells, and -1 fills the cell before it.
 * If `count` is smaller than the source, the target is the end of the source, which will be emptied. If it is 0, the
 * target is the source itself.
 */
export function getPromoteTarget(
  { sheet, rectangle, kind }: Range,
  isVertical: boolean,
  count: number,
): FillTarget | undefined {
  const { RangeMax, RangeCol, RangeRow } = c_oZylSelectionType
  if (kind === RangeMax || kind === (isVertical ? RangeCol : RangeRow)) return undefined
  const { r1, c1, r2, c2, width, height } = rectangle
  const distance = cutToSheet(rectangle, isVertical, count)
  const length = isVertical ? height : width
  const continues = count < 0 || count >= length
  if (continues && distance >= 0 && distance < length) return undefined
  const [first, last] = targetLines(isVertical ? [r1, r2] : [c1, c2], distance)
  const target = isVertical ? new CellRectangle(c1, first, c2, last) : new CellRectangle(first, r1, last, r2)
  const size = { isPromote: true, width, height, isVertical, count: distance }
  return checkFillMergedAreas(rectangle, sheet, target, sheet, size)
}

function targetLines([first, last]: readonly [number, number], count: number): readonly [number, number] {
  if (count === 0) return [first, last]
  if (count < 0) return [first + count, first - 1]
  return count > last - first ? [last + 1, first + count] : [first + count, last]
}

function cutToSheet({ r1, c1 }: CellRectangle, isVertical: boolean, count: number): number {
  const [first, end] = isVertical ? [r1, lastSheetRow] : [c1, lastSheetColumn]
  return Math.min(Math.max(count, -first), end - first)
}

/** Returns the source together with the filled cells, or the remaining part of a shortened source. */
export function getPromotedRange(
  { r1, c1, r2, c2, width, height }: CellRectangle,
  isVertical: boolean,
  count: number,
): CellRectangle {
  if (count === 0) return new CellRectangle(c1, r1, c2, r2)
  if (count < 0)
    return isVertical ? new CellRectangle(c1, r1 + count, c2, r2) : new CellRectangle(c1 + count, r1, c2, r2)
  const last = count >= (isVertical ? height : width) ? count : count - 1
  return isVertical ? new CellRectangle(c1, r1, c2, r1 + last) : new CellRectangle(c1, r1, c1 + last, r2)
}

interface PromoteOptions {
  /** Whether values are repeated instead of continued as a series. The Ctrl key does this. */
  readonly isCopy?: boolean
  readonly dateUnit?: FillDateUnit
  /** Result of `getPromoteTarget`. */
  readonly fill?: FillTarget | undefined
}

/**
 * Fills or empties cells as the fill handle does. Returns false if nothing can be changed. If cells can't be
 * overwritten, the user is told why.
 */
export function promote(
  source: Range,
  isVertical: boolean,
  count: number,
  { isCopy = false, dateUnit, fill = getPromoteTarget(source, isVertical, count) }: PromoteOptions = {},
): boolean {
  if (!fill) return false
  const { sheet, rectangle } = source
  const { r1, c1, r2, c2 } = fill.target
  const target = sheet.getRangeByIndexes(r1, c1, r2, c2)
  const distance = cutToSheet(rectangle, isVertical, count)
  const isShortened = distance > 0 && distance < (isVertical ? rectangle.height : rectangle.width)
  if (count !== 0 && reportRefusedContents(target, { empties: isShortened })) return false
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    history.setPointSelection(rectangle)
    history.setPointSelectionRedo(getPromotedRange(rectangle, isVertical, distance))
    if (distance === 0) return
    if (isShortened) {
      for (const part of shownParts(sheet, target.rectangle)) emptyCells(sheet, part)
    } else {
      fillCells({ source, targetSheet: sheet, fill, isCopy, isVertical, isBackwards: distance < 0, dateUnit })
      callFollowers(sheet, true, follower => follower.fill?.(sheet, rectangle, target.rectangle))
    }
  })
  return true
}
