/** The configuration that a host page hands to the embedding object, and what the object adds to it. */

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
  /** Set by the embedding object. */
  frameEditorId?: string
  /** Set by the embedding object. */
  parentOrigin?: string
}

/** Travels to the frame with "openDocument". Fields beyond these pass through as they are. */
export interface DocumentSection {
  url?: string
  directUrl?: string
  fileType?: string
  title?: string
  key?: string
  /** Whether the file is a form; only for PDF files may the host leave it open. */
  isForm?: boolean
  permissions?: { edit?: boolean; review?: boolean; fillForms?: boolean; [passedOn: string]: unknown }
  token?: string
  [passedOn: string]: unknown
}

/** Travels to the frame with "init". Fields beyond these pass through as they are. */
export interface EditorSection {
  lang?: string
  /** "edit" or "view"; internal editors open with "editdiagram", "editmerge" or "editole". */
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

/** Sections and texts by where they stand, outer ones first. */
const sections = ['document', 'editorConfig', 'events', 'document.permissions', 'editorConfig.customization']
const texts = ['type', 'documentType', 'document.url', 'document.fileType', 'document.title', 'editorConfig.lang']

/** Hosts write configurations by hand: a section that is none counts as left out, and a number as its text. */
export function tidyConfig(config: EditorConfig): void {
  for (const path of sections) {
    changeField(config, path, value => (isObject(value) ? value : undefined))
  }
  for (const path of texts) {
    changeField(config, path, value => (typeof value === 'number' ? String(value) : value))
  }
}

/** Undefined takes the field out. */
function changeField(config: EditorConfig, path: string, change: (value: unknown) => unknown): void {
  const [name = '', ...outer] = path.split('.').reverse()
  const owner = outer.reduce<unknown>((section, key) => isObject(section) && Reflect.get(section, key), config)
  if (!isObject(owner) || !(name in owner)) return
  const value = change(Reflect.get(owner, name))
  if (value === undefined) Reflect.deleteProperty(owner, name)
  else Reflect.set(owner, name, value)
}

/** Takes over what `target` lacks, also inside its sections; what it has stays, whatever it is. */
export function fillDefaults(target: object, defaults: object): void {
  for (const [field, value] of Object.entries(defaults)) {
    const given: unknown = Reflect.get(target, field)
    if (given === undefined) Reflect.set(target, field, structuredClone(value))
    else if (isObject(given) && isObject(value)) fillDefaults(given, value)
  }
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

/** The frame may raise a request only when the host page has a handler for it. */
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

/** Without any `events` the flags stay unset: the frame then decides for itself. */
export function setCapabilityFlags(editorSection: EditorSection, events: EditorEvents | undefined): void {
  if (!events) return
  for (const [flag, event] of Object.entries(capabilityEvents)) {
    editorSection[flag] = typeof events[event] === 'function'
  }
}
