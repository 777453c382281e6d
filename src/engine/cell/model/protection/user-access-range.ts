import { int32, list, nested, record, string } from '../../../common/base/records/records'
import { rectangle } from '../rectangle-kinds'

/** A user, or a group of them, and what he may do. */
export class RangeUser extends record({ id: string, name: string, access: int32 }, 'flags') {}

/** Cells that only some users may edit. */
export class UserAccessRange extends record(
  {
    id: string,
    name: string,
    range: rectangle,
    /** What the others are told. */
    text: string,
    type: int32,
    users: list(nested(RangeUser)),
    groups: list(nested(RangeUser)),
  },
  'flags',
) {
  hasUser(userId: string): boolean {
    return this.users?.some(({ id }) => id === userId) ?? false
  }
}
