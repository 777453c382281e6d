/** Who may change what on a sheet. */
import { RangeUser, UserAccessRange } from '../../../cell/model/protection/user-access-range'
import { UserProtectedRange } from '../../../cell/model/protection/user-protected-range'
import { SheetProtectionInfo } from '../../../cell/model/protection/sheet-protection-info'
import { rectangleText, rectangleTexts } from '../../../cell/model/rectangle-kinds'
import { propertyList, recordList, recordsOf, repeated } from '../../base/records/forms'
import { byte } from '../../base/records/records'
import { sheetRecords } from './record-kinds'
import {
  listEntry,
  protectedRangeNumbers,
  rangeUserNumbers,
  SheetRecord,
  sheetProtectionNumbers,
  userAccessRangeNumbers,
} from './record-numbers'
import { numbered } from './stored-fields'

const sheetProtection = recordList(SheetProtectionInfo, sheetProtectionNumbers)

sheetRecords.register(SheetRecord.SheetProtection, {
  write({ protection }, { stream }) {
    if (protection) sheetProtection.write(stream, protection)
  },
  read(sheet, { stream }) {
    sheet.protection = sheetProtection.read(stream).share()
  },
})

const protectedRanges = recordsOf(
  listEntry,
  propertyList(UserProtectedRange, numbered(protectedRangeNumbers, { ranges: rectangleTexts })),
)

sheetRecords.register(SheetRecord.ProtectedRanges, {
  write({ passwordRanges }, { stream }) {
    protectedRanges.write(stream, passwordRanges)
  },
  read(sheet, { stream }) {
    sheet.passwordRanges = (protectedRanges.read(stream) ?? []).map(range => range.share())
  },
})

const users = repeated(propertyList(RangeUser, rangeUserNumbers))
const userAccessRanges = recordsOf(
  listEntry,
  recordList(
    UserAccessRange,
    numbered(userAccessRangeNumbers, { range: rectangleText, users, groups: users, type: byte }),
  ),
)

sheetRecords.register(SheetRecord.UserAccessRanges, {
  write(sheet, { stream }) {
    userAccessRanges.write(stream, sheet.userAccessRanges)
  },
  read(sheet, { stream }) {
    sheet.userAccessRanges = (userAccessRanges.read(stream) ?? []).map(range => range.share())
  },
})
