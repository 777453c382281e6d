import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { ReceivedCommand, RequestedFile } from '../../../api/documents/frame-messages'

type Handler<Args extends readonly unknown[]> = (...args: Args) => void

/** Notifications between the parts of an application, with the arguments of their handlers. Screens add their own. */
export interface NotificationArguments {
  /** Triggered when the command object exists. No document is open yet. */
  engineCreated: [editor: EditorBase]
  'document:ready': []
  /** Triggered when the host's configuration has been copied to the stores. */
  configOptionsFill: []
  /** Triggered when the user has lost the right to edit, or when a newer version of the application must be loaded. */
  'api:disconnect': []
  'preloader:beginAction': [kind: number, id: number]
  'preloader:endAction': [kind: number, id: number]
  /** Triggered to show a short message that needs no reply. */
  notice: [text: string]
  'draw:start': []
  'draw:stop': []
}

export interface Notifications {
  /**
   * Adds a handler. Handlers are called in the order in which they were added, and a handler that was added twice is
   * called twice.
   */
  on<Name extends keyof NotificationArguments>(name: Name, handler: Handler<NotificationArguments[Name]>): void
  on(handlers: { readonly [Name in keyof NotificationArguments]?: Handler<NotificationArguments[Name]> }): void
  /** Removes a handler. If it was added twice, only the first one is removed. */
  off<Name extends keyof NotificationArguments>(name: Name, handler: Handler<NotificationArguments[Name]>): void
  trigger<Name extends keyof NotificationArguments>(name: Name, ...args: NotificationArguments[Name]): void
}

export interface EditorApi<Editor extends EditorBase = EditorBase> {
  /** Returns the editor, or undefined before "engineCreated". */
  get(): Editor | undefined
}

/** Messages between the host page and the editor, from the frame's point of view. */
export interface Gateway {
  /**
   * Adds a handler for a command of the host. Upper and lower case make no difference in the name. The data is
   * unchecked.
   */
  on(command: ReceivedCommand, handler: (data: unknown) => void): void

  /** Tells the host that the frame is listening. The host then sends its configuration and the document immediately. */
  appReady(): void
  documentReady(): void
  setDocumentModified(isModified: boolean): void
  reportError(code: number, text: string): void
  /** Sends the address of a written file to the host. */
  downloadAs(url: string, fileType: string): void
  /** Requests the document in its default format from the application, as if the host had requested it. */
  fireDownloadAs(): void
  saveDocument(bytes: Uint8Array): void

  requestClose(): void
  /** Asks the host for the newest state of the document. The host sends it with "refreshFile". */
  requestRefreshFile(): void
  requestEditRights(): void
  requestRename(name: string): void
  requestSharingSettings(): void
  requestHistory(): void
  requestHistoryData(revision: number): void
  requestRestore(revision: number, url: string | undefined, fileType: string): void
  /** Asks the host for a linked workbook. The host answers with "setReferenceData". */
  requestReferenceData(file: RequestedFile): void
  /** Asks the host to load a newer version of the application. */
  updateVersion(): void
  internalMessage(type: string, data: unknown): void
  /** Sends a message to the host page, which can act as a plugin. */
  sendPluginMessage(message: unknown): void
}

/** Device on which the application runs. The values don't change while the page exists. */
export interface DeviceInfo {
  readonly isPhone: boolean
  readonly isTablet: boolean
  /** Same as `isPhone`. Some screens use this name. */
  readonly phone: boolean
  /** Same as `isTablet`. Some screens use this name. */
  readonly tablet: boolean
  readonly android: boolean
  readonly ios: boolean
  readonly sailfish: boolean
  /** Whether the controls look as on iOS. This is the case on every device. */
  readonly useIosStyle: true
}

/**
 * Values that are kept longer than the page. If the web view stores nothing, they are kept in memory, and `sendNow`
 * also sends them to the host immediately. All names get a prefix, except those that are shared with the host's other
 * applications.
 */
export interface MobileLocalStorage {
  getItem(name: string): string | null
  setItem(name: string, value: string, sendNow?: boolean): void
  itemExists(name: string): boolean
  /** Returns whether the stored value is on, or `defaultValue` if nothing is stored. */
  getBool(name: string, defaultValue?: boolean): boolean
  setBool(name: string, value: boolean, sendNow?: boolean): void
  /**
   * Returns a stored value, which is unchecked, or `defaultValue` if nothing readable is stored. The default is null.
   */
  getJson(name: string, defaultValue?: unknown): unknown
  setJson(name: string, value: unknown, sendNow?: boolean): void
  /** Asks the host for the values that it keeps. Does nothing if the web view stores values. */
  sync(): void
  /** Sends all values to the host. Does nothing if the web view stores values. */
  save(): void
}
