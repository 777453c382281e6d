/** A document store's information about a file and its user, with the names used by WOPI. */
export interface FileInfo {
  BaseFileName?: string
  /** File extension including the dot. */
  FileExtension?: string
  BreadcrumbDocName?: string
  BreadcrumbFolderName?: string
  BreadcrumbFolderUrl?: string
  BreadcrumbBrandName?: string
  BreadcrumbBrandUrl?: string
  FileUrl?: string
  TemplateSource?: string
  UserId?: string
  UserFriendlyName?: string
  IsAnonymousUser?: boolean
  ReadOnly?: boolean
  UserCanWrite?: boolean
  UserCanOnlyComment?: boolean
  UserCanReview?: boolean
  SupportsReviewing?: boolean
  SupportsUpdate?: boolean
  UserCanNotWriteRelative?: boolean
  SupportsRename?: boolean
  UserCanRename?: boolean
  CopyPasteRestrictions?: string
  DisablePrint?: boolean
  HidePrintOption?: boolean
  ClosePostMessage?: boolean
  CloseUrl?: string
  EditModePostMessage?: boolean
  HostEditUrl?: string
  EditNotificationPostMessage?: boolean
  FileSharingPostMessage?: boolean
  FileSharingUrl?: string
  FileVersionPostMessage?: boolean
  FileVersionUrl?: string
  EnableInsertRemoteImage?: boolean
  FileNameMaxLength?: number
  /**
   * Origin of the store's page. Messages are only exchanged with this origin. If it is missing, none are sent or
   * accepted.
   */
  PostMessageOrigin?: string
}

export interface UserAuth {
  /** Address of the file in the document store. */
  wopiSrc?: string
  access_token?: string
  userSessionId?: string
  /** "view" or an editing mode. */
  mode?: string
}

export interface QueryParams {
  /** "1" for the editor that is embedded in another page. */
  embed?: string
  mobile?: string
  formsubmit?: string
  lang?: string
  ui?: string
  /** Region, such as "de-DE". */
  rs?: string
  /** "1" for the light theme, "2" for the dark one. */
  thm?: string
  /** "1" switches the chat off. */
  dchat?: string
  /** Path of the file. Its last folder is shown in the editor. */
  title?: string
}

/** All data that the server writes into the page. */
export interface WopiData {
  readonly key: string
  readonly documentType: string
  readonly token: string
  readonly fileInfo: FileInfo
  readonly userAuth: UserAuth
  readonly queryParams: QueryParams
  /** The server's own configuration of the editor. */
  readonly docsApiConfig: object
}
