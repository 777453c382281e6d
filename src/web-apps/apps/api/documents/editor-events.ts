import type { DocEditor } from './doc-editor'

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

export interface EditorEvent<Data> {
  readonly target: DocEditor
  readonly data: Data
}

/** The handlers of a host page. */
export type EditorEvents = {
  [Name in keyof EditorEventData]?: (event: EditorEvent<EditorEventData[Name]>) => void
}
