import { record, string } from '../../../common/base/records/records'
import { rectangles } from '../rectangle-kinds'
import { passwordHash } from '../../../common/base/hashes/hash-algorithms'

/**
 * Cells of a protected sheet that can be unlocked with a separate password. The sheet stores which ranges are unlocked
 * while it is open.
 */
export class UserProtectedRange extends record(
  {
    ranges: rectangles,
    name: string,
    ...passwordHash,
    /** Security descriptor from the file. It isn't used, but written back. */
    securityDescriptor: string,
  },
  'flags',
) {
  hasPassword(): boolean {
    return Boolean(this.hashValue)
  }
}
