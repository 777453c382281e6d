import { onResetEngine } from './reset-engine'

/** Stands in a stored user name between the user's group and his name. */
const groupSeparator = '\u2063'

/**
 * Names of the groups whose authors' work the current user may touch, as the host configures them. "" stands for
 * authors without a group; a missing list allows all.
 */
export interface AuthorGroups {
  readonly reviewGroups?: readonly string[]
  readonly commentGroups?: {
    readonly view?: readonly string[]
    readonly edit?: readonly string[]
    readonly remove?: readonly string[]
  }
}

let groups: AuthorGroups = {}

/** Reads user names as they are stored in documents, and what their groups allow. */
export const UserInfoParser = {
  setAuthorGroups(given: AuthorGroups): void {
    groups = given
  },

  /** The name to show, without the group. */
  getParsedName(userName: string): string {
    return userName.slice(userName.indexOf(groupSeparator) + 1)
  },

  /** As it is stored with what the user writes; `group` is "" for a user without one. Its name can't stand for another group. */
  storedName(group: string, name: string): string {
    const plainGroup = group.replaceAll(groupSeparator, '')
    return plainGroup === '' && !name.includes(groupSeparator) ? name : plainGroup + groupSeparator + name
  },

  /** "" for a user without a group. */
  getGroup(userName: string): string {
    return userName.slice(0, Math.max(0, userName.indexOf(groupSeparator)))
  },

  /** The user may not review the changes of everybody. */
  get isReviewLimited(): boolean {
    return groups.reviewGroups !== undefined
  },

  canEditReview: (author: string): boolean => isAllowed(groups.reviewGroups, author),
  canViewComment: (author: string): boolean => isAllowed(groups.commentGroups?.view, author),
  canEditComment: (author: string): boolean => isAllowed(groups.commentGroups?.edit, author),
  canDeleteComment: (author: string): boolean => isAllowed(groups.commentGroups?.remove, author),
}

function isAllowed(allowed: readonly string[] | undefined, author: string): boolean {
  return allowed?.includes(UserInfoParser.getGroup(author)) ?? true
}

onResetEngine(() => UserInfoParser.setAuthorGroups({}))
