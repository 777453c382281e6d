/**
 * Hosts the shell's sample application as an app hosts an editor. The page address can say what the host says, such as
 * `lang` and `action`; a large page is a tablet.
 */

import { startHostPage } from '../host-page'
import { createEditorEvents, editorConfigOf } from '../load-editor'
import report from './samples/texts/report.docy?url&no-inline'

const SMALLEST_TABLET = 600

/** Names may hold anything; here they look like markup everywhere. */
const name = '<img src=x onerror=alert(1)>'

const asked = Object.fromEntries(new URLSearchParams(location.search))
const document = { documentType: 'word', filetype: 'docx', fileuri: new URL(report, location.href).href }
history.replaceState(null, '', `?${new URLSearchParams({ env: 'android', uid: name, ...document, ...asked })}`)

/** What the frame has told this page; the page tests read it. */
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
