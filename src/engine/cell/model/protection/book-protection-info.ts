import { bool, enumeration, int32, record, string } from '../../../common/base/records/records'
import { HashAlgorithm } from '../../../common/base/hashes/hash-algorithms'

/** Protection of a workbook's sheets, windows and revisions. Revisions have a separate password. */
export class BookProtectionInfo extends record(
  {
    lockStructure: bool,
    lockWindows: bool,
    lockRevision: bool,
    revisionsAlgorithmName: enumeration(HashAlgorithm),
    revisionsHashValue: string,
    revisionsSaltValue: string,
    revisionsSpinCount: int32,
    workbookAlgorithmName: enumeration(HashAlgorithm),
    workbookHashValue: string,
    workbookSaltValue: string,
    workbookSpinCount: int32,
    /** Password hash in the old format. */
    workbookPassword: string,
  },
  'flags',
) {}
