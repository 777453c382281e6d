/**
 * Changes ranges that are unlocked by a password or can only be edited by certain users, and moves them with their
 * cells.
 */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellOffset, CellRectangle } from '../cell-rectangle'
import { areRangesEqual, boundsOf, shiftRanges, type RangeList } from '../conditional/range-list'
import { arrivingRanges, transferredRanges } from '../conditional/rule-followers'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { changeList, ListChangeData } from '../history/list-change'
import { fromTo, type UndoDataFromTo } from '../history/undo-data'
import { registerStructureFollower, type BlockTransfer } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { applyUserRangeChange, isForbidden } from './sheet-protection'
import type { UserAccessRange } from './user-access-range'
import { UserProtectedRange } from './user-protected-range'

type PasswordRange = Readonly<UserProtectedRange>
type AccessRange = Readonly<UserAccessRange>

const { ProtectedRange } = ZylCH

/**
 * Kind of change for each setting of a range with a password. The data of these changes contain the index of the range
 * in `passwordRanges`.
 */
export const passwordRangeChanges: ReadonlyMap<string, ChangeKind<UndoDataFromTo>> = new Map<
  string,
  ChangeKind<UndoDataFromTo>
>([
  ['name', ProtectedRange.NameChanged],
  ['algorithmName', ProtectedRange.AlgorithmNameChanged],
  ['hashValue', ProtectedRange.HashValueChanged],
  ['saltValue', ProtectedRange.SaltValueChanged],
  ['spinCount', ProtectedRange.SpinCountChanged],
  ['ranges', ProtectedRange.RangesChanged],
])

/** Gives a range the settings of another one. Each different field is recorded as a separate change. */
export function setPasswordRange(sheet: Worksheet, range: PasswordRange, other: PasswordRange): void {
  const { history } = sheet.workbook
  const index = sheet.passwordRanges.indexOf(range)
  if (index < 0) return
  history.runAction(ActionDescription.Unnamed, () => {
    for (const [name, kind] of passwordRangeChanges) {
      const field = UserProtectedRange.fields.find(one => one.name === name)
      const [from, to] = [field?.get(range), field?.get(other)]
      const isKept = name === 'ranges' && (!range.ranges || !other.ranges || areRangesEqual(range.ranges, other.ranges))
      if (from === to || isKept) continue
      history.addChange(kind, sheet.id, undefined, fromTo(from, to, String(index)))
      applyPasswordRangeField(sheet, index, name, to)
    }
  })
}

export function applyPasswordRangeField(sheet: Worksheet, index: number, name: string, value: unknown): void {
  const next = sheet.passwordRanges[index]?.copy()
  if (!next) return
  UserProtectedRange.fields.find(field => field.name === name)?.set(next, value)
  sheet.passwordRanges = sheet.passwordRanges.with(index, next.share())
}

export function addPasswordRange(sheet: Worksheet, range: PasswordRange): void {
  replacePasswordRange(sheet, sheet.passwordRanges.length, undefined, range.copy().share())
}

function replacePasswordRange(
  sheet: Worksheet,
  index: number,
  from: PasswordRange | undefined,
  to: PasswordRange | undefined,
): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const change = new ListChangeData<PasswordRange>({ index, from, to })
    history.addChange(ProtectedRange.RangeReplaced, sheet.id, undefined, change)
    applyPasswordRange(sheet, change)
  })
}

export function applyPasswordRange(sheet: Worksheet, change: ListChangeData<PasswordRange>): void {
  sheet.passwordRanges = changeList(sheet.passwordRanges, change, (one, other) => one.isEqual(other))
}

/**
 * Replaces the cells of each range with a password by the result of `follow`. Ranges without any cells left are
 * removed.
 */
function followPasswordRanges(sheet: Worksheet, follow: (ranges: RangeList) => RangeList): void {
  for (const range of sheet.passwordRanges) {
    const { ranges: before = [] } = range
    const ranges = follow(before)
    if (ranges === before) continue
    const next = ranges.length > 0 ? Object.assign(range.copy(), { ranges }).share() : undefined
    replacePasswordRange(sheet, sheet.passwordRanges.indexOf(range), range, next)
  }
}

function transferPasswordRanges(transfer: BlockTransfer, isCopy: boolean): void {
  const { sheet, targetSheet } = transfer
  // On a protected sheet, the ranges that can be edited must not change.
  if (isForbidden(targetSheet)) return
  const arriving = sheet === targetSheet ? [] : sheet.passwordRanges
  for (const on of new Set(isCopy ? [targetSheet] : [sheet, targetSheet])) {
    followPasswordRanges(on, ranges => transferredRanges(ranges, transfer, on, isCopy))
  }
  for (const range of arriving) {
    const ranges = arrivingRanges(range.ranges ?? [], transfer)
    if (ranges.length > 0) addPasswordRange(targetSheet, Object.assign(range.copy(), { ranges }))
  }
}

/**
 * Updates the ranges that are reserved for certain users, after cells were inserted or deleted. Each consists of a
 * single rectangle, so it grows if only a part of its cells moves.
 */
function shiftAccessRanges(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void {
  for (const access of sheet.userAccessRanges) {
    const pieces = access.range ? shiftRanges([access.range], block, offset) : []
    const range = pieces.length > 0 ? boundsOf(pieces) : undefined
    if (range !== access.range) replaceAccessRange(sheet, access, range)
  }
}

/** Moves ranges that are reserved for certain users if all their cells are moved. Other ranges stay. */
function moveAccessRanges(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet } = transfer
  for (const access of sheet.userAccessRanges) {
    if (!access.range || !source.contains(access.range)) continue
    replaceAccessRange(sheet, access, arrivingRanges([access.range], transfer)[0], targetSheet)
  }
}

/**
 * Changes the cells of a range, or removes it if `range` is undefined. Permissions aren't checked, because the range
 * only follows its cells.
 */
function replaceAccessRange(
  sheet: Worksheet,
  from: AccessRange,
  range: CellRectangle | undefined,
  targetSheet = sheet,
): void {
  const to = range && Object.assign(from.copy(), { range }).share()
  const record = (on: Worksheet, change: ListChangeData<AccessRange>): void => {
    on.workbook.history.addChange(ZylCH.Sheet.UserRangeChanged, on.id, undefined, change)
    applyUserRangeChange(on, change)
  }
  const index = sheet.userAccessRanges.indexOf(from)
  record(sheet, new ListChangeData<AccessRange>({ index, from, to: sheet === targetSheet ? to : undefined }))
  if (sheet === targetSheet) return
  record(targetSheet, new ListChangeData<AccessRange>({ index: targetSheet.userAccessRanges.length, to }))
}

registerStructureFollower({
  hasRecords: true,
  shift(sheet, block, offset) {
    followPasswordRanges(sheet, ranges => shiftRanges(ranges, block, offset))
    shiftAccessRanges(sheet, block, offset)
  },
  move(transfer) {
    transferPasswordRanges(transfer, false)
    moveAccessRanges(transfer)
  },
  copy(transfer) {
    if (!transfer.copiesAppearanceOnly) transferPasswordRanges(transfer, true)
  },
})
