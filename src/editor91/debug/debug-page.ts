/**
 * Developer page with an editor in the size of a phone and a list of documents. The page replaces the native part of
 * the app.
 */

import type { DocEditor } from '../../web-apps/apps/api/documents/doc-editor'
import type { EditorEvents } from '../../web-apps/apps/api/documents/frame-messages'
import { openEditor, startHostPage } from '../host-page'
import { BRIDGE_NAME, shownArguments } from '../native-bridge'
import { createNativeEntryPoints } from '../native-entry-points'
import { NativeStandIn } from './support/native-stand-in'
import { element } from './support/page-element'
import { type ListedDocument, faultyFiles, linkedFiles, samples } from './sample-files/documents'
import { deleteSave, listSaves, readSave, storeSave } from './support/stored-saves'

/** Precedes the key of a saved document in its address. */
const STORED_SCHEME = 'stored:'
/** Page parameters that are kept when another document opens. */
const LASTING_PARAMETERS = ['lang', 'debug', 'action']

const appInfo = startHostPage()
const nativePage = createNativeEntryPoints(appInfo)
const params = appInfo.queryParams
let docEditor: DocEditor | undefined

/**
 * Returns the address of this page with different parameters. It is absolute, because the scripts of the frame use it,
 * too.
 */
function addressWith(parameters: Record<string, string>): string {
  const lasting = LASTING_PARAMETERS.flatMap(name => (params.has(name) ? [[name, params.get(name) ?? '']] : []))
  const all = new URLSearchParams([...lasting, ...Object.entries(parameters)])
  return new URL(`?${all.toString()}`, location.href).href
}

const standIn = new NativeStandIn(
  {
    get isTablet() {
      const { clientWidth, clientHeight } = element('phone')
      return Math.min(clientWidth, clientHeight) >= 600
    },
    showLoading(isShown) {
      element('loading').hidden = !isShown
    },
    showKeyboard(isShown) {
      element('keyboard').hidden = !isShown
    },
    async storeFile(address) {
      const response = await fetch(address)
      await storeSave({
        key: params.get('dockey') ?? '',
        name: params.get('name') ?? 'Document',
        documentType: appInfo.documentType,
        fileType: params.get('filetype') ?? '',
        file: await response.blob(),
      })
    },
    leaveEditor: leaveDocument,
    restartEditor: () => location.reload(),
    log(operation, args) {
      const entry = document.createElement('li')
      entry.textContent = [operation, ...shownArguments(operation, args)].join(' ')
      element('log').append(entry)
      entry.scrollIntoView({ block: 'nearest' })
    },
  },
  nativePage,
)

function connectTools(): void {
  const onClick = (id: string, action: () => void) => element(id).addEventListener('click', action)
  onClick('save', () => nativePage.JS_saveToQuit(0))
  onClick('save-and-quit', () => nativePage.JS_saveToQuit(1))
  onClick('toggle-keyboard', () => standIn.setKeyboardVisible(!standIn.isKeyboardVisible))
  onClick('back', pressBackKey)
  const failingSave = element<HTMLInputElement>('failing-save')
  failingSave.addEventListener('change', () => (standIn.isSaveFailing = failingSave.checked))
}

/**
 * Works like the phone's back key: it closes an open popup, or else the editor, which asks about unsaved changes first.
 */
function pressBackKey(): void {
  if (nativePage.JS_tryClosePopup()) return
  if (docEditor && appInfo.mirvaleExt) docEditor.requestClose()
  else leaveDocument()
}

function leaveDocument(): void {
  location.replace(addressWith({}))
}

async function showFiles(): Promise<void> {
  element('files').hidden = false
  element('samples').append(...samples.map(listEntry))
  element('faulty').append(...faultyFiles.map(listEntry))
  element('pages').append(...(await listPages()))
  const saves = await listSaves()
  element('saves').append(
    ...saves.map(save => {
      const entry = listEntry({ ...save, address: STORED_SCHEME + save.key })
      const button = document.createElement('button')
      button.textContent = 'Delete'
      button.addEventListener('click', () => void deleteSave(save.key).then(() => entry.remove()))
      entry.append(button)
      return entry
    }),
  )
}

