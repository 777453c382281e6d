/**
 * First script of every editor page. It is placed after the loading placeholder and runs before anything is painted, so
 * that the placeholder has the right appearance immediately. The application is large and is loaded later. Until it is
 * visible, this script tells the user and the host if it can't start.
 */
import { DEFAULT_CUSTOMER } from '../../../api/documents/frame-address'
import { applyDeviceSignals } from './device-signals'
import { showFailureNotice } from './failure-notice'
import { checkExtendedPDF, listenForFormCheck } from './form-pdf'
import { HostGateway } from './gateway'
import { type InterfaceLocale, localeOfAddress } from './interface-language'
import { EDITOR_ERROR, Report } from './script-error-watch'
import { scriptParts as pageParts } from './script-parts'
import { themeOfAddress, themeOfStore } from './start-theme'

declare global {
  /** Id by which the host knows this frame. */
  var frameEditorId: string
  /** Origin of the host page, with which the frame exchanges messages. */
  var parentOrigin: string
  var Common: {
    readonly Locale: InterfaceLocale
    /**
     * Whether a PDF document is one of the engine's own forms. Undefined until the host has requested this check and
     * the beginning of the file has been read.
     */
    isExtendedPDF?: boolean
  }
  /** Loads and runs the scripts of the application. */
  var scriptParts: typeof pageParts
}

const parameters = new URLSearchParams(location.search)
globalThis.frameEditorId = parameters.get('frameEditorId') ?? ''
globalThis.parentOrigin = parameters.get('parentOrigin') ?? ''
globalThis.Common = { Locale: localeOfAddress(location.search) }
globalThis.scriptParts = pageParts

const placeholder = document.querySelector<HTMLElement>('.skl-container')
const bar = document.querySelector('.skl-navbar')

applyDeviceSignals(window)
const theme = themeOfStore() ?? themeOfAddress(location.search)
if (theme) document.body.classList.add(`theme-type-${theme}`)
if (parameters.get('indexPostfix') === '_loader') showBrand()

if (bar?.classList.contains('skl-navbar--word')) {
  listenForFormCheck(window, parentOrigin, file => checkExtendedPDF(file, isForm => (Common.isExtendedPDF = isForm)))
  // This page also shows files with a fixed page layout, which have a different placeholder.
  bar.classList.toggle('pdf-view', /pdf|djvu|xps/.test(parameters.get('fileType') ?? ''))
}

// These listeners don't use the capture phase, because a script that fails to load is fetched again before that counts
// as an error.
window.addEventListener('error', ({ message }) => startFailed(message))
window.addEventListener('unhandledrejection', ({ reason }) => startFailed(String(reason)))

/** Shows the host's own name and logo while the page is loading. */
function showBrand(): void {
  const brand = document.createElement('div')
  brand.className = 'skl-brand'
  const [name, logo] = [parameters.get('customer'), parameters.get('logo')]
  if (logo) brand.append(Object.assign(new Image(), { src: logo, alt: '' }))
  if (name && name !== DEFAULT_CUSTOMER) brand.append(name)
  placeholder?.append(brand)
}

function startFailed(text: string): void {
  // The application hides the placeholder when it becomes visible. From then on it reports its own errors.
  if (!placeholder || placeholder.inert || placeholder.querySelector('[role=alert]')) return
  showFailureNotice(placeholder)
  // Once the application's extension object exists, it reports errors itself.
  if ('MirvaleExt' in window) return
  new HostGateway(window, { parentOrigin, frameEditorId }).reportError(EDITOR_ERROR + Report.Script, text)
}
