import { bool, enumeration, int32, record, string } from '../../../common/base/records/records'
import { HashAlgorithm } from '../../../common/base/hashes/hash-algorithms'

/** The protection of a workbook's sheets, windows and revisions, each with a password of its own. */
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
    /** The hash of a password in the old form. */
    workbookPassword: string,
  },
  'flags',
) {}
