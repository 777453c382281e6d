/*
 * Derives four flags from the application options, the display mode of the review, and the
 * protection of the document and the sheet. Nothing is cached, so a screen that must follow
 * changes calls it while rendering.
 */
import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import type { ApplicationServices } from '../services/application-services'
import { hasCommands } from '../services/has-commands'

/** Actions on comments that the screens offer. The engine may still refuse them if the document forbids them. */
interface CommentRights {
  /** Whether comments can be resolved and have a menu. */
  readonly mayChangeComments: boolean
  readonly mayChangeReplies: boolean
  readonly showsAddReply: boolean
  /**
   * `canEditComments` makes up for a locked sheet or a viewer, but not for a document protection
   * that leaves comments closed.
   */
  readonly mayAddReply: boolean
}

interface SheetProtection {
  zyl_getProtectedSheet(): { zyl_getObjects(): boolean } | undefined
}

export function commentRights({ stores, editorApi }: Pick<ApplicationServices, 'stores' | 'editorApi'>): CommentRights {
  const isMarkup = stores.storeReview.displayMode === 'markup'
  const { isEdit, isRestrictedEdit, canComments, isViewer, canEditComments, isProtected, typeProtection } =
    stores.storeAppOptions
  const editor = editorApi.get()
  const { TrackedChanges, Comments } = c_oZylEDocProtect
  const mayAct = (isEdit || isRestrictedEdit) && canComments
  // Stays false in an editor without this command. A lock prevents changes to comments, but not to
  // replies.
  const isLocked =
    hasCommands<SheetProtection>(editor, 'zyl_getProtectedSheet') &&
    editor.zyl_getProtectedSheet()?.zyl_getObjects() === true
  // Without protection, comments are open. Otherwise the type decides: `Comments` leaves them open
  // to everyone, `TrackedChanges` to all but viewers, and other types close them.
  const isOpen = !isProtected || (typeProtection === TrackedChanges && !isViewer) || typeProtection === Comments
  const mayChangeReplies = mayAct && (!isViewer || canEditComments) && isOpen
  return {
    mayChangeComments: mayChangeReplies && !isLocked && isMarkup,
    mayChangeReplies,
    showsAddReply: mayAct,
    mayAddReply: isOpen && ((!isLocked && !isViewer) || canEditComments),
  }
}
