/*
 * Connects the editor's co-editing events with the users store, and sets the editor's mode once
 * the document is ready. "engineCreated" registers the callbacks; "document:ready" later reads the
 * options and the stored choice of marks, so both must be in place by then.
 */
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import { c_oZylCollaborativeMarksShowType } from '../../../../../engine/common/editor/co-editing-session'
import type { ApplicationServices } from '../services/application-services'
import type { MobileLocalStorage } from '../services/contracts'
import type { AppOptionsStore } from '../stores/app-options-store'
import { member } from '../utils/read-member'

const { None, All, LastChanges } = c_oZylCollaborativeMarksShowType

type CoEditingServices = Pick<
  ApplicationServices,
  'notifications' | 'editorApi' | 'storage' | 'stores' | 'dialogs' | 'translation'
>

/** Keeps the list of users up to date, and sets how changes of other users are received. Exists as long as the page. */
export class CoEditingController {
  private readonly services: CoEditingServices

  constructor(services: CoEditingServices) {
    this.services = services
    const { users } = services.stores
    services.notifications.on({
      engineCreated: editor => this.listen(editor),
      'api:disconnect': () => users.resetDisconnected(true),
      'document:ready': () => this.chooseMode(),
    })
  }

  private listen(editor: EditorBase): void {
    const { users, storeAppOptions } = this.services.stores
    for (const event of ['zyl_onAuthParticipantsChanged', 'zyl_onParticipantsChanged'] as const) {
      editor.zyl_registerCallback(event, participants => {
        users.reset(participants)
        // Repeated after each reset, so that the current user is also set for the new list.
        users.setCurrentUser(storeAppOptions.user.id)
      })
    }
    editor.zyl_registerCallback('zyl_onConnectionStateChanged', user => users.connection(user))
    editor.zyl_registerCallback('zyl_onCoAuthoringDisconnect', () => users.resetDisconnected(true))
    editor.zyl_registerCallback('zyl_OnTryUndoInFastCollaborative', () => void this.explainUndo())
  }

  private explainUndo(): Promise<void> {
    const { dialogs, translation } = this.services
    const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
    return dialogs.alert({ title: text('notcriticalErrorTitle'), text: text('textTryUndoRedo') }, text('textOk'))
  }

  private chooseMode(): void {
    const { editorApi, stores, storage } = this.services
    const editor = editorApi.get()
    if (!editor) return
    const { storeAppOptions: options } = stores
    const { isFast, marks, gap } = coEditingMode(options, storage)
    editor.zyl_SetFastCollaborative(isFast)
    if (globalThis.editorType === 'de') editor.SetCollaborativeMarksShowType(marks)
    // An undefined gap leaves the editor's interval unchanged. When editing, the value set here is
    // replaced below: offline with live view it is first 1, then 0 if `canCoAuthoring` is false.
    if (gap !== undefined) editor.zyl_setAutoSaveGap(gap)
    if (!options.isEdit) return
    const savesItself = globalThis.editorType === 'sse' ? options.canAutosave : options.canCoAuthoring
    editor.zyl_setAutoSaveGap(savesItself ? 1 : 0)
  }
}

/**
 * The first matching case wins. An editor that is offline skips the first one, so it can still get
 * fast mode through `canLiveView`, but without marks.
 */
function coEditingMode(options: AppOptionsStore, storage: Pick<MobileLocalStorage, 'getItem'>) {
  const { isEdit, isOffline, canCoAuthoring, isRestrictedEdit, canLiveView, config } = options
  if (isEdit && !isOffline && canCoAuthoring) {
    const stored = storage.getItem('de-settings-showchanges-fast')
    // Nothing stored counts as "none". Any value other than "all" and "none", such as "some",
    // selects the last changes.
    return { isFast: true, marks: stored === 'all' ? All : !stored || stored === 'none' ? None : LastChanges }
  }
  // Tested before live view, so a "strict" mode in the configuration has no effect on restricted
  // editing.
  if (!isEdit && isRestrictedEdit) return { isFast: true, marks: None, gap: 1 }
  // Only the value "strict" turns fast mode off. A configuration without a co-editing mode is
  // fast.
  if (canLiveView) return { isFast: member(config, 'coEditing', 'mode') !== 'strict', marks: None, gap: 1 }
  return { isFast: false, marks: None }
}
