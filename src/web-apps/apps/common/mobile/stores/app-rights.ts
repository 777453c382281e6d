/** What the user may do, worked out from the host's configuration and from the permissions of the document. */

import { member } from '../utils/read-member'

export interface AppRights {
  readonly isEdit: boolean
  readonly canReview: boolean
  readonly canComments: boolean
  readonly canFillForms: boolean
  /** May change the text, but only as proposals. */
  readonly isReviewOnly: boolean
  /** May not change the text, but comment on it or fill in forms. */
  readonly isRestrictedEdit: boolean
  /** May only look. */
  readonly isViewer: boolean
  readonly canCopy: boolean
  readonly canDownload: boolean
  readonly canPrint: boolean
  /** Comments of others. */
  readonly canEditComments: boolean
  readonly canDeleteComments: boolean
}

/** The first two come from the host and may be missing or have any shape; a missing permission to review or the like follows `edit`. */
export function appRights(config: unknown, permissions: unknown, { recordsChanges = false } = {}): AppRights {
  const isViewMode = member(config, 'mode') === 'view'
  const allows = (name: string) => member(permissions, name) !== false
  const mayEdit = !isViewMode && allows('edit')
  const allowsBeside = (name: string) => !isViewMode && Boolean(member(permissions, name) ?? allows('edit'))
  const canReview = allowsBeside('review')
  // Who may only make proposals writes, where they are recorded.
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
