/** Between the host's commands and the command object, as long as the application has no main controller. */
import { c_oZylRestrictionType } from '../../../../../engine/common/base/constants/restriction-type'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { extensionOfFileType, fileTypeOfExtension } from '../../../../../engine/common/editor/document-io/file-types'
import { defaultFileType, zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import type { FrameExtension } from '../host-extension/mirvale-ext'
import type { Gateway, Notifications } from '../services/contracts'
import { fileFailure, hideFailure, showFailure } from './failure-notice'

interface Surroundings {
  readonly gateway: Gateway
  readonly notifications: Notifications
  readonly extension: FrameExtension
}

/**
 * Wires both directions once. Commands of the host become calls of the editor, and callbacks of
 * the editor become messages to the host through `gateway`. Data from the host is untyped, so each
 * handler reads it with `member` and checks the type before use.
 */
export function connectEditor(editor: DocumentEditor, { gateway, notifications, extension }: Surroundings): void {
  gateway.on('init', data => {
    const config = member(data, 'config')
    const language = member(config, 'lang')
    if (typeof language === 'string') editor.zyl_setLocale(language)
    if (member(config, 'mode') === 'view') editor.zyl_setRestriction(c_oZylRestrictionType.View)
  })
  gateway.on('openDocument', data => {
    const doc = member(data, 'doc')
    const url = member(doc, 'url')
    // Only an explicit `false` restricts the editor; a missing permission changes nothing. A
    // restriction set by "init" for the mode "view" isn't lifted here either.
    if (member(member(doc, 'permissions'), 'edit') === false) editor.zyl_setRestriction(c_oZylRestrictionType.View)
    void editor.zyl_openDocument({ doc: { url: typeof url === 'string' ? url : '' } })
  })
  gateway.on('openDocumentFromBinary', data => {
    // Data of any other kind is passed on as zero bytes.
    editor.zyl_openDocumentBytes(data instanceof ArrayBuffer ? new Uint8Array(data) : new Uint8Array())
  })
  gateway.on('downloadAs', format => {
    // The format is a file extension. Without one, as when `fireDownloadAs` triggers the command
    // with no data, the default type for the kind of editor is used.
    const asked = typeof format === 'string' ? fileTypeOfExtension(format) : undefined
    const options = new zyl_CDownloadOptions(asked ?? defaultFileType(editor.kind), true)
    options.zyl_setIsSaveAs(true)
    void editor.zyl_DownloadAs(options)
  })

  editor.zyl_registerCallback('zyl_onDocumentContentReady', () => {
    uncoverPage()
    gateway.documentReady()
    notifications.trigger('document:ready')
  })
  editor.zyl_registerCallback('zyl_onDocumentStateChanged', isModified => gateway.setDocumentModified(isModified))
  editor.zyl_registerCallback('zyl_onDownloadUrl', (url, type) => gateway.downloadAs(url, extensionOfFileType(type)))
  editor.zyl_registerCallback('zyl_onError', id => {
    const failure = fileFailure(id)
    // An error without a message is neither shown nor reported to the host.
    if (!failure) return
    // This must precede `showFailure`, since it also calls `hideFailure`.
    uncoverPage()
    // Leaving is only offered while no document is open.
    showFailure(failure, { leave: editor.isDocumentOpen ? undefined : () => extension.goBack() })
    gateway.reportError(id, failure)
  })
  editor.zyl_registerCallback('zyl_onInternalFailure', cause => {
    if (extension.AppInfo.debug) console.warn(cause)
  })
}

/** Takes away what stands over the document. */
function uncoverPage(): void {
  document.querySelector('.skl-container')?.remove()
  hideFailure()
}

/**
 * Returns undefined for anything that isn't an object, so calls can be nested: if `data` is null,
 * `member(member(data, 'doc'), 'url')` is undefined instead of an exception.
 */
function member(value: unknown, name: string): unknown {
  return typeof value === 'object' && value ? Reflect.get(value, name) : undefined
}
