/** Cells whose values the user watches in a list, whichever sheet is open. */
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { hasSameItems } from '../../common/base/same-items'
import type { CellRectangle } from './cell-rectangle'
import { ZylCH } from './history/change-kinds'
import { changeList, ListChangeData } from './history/list-change'
import { transferOffset } from './structure/copied-cells'
import { registerStructureFollower, restoreOnUndo } from './structure/structure-followers'
import type { Worksheet } from './worksheet'

/** Watches the cells. Does nothing if they are already watched. */
export function addCellWatch(sheet: Worksheet, range: CellRectangle): void {
  const { length } = sheet.watchedCells
  // Only an equal range counts as a duplicate, so D1 can be watched beside D1:D4.
  if (indexOfWatch(sheet, range) < 0)
    changeWatch(sheet, new ListChangeData<CellRectangle>({ index: length, to: range }))
}

/**
 * Stops watching exactly this range; a range that merely overlaps it stays, and an unwatched one
 * records nothing.
 */
export function removeCellWatch(sheet: Worksheet, range: CellRectangle): void {
  const index = indexOfWatch(sheet, range)
  if (index >= 0) changeWatch(sheet, new ListChangeData<CellRectangle>({ index, from: range }))
}

function indexOfWatch({ watchedCells }: Worksheet, range: CellRectangle): number {
  return watchedCells.findIndex(other => other.isEqual(range))
}

/**
 * Records the change and applies it in one action, so that undo treats both as a single step.
 */
function changeWatch(sheet: Worksheet, change: ListChangeData<CellRectangle>): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    history.addChange(ZylCH.Sheet.CellWatchChanged, sheet.id, undefined, change)
    applyWatchChange(sheet, change)
  })
}

/**
 * Changes the list without recording anything in the history, which `changeWatch` does itself.
 */
export function applyWatchChange(sheet: Worksheet, change: ListChangeData<CellRectangle>): void {
  setWatches(
    sheet,
    changeList(sheet.watchedCells, change, (one, other) => one.isEqual(other)),
  )
}

/**
 * Puts a new array in place instead of editing the old one, because `moveWatches` keeps the old
 * one for undo.
 */
function setWatches(sheet: Worksheet, ranges: readonly CellRectangle[]): void {
  sheet.watchedCells = ranges
  sheet.workbook.eventBus.trigger('changeCellWatches', sheet.index)
}

/**
 * Replaces each watched range by the result of `follow`, or removes it if the result is undefined. Undo restores ranges
 * that were removed or made smaller.
 */
function moveWatches(sheet: Worksheet, follow: (range: CellRectangle) => CellRectangle | undefined): void {
  const { watchedCells: before } = sheet
  const after = before.flatMap(range => follow(range) ?? [])
  if (hasSameItems(after, before)) return
  setWatches(sheet, after)
  // The length is compared first, so index `i` pairs each range with its own predecessor. D1:D4
  // cut to D1 has height 1 instead of 4 and needs the restore.
  const hasAllCells =
    after.length === before.length &&
    after.every(({ width, height }, i) => {
      return width === before[i]!.width && height === before[i]!.height
    })
  if (!hasAllCells) restoreOnUndo(sheet, () => setWatches(sheet, before))
}

registerStructureFollower({
  shift(sheet, block, offset) {
    moveWatches(sheet, range => range.shift(block, offset))
  },
  move(transfer) {
    const { sheet, source, targetSheet, target } = transfer
    const offset = transferOffset(transfer)
    // Collected before `moveWatches` runs, since that call drops these ranges from the source
    // sheet.
    const arriving = sheet === targetSheet ? [] : sheet.watchedCells.filter(range => source.contains(range))
    moveWatches(sheet, range => {
      // Testing the source first keeps a moved range even where source and target overlap. A range
      // only partly inside the source stays where it is.
      if (source.contains(range)) return sheet === targetSheet ? range.move(offset) : undefined
      return sheet === targetSheet && target.contains(range) ? undefined : range
    })
    if (sheet === targetSheet) return
    // Watches inside the overwritten target go first, so an arriving range can't duplicate one
    // that is already listed.
    moveWatches(targetSheet, range => (target.contains(range) ? undefined : range))
    if (arriving.length === 0) return
    setWatches(targetSheet, [...targetSheet.watchedCells, ...arriving.flatMap(range => range.move(offset) ?? [])])
  },
})
