/** The messages between a host page and its editor frame: commands go to the frame, events come from it. */

import type { DocEditor } from './doc-editor'
import type { DocumentSection, EditorSection } from './editor-config'

/** What travels with each command. `unknown` is passed on as the host gave it; the frame checks all of it. */
export interface HostCommandData {
  /** Answers "onAppReady", and the document follows at once. */
  init: { config: EditorSection }
  openDocument: { doc: DocumentSection }
  /** The document's bytes, handed over. */
  openDocumentFromBinary: ArrayBuffer
  refreshFile: unknown
  /** The requested format. */
  downloadAs: unknown
  processRightsChange: { enabled: boolean; message?: string }
  requestClose: unknown
  showMessage: { msg: string }
  grabFocus: unknown
  blurFocus: unknown
  internalCommand: { command: string; data?: unknown }
  /** The host's page speaks as a plugin. Its name travels as `type`, not as `command`. */
  onExternalPluginMessage: unknown
  /** The start script hears it, before the application does. */
  checkParams: Pick<DocumentSection, 'url' | 'directUrl' | 'token' | 'key'>

  processMouse: { type: string; x: number; y: number; event: MouseEvent }
  applyEditRights: { allowed: boolean; message: string }
  refreshHistory: { data: unknown; message?: string }
  setHistoryData: { data: unknown; message?: string }
  setEmailAddresses: { data: unknown }
  setActionLink: { url: string }
  processMailMerge: { enabled: boolean; message?: string }
  setUsers: unknown
  showSharingSettings: unknown
  setSharingSettings: unknown
  insertImage: unknown
  setMailMergeRecipients: unknown
  setRevisedFile: unknown
  setRequestedDocument: unknown
  setRequestedSpreadsheet: unknown
  setReferenceSource: unknown
  setReferenceData: unknown
  setFavorite: unknown
  startFilling: unknown
  requestRoles: unknown
}

/** Commands that nothing in the frame hears yet, each with what it waits for. Who hears one takes its line out. */
const waitingCommands = {
  processMouse: 'editors that drag with a mouse',
  applyEditRights: 'a button that asks for the right to edit',
  setEmailAddresses: 'mentions in comments',
  setActionLink: 'links to places in a document',
  processMailMerge: 'mail merge',
  setUsers: 'mentions in comments and protected ranges',
  insertImage: 'pictures from the host',
  setMailMergeRecipients: 'mail merge',
  setRevisedFile: 'comparing documents',
  setRequestedDocument: 'comparing documents',
  setRequestedSpreadsheet: 'mail merge',
  setReferenceSource: 'links to other workbooks',
  setReferenceData: 'links to other workbooks',
  setFavorite: 'the favourite mark',
  startFilling: 'forms',
  requestRoles: 'forms',
} satisfies { readonly [Command in keyof HostCommandData]?: string }

export type HeardCommand = Exclude<keyof HostCommandData, keyof typeof waitingCommands>

/** What the frame sends along with each of its events; nothing where it says `undefined`. */
export interface EditorEventData {
  /** The frame listens. It has its configuration and the document's address before the host's handler runs. */
  onAppReady: undefined
  onDocumentReady: undefined
  /** True while there are changes that are not saved yet. */
  onDocumentStateChange: boolean
  onError: { errorCode: number; errorDescription: string }
  onWarning: unknown
  onInfo: unknown
  /** The file that was asked for; the address is empty when it could not be written. */
  onDownloadAs: { url: string; fileType: string }
  /** The document's bytes. */
  onSaveDocument: ArrayBuffer | Uint8Array
  /** A newer version of the application is there. */
  onOutdatedVersion: undefined
  onSwitchEditorType: { type?: string; restart?: boolean }
  onMetaChange: unknown
  onCollaborativeChanges: unknown
  /**
   * Where the web view keeps nothing, the frame asks the host to keep values by their names ("set"), or for all whose
   * names begin like `keys` ("get"). The answer to that is `serviceCommand('localstorage', { keys })`.
   */
  onInternalMessage: {
    type: 'localstorage'
    data: { cmd: 'get'; keys: string } | { cmd: 'set'; keys: Record<string, string> }
  }
  onSubmit: unknown
  onUserActionRequired: unknown
  onStartFilling: unknown
  /** The embedded kind only. */
  onBack: undefined

  onRequestEditRights: undefined
  onRequestClose: undefined
  /** The new file name. */
  onRequestRename: string
  onRequestSaveAs: unknown
  onRequestCreateNew: unknown
  onRequestOpen: unknown
  /** `c` says what the pictures are for; it goes back with them. */
  onRequestInsertImage: { c: string }
  onRequestCompareFile: undefined
  onRequestMailMergeRecipients: undefined
  onRequestSharingSettings: undefined
  onRequestHistory: undefined
  onRequestHistoryClose: undefined
  onRequestHistoryData: unknown
  onRequestRestore: unknown
  onMakeActionLink: unknown
  onRequestUsers: unknown
  onRequestSendNotify: unknown
  onRequestEmailAddresses: unknown
  onRequestSelectDocument: unknown
  onRequestSelectSpreadsheet: unknown
  onRequestReferenceSource: unknown
  onRequestReferenceData: unknown
  onRequestRefreshFile: unknown
  onRequestStartFilling: unknown
  onRequestFillingStatus: unknown
}

interface EditorEvent<Data> {
  readonly target: DocEditor
  readonly data: Data
}

/** The handlers of a host page. */
export type EditorEvents = {
  [Name in keyof EditorEventData]?: (event: EditorEvent<EditorEventData[Name]>) => void
}
