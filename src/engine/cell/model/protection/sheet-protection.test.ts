/*
 * Checks what a protected sheet forbids, which cells count as locked, how passwords unlock ranges,
 * and how ranges reserved for certain users block edits and moves. The tests set protection,
 * formats and ranges on a small sheet and then ask the sheet or the functions of the protection
 * module. The current user comes from a registered function shared by all tests, so it is reset
 * after each of them.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { computePasswordHashes } from '../../../common/base/password-hash'
import { CellFormat } from '../../format/cell-format'
import { CellRectangle } from '../cell-rectangle'
import { SheetRow } from '../lines/rows-columns'
import { registerSheetSeams } from '../sheet-seams'
import { moveBlock } from '../structure/move-block'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { HashAlgorithm } from '../../../common/base/hashes/hash-algorithms'
import { SheetProtectionInfo } from './sheet-protection-info'
import { RangeUser, UserAccessRange } from './user-access-range'
import { UserProtectedRange } from './user-protected-range'
import { isRangeLocked, isRangeUnlocked, unlockPasswordRange } from './sheet-protection'

// Without a user id, `touchesDeniedUserRange` returns false, so a user left over from one test
// could block edits in another.
afterEach(() => registerSheetSeams({ getCurrentUserId: () => undefined }))

const at = (address: string) => CellRectangle.fromA1(address)!
const openSheet = () => testWorkbook({ Data: ['1 | 2', '3 | 4'] }).sheets[0]!

test('Only a protected sheet forbids actions', () => {
  const sheet = openSheet()
  const asked = () => [sheet.isForbidden(), sheet.isForbidden('sort'), sheet.isForbidden('objects')]
  sheet.protection = new SheetProtectionInfo({ sort: true })
  expect(asked()).toEqual([false, false, false])
  sheet.protection = new SheetProtectionInfo({ sheet: true })
  // Neither flag is set, so the defaults decide: sorting is forbidden and editing objects is
  // allowed.
  expect(asked()).toEqual([true, true, false])
})

test('Cells are locked unless their own format, or that of their row or column, unlocks them', () => {
  const sheet = openSheet()
  const unlocked = new CellFormat({ locked: false })
  const unlock = (address: string) => sheet.visitEveryCell(at(address), cell => void (cell.format = unlocked))
  const areLocked = (...addresses: string[]) => addresses.map(address => isRangeLocked(sheet, at(address)))
  unlock('A1:A2')
  // For A1:A3, three places are locked by default. The existing cells A1 and A2 are unlocked and
  // each reduces the count, which leaves 1 for the blank cell A3, so the range is locked.
  expect(areLocked('A1', 'A1:A2', 'A1:A3', 'A1:B1', 'D4')).toEqual([false, false, true, true, true])
  sheet.getColumn(3).format = unlocked
  expect(areLocked('D4', 'D4:E4')).toEqual([false, true])
  // This is D6. Its own format takes precedence over the unlocked column D.
  sheet.changeCell(5, 3, cell => void (cell.format = new CellFormat({ locked: true })))
  expect(areLocked('D4:D9')).toEqual([true])
  // The whole sheet is unlocked, except for one row.
  sheet.allColumns.format = unlocked
  const row = new SheetRow(7)
  row.format = new CellFormat({ locked: true })
  sheet.rows.store(row)
  unlock('E8')
  // Row 8 is locked although all columns are unlocked, because the format of a row precedes that
  // of a column. In E7:F8 it gives two locked places. The unlocked cell E8 takes away one, and the
  // blank F8 keeps the range locked.
  expect(areLocked('E7', 'E8', 'F8', 'E7:F8', 'F8:F9', 'E1:F7')).toEqual([false, false, true, true, true, false])
})

test('A password unlocks its ranges', async () => {
  const sheet = openSheet()
  // The salt, spin count and algorithm must match those passed to `computePasswordHashes` below,
  // or no password would fit.
  const hashed = { algorithmName: HashAlgorithm['SHA-256'], saltValue: 'AAEC', spinCount: 1 }
  const [first, second] = await computePasswordHashes(
    ['first', 'second'].map(password => ({ password, salt: 'AAEC', spinCount: 1, algorithm: 'SHA-256' })),
  )
  // The first two ranges overlap in B2, which is row 1 and column 1 below. The third has no
  // password.
  const ranges = [
    new UserProtectedRange({ ranges: [at('A1:B2')], name: 'one', hashValue: first, ...hashed }),
    new UserProtectedRange({ ranges: [at('B2:C3')], name: 'two', hashValue: second, ...hashed }),
    new UserProtectedRange({ ranges: [at('E5')], name: 'open' }),
  ]
  sheet.passwordRanges = ranges
  const unlock = (password: string, row: number, column: number) =>
    unlockPasswordRange(sheet, password, { row, column })
  // An empty password is enough in E5, whose range is open, and in J10, which is in no range at
  // all.
  expect([await unlock('wrong', 1, 1), await unlock('', 4, 4), await unlock('', 9, 9)]).toEqual([false, true, true])
  expect(await unlock('second', 1, 1)).toBe(true)
  expect(ranges.map(range => isRangeUnlocked(sheet, range))).toEqual([false, true, true])
  // B2 needs no password any more because the second range contains it and is unlocked. A1 is only
  // in the first range, which is still locked.
  expect([await unlock('', 1, 1), await unlock('', 0, 0)]).toEqual([true, false])
})

test("Ranges of other users can't be changed or moved", () => {
  const sheet = openSheet()
  const { workbook } = sheet
  const { No, UserRangeDeniedError } = c_oZylError.ID
  const access = (id: string, range: string, user: string) =>
    new UserAccessRange({ id, range: at(range), users: [new RangeUser({ id: user })] })
  const mine = access('1', 'A1:A2', 'me')
  const theirs = access('2', 'D4', 'you')
  // Both ranges can be added because no current user is registered yet. As "me", adding the second
  // one would be refused.
  for (const range of [mine, theirs]) sheet.editProtectedRange(undefined, range)
  expect(sheet.touchesDeniedUserRange()).toBe(false)
  registerSheetSeams({ getCurrentUserId: () => 'me' })
  // Without ranges the whole sheet is checked, which includes D4. The last case is denied because
  // C3:E5 contains D4, even though A1 is permitted.
  expect([undefined, at('A1'), [at('A1'), at('C3:E5')]].map(ranges => sheet.touchesDeniedUserRange(ranges))).toEqual([
    true,
    false,
    true,
  ])
  const report = vi.fn()
  workbook.eventBus.handle('zyl_onError', report)
  const before = describeWorkbook(workbook)
  // The target is C3:D4, and its last cell is reserved for the other user.
  expect(moveBlock(sheet, at('A1:B2'), { row: 2, column: 2 })).toBe(UserRangeDeniedError)
  expect([report.mock.calls, describeWorkbook(workbook)]).toEqual([[[UserRangeDeniedError, 0]], before])
  // The target C3:D3 misses D4. Only a part of A1:A2 moves, so `mine` stays in place for the edits
  // below.
  expect(moveBlock(sheet, at('A1:B1'), { row: 2, column: 2 })).toBe(No)

  const wider = access('1', 'A1:B2', 'me')
  // `wider` has the same id as `mine` and replaces it. Ranges are matched by id, not by their
  // cells.
  expect([sheet.editProtectedRange(theirs, undefined), sheet.editProtectedRange(mine, wider)]).toEqual([false, wider])
  expect(sheet.editProtectedRange(wider, undefined)).toBe(true)
  expect(sheet.userAccessRanges).toEqual([theirs])
  workbook.history.undo()
  expect(sheet.userAccessRanges).toContain(wider)
})
