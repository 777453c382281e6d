/** What the user may do on a protected sheet, and which cells only some users may edit. */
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

/** Whether the sheet's protection forbids this; without a kind, whether the sheet is protected. */
export function isForbidden({ protection }: Worksheet, kind?: ProtectionKind): boolean {
  if (!protection?.sheet) return false
  return kind === undefined || protection.forbids(kind)
}

// Locked cells

/** Whether some cell of the range cannot be changed while the sheet is protected. */
export function isRangeLocked(sheet: Worksheet, range: CellRectangle): boolean {
  let lockedBlanks = countLockedPlaces(sheet, range)
  const hasLockedCell = sheet.visitExistingByColumn(range, ({ row, column, format }) => {
    if (isLockedFormat(format)) return true
    if (isLockedFormat(sheet.getRowFormat(row) ?? sheet.getColumnFormat(column))) lockedBlanks--
    return undefined
  })
  return hasLockedCell ?? lockedBlanks > 0
}

/** How many cells would be locked if all were blank: the row decides, and where it has no format the column. */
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
 * What a cell or a line gets when something brings along another format: on a protected sheet it stays as locked and as hidden as it
 * is.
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

/** Until the workbook is closed; it holds as long as the range keeps its password. */
export function isRangeUnlocked(sheet: Worksheet, range: Readonly<UserProtectedRange>): boolean {
  return !range.hasPassword() || sheet.unlockedPasswords.has(range.hashValue ?? '')
}

/**
 * Unlocks the range with a password that has the cell. Answers whether the cell may be edited as far as such ranges go. The
 * password is neither kept nor logged.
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

/** False on a sheet where nobody can type anything: there is no active cell. */
export function maySelectCells(sheet: Worksheet): boolean {
  return !sheet.isForbidden('selectLockedCells') || !sheet.isForbidden('selectUnlockedCells')
}

/** Whether other contents can come into the cells without a question for a password. */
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
  /** The current user without it. */
  readonly userId?: string | undefined
  /** Whoever may edit a range: it counts all the same. */
  readonly ignoresUsers?: boolean
}

/** Whether cells of the ranges, or any of the sheet, belong to users of whom this one is none. */
export function touchesDeniedUserRange(
  sheet: Worksheet,
  ranges?: CellRectangle | readonly CellRectangle[],
  { userId = sheetSeams.getCurrentUserId(), ignoresUsers = false }: AccessQuestion = {},
): boolean {
  if (sheet.userAccessRanges.length === 0 || userId === undefined) return false
  const asked = ranges && [ranges].flat()
  return sheet.userAccessRanges.some(access => {
    const { range } = access
    const isMet = !asked || (range !== undefined && asked.some(other => range.intersects(other)))
    return isMet && (ignoresUsers || !access.hasUser(userId))
  })
}

type AccessRange = Readonly<UserAccessRange> | undefined

/**
 * Puts the new range in place of the old one; either can be missing. Answers the range as it stands on the sheet, true when one
 * was only removed, and false when the user may not do it.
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
    const place = sheet.userAccessRanges.findIndex(({ id }) => id === from?.id)
    const change = new ListChangeData<Readonly<UserAccessRange>>({ place: place < 0 ? undefined : place, from, to })
    history.addChange(ZylCH.Sheet.UserRangeChanged, sheet.id, union, change)
    applyUserRangeChange(sheet, change)
  })
  return to ?? true
}

export function applyUserRangeChange(sheet: Worksheet, change: ListChangeData<Readonly<UserAccessRange>>): void {
  sheet.userAccessRanges = changeList(sheet.userAccessRanges, change, (one, other) => one.id === other.id)
}