function listEntry({ name, documentType, fileType, address, hasOwnPage = false }: ListedDocument): HTMLLIElement {
  const isStored = address.startsWith(STORED_SCHEME)
  const link = document.createElement('a')
  link.textContent = name
  link.dataset.kind = documentType
  link.dataset.letter = fileType.charAt(0).toUpperCase()
  const file = new URL(address, location.href).href
  link.href = hasOwnPage
    ? // In debug mode, the page for PDF files downloads the files that it saves.
      `../../pdf_editor/web/viewer.html?${new URLSearchParams({ file, debug: '1' }).toString()}`
    : addressWith({
        env: 'android',
        documentType,
        filetype: fileType,
        name,
        fileuri: file,
        dockey: isStored ? address.slice(STORED_SCHEME.length) : `${name}-${Date.now()}`,
      })
  const entry = document.createElement('li')
  entry.append(link)
  return entry
}

/** Returns an entry for each other page in this folder, with the title and description of the page. */
async function listPages(): Promise<HTMLLIElement[]> {
  const pages = import.meta.glob<string>(['./*.html', '!./editor_debug.html'], { query: '?raw', import: 'default' })
  const sources = await Promise.all(Object.values(pages).map(load => load()))
  return Object.keys(pages).map((address, index) => {
    const page = new DOMParser().parseFromString(sources[index] ?? '', 'text/html')
    const link = document.createElement('a')
    link.href = address
    const name = document.createElement('span')
    const description = document.createElement('small')
    description.textContent = page.querySelector<HTMLMetaElement>('meta[name=description]')?.content ?? ''
    name.append(page.title, description)
    link.append(name)
    const entry = document.createElement('li')
    entry.append(link)
    return entry
  })
}

/** Returns the parameters for opening the editor. A saved document gets an address that the frame can read. */
async function editorParameters(): Promise<ReadonlyMap<string, string>> {
  const address = params.get('fileuri') ?? ''
  if (!address.startsWith(STORED_SCHEME)) return params
  const save = await readSave(address.slice(STORED_SCHEME.length))
  return save ? new Map([...params, ['fileuri', URL.createObjectURL(save.file)]]) : params
}

/**
 * Opens the host page with the parameters in the file at `address`. The four parameters in `ownParameters` always come
 * from the address of this page instead, and are left out if it lacks them.
 */
function openDescribedDocument(address: URL): void {
  xhrGet(address.href, described => {
    const ownParameters = ['editormode', 'action', 'lang', 'env'].map(name => [name, params.get(name)])
    const all = { ...described, ...Object.fromEntries(ownParameters), debug: '1' }
    const pairs = Object.entries(all).filter(([, value]) => value !== undefined)
    const query = pairs.map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    location.replace(`../editor_inapp.html?${query.join('&')}`)
  })
}

function xhrGet(address: string, callback: (answer: object) => void): void {
  const request = new XMLHttpRequest()
  request.open('GET', address)
  request.onload = () => {
    if (request.status === 200) callback(JSON.parse(request.responseText))
  }
  request.send()
}

const events: EditorEvents = {
  onRequestClose: leaveDocument,
  onRequestReferenceData({ target, data }) {
    const address = linkedFiles.get(data.path)
    const answer = address ? { url: new URL(address, location.href).href } : { error: 'Not among the samples' }
    target.setReferenceData({ ...data, ...answer })
  },
}

async function start(): Promise<void> {
  const description = params.get('doc_url')
  if (description) {
    const address = new URL(description, location.href)
    // A link to this page must not make the editor open something from another site.
    if (address.origin === location.origin) openDescribedDocument(address)
  } else if (params.get('fileuri')) {
    const tools = element<HTMLDetailsElement>('tools')
    tools.hidden = false
    tools.open = matchMedia('(min-width: 800px) and (min-height: 500px)').matches
    docEditor = openEditor(appInfo, await editorParameters(), events)
  } else {
    await showFiles()
  }
}

if (appInfo.env === 'android') window[BRIDGE_NAME] = standIn.bridgeObject()
connectTools()
window.addEventListener('load', () => void start())
