/**
 * Starts the editor frame, after the start script of the page. The host answers "onAppReady" immediately with its
 * commands, so everything that receives them must exist before.
 */
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { DocumentKind } from '../../../../../engine/common/editor/document-io/format-of-bytes'
import { installPlatform } from '../../../../../engine/common/base/platform'
import { fetchDocumentEarly } from '../../../../../engine/common/editor/document-io/early-document'
import { pagePlatform } from '../../../../../engine/common/editor/page-platform'
import { preventPageSwipes } from '../../../../../engine/common/input/page-swipes'
import { setFontSettings } from '../../../../../engine/common/libfont/font-settings'
import { findAppInfo } from '../host-extension/host-page-access'
import { FrameExtension } from '../host-extension/mirvale-ext'
import type { Application } from '../main/start-application'
import type { EditorApi, Gateway, Notifications } from '../services/contracts'
import { EditorHolder } from '../services/editor-api'
import { NotificationEmitter } from '../services/notifications'
import { hasCommands } from '../services/has-commands'
import { HostGateway } from './gateway'
import type { InterfaceLocale } from './interface-language'
import type {} from './page-start'

/** Objects that the frame provides for the application. */
export interface Frame {
  /** Element in which the application is shown. */
  readonly container: HTMLElement
  readonly locale: InterfaceLocale
  readonly gateway: Gateway
  readonly notifications: Notifications
  readonly editorApi: EditorApi<DocumentEditor>
  readonly extension: FrameExtension
  /** Must be called by the application as soon as its command object exists. */
  editorIsCreated(editor: DocumentEditor): void
}

/**
 * Creates the objects that the application receives, then loads the shared start code and the
 * application itself, and announces the frame to the host only after `startApplication` has
 * finished. If any step fails, the returned promise is rejected and `appReady` isn't called.
 */
export async function startFrame(
  kind: DocumentKind,
  loadApplication: () => Promise<{ readonly application: Application }>,
): Promise<void> {
  installPlatform(pagePlatform)
  preventPageSwipes(document)

  const gateway = new HostGateway(window, { parentOrigin, frameEditorId })
  const notifications: Notifications = new NotificationEmitter()
  const editorApi = new EditorHolder<DocumentEditor>()
  const appInfo = findAppInfo(window, kind)
  // Not awaited, so the start continues while the document is being requested.
  if (appInfo.documentAddress) fetchDocumentEarly(appInfo.documentAddress)
  const extension = new FrameExtension({ frame: window, documentType: kind, appInfo, gateway, editorApi })
  // Adds to the existing object, because `Common` already holds the `Locale` that the start script
  // of the page has set.
  Object.assign(Common, { Gateway: gateway, Notifications: notifications, EditorApi: editorApi })
  // From here on the start script still shows its failure notice but no longer reports errors to
  // the host, since it looks for this property.
  Object.assign(window, { MirvaleExt: extension })
  const fetchLater = async (): Promise<void> => {
    if (!(await scriptParts.fetchLater())) {
      // `once` removes the listener after one event, and another failed attempt adds it again.
      // Parts that have already arrived are skipped, so a new attempt continues where the last one
      // ended.
      addEventListener('online', fetchLater, { once: true })
      return
    }
    const editor = editorApi.get()
    // Running this code takes a moment, in which letters typed after the first paste would stand before its content.
    if (hasCommands<{ loadPasteCode(): Promise<unknown> }>(editor, 'loadPasteCode')) await editor.loadPasteCode()
  }
  notifications.on('document:ready', fetchLater)
  // The addresses are set before the application loads. The function for reporting errors follows
  // in a second call, because it needs the editor.
  setFontSettings({ registryFile: extension.FontAllJSPath, folder: extension.FontPath })

  const frame: Frame = {
    container: applicationElement(),
    locale: Common.Locale,
    gateway,
    notifications,
    editorApi,
    extension,
    editorIsCreated(editor) {
      // The holder is filled before "engineCreated" is triggered, so listeners of that
      // notification can already get the editor from `editorApi`.
      editorApi.set(editor)
      editor.zyl_registerCallback('zyl_onInternalFailure', appInfo.bridge.editorLog)
      editor.zyl_registerCallback('zyl_onPicturePlace', () => {
        // Editors without this command ignore the event.
        if (hasCommands<{ zyl_replaceImage(): unknown }>(editor, 'zyl_replaceImage')) void editor.zyl_replaceImage()
      })
      setFontSettings({ reportError: (id, level) => editor.reportError(id, level) })
      Object.assign(window, { Zyl: { editor } })
      editor.zyl_registerCallback('zyl_onPluginsStarted', plugins => Object.assign(window, { g_zyl_plugins: plugins }))
      notifications.trigger('engineCreated', editor)
      // Loaded as a separate part without waiting for it, so `editorIsCreated` returns before the
      // fonts are announced.
      void import('../../../../../engine/common/editor/font-events').then(({ announceFonts }) => announceFonts(editor))
    },
  }
  // Both imports run at the same time, so the wait is that of the slower one.
  const [{ startApplication }, { application }] = await Promise.all([
    import('../main/start-application'),
    loadApplication(),
  ])
  await startApplication(frame, application)
  gateway.appReady()
}

function applicationElement(): HTMLElement {
  const found = document.getElementById('app')
  // This ends `startFrame` before the application is loaded, instead of passing on a container
  // that is null.
  if (!found) throw new Error('The page lacks "#app"')
  return found
}
