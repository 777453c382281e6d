import { record, string } from '../../../common/base/records/records'
import { rectangles } from '../rectangle-kinds'
import { passwordHash } from '../../../common/base/hashes/hash-algorithms'

/** Cells of a protected sheet that a password of their own unlocks. Which are unlocked, the sheet knows while it is open. */
export class UserProtectedRange extends record(
  {
    ranges: rectangles,
    name: string,
    ...passwordHash,
    /** Kept as files have it. */
    securityDescriptor: string,
  },
  'flags',
) {
  hasPassword(): boolean {
    return Boolean(this.hashValue)
  }
}
