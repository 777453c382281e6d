/** The one road of all that scripts change in a workbook: the functions of the model ask nobody. */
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

/** A run of a script in a workbook. */
export interface SheetScript {
  /** Undefined without a known user. */
  readonly user?: { readonly id: string; readonly name: string } | undefined
  /** The user is typing into this cell: it stays where it is. */
  readonly typedCell?: (CellPosition & { readonly sheet: Worksheet }) | undefined
  /** Called when the run ends, the last one first. Unless it is kept, its changes are taken back afterwards. */
  readonly onEnd: ((isKept: boolean) => void)[]
}

let current: SheetScript | undefined
onResetEngine(() => (current = undefined))

/** While `step` runs, scripts can change the workbook; without a script, they can read it only. */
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

/** Says in the console of the run why a call was refused. */
export function reportApiError(message: string): void {
  logScript(message)
}

export function reportModelError(id: ErrorId): void {
  const names: readonly (readonly [string, ErrorId])[] = Object.entries(c_oZylError.ID)
  reportApiError(names.find(([, each]) => each === id)?.[0] ?? String(id))
}

/** Ends a call, and takes back what it has done. */
class RefusedCall extends Error {}

/** Inside of a change: the call is refused when the model has answered an error. */
export function refuseOn(error: ErrorId | undefined): void {
  if (error === undefined || error === c_oZylError.ID.No) return
  reportModelError(error)
  throw new RefusedCall()
}

/** The same after the model has told the error already. */
export function refuseUnless(wasDone: boolean): void {
  if (!wasDone) throw new RefusedCall()
}

/**
 * What the protection of the sheet has to allow. "unlocked": it leaves the cells open. "contents": and nothing that they belong to
 * refuses others.
 */
export type ChangeNeed = ProtectionKind | 'unlocked' | 'contents'

/** Whether the user could do it by hand, without being asked for a password. */
export function mayChange(sheet: Worksheet, ranges: readonly CellRectangle[], needs: readonly ChangeNeed[]): boolean {
  if (ranges.length > 0 && sheet.touchesDeniedUserRange(ranges)) return false
  return needs.every(need => {
    if (need !== 'contents' && need !== 'unlocked') return !sheet.isForbidden(need)
    const keeps = (range: CellRectangle): boolean => need === 'contents' && refuseContents(sheet, range) !== undefined
    return ranges.every(range => isRangeOpen(sheet, range) && !keeps(range))
  })
}

/** Answers `refusal`, and leaves the sheet as it was, when the user has no right to it or the model refuses it. */
export function change<Result, Refusal>(
  sheet: Worksheet,
  ranges: readonly CellRectangle[],
  needs: readonly ChangeNeed[],
  refusal: Refusal,
  step: () => Result,
): Result | Refusal {
  if (!current || !isStanding(sheet)) return refusal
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

/** False for a sheet that was removed. */
export function isStanding(sheet: Worksheet): boolean {
  return sheet.workbook.sheets[sheet.index] === sheet
}

/** What the sheet shows now: inside of a run, nobody else calculates its formulas. Null when the sheet is gone. */
export function readSheet<Result>(sheet: Worksheet, read: () => Result): Result | null {
  if (!isStanding(sheet)) return null
  sheet.workbook.dependencyGraph.calculateNow()
  return read()
}
