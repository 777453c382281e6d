import { int32, list, nested, record, string } from '../../../common/base/records/records'
import { rectangle } from '../rectangle-kinds'

/** What a user may do with cells that not everybody may edit. Without any of these, he may edit them. */
export const RangeAccess = { view: 1, notView: 2 } as const
export type RangeAccess = (typeof RangeAccess)[keyof typeof RangeAccess]

/** A user, or a group of them. `access`: a `RangeAccess`. */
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
  /** Whether the user may edit the cells. */
  hasUser(userId: string): boolean {
    const { view, notView } = RangeAccess
    return this.users?.some(({ id, access }) => id === userId && access !== view && access !== notView) ?? false
  }
}
