/** Builds the address of the editor frame's page from a checked configuration. */

import type { Customization, EditorConfig } from './editor-config'
import { applicationsByFileType, documentTypes, isFixedLayout, isFormTemplate } from './file-types'

/** Where the embedding interface stands below the applications, and the name of its script. */
export const API_FOLDER = 'api/documents/'
const API_SCRIPT = `${API_FOLDER}api.js`

const FORCED_TYPE_KEY = 'zyl-force-editor-type'

/** Stands in the address where the host has no name of its own. */
export const DEFAULT_CUSTOMER = 'HOLLOWMERE'

declare global {
  interface Window {
    /** A host that serves the applications from elsewhere names their place here. */
    extensionParams?: { url?: string }
  }
}

/** Address of the embedding interface's own script element; empty when the page has none. */
export function apiScriptAddress(): string {
  const addresses = Array.from(document.scripts, script => script.src).reverse()
  return addresses.find(address => address.toLowerCase().includes(API_SCRIPT)) ?? ''
}

/** The folder of the applications, with a "/" at its end. */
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

/** The user may have asked for the desktop editors on this device once before. */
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

/** The kind of application that opens; also notes in the configuration when a stored wish changed it. */
function correctAppType(config: EditorConfig): string | undefined {
  const section = config.editorConfig
  if (config.type !== 'mobile' || section?.customization?.mobile?.disableForceDesktop === true) return config.type
  if (storedEditorType() !== 'desktop') return config.type
  if (section) section.forceDesktop = true
  return 'desktop'
}

/** The page's address without parameters. */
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

/** A document type, or "common" for a PDF file that may turn out to be a form. */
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

/** The parameters behind the page's address, from "?" on, in the order in which the frame has always got them. */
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

/** Only of a PDF file may it stay open whether it is a form. */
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

/** What the frame shows while it loads. */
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
    // The embedded kind has no use for a light form alone.
    if (!isEmbedded || image || logo.imageDark) add('headerlogolight', logo.imageLight)
  }
  return parameters
}

/** Encodes everything that could end the value; addresses stay readable. */
function encodeReadably(value: string): string {
  return encodeURIComponent(value).replaceAll('%3A', ':').replaceAll('%2F', '/')
}
