/** Opens the document that the page address names in the editor, and notifies the app of its events. */

import type { DocEditor } from '../web-apps/apps/api/documents/doc-editor'
import type { EditorConfig } from '../web-apps/apps/api/documents/editor-config'
import type { EditorEvents } from '../web-apps/apps/api/documents/frame-messages'
import type { AppInfo } from './app-info'
import { findEditorFrame } from './editor-frame'
import { shortForm } from './native-bridge'
import { shareableParameters, withoutSecrets } from './shareable-text'

const PLACEHOLDER_ID = 'iframeEditor'

/** Opens the editor. `events` are added to the handlers that notify the app, or replace them. */
export function loadEditor(params: ReadonlyMap<string, string>, appInfo: AppInfo, events?: EditorEvents): DocEditor {
  if (appInfo.debug) {
    const address = shortForm(decodeTwice(params.get('fileuri') ?? ''))
    appInfo.bridge.editorLog('loadEditor', Object.fromEntries(shareableParameters(params)), address)
  }
  appInfo.documentAddress = params.get('fileuri') ?? ''
  return new DocsAPI.DocEditor(PLACEHOLDER_ID, editorConfigOf(params, { ...createEditorEvents(appInfo), ...events }))
}

export function editorConfigOf(params: ReadonlyMap<string, string>, events: EditorEvents): EditorConfig {
  const address = params.get('fileuri')
  return {
    width: '100%',
    height: '100%',
    type: params.get('type') || 'mobile',
    documentType: params.get('documentType'),
    document: {
      title: getFileName(address ?? ''),
      url: address,
      fileType: params.get('filetype'),
      key: params.get('dockey'),
      info: { owner: 'Me' },
      permissions: {
        comment: false,
        edit: true,
        fillForms: true,
        modifyFilter: true,
        modifyContentControl: false,
        print: true,
        review: false,
        copy: true,
        download: false,
      },
    },
    editorConfig: {
      mode: (params.get('action') || 'edit') === 'edit' ? 'edit' : 'view',
      lang: params.get('lang') || navigator.language,
      canCoAuthoring: false,
      callbackUrl: params.get('callback'),
      user: { id: params.get('uid'), name: params.get('uid') },
      customization: {
        about: false,
        help: true,
        spellcheck: false,
        comments: false,
        macros: false,
        toolbarHideFileName: true,
        feedback: false,
      },
    },
    events,
  }
}

/**
 * Returns the file name in an address, which may be encoded twice. Empty if the address is incomplete or the name can't
 * be decoded.
 */
export function getFileName(address: string): string {
  try {
    const { pathname } = new URL(address)
    return decodeTwice(pathname.slice(pathname.lastIndexOf('/') + 1))
  } catch {
    return ''
  }
}

function decodeTwice(text: string): string {
  try {
    return decodeURIComponent(decodeURIComponent(text))
  } catch {
    return ''
  }
}

/** Returns event handlers that notify the app. */
export function createEditorEvents(appInfo: AppInfo): EditorEvents {
  const { MirvaleNativeInvoke, editorLog } = appInfo.bridge

  return {
    onAppReady() {
      editorLog('onAppReady')
      const frame = findEditorFrame()
      appInfo.editorWin = frame.window
      appInfo.editorDoc = frame.document
      appInfo.mirvaleExt = frame.extension
      MirvaleNativeInvoke('onInited')
    },

    onDocumentReady() {
      editorLog('onDocumentReady')
      MirvaleNativeInvoke('onDocLoaded')
    },

    onDocumentStateChange() {
      editorLog('onDocDataChanged')
      MirvaleNativeInvoke('documentModified')
    },

    onDownloadAs({ data }) {
      editorLog('onDownloadAs')
      appInfo.mirvaleExt?.onRequestDownloadFinished(data.url)
    },

    onError({ data }) {
      editorLog('onError')
      if (data) MirvaleNativeInvoke('editorErr', data.errorCode, withoutSecrets(data.errorDescription))
    },

    onOutdatedVersion() {
      editorLog('onOutdatedVersion')
      window.onbeforeunload = null
      location.reload()
    },

    // The frame offers the features for these events only if there are handlers.
    onRequestEditRights() {},
    onMakeActionLink() {},
    onMetaChange() {},
    onRequestInsertImage() {},
    onRequestCompareFile() {},
    onRequestMailMergeRecipients() {},
  }
}
