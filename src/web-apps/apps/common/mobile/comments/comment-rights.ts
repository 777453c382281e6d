import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import type { ApplicationServices } from '../services/application-services'
import { hasCommands } from '../services/has-commands'

/** What the screens offer. What the document forbids beside that, the engine refuses. */
interface CommentRights {
  /** To settle comments, and to open their menus. */
  readonly mayChangeComments: boolean
  readonly mayChangeReplies: boolean
  readonly showsAddReply: boolean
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
  const isLocked =
    hasCommands<SheetProtection>(editor, 'zyl_getProtectedSheet') &&
    editor.zyl_getProtectedSheet()?.zyl_getObjects() === true
  const isOpen = !isProtected || typeProtection === TrackedChanges || typeProtection === Comments
  const mayChangeReplies = mayAct && (!isViewer || canEditComments) && isOpen
  return {
    mayChangeComments: mayChangeReplies && !isLocked && isMarkup,
    mayChangeReplies,
    showsAddReply: mayAct,
    mayAddReply: isOpen && ((!isLocked && !isViewer) || canEditComments),
  }
}
