/**
 * The first script of every editor's page. It stands behind the loading placeholder and runs before anything is painted,
 * so that the placeholder looks right at once; the application is large and comes later. Until that shows itself, this
 * script tells user and host when it cannot.
 */
import { DEFAULT_CUSTOMER } from '../../../api/documents/frame-address'
import { applyDeviceSignals } from './device-signals'
import { showFailureNotice } from './failure-notice'
import { checkExtendedPDF, listenForFormCheck } from './form-pdf-test'
import { HostGateway } from './gateway'
import { type InterfaceLocale, localeOfAddress } from './interface-language'
import { EDITOR_ERROR, Report } from './script-error-watch'
import { scriptParts as pageParts } from './script-parts'
import { themeOfAddress, themeOfStore } from './start-theme'

declare global {
  /** The id under which the host knows this frame, and the only origin that it listens to. */
  var frameEditorId: string
  var parentOrigin: string
  var Common: {
    readonly Locale: InterfaceLocale
    /** Whether a PDF document is one of the engine's own forms; missing until the host has asked and the file was read. */
    isExtendedPDF?: boolean
  }
  /** Brings the application's scripts together. */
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
  // This page also shows files with pages of a fixed layout; its placeholder then looks different.
  bar.classList.toggle('pdf-view', /pdf|djvu|xps/.test(parameters.get('fileType') ?? ''))
}

// Not in the capture phase: a script that does not load is fetched again before it counts as an error.
window.addEventListener('error', ({ message }) => startFailed(message))
window.addEventListener('unhandledrejection', ({ reason }) => startFailed(String(reason)))

/** The host's own name and logo, while the user waits. */
function showBrand(): void {
  const brand = document.createElement('div')
  brand.className = 'skl-brand'
  const [name, logo] = [parameters.get('customer'), parameters.get('logo')]
  if (logo) brand.append(Object.assign(new Image(), { src: logo, alt: '' }))
  if (name && name !== DEFAULT_CUSTOMER) brand.append(name)
  placeholder?.append(brand)
}

function startFailed(text: string): void {
  // The application puts the placeholder away when it shows itself. From then on it speaks for itself.
  if (!placeholder || placeholder.inert || placeholder.querySelector('[role=alert]')) return
  showFailureNotice(placeholder)
  // Its extension object reports errors as soon as it is there.
  if ('MirvaleExt' in window) return
  new HostGateway(window, { parentOrigin, frameEditorId }).reportError(EDITOR_ERROR + Report.Script, text)
}
