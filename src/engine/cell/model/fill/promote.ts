/** What dragging the fill handle does: the source is repeated or goes on as a series, or is shortened. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { shownParts } from '../lines/filtered-rows'
import { reportRefusedContents } from '../range/refused-contents'
import { emptyCells } from '../range/cell-removal'
import type { Range } from '../range/range'
import type { FillDateUnit } from './date-steps'
import { fillCells } from './fill-core'
import { checkFillMergedAreas, type FillTarget } from './merged-area-check'

/**
 * `count` is the distance from the first row (or column) of the source to the last one of the target: 2 on a single cell fills the
 * next two, -1 the one in front. Below the size of the source, the target is what remains to be emptied; 0 is the source itself.
 * Undefined when merged areas are in the way, or the source has no room to go on.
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
  const goesOn = count < 0 || count >= length
  if (goesOn && distance >= 0 && distance < length) return undefined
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

/** The source with what was filled, or what is left of it. */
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
  /** The ctrl key: values are repeated, and make no series. */
  readonly isCopy?: boolean
  readonly dateUnit?: FillDateUnit
  /** What `getPromoteTarget` has answered. */
  readonly fill?: FillTarget | undefined
}

/** False when nothing can be filled; that cells refuse other contents is reported. */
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
    }
  })
  return true
}
