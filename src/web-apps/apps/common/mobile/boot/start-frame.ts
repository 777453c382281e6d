/**
 * Starts the editor frame. The host page answers "onAppReady" at once with its commands, so everything that hears them
 * stands before. The application is loaded last: its screens look at the device when they load, and by then the device
 * reports what it should.
 */
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { DocumentKind } from '../../../../../engine/common/editor/document-io/format-of-bytes'
import { installPlatform } from '../../../../../engine/common/base/platform'
import { announceFonts } from '../../../../../engine/common/editor/font-events'
import { pagePlatform } from '../../../../../engine/common/editor/page-platform'
import { setFontSettings } from '../../../../../engine/common/libfont/font-settings'
import { findAppInfo } from '../host-extension/host-page-access'
import { FrameExtension } from '../host-extension/mirvale-ext'
import type { Application } from '../main/start-application'
import type { EditorApi, Gateway, Notifications } from '../services/contracts'
import { EditorHolder } from '../services/editor-api'
import { NotificationEmitter } from '../services/notifications'
import { applyDeviceSignals } from './device-signals'
import { checkExtendedPDF, listenForFormCheck } from './form-pdf-test'
import { HostGateway } from './gateway'
import { type InterfaceLocale, localeOfAddress } from './interface-language'

/** What an application gets from the frame that it runs in. */
export interface Frame {
  /** The application shows itself in this element. */
  readonly place: HTMLElement
  readonly locale: InterfaceLocale
  readonly gateway: Gateway
  readonly notifications: Notifications
  readonly editorApi: EditorApi<DocumentEditor>
  readonly extension: FrameExtension
  /** Whether a PDF document is one of the engine's own forms; undefined until the host has asked and the file was read. */
  readonly isExtendedPDF: boolean | undefined
  /** The application calls it as soon as its command object exists. */
  editorIsCreated(editor: DocumentEditor): void
}

export async function startFrame(
  kind: DocumentKind,
  loadApplication: () => Promise<{ readonly application: Application }>,
): Promise<void> {
  const parameters = new Map(new URLSearchParams(location.search))
  const frameEditorId = parameters.get('frameEditorId') ?? ''
  const parentOrigin = parameters.get('parentOrigin') ?? ''

  applyDeviceSignals(window)
  installPlatform(pagePlatform)

  const gateway = new HostGateway(window, { parentOrigin, frameEditorId })
  const notifications: Notifications = new NotificationEmitter()
  const editorApi = new EditorHolder<DocumentEditor>()
  const appInfo = findAppInfo(window, kind)
  const extension = new FrameExtension({ frame: window, documentType: kind, appInfo, gateway, editorApi })
  const locale = localeOfAddress(location.search)
  const Common = {
    Locale: locale,
    Gateway: gateway,
    Notifications: notifications,
    EditorApi: editorApi,
  }
  Object.assign(window, { frameEditorId, parentOrigin, Common, MirvaleExt: extension })
  setFontSettings({ registryFile: extension.FontAllJSPath, folder: extension.FontPath })

  let isExtendedPDF: boolean | undefined
  const frame: Frame = {
    place: element('#app'),
    locale,
    gateway,
    notifications,
    editorApi,
    extension,
    get isExtendedPDF() {
      return isExtendedPDF
    },
    editorIsCreated(editor) {
      editorApi.set(editor)
      editor.zyl_registerCallback('zyl_onInternalFailure', appInfo.bridge.editorLog)
      setFontSettings({ reportError: (id, level) => editor.reportError(id, level) })
      Object.assign(window, { Zyl: { editor } })
      notifications.trigger('engineCreated', editor)
      void announceFonts(editor)
    },
  }
  if (kind === 'word') {
    listenForFormCheck(window, parentOrigin, document => checkExtendedPDF(document, isForm => (isExtendedPDF = isForm)))
    // This page also shows files with pages of a fixed layout; its placeholder then looks different.
    element('.skl-navbar').classList.toggle('pdf-view', /pdf|djvu|xps/.test(parameters.get('fileType') ?? ''))
  }

  const [{ startApplication }, { application }] = await Promise.all([
    import('../main/start-application'),
    loadApplication(),
  ])
  await startApplication(frame, application)
  gateway.appReady()
}

function element(selector: string): HTMLElement {
  const found = document.querySelector<HTMLElement>(selector)
  if (!found) throw new Error(`The page lacks "${selector}"`)
  return found
}
