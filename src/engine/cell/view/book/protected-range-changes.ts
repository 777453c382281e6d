/** Adds, changes and removes ranges that only some users may edit. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { UserAccessRange } from '../../model/protection/user-access-range'
import { editProtectedRange } from '../../model/protection/sheet-protection'
import type { BookView } from './book-view'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    zyl_onRefreshUserProtectedRangesList: []
  }
}

export interface PlacedAccessRange {
  readonly sheetId: string
  readonly record: Readonly<UserAccessRange>
}

/**
 * Replaces the range `from` with `to`, which may be on another sheet. Without `from`, the range is added; without `to`,
 * it is removed.
 */
export function changeProtectedRange(
  view: BookView,
  from: PlacedAccessRange | undefined,
  to: PlacedAccessRange | undefined,
): void {
  const { editor, workbook, coEditing } = view
  if (coEditing.isGloballyLocked || !editor.permits('edit')) return
  const ranges = [from, to].filter(range => range !== undefined)
  const sheetOf = (range: PlacedAccessRange | undefined) => range && workbook.sheetsById.get(range.sheetId)
  const [fromSheet, toSheet] = [sheetOf(from), sheetOf(to)]
  // An unknown sheet stops the whole change, so a range is not removed from one sheet when its
  // target sheet does not exist.
  if (ranges.length === 0 || ranges.some(range => !sheetOf(range))) return
  // The old and the new place are both checked.
  if (ranges.some(range => isDenied(view, range))) return editor.reportError(c_oZylError.ID.UserRangeDeniedError)
  // Each range gives a lock for its record, or for the sheet id alone if the record has no id, and
  // another for its cells if it has any. Moving a range with id and cells to another sheet
  // therefore asks for four locks.
  const locks = ranges.flatMap(({ sheetId, record }) => [
    { sheetId, ...(record.id === undefined ? {} : { objectId: record.id }) },
    ...(record.range ? [{ sheetId, range: record.range }] : []),
  ])
  coEditing.lock(locks, isGranted => {
    if (!isGranted) return
    workbook.history.runAction(ActionDescription.Unnamed, () => {
      // On one sheet a single call gets both records. Otherwise the old one is removed and the new
      // one added, within one action; when only one of them is given, the other step is skipped.
      if (fromSheet && fromSheet === toSheet) {
        editProtectedRange(fromSheet, from?.record, to?.record)
        return
      }
      if (fromSheet) editProtectedRange(fromSheet, from?.record, undefined)
      if (toSheet) editProtectedRange(toSheet, undefined, to?.record)
    })
    refreshList(view)
  })
}

export function deleteProtectedRanges(view: BookView, ranges: readonly PlacedAccessRange[]): void {
  const { editor, workbook, coEditing } = view
  if (coEditing.isGloballyLocked || !editor.permits('edit') || ranges.length === 0) return
  // A single denied range stops the deletion of all of them.
  if (ranges.some(range => isDenied(view, range))) return editor.reportError(c_oZylError.ID.UserRangeDeniedError)
  // Deleting locks the records but not their cells, unlike a change.
  coEditing.lock(
    ranges.map(({ sheetId, record }) => ({ sheetId, objectId: record.id ?? '' })),
    isGranted => {
      if (!isGranted) return editor.reportError(c_oZylError.ID.LockRefusedError)
      workbook.history.runAction(ActionDescription.Unnamed, () => {
        for (const { sheetId, record } of ranges) {
          // Sheets are looked up after the lock is granted. A range whose sheet is not found is
          // skipped, and the others are still removed.
          const sheet = workbook.sheetsById.get(sheetId)
          if (sheet) editProtectedRange(sheet, record, undefined)
        }
      })
      refreshList(view)
    },
  )
}

/** Whether the range contains cells that only other users may edit. */
function isDenied({ workbook }: BookView, { sheetId, record: { range } }: PlacedAccessRange): boolean {
  // A record without cells, or on an unknown sheet, is not denied.
  return range !== undefined && (workbook.sheetsById.get(sheetId)?.touchesDeniedUserRange(range) ?? false)
}

function refreshList({ editor, coEditing }: BookView): void {
  if (!coEditing.isFastMode) editor.raise('zyl_onRefreshUserProtectedRangesList')
}
