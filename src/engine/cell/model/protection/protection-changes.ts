/** Changes the protection of sheets and of the workbook. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { fromTo, type UndoDataFromTo } from '../history/undo-data'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { BookProtectionInfo } from './book-protection-info'
import type { SheetProtectionInfo } from './sheet-protection-info'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Sent when the protection of the workbook has changed. */
    zyl_onChangeProtectWorkbook: []
    /** Sent when the protection of a sheet has changed. `position` is the index of the sheet. */
    zyl_onChangeProtectWorksheet: [position: number]
  }
}

type SheetProtection = Readonly<SheetProtectionInfo> | undefined

export function setSheetProtection(sheet: Worksheet, protection: SheetProtection): void {
  const { history } = sheet.workbook
  const { protection: before } = sheet
  if (before === protection || (before && protection?.isEqual(before))) return
  history.runAction(ActionDescription.Unnamed, () => {
    const next = protection?.copy().share()
    history.addChange(ZylCH.SheetProtection.ProtectionChanged, sheet.id, undefined, fromTo(before, next))
    applySheetProtection(sheet, next)
  })
}

export function applySheetProtection(sheet: Worksheet, protection: SheetProtection): void {
  sheet.protection = protection
  sheet.workbook.eventBus.trigger('zyl_onChangeProtectWorksheet', sheet.index)
}

const { BookProtection } = ZylCH

/** Kind of change for each field of `BookProtectionInfo`, in the same order. */
export const bookProtectionChanges: readonly ChangeKind<UndoDataFromTo>[] = [
  BookProtection.LockStructureChanged,
  BookProtection.LockWindowsChanged,
  BookProtection.LockRevisionChanged,
  BookProtection.RevisionsAlgorithmNameChanged,
  BookProtection.RevisionsHashValueChanged,
  BookProtection.RevisionsSaltValueChanged,
  BookProtection.RevisionsSpinCountChanged,
  BookProtection.WorkbookAlgorithmNameChanged,
  BookProtection.WorkbookHashValueChanged,
  BookProtection.WorkbookSaltValueChanged,
  BookProtection.WorkbookSpinCountChanged,
  BookProtection.WorkbookPasswordChanged,
]

/** Changes the protection of the workbook. Each different field is recorded as a separate change. */
export function setBookProtection(workbook: Workbook, protection: Readonly<BookProtectionInfo>): void {
  const { history } = workbook
  history.runAction(ActionDescription.Unnamed, () => {
    BookProtectionInfo.fields.forEach(({ get }, i) => {
      const from = workbook.protection && get(workbook.protection)
      const to = get(protection)
      if (from === to) return
      history.addChange(bookProtectionChanges[i]!, undefined, undefined, fromTo(from, to))
      applyBookProtection(workbook, i, to)
    })
  })
}

/**
 * Sets one field of the workbook protection, which is created if necessary. `field` is the index of the field in
 * `BookProtectionInfo`.
 */
export function applyBookProtection(workbook: Workbook, field: number, value: unknown): void {
  const next = workbook.protection?.copy() ?? new BookProtectionInfo()
  BookProtectionInfo.fields[field]?.set(next, value)
  workbook.protection = next.share()
  workbook.eventBus.trigger('zyl_onChangeProtectWorkbook')
}
