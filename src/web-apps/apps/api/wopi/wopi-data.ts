/** What a document store says of the file and its user, under the names that WOPI gives them. */
export interface FileInfo {
  BaseFileName?: string
  /** With its dot. */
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
  /** Messages to and from the store's page are for this origin alone; without it none are sent or taken. */
  PostMessageOrigin?: string
}

export interface UserAuth {
  /** Address of the file at the store. */
  wopiSrc?: string
  access_token?: string
  userSessionId?: string
  /** "view", or an editing mode. */
  mode?: string
}

export interface QueryParams {
  /** "1" asks for the kind that is embedded in a page of text. */
  embed?: string
  mobile?: string
  formsubmit?: string
  lang?: string
  ui?: string
  /** Region. */
  rs?: string
  /** "1" is the light theme, "2" the dark one. */
  thm?: string
  /** "1" switches the chat off. */
  dchat?: string
  /** Path of the file; its last folder is shown. */
  title?: string
}

/** All that the server writes into the page. */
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
