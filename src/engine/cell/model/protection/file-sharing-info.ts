import { bool, record, string } from '../../../common/base/records/records'
import { passwordHash } from '../../../common/base/hashes/hash-algorithms'

/** Who has reserved the file, and whether it should be opened for reading only. */
export class FileSharingInfo extends record(
  {
    ...passwordHash,
    /** The hash of a password in the old form. */
    password: string,
    userName: string,
    readOnly: bool,
  },
  'flags',
) {}
