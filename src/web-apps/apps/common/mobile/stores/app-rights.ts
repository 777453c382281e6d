/** User's rights, which follow from the host's configuration and the permissions of the document. */

import { member } from '../utils/read-member'

export interface AppRights {
  readonly isEdit: boolean
  readonly canReview: boolean
  readonly canComments: boolean
  readonly canFillForms: boolean
  /** Whether the user may suggest changes for review, but not change the document directly. */
  readonly isReviewOnly: boolean
  /** Whether the user can comment on the text or fill in forms, but not change the text. */
  readonly isRestrictedEdit: boolean
  /** Whether the user can only read. */
  readonly isViewer: boolean
  readonly canCopy: boolean
  readonly canDownload: boolean
  readonly canPrint: boolean
  /** Whether the user can edit the comments of others. */
  readonly canEditComments: boolean
  /** Whether the user can delete the comments of others. */
  readonly canDeleteComments: boolean
}

/**
 * Returns the user's rights. `config` and `permissions` come unchecked from the host and may be missing. If a
 * permission to review, comment or fill in forms is missing, it is the same as `edit`.
 */
export function appRights(config: unknown, permissions: unknown, { recordsChanges = false } = {}): AppRights {
  const isViewMode = member(config, 'mode') === 'view'
  const allows = (name: string) => member(permissions, name) !== false
  const mayEdit = !isViewMode && allows('edit')
  const allowsBeside = (name: string) => !isViewMode && Boolean(member(permissions, name) ?? allows('edit'))
  const canReview = allowsBeside('review')
  // A user who may only make suggestions can write if the suggestions are recorded.
  const isEdit = mayEdit || (recordsChanges && canReview)
  const canComments = allowsBeside('comment')
  const canFillForms = allowsBeside('fillForms')
  const ownCommentsOnly = (name: string) =>
    Boolean(member(config, 'customization', name)) || Boolean(member(permissions, name))
  return {
    isEdit,
    canReview,
    canComments,
    canFillForms,
    isReviewOnly: !mayEdit && canReview,
    isRestrictedEdit: !isEdit && (canComments || canFillForms),
    isViewer: !isEdit && !canReview && !canComments && !canFillForms,
    canCopy: allows('copy'),
    canDownload: allows('download'),
    canPrint: allows('print'),
    canEditComments: !ownCommentsOnly('editCommentAuthorOnly'),
    canDeleteComments: !ownCommentsOnly('deleteCommentAuthorOnly'),
  }
}
