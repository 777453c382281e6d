import { onResetEngine } from './reset-engine'

/** Separates the group from the name in a stored user name. */
const groupSeparator = '\u2063'

/**
 * Names of the groups whose changes and comments the current user may access, as configured by the host. "" means
 * authors without a group. A missing list allows all authors.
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

/** Splits stored user names into group and name, and checks what the current user may do with an author's work. */
export const UserInfoParser = {
  setAuthorGroups(authorGroups: AuthorGroups): void {
    groups = authorGroups
  },

  /** Returns the name to display, without the group. */
  getParsedName(userName: string): string {
    return userName.slice(userName.indexOf(groupSeparator) + 1)
  },

  /**
   * Returns the user name as it is stored with changes and comments. `group` is "" for a user without a group. A
   * separator in `name` is never read as the end of a group.
   */
  storedName(group: string, name: string): string {
    const plainGroup = group.replaceAll(groupSeparator, '')
    return plainGroup === '' && !name.includes(groupSeparator) ? name : plainGroup + groupSeparator + name
  },

  /** Returns the group of a stored user name, or "" if there is none. */
  getGroup(userName: string): string {
    return userName.slice(0, Math.max(0, userName.indexOf(groupSeparator)))
  },

  /** Whether the user may review only the changes of some authors. */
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
