import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { HeardCommand } from '../../../api/documents/frame-messages'

type Handler<Args extends readonly unknown[]> = (...args: Args) => void

/** What the parts of an application tell each other, with what the handlers get. Screens add their own names. */
export interface NotificationArguments {
  /** The command object exists; the document is not open yet. */
  engineCreated: [editor: EditorBase]
  'document:ready': []
  /** The host's configuration has been read into the stores. */
  configOptionsFill: []
  /** The user lost the right to edit, or a newer version of the application is out. */
  'api:disconnect': []
  'preloader:beginAction': [kind: number, id: number]
  'preloader:endAction': [kind: number, id: number]
  /** A short message for the user, which needs no answer. */
  notice: [text: string]
  'draw:start': []
  'draw:stop': []
}

export interface Notifications {
  /** Handlers are called in the order in which they were added; one that was added twice is called twice. */
  on<Name extends keyof NotificationArguments>(name: Name, handler: Handler<NotificationArguments[Name]>): void
  on(handlers: { readonly [Name in keyof NotificationArguments]?: Handler<NotificationArguments[Name]> }): void
  /** Takes out the first of equal handlers. */
  off<Name extends keyof NotificationArguments>(name: Name, handler: Handler<NotificationArguments[Name]>): void
  trigger<Name extends keyof NotificationArguments>(name: Name, ...args: NotificationArguments[Name]): void
}

export interface EditorApi<Editor extends EditorBase = EditorBase> {
  /** Undefined until "engineCreated". */
  get(): Editor | undefined
}

/** The frame's side of the messages between the host page and the editor. */
export interface Gateway {
  /** Hears a command of the host; names are matched without regard to case. The data is not checked yet. */
  on(command: HeardCommand, handler: (data: unknown) => void): void

  /** The frame listens; the host answers at once with its configuration and the document. */
  appReady(): void
  documentReady(): void
  setDocumentModified(isModified: boolean): void
  reportError(code: number, text: string): void
  /** Tells where the file lies that was written. */
  downloadAs(url: string, fileType: string): void
  /** Asks the application for the document in its default format, as if the host had asked. */
  fireDownloadAs(): void
  saveDocument(bytes: Uint8Array): void

  requestClose(): void
  /** Asks for the newest state of the document; the host answers with "refreshFile". */
  requestRefreshFile(): void
  requestEditRights(): void
  requestRename(name: string): void
  requestSharingSettings(): void
  requestHistory(): void
  requestHistoryData(revision: number): void
  requestRestore(revision: number, url: string | undefined, fileType: string): void
  /** Asks the host to load a newer version of the application. */
  updateVersion(): void
  internalMessage(type: string, data: unknown): void
  /** To the host's page, which is a plugin too. */
  sendPluginMessage(message: unknown): void
}

/** What the application runs on; it does not change while the page lives. */
export interface DeviceInfo {
  readonly isPhone: boolean
  readonly isTablet: boolean
  /** The same two under the names that some screens use. */
  readonly phone: boolean
  readonly tablet: boolean
  readonly android: boolean
  readonly ios: boolean
  readonly sailfish: boolean
  /** The controls look as on iOS, on every device. */
  readonly useIosStyle: true
}

/**
 * Values that outlive the page. Where the web view keeps nothing, they live in memory, and `sendNow` gives them to the
 * host at once. Names get the application's prefix.
 */
export interface MobileLocalStorage {
  getItem(name: string): string | null
  setItem(name: string, value: string, sendNow?: boolean): void
  itemExists(name: string): boolean
  /** The default when nothing readable is stored. */
  getBool(name: string, defaultValue?: boolean): boolean
  setBool(name: string, value: boolean, sendNow?: boolean): void
  /** What was stored is not checked; null when there is no default either. */
  getJson(name: string, defaultValue?: unknown): unknown
  setJson(name: string, value: unknown, sendNow?: boolean): void
  /** Asks the host for the values that it keeps. */
  sync(): void
  /** Gives the host all values. */
  save(): void
}
