/**
 * Runs all changes that scripts make in a workbook. The user's rights are checked here, because the functions of the
 * model don't check them.
 */
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { onResetEngine } from '../../common/base/reset-engine'
import { logScript } from '../../common/scripting/script-log'
import type { CellRectangle } from '../model/cell-rectangle'
import type { ProtectionKind } from '../model/protection/sheet-protection-info'
import { isRangeOpen } from '../model/protection/sheet-protection'
import { refuseContents } from '../model/range/refused-contents'
import type { CellPosition } from '../model/sheet-selection'
import type { Worksheet } from '../model/worksheet'

/** A script that is running in a workbook. */
export interface SheetScript {
  /** User who runs the script, or undefined if unknown. */
  readonly user?: { readonly id: string; readonly name: string } | undefined
  /** Cell that the user is typing into. The script can't move it. */
  readonly typedCell?: (CellPosition & { readonly sheet: Worksheet }) | undefined
  /**
   * Functions that are called when the run ends, beginning with the last one. If `isKept` is false, the changes of the
   * run are undone afterwards.
   */
  readonly onEnd: ((isKept: boolean) => void)[]
}

let current: SheetScript | undefined
onResetEngine(() => (current = undefined))

/**
 * Runs `step` for a script, which can then change the workbook. If `script` is undefined, the workbook can only be
 * read.
 */
export function withSheetScript<Result>(script: SheetScript | undefined, step: () => Result): Result {
  const outer = current
  current = script
  try {
    return step()
  } finally {
    current = outer
  }
}

export function currentSheetScript(): SheetScript | undefined {
  return current
}

/** Writes to the console of the script why a call was refused. */
export function reportApiError(message: string): void {
  logScript(message)
}

export function reportModelError(id: ErrorId): void {
  const names: readonly (readonly [string, ErrorId])[] = Object.entries(c_oZylError.ID)
  reportApiError(names.find(([, each]) => each === id)?.[0] ?? String(id))
}

/** Thrown to end a call and undo its changes. */
class RefusedCall extends Error {}

/** Refuses the current call if the model has returned an error. Can only be called in a step of `change`. */
export function refuseOn(error: ErrorId | undefined): void {
  if (error === undefined || error === c_oZylError.ID.No) return
  reportModelError(error)
  throw new RefusedCall()
}

/**
 * Refuses the current call without a message, because the model has already reported the error. Can only be called in a
 * step of `change`.
 */
export function refuseUnless(wasDone: boolean): void {
  if (!wasDone) throw new RefusedCall()
}

/**
 * Condition for a change of cells. A `ProtectionKind` means that the sheet's protection must allow this kind of change.
 * "unlocked" means that the protection must not lock the cells. "contents" also means that nothing else, such as an
 * array formula, may prevent a change of their contents.
 */
export type ChangeNeed = ProtectionKind | 'unlocked' | 'contents'

/** Whether the user could make the change by hand without entering a password. */
export function mayChange(sheet: Worksheet, ranges: readonly CellRectangle[], needs: readonly ChangeNeed[]): boolean {
  if (ranges.length > 0 && sheet.touchesDeniedUserRange(ranges)) return false
  return needs.every(need => {
    if (need !== 'contents' && need !== 'unlocked') return !sheet.isForbidden(need)
    const keeps = (range: CellRectangle): boolean => need === 'contents' && refuseContents(sheet, range) !== undefined
    return ranges.every(range => isRangeOpen(sheet, range) && !keeps(range))
  })
}

/**
 * Runs a step that changes a sheet, and returns its result. If the user has no right to the change or the model refuses
 * it, the sheet is left unchanged and `refusal` is returned. It is also returned if the sheet was removed, or if no
 * script is running that may change the workbook.
 */
export function change<Result, Refusal>(
  sheet: Worksheet,
  ranges: readonly CellRectangle[],
  needs: readonly ChangeNeed[],
  refusal: Refusal,
  step: () => Result,
): Result | Refusal {
  if (!current || !isInWorkbook(sheet)) return refusal
  if (!mayChange(sheet, ranges, needs)) {
    reportApiError('This range is protected.')
    return refusal
  }
  try {
    return sheet.workbook.history.runAction(ActionDescription.Script, step)
  } catch (cause) {
    if (cause instanceof RefusedCall) return refusal
    throw cause
  }
}

/** Whether the sheet is still in its workbook. False after it was removed. */
export function isInWorkbook(sheet: Worksheet): boolean {
  return sheet.workbook.sheets[sheet.index] === sheet
}

/**
 * Calculates the formulas and returns the result of `read`, or null if the sheet was removed. Formulas are not
 * calculated otherwise while a script runs.
 */
export function readSheet<Result>(sheet: Worksheet, read: () => Result): Result | null {
  if (!isInWorkbook(sheet)) return null
  sheet.workbook.dependencyGraph.calculateNow()
  return read()
}
