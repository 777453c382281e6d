/** Converts a document store's information about a file to the configuration of the editor. */

import { isRecord } from '../../common/mobile/utils/read-member'
import type { EditorConfig } from '../documents/editor-config'
import type { EditorEvents } from '../documents/frame-messages'
import type { FileInfo, QueryParams, UserAuth, WopiData } from './wopi-data'

const DEFAULT_LANGUAGE = 'en-US'
const DEFAULT_NAME_LENGTH = 250
/**
 * Values of the `thm` parameter. Any other value gives undefined, which `mergeDeep` skips, so a
 * theme set by the server remains.
 */
const themes = new Map([
  ['1', 'default-light'],
  ['2', 'default-dark'],
])

/** Combines the configuration of the server with the information from the document store, which takes precedence. */
export function createEditorConfig(data: WopiData, handlers: WopiEventHandlers): EditorConfig {
  // Built anew for each call, because `mergeDeep` writes into its target. These are the weakest
  // values: a server that sets `about` to false wins over the true given here.
  const config: EditorConfig = {
    width: '100%',
    height: '100%',
    editorConfig: { customization: { about: true }, coEditing: { change: false } },
  }
  mergeDeep(config, data.docsApiConfig)
  // The store must come last to take precedence. Where it has no value, `storeConfig` leaves
  // undefined, and the server's value or the default survives.
  return mergeDeep(config, storeConfig(data, handlers))
}

/**
 * Missing information is passed on as undefined instead of being left out or replaced by an empty
 * value. An empty string or false would override the server's setting.
 */
function storeConfig(data: WopiData, handlers: WopiEventHandlers): EditorConfig {
  const { fileInfo, userAuth, queryParams } = data
  // The rights are derived once and used for permissions, customization and events, so that the
  // close button, for example, is visible exactly when `onRequestClose` has a handler.
  const rights = rightsOf(fileInfo, queryParams)
  return {
    type: editorKind(queryParams),
    documentType: data.documentType,
    token: data.token,
    document: {
      title: fileInfo.BreadcrumbDocName || fileInfo.BaseFileName,
      url: getWopiFileUrl(fileInfo, userAuth),
      fileType: fileTypeOf(fileInfo),
      key: data.key,
      info: { folder: getWopiFolder(fileInfo, queryParams) },
      permissions: {
        edit: rights.edit,
        review: rights.review,
        comment: rights.edit || !!fileInfo.UserCanOnlyComment,
        fillForms: rights.edit || rights.submitForm,
        copy: !['CurrentDocumentOnly', 'BlockAll'].includes(fileInfo.CopyPasteRestrictions ?? ''),
        print: !fileInfo.DisablePrint && !fileInfo.HidePrintOption,
        chat: queryParams.dchat !== '1',
      },
    },
    editorConfig: {
      mode: userAuth.mode,
      lang: interfaceLanguage(queryParams),
      region: queryParams.rs,
      callbackUrl: JSON.stringify(userAuth),
      user: { id: fileInfo.UserId, name: fileInfo.IsAnonymousUser ? '' : fileInfo.UserFriendlyName },
      customization: {
        close: { visible: rights.close },
        goback: { url: fileInfo.BreadcrumbFolderUrl },
        customer: { name: fileInfo.BreadcrumbBrandName, www: fileInfo.BreadcrumbBrandUrl },
        submitForm: rights.submitForm && rights.saveAs,
        uiTheme: themes.get(queryParams.thm ?? ''),
      },
      coEditing: { mode: userAuth.mode === 'view' ? 'strict' : 'fast' },
      wopi: {
        FileNameMaxLength: Math.max(fileInfo.FileNameMaxLength ?? 0, 0) || DEFAULT_NAME_LENGTH,
        WOPISrc: userAuth.wopiSrc,
        UserSessionId: userAuth.userSessionId,
      },
    },
    events: wantedEvents(fileInfo, rights, handlers),
  }
}

/**
 * Empty parameters count as missing. The result is never empty, so it replaces a language set by
 * the server even when the address names none: "fr" from the server becomes "en-US".
 */
export function interfaceLanguage({ lang, ui }: QueryParams): string {
  return lang || ui || DEFAULT_LANGUAGE
}

interface Rights {
  readonly edit: boolean
  /** If undefined, the editor decides. */
  readonly review: boolean | undefined
  /**
   * Whether a copy may be saved in the store. It decides about the `onRequestSaveAs` handler and
   * is also required for the `submitForm` customization.
   */
  readonly saveAs: boolean
  readonly submitForm: boolean
  readonly close: boolean
}

function rightsOf(fileInfo: FileInfo, queryParams: QueryParams): Rights {
  const { UserCanOnlyComment, UserCanWrite, UserCanReview, SupportsReviewing } = fileInfo
  // Commenting and reviewing count as changes here, although neither gives the right to edit.
  // `saveAs` depends on this when the store doesn't report `SupportsUpdate`.
  const canChange = !!(UserCanOnlyComment || UserCanWrite || UserCanReview)
  const submitForm = queryParams.formsubmit === '1'
  // Restrictions win over grants: a user with both `UserCanWrite` and `UserCanOnlyComment` gets
  // `edit` and `review` false, and `formsubmit=1` turns off editing even for a writer.
  // `UserCanNotWriteRelative` likewise overrules each reason for `saveAs`.
  return {
    edit: !fileInfo.ReadOnly && !!UserCanWrite && !UserCanOnlyComment && !submitForm,
    review: UserCanOnlyComment || SupportsReviewing === false ? false : UserCanReview,
    saveAs: (!!fileInfo.SupportsUpdate || canChange) && !fileInfo.UserCanNotWriteRelative,
    submitForm,
    close: !!(fileInfo.ClosePostMessage || fileInfo.CloseUrl),
  }
}

