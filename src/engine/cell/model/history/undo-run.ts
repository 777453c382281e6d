/** Undoes and repeats recorded changes of a workbook. */
import { HistoryItem } from '../../../common/base/history/history-point'
import { StreamOnlyChange } from '../../../common/base/history/stream-only-changes'
import type { Workbook } from '../workbook'
import type { WorkbookItem } from './change-item'
import type { PointSelection } from './sheet-history-point'
import { rulesOf } from './undo-handlers'

/** Direction in which changes are replayed. */
export type Replay = 'undo' | 'redo'

/** Replays several changes. Undo starts with the last one, redo with the first. */
export function replayItems(workbook: Workbook, items: readonly WorkbookItem[], direction: Replay): void {
  const { length } = items
  for (let i = 0; i < length; i++) replayItem(workbook, items[direction === 'undo' ? length - 1 - i : i]!, direction)
}

export function replayItem(workbook: Workbook, item: WorkbookItem, direction: Replay): void {
  if (item instanceof HistoryItem) {
    if (!(item.change instanceof StreamOnlyChange)) item.change[direction]()
    return
  }
  const { kind, sheetId, data } = item
  const rules = rulesOf(kind)
  const isUndo = direction === 'undo'
  if (rules.onlyOnUndo && !isUndo) return
  if (sheetId === undefined) {
    rules.apply({ workbook, isUndo }, data)
  } else {
    const sheet = workbook.sheetsById.get(sheetId)
    if (sheet) rules.apply({ workbook, sheet, isUndo }, data)
  }
}

/**
 * Shows the sheet and the selection of an undone or repeated action. Does nothing if the sheet is hidden or deleted.
 */
export function showPlace(workbook: Workbook, sheetId: string | undefined, selected: PointSelection | undefined): void {
  const sheet = sheetId === undefined ? workbook.activeSheet : workbook.sheetsById.get(sheetId)
  if (!sheet || sheet.isHidden) return
  if (sheet !== workbook.activeSheet) workbook.showSheet(sheet)
  if (selected && (selected.sheetId ?? sheet.id) === sheet.id) Object.assign(sheet.selection, selected.selection)
}
