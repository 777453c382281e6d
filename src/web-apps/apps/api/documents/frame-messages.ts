/** Messages between a host page and its editor frame. Commands are sent to the frame, and events are sent by it. */

import type { DocEditor } from './doc-editor'
import type { DocumentSection, EditorSection } from './editor-config'

/**
 * Data of each command. Values of the type `unknown` are passed on as the host provided them, and checked by the frame.
 */
export interface HostCommandData {
  /** Sent in response to "onAppReady". The document follows immediately. */
  init: { config: EditorSection }
  openDocument: { doc: DocumentSection }
  /** Bytes of the document, which are moved to the frame. */
  openDocumentFromBinary: ArrayBuffer
  refreshFile: unknown
  /** Requested file format. */
  downloadAs: unknown
  processRightsChange: { enabled: boolean; message?: string }
  requestClose: unknown
  showMessage: { msg: string }
  grabFocus: unknown
  blurFocus: unknown
  internalCommand: { command: string; data?: unknown }
  /** Message from the host page acting as a plugin. Its name is sent as `type` instead of `command`. */
  onExternalPluginMessage: unknown
  /** Handled by the start script of the frame, not by the application. */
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

/**
 * Commands that the frame doesn't handle, with the feature that each one needs. When a command is handled, its line must
 * be removed.
 */
const waitingCommands = {
  processMouse: 'editors that drag with a mouse',
  applyEditRights: 'a button that asks for the right to edit',
  setEmailAddresses: 'mentions in comments',
  setActionLink: 'links to places in a document',
  processMailMerge: 'mail merge',
  setUsers: 'mentions in comments and protected ranges',
  setMailMergeRecipients: 'mail merge',
  setRevisedFile: 'comparing documents',
  setRequestedDocument: 'comparing documents',
  setRequestedSpreadsheet: 'mail merge',
  setReferenceSource: 'links to other workbooks',
  setFavorite: 'the favourite mark',
  startFilling: 'forms',
  requestRoles: 'forms',
} satisfies { readonly [Command in keyof HostCommandData]?: string }

export type ReceivedCommand = Exclude<keyof HostCommandData, keyof typeof waitingCommands>

/** Workbook that the frame needs, because formulas of the open one read it. */
export interface RequestedFile {
  /** Path of the workbook, or its title. */
  readonly path: string
  /** Data that the workbook had as `document.referenceData` when the link was created. */
  readonly referenceData: { readonly fileKey?: string | undefined; readonly instanceId?: string | undefined }
}

/** Data of each event that the frame sends. Events with `undefined` have no data. */
export interface EditorEventData {
  /**
   * The frame is ready for commands. It receives its configuration and the document's address before the handler of the
   * host runs.
   */
  onAppReady: undefined
  onDocumentReady: undefined
  /** Whether there are unsaved changes. */
  onDocumentStateChange: boolean
  onError: { errorCode: number; errorDescription: string }
  onWarning: unknown
  onInfo: unknown
  /** The requested file. The address is empty if the file couldn't be written. */
  onDownloadAs: { url: string; fileType: string }
  /** Bytes of the document. */
  onSaveDocument: ArrayBuffer | Uint8Array
  /** A newer version of the application is available. */
  onOutdatedVersion: undefined
  onSwitchEditorType: { type?: string; restart?: boolean }
  onMetaChange: unknown
  onCollaborativeChanges: unknown
  /**
   * Asks the host to store or return values, because the web view doesn't store any. "set" stores values by name. "get"
   * requests all values whose names begin with `keys`. The host answers with `serviceCommand('localstorage', { keys
   * })`.
   */
  onInternalMessage: {
    type: 'localstorage'
    data: { cmd: 'get'; keys: string } | { cmd: 'set'; keys: Record<string, string> }
  }
  onSubmit: unknown
  onUserActionRequired: unknown
  onStartFilling: unknown
  /** Only sent by the embedded editor. */
  onBack: undefined

  onRequestEditRights: undefined
  onRequestClose: undefined
  /** New file name. */
  onRequestRename: string
  onRequestSaveAs: unknown
  onRequestCreateNew: unknown
  onRequestOpen: unknown
  /** `c` says what the pictures are for, and must be returned with them. */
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
  onRequestReferenceData: RequestedFile
  onRequestRefreshFile: unknown
  onRequestStartFilling: unknown
  onRequestFillingStatus: unknown
}

interface EditorEvent<Data> {
  readonly target: DocEditor
  readonly data: Data
}

/** Event handlers of a host page. */
export type EditorEvents = {
  [Name in keyof EditorEventData]?: (event: EditorEvent<EditorEventData[Name]>) => void
}
