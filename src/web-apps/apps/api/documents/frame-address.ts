/** Builds the address of the page in the editor frame from a checked configuration. */

import type { Customization, EditorConfig } from './editor-config'
import { applicationsByFileType, documentTypes, isFixedLayout, isFormTemplate } from './file-types'

/** Folder of the embedding interface, relative to the folder of the applications. */
export const API_FOLDER = 'api/documents/'
const API_SCRIPT = `${API_FOLDER}api.js`

const FORCED_TYPE_KEY = 'zyl-force-editor-type'

/** Customer name in the page address if the host doesn't set its own. */
export const DEFAULT_CUSTOMER = 'HOLLOWMERE'

declare global {
  interface Window {
    /** Set by hosts that serve the applications from another place. */
    extensionParams?: { url?: string }
  }
}

/** Returns the address of the script that contains the embedding interface, or an empty text if the page has none. */
export function apiScriptAddress(): string {
  const addresses = Array.from(document.scripts, script => script.src).reverse()
  return addresses.find(address => address.toLowerCase().includes(API_SCRIPT)) ?? ''
}

/** Returns the address of the folder that contains the applications, with a "/" at the end. */
export function applicationsPath(type?: string): string {
  const served = window.extensionParams?.url
  if (served) return `${served}apps/`
  const script = apiScriptAddress()
  if (type === 'test') return `${textBefore(script, `apps/${API_FOLDER}`)}test/`
  return textBefore(script, API_FOLDER)
}

function textBefore(text: string, end: string): string {
  const position = text.toLowerCase().lastIndexOf(end)
  return position < 0 ? '' : text.slice(0, position)
}

/** Returns the type of editor that the user has chosen for this device, or null if there is none. */
function storedEditorType(): string | null {
  try {
    localStorage.setItem('test', 'test')
    localStorage.removeItem('test')
    return localStorage.getItem(FORCED_TYPE_KEY)
  } catch {
    return null
  }
}

export function storeEditorType(type: string): void {
  localStorage.setItem(FORCED_TYPE_KEY, type)
}

/**
 * Returns the type of application to be opened. If a choice of the user has changed it, this is noted in the
 * configuration.
 */
function correctAppType(config: EditorConfig): string | undefined {
  const section = config.editorConfig
  if (config.type !== 'mobile' || section?.customization?.mobile?.disableForceDesktop === true) return config.type
  if (storedEditorType() !== 'desktop') return config.type
  if (section) section.forceDesktop = true
  return 'desktop'
}

/** Returns the address of the page without parameters. */
export function getAppPath(config: EditorConfig): string {
  const appType = correctAppType(config)
  const { document, editorConfig } = config
  const permissions = document?.permissions
  const fillForms =
    permissions !== undefined && (permissions.fillForms ?? permissions.edit !== false) && editorConfig?.mode !== 'view'

  const path = applicationsPath(config.type)
  const application = applicationOf(config, appType, fillForms)
  if (application === 'common') return `${path}common/index.html`

  const folder = documentTypes.get(application)?.applicationFolder ?? 'documenteditor'
  const pageKind = pageKindOf(appType, fillForms && document?.isForm === true)
  return `${path}${folder}/${pageKind}/${pageKind === 'forms' ? 'index.html' : indexPage(config)}`
}

/** Returns a document type, or "common" for a PDF file that may be a form. */
function applicationOf(config: EditorConfig, appType: string | undefined, fillForms: boolean): string {
  const { fileType = '', isForm } = config.document ?? {}
  const isOpenQuestion = typeof isForm !== 'boolean'
  if (isFixedLayout(fileType)) return appType === 'mobile' || appType === 'embedded' ? 'word' : 'pdf'
  if (fileType === 'pdf') {
    if (appType === 'mobile') return 'pdf'
    if (appType === 'embedded') return fillForms && isOpenQuestion ? 'common' : 'word'
    if (isOpenQuestion) return 'common'
    return isForm ? 'word' : 'pdf'
  }
  if (isFormTemplate(fileType)) return 'word'
  return config.documentType?.toLowerCase() || applicationsByFileType.get(fileType) || 'word'
}

function pageKindOf(appType: string | undefined, isFilledForm: boolean): string {
  if (appType === 'mobile') return 'mobile'
  if (appType === 'embedded') return isFilledForm ? 'forms' : 'embed'
  return 'main'
}

