/** The protection of sheets and of the workbook, as users change it. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { fromTo, type UndoDataFromTo } from '../history/undo-data'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { BookProtectionInfo } from './book-protection-info'
import type { SheetProtectionInfo } from './sheet-protection-info'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** What may be done to the list of sheets is something else now. */
    zyl_onChangeProtectWorkbook: []
    /** The same for what may be done on the sheet with this position. */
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

/** The change of each field of `BookProtectionInfo`, in their order. */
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

/** Each field that differs is a change of its own. */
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

/** `field`: its place in the record, which is made when there is none. */
export function applyBookProtection(workbook: Workbook, field: number, value: unknown): void {
  const next = workbook.protection?.copy() ?? new BookProtectionInfo()
  BookProtectionInfo.fields[field]?.set(next, value)
  workbook.protection = next.share()
  workbook.eventBus.trigger('zyl_onChangeProtectWorkbook')
}
