/**
 * Developer page for an editor with plugins. One plugin has a dialog, one is invisible, and one is this page itself.
 */

import type { PluginsManager } from '../../engine/common/plugins/plugins-manager'
import type { DocEditor } from '../../web-apps/apps/api/documents/doc-editor'
import { parseMessage } from '../../web-apps/apps/common/mobile/boot/window-messages'
import { element } from './support/page-element'
import { samples } from './sample-files/documents'

/**
 * Embeds the mobile editor in a frame together with two plugins and logs what they and the editor
 * report. Choosing a document destroys the running editor and creates another one. The plugin
 * buttons act directly on the plugin manager inside the frame. This page itself takes part as a
 * third plugin: it posts messages to the frame and gets the answers as window messages, while the
 * event counts arrive on a broadcast channel.
 */
const addressOf = (page: string): string => new URL(`plugins/${page}`, location.href).href

/**
 * The order of the dialog's buttons matters, because its script inserts the text for button "0"
 * and only closes for another one. The guid "count-events" is repeated in the autostart list of
 * the editor's configuration.
 */
const descriptions = [
  {
    guid: 'insert-name',
    name: 'Insert a name',
    variations: [
      {
        url: addressOf('insert-name.html'),
        visual: true,
        size: [320, 120],
        buttons: [{ text: 'Insert', textLocale: { de: 'Einfügen' }, isViewer: false }, { text: 'Close' }],
      },
    ],
  },
  {
    guid: 'count-events',
    name: 'Count events',
    autostart: true,
    variations: [
      {
        url: addressOf('count-events.html'),
        isViewer: true,
        events: ['onDocumentContentReady', 'onClick', 'onSelectionEnd', 'onTargetPositionChanged'],
      },
    ],
  },
] as const

/**
 * This script runs inside the editor. A method that the current kind of editor lacks is skipped by
 * the optional call, so a workbook with three sheets falls through to GetSheets and gives 3.
 */
const countParts = `(Api.GetDocument?.() ?? Api.GetPresentation?.())?.GetCount() ?? Api.GetSheets().length`

/**
 * The list shows these documents in the same order, so its selected index is also the index here.
 */
const documents = samples.filter(({ documentType }) => documentType !== 'pdf')
const list = element<HTMLSelectElement>('documents')
let docEditor: DocEditor | undefined

function log(text: string): void {
  const entry = document.createElement('li')
  entry.textContent = text
  element('log').append(entry)
  entry.scrollIntoView({ block: 'nearest' })
}

/** Returns the window of the editor frame, which this page can access because both are of the same site. */
function editorWindow(): (Window & { readonly g_zyl_plugins?: PluginsManager }) | undefined {
  return document.querySelector('iframe')?.contentWindow ?? undefined
}

/** Sends a message to the editor, with this page as a plugin. */
function say(data: Readonly<Record<string, unknown>>): void {
  // The given data is merged beside the guid: say({ type: 'register' }) sends data with guid
  // "this-page" and type "register", inside a message that has its own type.
  const message = { type: 'onExternalPluginMessage', data: { guid: 'this-page', ...data } }
  editorWindow()?.postMessage(JSON.stringify(message), location.origin)
}

function open(): void {
  // Without a selection the index is -1, and the first document is opened.
  const { name, documentType, fileType, address } = documents[list.selectedIndex] ?? documents[0]!
  // The next editor uses the same placeholder element, so the previous one has to go first.
  docEditor?.destroyEditor()
  // The mode comes from the address, as in "?mode=view", and is "edit" otherwise. The plugin
  // descriptions travel as data addresses, and encoding them protects characters such as the
  // umlaut in "Einfügen".
  docEditor = new DocsAPI.DocEditor('iframeEditor', {
    type: 'mobile',
    documentType,
    document: { title: `${name}.${fileType}`, fileType, url: new URL(address, location.href).href, key: name },
    editorConfig: {
      mode: new URLSearchParams(location.search).get('mode') ?? 'edit',
      lang: navigator.language,
      plugins: {
        pluginsData: descriptions.map(
          description => `data:application/json,${encodeURIComponent(JSON.stringify(description))}`,
        ),
        autostart: ['count-events'],
      },
    },
    events: { onDocumentReady: () => log(`${name} is open`) },
  })
}

const buttons = descriptions.map(({ guid, name }) => {
  const button = document.createElement('button')
  button.type = 'button'
  button.textContent = name
  button.addEventListener('click', () => {
    // Looked up at each click, because opening a document replaces the frame. Until the manager
    // exists, a click does nothing.
    const plugins = editorWindow()?.g_zyl_plugins
    if (plugins?.getRun(guid)) plugins.close(guid)
    else plugins?.run(guid)
  })
  return button
})
element('plugins').append(...buttons)
element('register').addEventListener('click', () => say({ type: 'register' }))
element('unregister').addEventListener('click', () => say({ type: 'unregister' }))
element('count').addEventListener('click', () => say({ type: 'command', code: countParts }))
window.addEventListener('message', ({ source, data }) => {
  // Messages from other windows are ignored, and of the editor's own messages only the answers to
  // this page's plugin messages are logged.
  const message = source === editorWindow() ? parseMessage(data) : undefined
  if (message?.type === 'onExternalPluginMessageCallback') log(JSON.stringify(message.data))
})
new BroadcastChannel('plugins').addEventListener('message', ({ data }) => log(String(data)))

list.append(...documents.map(({ name }) => new Option(name)))
list.addEventListener('change', open)
element<HTMLDetailsElement>('tools').open = matchMedia('(min-width: 800px) and (min-height: 500px)').matches
// DocsAPI is a global that is not imported here. The load event comes after the page's scripts
// have run.
window.addEventListener('load', open)
