import { bool, record, string } from '../../../common/base/records/records'
import { passwordHash } from '../../../common/base/hashes/hash-algorithms'

/** User who has reserved the file, and whether it should be opened in read-only mode. */
export class FileSharingInfo extends record(
  {
    ...passwordHash,
    /** Password hash in the old format. */
    password: string,
    userName: string,
    readOnly: bool,
  },
  'flags',
) {}
