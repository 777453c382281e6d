/** Exchange of changes between the users of a workbook, based on the changes that its history records. */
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

/** A change to send, with the description of the action to which it belongs. */
interface SentChange {
  readonly bytes: Uint8Array
  readonly description: number
}

/** Returns the changes that other users don't have yet. Held-back changes come first, and are no longer held back. */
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

/**
 * Reads received changes. Each message contains one change, as bytes or as base64 text with the number of bytes in
 * front. Invalid messages are ignored.
 */
export function readIncomingChanges(workbook: Workbook, messages: readonly (Uint8Array | string)[]): ReceivedItem[] {
  return messages.flatMap(message => {
    const reader = typeof message === 'string' ? readCountedBase64([message]) : new BinaryStreamReader(message)
    const item = reader && readItem(reader)
    return item && !isDuplicateGuardedChange(workbook, item) ? [item] : []
  })
}

/**
 * Whether a received recalculation can be ignored: there are changes still to be sent, and everybody recalculates when
 * they arrive.
 */
function isDuplicateGuardedChange({ heldBackChanges }: Workbook, item: ReceivedItem): boolean {
  return item instanceof SheetChangeItem && item.kind === ZylCH.Workbook.Recalculated && heldBackChanges.length > 0
}

/** Remembers which sheet the user sees, in order to show it again after changes of other users. */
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

/** Applies changes of other users. They are not recorded, because only the user who made them can undo them. */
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
 * Applies a block of changes that were made before the workbook was opened here. `bytes` contains their number, then
 * each change with its length in front. `mayGoOn` is called before each change and can stop the loop. Returns the state
 * for the next block, or undefined after the last one.
 */
export function applyPackedChanges(
  workbook: Workbook,
  runState: UndoRunState | undefined,
  bytes: Uint8Array,
  { isLast, mayGoOn = () => true }: { readonly isLast: boolean; readonly mayGoOn?: () => boolean },
): UndoRunState | undefined {
  const reader = new BinaryStreamReader(bytes)
  const items: ReceivedItem[] = []
  for (let count = reader.available(reader.readUInt32()); count > 0 && reader.bytesLeft > 0 && mayGoOn(); count--) {
    const item = reader.readWithin(reader.readUInt32(), () => readItem(reader))
    if (item) items.push(item)
  }
  if (!runState) workbook.history.clear()
  const state = runState ?? new UndoRunState(workbook)
  applyIncomingChanges(workbook, items, state)
  if (isLast) workbook.history.clear()
  return isLast ? undefined : state
}
