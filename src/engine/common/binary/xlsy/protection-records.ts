/** Records of protected sheets and of ranges that only some users may edit. */
import { RangeUser, UserAccessRange } from '../../../cell/model/protection/user-access-range'
import { UserProtectedRange } from '../../../cell/model/protection/user-protected-range'
import { SheetProtectionInfo } from '../../../cell/model/protection/sheet-protection-info'
import { rectangleText, rectangleTexts } from '../../../cell/model/rectangle-kinds'
import { propertyList, recordList, recordsOf, repeated } from '../../base/records/forms'
import { byte, uint32 } from '../../base/records/records'
import { storedField, storedListField, sheetRecords } from './record-kinds'
import {
  listEntry,
  protectedRangeNumbers,
  rangeUserNumbers,
  SheetRecord,
  sheetProtectionNumbers,
  userAccessRangeNumbers,
} from './record-numbers'
import { numbered } from '../stored-fields'

/**
 * The second argument of `numbered` gives single properties their own form, so here `spinCount` is
 * stored as an unsigned 32-bit number.
 */
const sheetProtection = recordList(SheetProtectionInfo, numbered(sheetProtectionNumbers, { spinCount: uint32 }))

// A sheet whose `protection` is undefined writes no body, so its file gets no such record and the
// field isn't set when the file is read.
sheetRecords.register(SheetRecord.SheetProtection, storedField('protection', sheetProtection))

const protectedRanges = recordsOf(
  listEntry,
  propertyList(UserProtectedRange, numbered(protectedRangeNumbers, { spinCount: uint32, ranges: rectangleTexts })),
)

// The worksheet's field is `passwordRanges`, although record and class speak of protected ranges.
sheetRecords.register(SheetRecord.ProtectedRanges, storedListField('passwordRanges', protectedRanges))

/**
 * Users and groups share this form. Their property numbers, 3 and 4, keep the two lists apart.
 */
const users = repeated(propertyList(RangeUser, rangeUserNumbers))
const userAccessRanges = recordsOf(
  listEntry,
  recordList(
    UserAccessRange,
    numbered(userAccessRangeNumbers, { range: rectangleText, users, groups: users, type: byte }),
  ),
)

// A record that yields no list is read as an empty one, so the field is an array afterwards.
sheetRecords.register(SheetRecord.UserAccessRanges, storedListField('userAccessRanges', userAccessRanges))
