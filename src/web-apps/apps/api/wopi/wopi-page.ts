/** Page that a document store embeds. It opens the editor for a file of the store, and passes requests between both. */

import { findEditorFrame } from '../../../../editor91/editor-frame'
import { parseAddress } from '../../../../engine/common/base/links'
import { createEditorConfig, interfaceLanguage, type WopiEventHandlers } from './wopi-config'
import type { FileInfo, WopiData } from './wopi-data'
import { EditNotification, StoreMessages } from './wopi-messages'

declare global {
  /** Written into the page by the server. */
  var wopiPage: { readonly documentType: string; readonly token: string }
}

const PLACEHOLDER_ID = 'iframeEditor'
const DEFAULT_ERROR = 'Sorry, editor could not be loaded. Please contact your administrator.'

/** Opens the editor for the file whose data the server has written into the page. */
function connectEditor(): void {
  const data = readPageData()
  if (!data?.fileInfo.BaseFileName) {
    showError()
    return
  }
  const { fileInfo, queryParams, userAuth } = data
  const messages = new StoreMessages({
    origin: fileInfo.PostMessageOrigin ?? '',
    language: interfaceLanguage(queryParams),
    userSessionId: userAuth.userSessionId,
  })
  // Purpose of the last request for a picture, which isn't included in the answer of the store.
  let insertionKind: string | undefined
  const handlers = createEventHandlers(fileInfo, messages, kind => (insertionKind = kind))
  const editor = new DocsAPI.DocEditor(PLACEHOLDER_ID, createEditorConfig(data, handlers))

  messages.listen({
    Blur_Focus() {
      console.log('Blur_Focus')
      editor.blurFocus()
    },
    Grab_Focus() {
      console.log('Grab_Focus')
      editor.grabFocus()
    },
    Action_InsertGraphic(values) {
      if (values) editor.insertImage({ c: insertionKind, images: [{ url: Reflect.get(values, 'url') }] })
    },
    Host_PostmessageReady: () => console.log('Host_PostmessageReady'),
  })
  fixSize()
  window.addEventListener('resize', fixSize)
  window.addEventListener('orientationchange', fixSize)
}

function createEventHandlers(
  fileInfo: FileInfo,
  messages: StoreMessages,
  rememberInsertionKind: (kind: string) => void,
): WopiEventHandlers {
  const createdAt = Date.now()
  const edits = new EditNotification(() => messages.send('Edit_Notification'))
  return {
    onAppReady() {
      messages.send('App_LoadingStatus', { DocumentLoadedTime: Date.now() - createdAt, Status: 'Document_Loaded' })
      console.log('App ready')
    },
    onDocumentStateChange({ data: isModified }) {
      if (isModified) edits.documentChanged()
    },
    onRequestRename({ data: name }) {
      if (name) messages.send('File_Rename', { NewName: name })
    },
    onRequestClose() {
      if (fileInfo.ClosePostMessage) messages.send('UI_Close')
      else leaveFor(fileInfo.CloseUrl)
    },
    onRequestEditRights() {
      if (fileInfo.EditModePostMessage) messages.send('UI_Edit')
      else openWindow(fileInfo.HostEditUrl)
    },
    // The copy itself is sent directly between the servers.
    onRequestSaveAs: ({ target }) => target.serviceCommand('wopi:saveAsComplete'),
    onRequestSharingSettings() {
      if (fileInfo.FileSharingPostMessage) messages.send('UI_Sharing')
      else openWindow(fileInfo.FileSharingUrl)
    },
    onRequestHistory() {
      if (fileInfo.FileVersionPostMessage) messages.send('UI_FileVersions')
      else openWindow(fileInfo.FileVersionUrl)
    },
    onRequestInsertImage({ data }) {
      rememberInsertionKind(data.c)
      messages.send('UI_InsertGraphic')
    },
    // The frame itself requested this file, in order to save, print or share it. The next such operation only starts
    // after the answer.
    onDownloadAs: ({ data }) => findEditorFrame().extension?.onRequestDownloadFinished(data.url),
    onError: ({ data }) => console.log(data),
    onOutdatedVersion: () => location.reload(),
  }
}

/** Returns the data that the server has written into the page, or undefined if it can't be read. */
function readPageData(): WopiData | undefined {
  try {
    return {
      ...wopiPage,
      key: elementData('keyData'),
      fileInfo: sectionData('fileInfoJsonData'),
      userAuth: sectionData('userAuthJsonData'),
      queryParams: sectionData('queryParamsJsonData'),
      docsApiConfig: sectionData('docsApiConfigJsonData'),
    }
  } catch {
    // The error message can contain part of the user's token, so it isn't logged.
    console.log('The server wrote something into the page that cannot be read')
    return undefined
  }
}

function sectionData(elementId: string): object {
  const section: unknown = JSON.parse(elementData(elementId))
  if (typeof section !== 'object' || section === null) throw new TypeError(`No object in ${elementId}`)
  return section
}

function elementData(elementId: string): string {
  return document.getElementById(elementId)?.dataset.json ?? ''
}

function webAddress(address: string | undefined): string | undefined {
  const url = parseAddress(address ?? '')
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url.href : undefined
}

function leaveFor(address: string | undefined): void {
  const target = webAddress(address)
  if (target) window.parent.location.href = target
}

function openWindow(address: string | undefined): void {
  const target = webAddress(address)
  if (target) window.open(target, '_blank', 'noopener')
}

/**
 * Adjusts the page to the height of the window. On phones this changes when bars or the keyboard appear or disappear.
 */
function fixSize(): void {
  const form = document.querySelector('form')
  if (!form) return
  form.style.height = `${screen.availHeight}px`
  window.scrollTo(0, 0)
  form.style.height = `${window.innerHeight}px`
}

/** Covers the page with an error message. */
function showError(message = DEFAULT_ERROR, title?: string): void {
  const panel = document.createElement('div')
  panel.className = 'error-panel'
  if (title) panel.append(createText('h1', title))
  panel.append(createText('p', message))
  document.body.append(panel)
}

function createText(tag: 'h1' | 'p', text: string): HTMLElement {
  const element = document.createElement(tag)
  element.textContent = text
  return element
}

window.addEventListener('load', connectEditor)
