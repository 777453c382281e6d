import { runInAction } from 'mobx'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { ApplicationServices } from '../services/application-services'
import { hasCommands } from '../services/has-commands'
import { commentEditorOf, type CommentOwner, readComment, readFields } from './comment-records'

declare module '../services/contracts' {
  interface NotificationArguments {
    /** Triggered when the user wants to add a comment to the selection. */
    addcomment: []
    /** Triggered to show the comments on the selection, for example when one has been added. */
    viewcomment: []
    closeviewcomment: []
    /** Triggered when only the comments of these groups are to be listed. */
    'comments:filterchange': [groups: readonly string[]]
    /** Triggered when another sheet is shown. `index` is its position in the workbook. */
    'sheet:active': [index: number]
  }
}

interface SheetCommands {
  zyl_getWorksheetId(index: number): string
  zyl_getActiveWorksheetIndex(): number
}

type CommentServices = Pick<ApplicationServices, 'notifications' | 'editorApi' | 'storage' | 'stores'>

/**
 * Storage key for whether comments are shown. The editor type is put before it, as in "de-mobile-settings-livecomment".
 */
export const SHOWS_COMMENTS = '-mobile-settings-livecomment'
/** Storage key for whether resolved comments are shown, too. The editor type is put before it. */
export const SHOWS_RESOLVED = '-settings-resolvedcomment'

/** Updates the store of comments when comments in the document change. Exists as long as the page. */
export class CommentsController {
  private readonly services: CommentServices
  private owner: CommentOwner | undefined = undefined

  constructor(services: CommentServices) {
    this.services = services
    const { storeComments } = services.stores
    services.notifications.on({
      engineCreated: editor => this.listen(editor),
      'document:ready': () => this.documentIsReady(),
      'comments:filterchange': groups => storeComments.changeFilter(groups),
      'sheet:active': index => this.showSheet(index),
    })
  }

  private listen(editor: EditorBase): void {
    const { stores } = this.services
    const { storeComments } = stores
    editor.zyl_registerCallback('zyl_onAddComment', (id, comment) => {
      storeComments.addComment(readComment(stores, comment, this.owner))
      storeComments.changeShowComment([id])
    })
    editor.zyl_registerCallback('zyl_onAddComments', comments =>
      runInAction(() => {
        for (const comment of comments) storeComments.addComment(readComment(stores, comment, this.owner))
      }),
    )
    editor.zyl_registerCallback('zyl_onRemoveComment', id => storeComments.removeComment(id))
    editor.zyl_registerCallback('zyl_onRemoveComments', ids => storeComments.removeComments(ids))
    editor.zyl_registerCallback('zyl_onChangeCommentData', (id, comment) =>
      storeComments.changeComment(id, readFields(stores, comment, this.owner)),
    )
    editor.zyl_registerCallback('zyl_onShowComment', ids => storeComments.changeShowComment(ids))
    editor.zyl_registerCallback('zyl_onActiveSheetChanged', index => this.showSheet(index))
  }

  private documentIsReady(): void {
    const { stores, storage, editorApi } = this.services
    const { users, storeApplicationSettings } = stores
    const { currentUser } = users
    this.owner = { id: currentUser?.zyl_getIdOriginal() ?? '', name: currentUser?.zyl_getUserName() ?? '' }
    // Comments are marked even if the host offers no list of them, so that nobody passes on a document with unnoticed
    // comments.
    if (editorType !== 'pe') {
      const editor = commentEditorOf(this.services)
      const isOn = storage.getBool(editorType + SHOWS_COMMENTS, true)
      const withResolved = storage.getBool(editorType + SHOWS_RESOLVED)
      storeApplicationSettings.changeDisplayComments(isOn)
      storeApplicationSettings.changeDisplayResolved(withResolved)
      if (isOn) editor?.zyl_showComments(withResolved)
      else editor?.zyl_hideComments()
    }
    const sheets = editorApi.get()
    if (hasCommands<SheetCommands>(sheets, 'zyl_getActiveWorksheetIndex')) {
      this.showSheet(sheets.zyl_getActiveWorksheetIndex())
    }
  }

  /** Lists the comments on a sheet and those on the whole workbook. */
  private showSheet(index: number): void {
    const editor = this.services.editorApi.get()
    if (!hasCommands<SheetCommands>(editor, 'zyl_getWorksheetId')) return
    this.services.stores.storeComments.changeFilter(['doc', `sheet${editor.zyl_getWorksheetId(index)}`])
  }
}
