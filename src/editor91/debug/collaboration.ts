/**
 * Developer page on which two users edit a document in turn, with all rights that a host can give. In apps, comments
 * can only be read.
 */

import type { DocEditor } from '../../web-apps/apps/api/documents/doc-editor'
import type { EditorConfig } from '../../web-apps/apps/api/documents/editor-config'
import type { EditorEvents } from '../../web-apps/apps/api/documents/frame-messages'
import { offerCopies } from './support/compared-copies'
import { type ListedDocument, samples } from './sample-files/documents'
import { element } from './support/page-element'

const users = [
  { id: 'ann', name: 'Ann Lee' },
  { id: 'bob', name: 'Bob Moss' },
] as const

/**
 * The index of the selected entry is used directly in this array, so the list must show the same
 * documents in the same order.
 */
const documents = samples.filter(({ documentType }) => documentType !== 'pdf')
const list = element<HTMLSelectElement>('documents')
/**
 * The buttons stand in the order of `users`, because `open` finds the user of a button by its
 * index.
 */
const buttons = users.map(user => {
  const button = document.createElement('button')
  button.textContent = user.name
  button.addEventListener('click', () => passOn(user))
  return button
})
let docEditor: DocEditor | undefined
let user: (typeof users)[number] = users[0]
/** Versions of the open document. Each copy that one user passes to the other is a version. */
let versions: { readonly url: string; readonly user: (typeof users)[number]; readonly created: string }[] = []

function log(text: string): void {
  const entry = document.createElement('li')
  entry.textContent = text
  element('log').append(entry)
  entry.scrollIntoView({ block: 'nearest' })
}

/**
 * The handlers read `user`, `versions` and `docEditor` when they are called, so this one object
 * serves every editor that the page opens.
 */
const events: EditorEvents = {
  onDocumentReady: () => log(`${user.name} has the document`),
  onDocumentStateChange: ({ data }) => data && log('It has changes'),
  onError: ({ data }) => log(`Error ${data.errorCode}: ${data.errorDescription}`),
  onDownloadAs: ({ data }) => void openCopy(data.url),
  // Version numbers start at 1, so version 1 is `versions[0]` and the newest version has the
  // length of the list as its number.
  onRequestHistory: ({ target }) =>
    target.refreshHistory({
      currentVersion: versions.length,
      history: versions.map(({ user: author, created }, index) => ({ version: index + 1, user: author, created })),
    }),
  onRequestHistoryData: ({ data }) =>
    docEditor?.setHistoryData({ version: data, url: versions[Number(data) - 1]?.url ?? '' }),
  onRequestRestore({ data }) {
    // Data without a revision counts as 0. That matches no entry in `versions`, so nothing opens.
    const revision = typeof data === 'object' && data && 'revision' in data ? Number(data.revision) : 0
    log(`Version ${revision} comes back`)
    const { url } = versions[revision - 1] ?? {}
    // Restoring does not cut off later versions. If version 1 of 3 comes back, `open` adds it
    // again as version 4.
    if (url !== undefined) open(url)
  },
  onRequestSharingSettings({ target }) {
    log('It asks who may open the document')
    target.setSharingSettings({
      sharingSettings: users.map(({ name }) => ({ user: name, permissions: 'Full access' })),
    })
  },
}

/**
 * The configuration contains the user of the moment, so `user` has to be set before. The key
 * contains the time, so that the same document gets another key when it is opened later.
 */
function configOf({ name, documentType, fileType }: ListedDocument, url: string): EditorConfig {
  const permissions = {
    edit: true,
    review: true,
    comment: true,
    fillForms: true,
    copy: true,
    download: true,
    print: true,
  }
  return {
    type: 'mobile',
    documentType,
    document: { title: `${name}.${fileType}`, fileType, url, key: `${name}-${Date.now()}`, permissions },
    editorConfig: {
      mode: 'edit',
      lang: new URLSearchParams(location.search).get('lang') ?? navigator.language,
      user: { ...user },
      canViewComments: true,
      canViewReview: true,
      sharingSettingsUrl: new URL('sharing_settings.html', location.href).href,
      customization: { comments: true },
    },
    events,
  }
}

/**
 * Replaces the editor with one for the document at `address`, adds that address to the versions
 * and disables the button of the user who now has the document. The previous editor is destroyed
 * first, because both use the same place on the page.
 */
function open(address: string): void {
  docEditor?.destroyEditor()
  versions.push({ url: new URL(address, location.href).href, user, created: new Date().toLocaleString() })
  for (const [index, button] of buttons.entries()) button.disabled = users[index] === user
  const chosen = documents[list.selectedIndex]
  // The address is made absolute. One that is absolute already, such as the blob address from
  // `openCopy`, stays as it is.
  if (chosen) docEditor = new DocsAPI.DocEditor('iframeEditor', configOf(chosen, new URL(address, location.href).href))
}

/** Passes the document to the other user. The editor writes it and then calls `onDownloadAs`. */
function passOn(next: typeof user): void {
  // The user changes before the download starts, because `open` runs later, from `onDownloadAs`,
  // and takes the user from here.
  user = next
  docEditor?.downloadAs()
}

/** Opens the file that the editor has written. It is fetched first, because its address is lost with that editor. */
async function openCopy(address: string): Promise<void> {
  if (!address) return log('The document could not be written')
  const response = await fetch(address)
  // The new address belongs to this page, so it stays valid after `open` has destroyed the editor,
  // and older versions can still be shown.
  open(URL.createObjectURL(await response.blob()))
}

list.append(...documents.map(({ name }) => new Option(name)))
list.addEventListener('change', () => {
  // Another document starts its own history, so `open` then adds its version 1.
  versions = []
  open(documents[list.selectedIndex]?.address ?? '')
})
element('users').append(...buttons)
void offerCopies()
element<HTMLDetailsElement>('tools').open = matchMedia('(min-width: 800px) and (min-height: 500px)').matches
// `DocsAPI` is a global that no import provides, so the first document waits until the scripts of
// the page have loaded.
window.addEventListener('load', () => open(documents[0]?.address ?? ''))
