/** Checks what is allowed on a protected sheet, and which cells can only be edited by certain users. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { passwordMatches } from '../../../common/base/password-hash'
import { CellFormat } from '../../format/cell-format'
import { isLockedFormat } from '../../format/style-cache'
import type { CellRectangle } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { changeList, ListChangeData } from '../history/list-change'
import { sheetSeams } from '../sheet-seams'
import type { Worksheet } from '../worksheet'
import { hashAlgorithmName } from '../../../common/base/hashes/hash-algorithms'
import type { ProtectionKind } from './sheet-protection-info'
import { UserAccessRange } from './user-access-range'
import type { UserProtectedRange } from './user-protected-range'

/** Whether the protection of the sheet forbids an action. Without `kind`, returns whether the sheet is protected. */
export function isForbidden({ protection }: Worksheet, kind?: ProtectionKind): boolean {
  if (!protection?.sheet) return false
  return kind === undefined || protection.forbids(kind)
}

// Locked cells

/** Whether the range contains a cell that can't be changed while the sheet is protected. */
export function isRangeLocked(sheet: Worksheet, range: CellRectangle): boolean {
  let lockedBlanks = countLockedPlaces(sheet, range)
  const hasLockedCell = sheet.visitExistingByColumn(range, ({ row, column, format }) => {
    if (isLockedFormat(format)) return true
    if (isLockedFormat(sheet.getRowFormat(row) ?? sheet.getColumnFormat(column))) lockedBlanks--
    return undefined
  })
  return hasLockedCell ?? lockedBlanks > 0
}

/**
 * Returns how many cells would be locked if all were blank. Blank cells have the format of their row or, if it has
 * none, of their column.
 */
function countLockedPlaces(sheet: Worksheet, { r1, c1, r2, c2, width, height }: CellRectangle): number {
  let lockedColumns = 0
  for (let column = c1; column <= c2; column++) if (isLockedFormat(sheet.getColumnFormat(column))) lockedColumns++
  let count = height * lockedColumns
  for (let row = r1; row <= (sheet.allRows.format ? r2 : Math.min(r2, sheet.rows.lastRow)); row++) {
    const format = sheet.getRowFormat(row)
    if (format) count += (isLockedFormat(format) ? width : 0) - lockedColumns
  }
  return count
}

/**
 * Returns the format that a cell, row or column gets if `next` is applied to it. On a protected sheet, its properties
 * "locked" and "hidden" don't change.
 */
export function formatAsProtected(
  sheet: Worksheet,
  present: Readonly<CellFormat> | undefined,
  next: CellFormat | undefined,
): CellFormat | undefined {
  const { locked, hidden } = present ?? {}
  if (!sheet.isForbidden() || (next?.locked === locked && next?.hidden === hidden)) return next
  const format = Object.assign(next?.copy() ?? new CellFormat(), { locked, hidden })
  return format.isEmpty() ? undefined : format.share()
}

// Ranges with passwords

export function passwordRangesAt(sheet: Worksheet, row: number, column: number): Readonly<UserProtectedRange>[] {
  return sheet.passwordRanges.filter(({ ranges = [] }) => ranges.some(range => range.containsCell(row, column)))
}

/**
 * Whether the range has no password or was unlocked. It stays unlocked until the workbook is closed or the password
 * changes.
 */
export function isRangeUnlocked(sheet: Worksheet, range: Readonly<UserProtectedRange>): boolean {
  return !range.hasPassword() || sheet.unlockedPasswords.has(range.hashValue ?? '')
}

/**
 * Unlocks a range that contains the cell and has this password. Returns false if the cell is only in ranges that are
 * still locked. The password is neither stored nor logged.
 */
export async function unlockPasswordRange(
  sheet: Worksheet,
  password: string,
  { row, column }: { readonly row: number; readonly column: number },
): Promise<boolean> {
  const ranges = passwordRangesAt(sheet, row, column)
  if (ranges.length === 0 || ranges.some(range => isRangeUnlocked(sheet, range))) return true
  for (const { algorithmName = -1, hashValue, saltValue: salt = '', spinCount = 0 } of ranges) {
    const algorithm = hashAlgorithmName(algorithmName)
    if (!algorithm || !hashValue) continue
    if (await passwordMatches({ password, salt, spinCount, algorithm }, hashValue)) {
      sheet.unlockedPasswords.add(hashValue)
      return true
    }
  }
  return false
}

/** Whether any cells can be selected. If not, nothing can be typed on the sheet and there is no active cell. */
export function maySelectCells(sheet: Worksheet): boolean {
  return !sheet.isForbidden('selectLockedCells') || !sheet.isForbidden('selectUnlockedCells')
}

/** Whether the contents of the cells can be changed without entering a password first. */
export function isRangeOpen(sheet: Worksheet, range: CellRectangle): boolean {
  if (!sheet.isForbidden()) return true
  if (!maySelectCells(sheet)) return false
  if (!isRangeLocked(sheet, range)) return true
  return sheet.passwordRanges.some(each => {
    return isRangeUnlocked(sheet, each) && each.ranges?.some(cells => cells.contains(range)) === true
  })
}

// Ranges of certain users

interface AccessQuestion {
  /** Id of the user. By default, it is the current user. */
  readonly userId?: string | undefined
  /** Whether ranges also count if the user may edit them. */
  readonly ignoresUsers?: boolean
}

/**
 * Whether `ranges` contain cells that the user isn't allowed to edit because they are reserved for others. Without
 * `ranges`, all cells of the sheet are checked.
 */
export function touchesDeniedUserRange(
  sheet: Worksheet,
  ranges?: CellRectangle | readonly CellRectangle[],
  { userId = sheetSeams.getCurrentUserId(), ignoresUsers = false }: AccessQuestion = {},
): boolean {
  if (sheet.userAccessRanges.length === 0 || userId === undefined) return false
  const rectangles = ranges && [ranges].flat()
  return sheet.userAccessRanges.some(access => {
    const { range } = access
    const isMet = !rectangles || (range !== undefined && rectangles.some(other => range.intersects(other)))
    return isMet && (ignoresUsers || !access.hasUser(userId))
  })
}

type AccessRange = Readonly<UserAccessRange> | undefined

/**
 * Replaces the range `from` by `to`. Either can be undefined, to add or remove a range. Returns the new range, true if
 * a range was only removed, and false if the user isn't allowed to do this.
 */
export function editProtectedRange(
  sheet: Worksheet,
  from: AccessRange,
  to: AccessRange,
): Readonly<UserAccessRange> | boolean {
  const touched = [from?.range, to?.range].filter(range => range !== undefined)
  if (touched.length > 0 && touchesDeniedUserRange(sheet, touched)) return false
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const union = touched.reduce<CellRectangle | undefined>((all, range) => all?.union(range) ?? range, undefined)
    const index = sheet.userAccessRanges.findIndex(({ id }) => id === from?.id)
    const change = new ListChangeData<Readonly<UserAccessRange>>({ index: index < 0 ? undefined : index, from, to })
    history.addChange(ZylCH.Sheet.UserRangeChanged, sheet.id, union, change)
    applyUserRangeChange(sheet, change)
  })
  return to ?? true
}

export function applyUserRangeChange(sheet: Worksheet, change: ListChangeData<Readonly<UserAccessRange>>): void {
  sheet.userAccessRanges = changeList(sheet.userAccessRanges, change, (one, other) => one.id === other.id)
}
