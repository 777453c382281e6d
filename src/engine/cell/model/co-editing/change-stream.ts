/** What users of one workbook send each other: the changes that its history has recorded. */
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { loadBeforeUnsent, type ChangeLoader } from '../../../common/base/co-editing/load-changes'
import { readCountedBase64 } from '../../../common/base/counted-base64'
import { HistoryItem } from '../../../common/base/history/history-point'
import {
  changedRanges,
  moveItem,
  readItem,
  ReceivedObjectChange,
  SheetChangeItem,
  writeItem,
  type ReceivedItem,
} from '../history/change-item'
import { ZylCH } from '../history/change-kinds'
import { replayItem } from '../history/undo-run'
import type { Workbook } from '../workbook'

/** A change to send, and the description of the action that it belongs to. */
interface SentChange {
  readonly bytes: Uint8Array
  readonly description: number
}

/** The changes that the others don't have yet. Those that were held back go first. */
export function collectChangesToSend(workbook: Workbook): readonly SentChange[] {
  const { history, coEditOffsets } = workbook
  const { stream } = history
  const changes = [...workbook.heldBackChanges, ...history.unsentPoints].flatMap(({ items, description }) =>
    items.flatMap(item => {
      if (item instanceof SheetChangeItem && !item.isLocalOnly && moveItem(item, coEditOffsets.toShared)) {
        writeItem(stream, item)
      }
      const { spanStart, spanLength } = item
      return spanLength > 0 ? [{ bytes: stream.data.slice(spanStart, spanStart + spanLength), description }] : []
    }),
  )
  if (changes.length > 0) {
    workbook.heldBackChanges = []
    for (const { autoFilters } of workbook.sheets) autoFilters.forgetShifts()
    workbook.sentSnapshot = workbook.snapshot
  }
  return changes
}

/** Messages are the bytes of one change each, or these as counted base64. What is no change is left out. */
export function readIncomingChanges(workbook: Workbook, messages: readonly (Uint8Array | string)[]): ReceivedItem[] {
  return messages.flatMap(message => {
    const reader = typeof message === 'string' ? readCountedBase64([message]) : new BinaryStreamReader(message)
    const item = reader && readItem(reader)
    return item && !isDuplicateGuardedChange(workbook, item) ? [item] : []
  })
}

/** Own changes are still to be sent, and everybody calculates when they arrive. */
function isDuplicateGuardedChange({ heldBackChanges }: Workbook, item: ReceivedItem): boolean {
  return item instanceof SheetChangeItem && item.kind === ZylCH.Workbook.Recalculated && heldBackChanges.length > 0
}

/** The sheet that the user looks at. It stays, or comes back, whatever others do to the sheets. */
class UndoRunState {
  readonly sheetId: string | undefined

  constructor({ activeSheet }: Workbook) {
    this.sheetId = activeSheet?.id
  }

  showSheet(workbook: Workbook): void {
    const sheet = this.sheetId === undefined ? undefined : workbook.sheetsById.get(this.sheetId)
    if (sheet && !sheet.isHidden && sheet !== workbook.activeSheet) workbook.showSheet(sheet)
  }
}

/** Makes changes that others have made. They are not recorded: who made them takes them back. */
export function applyIncomingChanges(
  workbook: Workbook,
  items: readonly ReceivedItem[],
  runState = new UndoRunState(workbook),
): void {
  const { history } = workbook
  const unsent = history.unsentPoints.flatMap(point => point.items).filter(item => item instanceof HistoryItem)
  const load = (loader: ChangeLoader): void => {
    for (const item of items) {
      if (item instanceof ReceivedObjectChange) {
        loader.load(item.reader)
        continue
      }
      loader.attempt(() => {
        moveItem(item, workbook.coEditOffsets.toLocal)
        replayItem(workbook, item, 'redo')
        return true
      })
    }
  }
  history.applyChanges(() => {
    loadBeforeUnsent(unsent, item => writeItem(history.stream, item), load)
    runState.showSheet(workbook)
    for (const item of items) {
      if (item instanceof SheetChangeItem && item.sheetId !== undefined) {
        workbook.eventBus.trigger('cleanCellCache', item.sheetId, changedRanges(item), true)
      }
    }
  })
}

/**
 * Applies a block of changes that were made before the workbook was opened here: their count, and each behind its length.
 * Answers the state for the next block, undefined after the last one. `mayGoOn` is asked before each change.
 */
export function applyPackedChanges(
  workbook: Workbook,
  runState: UndoRunState | undefined,
  bytes: Uint8Array,
  { isLast, mayGoOn = () => true }: { readonly isLast: boolean; readonly mayGoOn?: () => boolean },
): UndoRunState | undefined {
  const reader = new BinaryStreamReader(bytes)
  const items: ReceivedItem[] = []
  for (let count = reader.available(reader.readUInt32()); count > 0 && reader.left > 0 && mayGoOn(); count--) {
    const item = reader.readWithin(reader.readUInt32(), () => readItem(reader))
    if (item) items.push(item)
  }
  if (!runState) workbook.history.clear()
  const state = runState ?? new UndoRunState(workbook)
  applyIncomingChanges(workbook, items, state)
  if (isLast) workbook.history.clear()
  return isLast ? undefined : state
}
