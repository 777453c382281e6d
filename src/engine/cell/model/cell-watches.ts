/** Cells whose values the user watches, wherever he is in the workbook. */
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { CellRectangle } from './cell-rectangle'
import { ZylCH } from './history/change-kinds'
import { fromTo } from './history/undo-data'
import { transferOffset } from './structure/copied-cells'
import { registerStructureFollower, restoreOnUndo } from './structure/structure-followers'
import type { Worksheet } from './worksheet'

/** Nothing happens when the cells are watched already. */
export function addCellWatch(sheet: Worksheet, range: CellRectangle): void {
  if (!sheet.watchedCells.some(other => other.isEqual(range))) changeWatch(sheet, undefined, range)
}

export function removeCellWatch(sheet: Worksheet, range: CellRectangle): void {
  const watched = sheet.watchedCells.find(other => other.isEqual(range))
  if (watched) changeWatch(sheet, watched, undefined)
}

type Watched = CellRectangle | undefined

function changeWatch(sheet: Worksheet, from: Watched, to: Watched): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    history.addChange(ZylCH.Sheet.CellWatchChanged, sheet.id, undefined, fromTo(from, to))
    replaceWatch(sheet, from, to)
  })
}

export function replaceWatch(sheet: Worksheet, from: Watched, to: Watched): void {
  const others = sheet.watchedCells.filter(range => !from?.isEqual(range))
  setWatches(sheet, to ? [...others, to] : others)
}

function setWatches(sheet: Worksheet, ranges: readonly CellRectangle[]): void {
  sheet.watchedCells = ranges
  sheet.workbook.eventBus.trigger('changeCellWatches', sheet.index)
}

/** Puts each watch where `follow` says, or takes it away; undo puts all back that have no way back. */
function moveWatches(sheet: Worksheet, follow: (range: CellRectangle) => CellRectangle | undefined): void {
  const { watchedCells: before } = sheet
  const after = before.flatMap(range => follow(range) ?? [])
  if (after.length === before.length && after.every((range, i) => range === before[i])) return
  setWatches(sheet, after)
  if (after.length < before.length) restoreOnUndo(sheet, () => setWatches(sheet, before))
}

registerStructureFollower({
  shift(sheet, block, offset) {
    moveWatches(sheet, range => range.shift(block, offset))
  },
  move(transfer) {
    const { sheet, source, targetSheet, target } = transfer
    const offset = transferOffset(transfer)
    const arriving = sheet === targetSheet ? [] : sheet.watchedCells.filter(range => source.contains(range))
    moveWatches(sheet, range => {
      if (source.contains(range)) return sheet === targetSheet ? range.move(offset) : undefined
      return sheet === targetSheet && target.contains(range) ? undefined : range
    })
    if (sheet === targetSheet) return
    moveWatches(targetSheet, range => (target.contains(range) ? undefined : range))
    if (arriving.length === 0) return
    setWatches(targetSheet, [...targetSheet.watchedCells, ...arriving.flatMap(range => range.move(offset) ?? [])])
  },
})