function indexPage(config: EditorConfig): string {
  if (hasOwnLoader(config)) return 'index_loader.html'
  return isInternalEditor(config) ? 'index_internal.html' : 'index.html'
}

function hasOwnLoader({ editorConfig }: EditorConfig): boolean {
  const { toolbarNoTabs, loaderName, loaderLogo } = editorConfig?.customization ?? {}
  return Boolean(toolbarNoTabs || (editorConfig?.targetApp !== 'desktop' && (loaderName || loaderLogo)))
}

function isInternalEditor({ editorConfig }: EditorConfig): boolean {
  return /^edit(diagram|merge|ole)$/.test(editorConfig?.mode ?? '')
}

/** Returns the parameters of the page address, beginning with "?". Their order must stay the same for the frame. */
export function getAppParameters(config: EditorConfig): string {
  const { document, editorConfig = {} } = config
  const { customization = {}, mode, lang, shardkey, targetApp } = editorConfig
  const { fileType, permissions, key } = document ?? {}
  const parameters = ['_dc=0']
  function add(name: string, value: string | boolean | undefined): void {
    if (value !== undefined && value !== '') parameters.push(`${name}=${encodeReadably(String(value))}`)
  }

  add('lang', lang)
  if (targetApp !== 'desktop') parameters.push(...brandParameters(customization, config.type))
  if (isInternalEditor(config)) add('internal', true)
  add('type', config.type)
  add('frameEditorId', config.frameEditorId)

  const isFormFile = fileType === 'pdf' || isFormTemplate(fileType)
  if (isFormFile) {
    if (permissions?.edit === false || mode === 'view') add('mode', 'fillforms')
  } else if (mode === 'view' || (permissions?.edit === false && !permissions.review)) {
    add('mode', 'view')
  }
  add('isForm', isFormAnswer(config))

  if (customization.compactHeader) add('compact', true)
  add('tabBackground', tabBackgroundOf(customization))
  if (customization.toolbar === false) add('toolbar', false)
  add('parentOrigin', config.parentOrigin)
  add('uitheme', customization.uiTheme)
  add('fileType', fileType)
  if (shardkey && shardkey !== key) add('shardkey', key)
  if (hasOwnLoader(config)) add('indexPostfix', '_loader')
  const headingsColor: unknown = customization.wordHeadingsColor
  if (typeof headingsColor === 'string') add('headingsColor', headingsColor.replace('#', ''))
  return `?${parameters.join('&')}`
}

/** Returns whether the file is a form. For PDF files, this is undefined if the host doesn't say it. */
export function isFormAnswer({ document }: EditorConfig): boolean | undefined {
  if (document?.fileType !== 'pdf') return isFormTemplate(document?.fileType)
  return typeof document.isForm === 'boolean' ? document.isForm : undefined
}

function tabBackgroundOf({ features }: Customization): string | undefined {
  const background = features?.tabBackground
  if (!background) return undefined
  if (typeof background !== 'object') return `${background}-ls`
  return (background.mode ?? 'header') + (background.change === false ? '' : '-ls')
}

/** Returns the parameters for the name and logos that the frame shows while it is loading. */
function brandParameters({ loaderName, loaderLogo, logo }: Customization, type: string | undefined): string[] {
  const parameters: string[] = []
  function add(name: string, value: string | undefined): void {
    if (value) parameters.push(`${name}=${encodeURIComponent(value)}`)
  }

  if (loaderName !== 'none') add('customer', loaderName || DEFAULT_CUSTOMER)
  add('logo', loaderLogo)
  if (logo?.visible === false) {
    parameters.push('headerlogo=')
  } else if (logo) {
    const isEmbedded = type === 'embedded'
    const image = logo.image || (isEmbedded ? logo.imageEmbedded : '')
    add('headerlogo', image)
    add('headerlogodark', logo.imageDark)
    // In the embedded editor, a logo for light themes isn't used on its own.
    if (!isEmbedded || image || logo.imageDark) add('headerlogolight', logo.imageLight)
  }
  return parameters
}

/** Encodes all characters that could end the value, but keeps addresses readable. */
function encodeReadably(value: string): string {
  return encodeURIComponent(value).replaceAll('%3A', ':').replaceAll('%2F', '/')
}
