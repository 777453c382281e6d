/** How the changes of a workbook's history are taken back and made again. */
import { HistoryItem } from '../../../common/base/history/history-point'
import { StreamOnlyChange } from '../../../common/base/history/stream-only-changes'
import type { Workbook } from '../workbook'
import type { WorkbookItem } from './change-item'
import type { PointSelection } from './sheet-history-point'
import { rulesOf } from './undo-handlers'

/** The way in which changes are replayed. */
export type Replay = 'undo' | 'redo'

/** Undo takes the items back from the last to the first, redo makes them again in their order. */
export function replayItems(workbook: Workbook, items: readonly WorkbookItem[], way: Replay): void {
  const { length } = items
  for (let i = 0; i < length; i++) replayItem(workbook, items[way === 'undo' ? length - 1 - i : i]!, way)
}

export function replayItem(workbook: Workbook, item: WorkbookItem, way: Replay): void {
  if (item instanceof HistoryItem) {
    if (!(item.change instanceof StreamOnlyChange)) item.change[way]()
    return
  }
  const { kind, sheetId, data } = item
  const rules = rulesOf(kind)
  const isUndo = way === 'undo'
  if (rules.onlyOnUndo && !isUndo) return
  if (sheetId === undefined) {
    rules.apply({ workbook, isUndo }, data)
  } else {
    const sheet = workbook.sheetsById.get(sheetId)
    if (sheet) rules.apply({ workbook, sheet, isUndo }, data)
  }
}

/** Shows where something was undone or redone. A sheet that is hidden or gone by now is not shown. */
export function showPlace(workbook: Workbook, sheetId: string | undefined, selected: PointSelection | undefined): void {
  const sheet = sheetId === undefined ? workbook.activeSheet : workbook.sheetsById.get(sheetId)
  if (!sheet || sheet.isHidden) return
  if (sheet !== workbook.activeSheet) workbook.showSheet(sheet)
  if (selected && (selected.sheetId ?? sheet.id) === sheet.id) Object.assign(sheet.selection, selected.selection)
}
