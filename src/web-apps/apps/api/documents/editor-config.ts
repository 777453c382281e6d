/** Configuration of an embedded editor. The host page provides it, and the embedding object completes it. */

import type { EditorEvents } from './frame-messages'

export interface EditorConfig {
  type?: string
  width?: string
  height?: string
  documentType?: string
  title?: string
  token?: string
  document?: DocumentSection
  editorConfig?: EditorSection
  events?: EditorEvents
  /** Id of the replaced placeholder. Set by the embedding object. */
  frameEditorId?: string
  /** Origin of the host page. Set by the embedding object. */
  parentOrigin?: string
}

/**
 * Settings of the document, which the command "openDocument" sends to the frame. Unknown fields are passed on
 * unchanged.
 */
export interface DocumentSection {
  url?: string
  directUrl?: string
  fileType?: string
  title?: string
  key?: string
  /**
   * Whether a PDF file is a form. If undefined, the frame finds this out. For other files, it depends only on the file
   * type.
   */
  isForm?: boolean
  permissions?: { edit?: boolean; review?: boolean; fillForms?: boolean; [passedOn: string]: unknown }
  token?: string
  [passedOn: string]: unknown
}

/** Settings of the editor, which the command "init" sends to the frame. Unknown fields are passed on unchanged. */
export interface EditorSection {
  lang?: string
  /** "edit" or "view". Internal editors use "editdiagram", "editmerge" or "editole". */
  mode?: string
  canCoAuthoring?: boolean
  user?: { id?: string | number; name?: string; [passedOn: string]: unknown }
  customization?: Customization
  targetApp?: string
  forceDesktop?: boolean
  shardkey?: string
  mergeFolderUrl?: string
  saveAsUrl?: string
  [passedOn: string]: unknown
}

export interface Customization {
  about?: boolean
  feedback?: unknown
  loaderName?: string
  loaderLogo?: string
  logo?: {
    image?: string
    imageEmbedded?: string
    imageDark?: string
    imageLight?: string
    visible?: boolean
    [passedOn: string]: unknown
  }
  compactHeader?: boolean
  toolbarNoTabs?: boolean
  toolbar?: boolean
  uiTheme?: string
  wordHeadingsColor?: string
  features?: { tabBackground?: string | { mode?: string; change?: boolean }; [passedOn: string]: unknown }
  integrationMode?: string
  mobile?: { disableForceDesktop?: boolean; [passedOn: string]: unknown }
  [passedOn: string]: unknown
}

export const defaultConfig = {
  type: 'desktop',
  width: '100%',
  height: '100%',
  editorConfig: {
    lang: 'en',
    canCoAuthoring: true,
    customization: { about: true, feedback: false },
  },
} satisfies EditorConfig

/** Paths of the fields that must be objects, outer ones first. */
const sections = ['document', 'editorConfig', 'events', 'document.permissions', 'editorConfig.customization']
/** Paths of the fields that must be texts. */
const texts = ['type', 'documentType', 'document.url', 'document.fileType', 'document.title', 'editorConfig.lang']

/**
 * Corrects mistakes in a configuration, because hosts write it by hand. Sections that aren't objects are removed, and
 * numbers are converted to texts.
 */
export function tidyConfig(config: EditorConfig): void {
  for (const path of sections) {
    changeField(config, path, value => (isObject(value) ? value : undefined))
  }
  for (const path of texts) {
    changeField(config, path, value => (typeof value === 'number' ? String(value) : value))
  }
}

/** Replaces the value of a field with the result of `change`. If the result is undefined, the field is removed. */
function changeField(config: EditorConfig, path: string, change: (value: unknown) => unknown): void {
  const [name = '', ...outer] = path.split('.').reverse()
  const owner = outer.reduce<unknown>((section, key) => isObject(section) && Reflect.get(section, key), config)
  if (!isObject(owner) || !(name in owner)) return
  const value = change(Reflect.get(owner, name))
  if (value === undefined) Reflect.deleteProperty(owner, name)
  else Reflect.set(owner, name, value)
}

/** Adds default values to a configuration and its sections. Only undefined fields are set. */
export function fillDefaults(target: object, defaults: object): void {
  for (const [field, value] of Object.entries(defaults)) {
    const current: unknown = Reflect.get(target, field)
    if (current === undefined) Reflect.set(target, field, structuredClone(value))
    else if (isObject(current) && isObject(value)) fillDefaults(current, value)
  }
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

/** Events that the frame may only raise if the host page has a handler for them, by the configuration flag for each. */
const capabilityEvents = {
  canUseHistory: 'onRequestHistory',
  canHistoryClose: 'onRequestHistoryClose',
  canHistoryRestore: 'onRequestRestore',
  canSendEmailAddresses: 'onRequestEmailAddresses',
  canRequestEditRights: 'onRequestEditRights',
  canRequestClose: 'onRequestClose',
  canRename: 'onRequestRename',
  canMakeActionLink: 'onMakeActionLink',
  canRequestUsers: 'onRequestUsers',
  canRequestSendNotify: 'onRequestSendNotify',
  canRequestSaveAs: 'onRequestSaveAs',
  canRequestInsertImage: 'onRequestInsertImage',
  canRequestMailMergeRecipients: 'onRequestMailMergeRecipients',
  canRequestCompareFile: 'onRequestCompareFile',
  canRequestSharingSettings: 'onRequestSharingSettings',
  canRequestCreateNew: 'onRequestCreateNew',
  canRequestReferenceData: 'onRequestReferenceData',
  canRequestOpen: 'onRequestOpen',
  canRequestSelectDocument: 'onRequestSelectDocument',
  canRequestSelectSpreadsheet: 'onRequestSelectSpreadsheet',
  canRequestReferenceSource: 'onRequestReferenceSource',
  canSaveDocumentToBinary: 'onSaveDocument',
  canStartFilling: 'onRequestStartFilling',
  canRequestRefreshFile: 'onRequestRefreshFile',
  canUpdateVersion: 'onOutdatedVersion',
  canRequestFillingStatus: 'onRequestFillingStatus',
} satisfies Record<string, keyof EditorEvents>

/**
 * Sets a flag for each request that the host page can handle. Without `events`, no flags are set and the frame decides
 * itself.
 */
export function setCapabilityFlags(editorSection: EditorSection, events: EditorEvents | undefined): void {
  if (!events) return
  for (const [flag, event] of Object.entries(capabilityEvents)) {
    editorSection[flag] = typeof events[event] === 'function'
  }
}