type WopiEvents = Pick<
  EditorEvents,
  | 'onAppReady'
  | 'onDownloadAs'
  | 'onError'
  | 'onOutdatedVersion'
  | 'onDocumentStateChange'
  | 'onRequestEditRights'
  | 'onRequestSaveAs'
  | 'onRequestClose'
  | 'onRequestRename'
  | 'onRequestSharingSettings'
  | 'onRequestHistory'
  | 'onRequestInsertImage'
>
/**
 * Callers must supply every handler, whatever the store supports, since the selection happens in
 * `wantedEvents`.
 */
export type WopiEventHandlers = Required<WopiEvents>

/**
 * Returns handlers only for requests that the store supports, because the editor offers every function that has a
 * handler.
 */
function wantedEvents(fileInfo: FileInfo, rights: Rights, handlers: WopiEventHandlers): EditorEvents {
  // The record type demands a condition for each name in `WopiEvents`, so an event added there
  // without one doesn't compile. Only truthiness counts: an address is as good as true, and an
  // empty one drops the handler.
  const conditions: Record<keyof WopiEvents, unknown> = {
    onAppReady: true,
    onDownloadAs: true,
    onError: true,
    onOutdatedVersion: true,
    onDocumentStateChange: fileInfo.EditNotificationPostMessage,
    onRequestEditRights: fileInfo.EditModePostMessage || fileInfo.HostEditUrl,
    onRequestSaveAs: rights.saveAs,
    onRequestClose: rights.close,
    onRequestRename: fileInfo.SupportsRename && fileInfo.UserCanRename,
    onRequestSharingSettings: fileInfo.FileSharingPostMessage || fileInfo.FileSharingUrl,
    onRequestHistory: fileInfo.FileVersionPostMessage || fileInfo.FileVersionUrl,
    onRequestInsertImage: fileInfo.EnableInsertRemoteImage,
  }
  const wantedEvents = new Map(Object.entries(conditions))
  return Object.fromEntries(Object.entries(handlers).filter(([event]) => wantedEvents.get(event)))
}

function editorKind({ embed, mobile }: QueryParams): string {
  // Embedding is checked first, so a page with both parameters set to "1" gets the embedded
  // editor.
  if (embed === '1') return 'embedded'
  return mobile === '1' ? 'mobile' : 'desktop'
}

function fileTypeOf({ FileExtension, BaseFileName = '' }: FileInfo): string {
  // The store's extension includes its dot, which is cut off: ".DOCX" becomes "docx". Without it,
  // the part after the last dot of the name is used, so "Plan.odt" gives "odt".
  const extension = FileExtension ? FileExtension.slice(1) : BaseFileName.slice(BaseFileName.lastIndexOf('.') + 1)
  return extension.toLowerCase()
}

/** Returns the address from which the frame loads the document. */
export function getWopiFileUrl(fileInfo: FileInfo, userAuth: UserAuth): string {
  // A function, so that the address is put together only if the store gives neither of the other
  // two. Encoding keeps the token in one parameter: "a&b" becomes "a%26b".
  const contents = () => `${userAuth.wopiSrc}/contents?access_token=${encodeURIComponent(userAuth.access_token ?? '')}`
  return fileInfo.FileUrl || fileInfo.TemplateSource || contents()
}

/** Returns the name of the folder that is shown next to the title, or undefined if the store doesn't provide one. */
export function getWopiFolder(fileInfo: FileInfo, queryParams: QueryParams): string | undefined {
  // The second-to-last part of the path is the folder: "/team/plans/Plan.odt" gives "plans". The
  // final `||` turns the empty part of "/Plan" into undefined.
  return fileInfo.BreadcrumbFolderName || queryParams.title?.split('/').at(-2) || undefined
}

/**
 * Keys that can lead from an ordinary object to a prototype shared with others. Reading
 * `__proto__` returns `Object.prototype`, and merging a section into that would add its values to
 * nearly every object.
 */
const unsafeKeys = new Set(['__proto__', 'constructor', 'prototype'])

/** Copies the values of `source` into `target`, including nested sections. Undefined values are skipped. */
export function mergeDeep<Target extends object>(target: Target, source: object): Target {
  for (const [key, value] of Object.entries(source)) {
    if (value === undefined || unsafeKeys.has(key)) continue
    // Values that aren't sections replace the old value whole. A list is one of them: merging
    // `[3]` over `[1, 2]` gives `[3]`.
    if (!isRecord(value)) {
      Reflect.set(target, key, value)
      continue
    }
    const section: unknown = Reflect.get(target, key)
    // A section that the target lacks is copied into a new object instead of being shared. Later
    // merges into the target therefore leave `source`, such as the server's configuration,
    // unchanged.
    Reflect.set(target, key, mergeDeep(isRecord(section) ? section : {}, value))
  }
  return target
}
