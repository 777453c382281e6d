/**
 * Host page for the sample application of the shell, which works like an app with an editor. Parameters of the page
 * address, such as `lang` and `action`, replace those of the host. A large page counts as a tablet.
 */

import { startHostPage } from '../host-page'
import { createEditorEvents, editorConfigOf } from '../load-editor'
import report from './samples/texts/report.docy?url&no-inline'

const SMALLEST_TABLET = 600

/** Name that looks like markup, because names can contain any text. */
const name = '<img src=x onerror=alert(1)>'

const parameters = Object.fromEntries(new URLSearchParams(location.search))
const document = { documentType: 'word', filetype: 'docx', fileuri: new URL(report, location.href).href }
history.replaceState(null, '', `?${new URLSearchParams({ env: 'android', uid: name, ...document, ...parameters })}`)

/** Messages from the editor frame, which the page tests read. */
const frameEvents: unknown[] = []
window.addEventListener('message', ({ data }) => frameEvents.push(typeof data === 'string' ? JSON.parse(data) : data))

Object.assign(window, {
  frameEvents,
  MirvaleNative: new Proxy({}, { get: (_app, operation) => () => answerOfApp(operation) }),
  extensionParams: { url: new URL('shell/', location.href).href },
})

function answerOfApp(operation: string | symbol): unknown {
  return operation === 'isTablet' ? Math.min(window.innerWidth, window.innerHeight) >= SMALLEST_TABLET : ''
}

const appInfo = startHostPage()
window.addEventListener('load', () => {
  const events = { ...createEditorEvents(appInfo), onRequestClose() {}, onRequestRename() {} }
  const config = editorConfigOf(appInfo.queryParams, events)
  const docEditor = new DocsAPI.DocEditor('iframeEditor', {
    ...config,
    document: { ...config.document, title: `${name}.docx` },
    editorConfig: { ...config.editorConfig, customization: { goback: { url: 'https://example.com' } } },
  })
  Object.assign(window, { docEditor })
})
