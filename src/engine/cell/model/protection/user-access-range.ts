import { int32, list, nested, record, string } from '../../../common/base/records/records'
import { rectangle } from '../rectangle-kinds'

/** Restricted access of a user to protected cells. Users with neither of these values can edit the cells. */
export const RangeAccess = { view: 1, notView: 2 } as const
export type RangeAccess = (typeof RangeAccess)[keyof typeof RangeAccess]

/**
 * A user or a group of users, and their access to a range. `access` is a `RangeAccess`, or undefined if they can edit
 * the cells.
 */
export class RangeUser extends record({ id: string, name: string, access: int32 }, 'flags') {}

/** Cells that only certain users can edit. */
export class UserAccessRange extends record(
  {
    id: string,
    name: string,
    range: rectangle,
    /** Message for users who aren't allowed to edit the cells. */
    text: string,
    type: int32,
    users: list(nested(RangeUser)),
    groups: list(nested(RangeUser)),
  },
  'flags',
) {
  /** Whether the user can edit the cells. Groups are ignored. */
  hasUser(userId: string): boolean {
    const { view, notView } = RangeAccess
    return this.users?.some(({ id, access }) => id === userId && access !== view && access !== notView) ?? false
  }
}
