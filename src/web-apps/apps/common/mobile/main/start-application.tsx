/** Start of an application: texts, device and storage, then the page, the engine, and the host's commands. */

import { createRoot } from 'react-dom/client'
import { c_oZylAsyncActionType } from '../../../../../engine/common/base/constants/async-actions'
import { c_oZylError } from '../../../../../engine/common/base/constants/error-ids'
import { platform } from '../../../../../engine/common/base/platform'
import { setTranslations } from '../../../../../engine/common/base/translate'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { DocumentKind } from '../../../../../engine/common/editor/document-io/format-of-bytes'
import { showFailureNotice } from '../boot/failure-notice'
import type { Frame } from '../boot/start-frame'
import type { FrameExtension } from '../host-extension/mirvale-ext'
import { Translation } from '../lang/translation'
import { type ApplicationServices, createStores } from '../services/application-services'
import { markDevice, readDeviceInfo } from '../services/device-info'
import { GatewayBackedStorage } from '../services/mobile-local-storage'
import { ThemeController } from '../services/theme-controller'
import { storedDirection } from '../stores/application-settings-store'
import { KitDialogs } from '../ui/dialogs'
import { ignoreEarlyTaps } from '../ui/early-taps'
import { closeByEscape, OpenPanels } from '../ui/open-panels'
import { LOADING_DOCUMENT } from './long-actions'
import type { MainController } from './main-controller'
import { MainPage, type MainPageContent } from './main-page'
import { MainPanels } from './main-panels'
import './application.css'

/** Parts in which the applications differ. */
export interface Application {
  /** Loads the engine. It is large, so the page is already visible while it loads. */
  readonly loadEngine: () => Promise<(area: HTMLElement, extension: FrameExtension) => DocumentEditor>
  readonly content: MainPageContent
  /** Class of the main controller. One is created as soon as the engine's command object exists. */
  readonly Controller: typeof MainController
}

/** Names by which style sheets and stored settings distinguish the applications. */
const editorTypes = { word: 'de', cell: 'sse', slide: 'pe', pdf: 'pdfe' } as const satisfies Record<
  DocumentKind,
  string
>

declare global {
  var editorType: (typeof editorTypes)[DocumentKind]
}

export async function startApplication(frame: Frame, application: Application): Promise<void> {
  const { loadEngine, content, Controller } = application
  const services = createServices(frame)
  const { translation, device, theme, extension, storage, gateway, dialogs, openPanels, notifications } = services
  const root = document.documentElement
  globalThis.editorType = editorTypes[extension.documentType]
  root.dataset['editor'] = editorType
  root.lang = frame.locale.currentLang
  markDevice(root, device)
  extension.setTranslation(translation.t)
  extension.setStores(services.stores)
  extension.setDialogs(dialogs)
  closeByEscape(openPanels)
  ignoreEarlyTaps()
  const texts = loadTexts(frame, services)
  const applyChoices = () => {
    const direction = storedDirection(storage)
    root.dir = direction ?? (frame.locale.isCurrentLangRtl ? 'rtl' : 'ltr')
    if (direction) services.stores.storeApplicationSettings.changeDirectionMode(direction)
    theme.start()
  }
  applyChoices()
  // If the web view stores nothing, the host may have the user's settings. The storage has read them from the command
  // before this handler runs.
  gateway.on('internalCommand', applyChoices)
  storage.sync()

  const area = await new Promise<HTMLElement>(resolve => {
    const page = document.createElement('div')
    page.className = 'application'
    frame.container.append(page)
    createRoot(page).render(<MainPage services={services} content={content} onReady={resolve} />)
  })
  const placeholder = document.querySelector<HTMLElement>('.skl-container')
  if (placeholder) void fadeOut(placeholder)
  // The toolbar is painted while texts and engine load. If the engine can't be loaded, the app receives the error and
  // the user sees one plain message.
  const engine = loadEngine().catch((cause: unknown) => reportError(cause))
  await texts
  const createEditor = await engine
  const notLoaded = translation.t('Main.errorScreenNotLoaded')
  if (!createEditor) {
    gateway.reportError(c_oZylError.ID.UnknownFormatError, notLoaded)
    // A dialog is no option here, because its code may not load either.
    notifications.trigger('preloader:endAction', c_oZylAsyncActionType.BlockInteraction, LOADING_DOCUMENT)
    showFailureNotice(area, notLoaded)
    return
  }
  scriptParts.onMissing = () => notifications.trigger('notice', notLoaded)
  const editor = createEditor(area, frame.extension)
  frame.editorIsCreated(editor)
  content.hooks?.initFonts?.(editor, services.stores.storeTextSettings)
  content.hooks?.initEditorStyles?.(editor)
  new Controller(editor, services)
}

/** Fades out an element and removes it. Anything below it can be touched immediately. */
async function fadeOut(element: HTMLElement): Promise<void> {
  element.inert = true
  await element.animate({ opacity: 0 }, 150).finished
  element.remove()
}

function createServices({ gateway, notifications, editorApi, extension }: Frame): ApplicationServices {
  const storage = new GatewayBackedStorage(gateway, window)
  const stores = createStores(storage)
  const openPanels = new OpenPanels(extension)
  return {
    gateway,
    notifications,
    editorApi,
    extension,
    storage,
    stores,
    openPanels,
    device: readDeviceInfo({ isTablet: extension.isTablet, userAgent: navigator.userAgent }),
    translation: new Translation(),
    dialogs: new KitDialogs(openPanels, extension),
    mainPanels: new MainPanels(),
    theme: new ThemeController({ notifications, editorApi, storage, stores }),
  }
}

/** Loads the texts of the interface and those of the engine, which are in the same file. */
async function loadTexts({ locale, extension }: Frame, { translation, stores }: ApplicationServices): Promise<void> {
  const folder = `${extension.AppInfo.i18nHost}/${extension.documentType}/locale`
  await translation.load({
    language: locale.currentLang,
    fallback: locale.defaultLang,
    fetchLocale: async language => JSON.parse(await platform.fetchText(`${folder}/${language}.json`)),
    carried: async () => (await import('../lang/english-texts')).englishTexts(extension.documentType),
  })
  setTranslations(new Map(Object.entries(translation.section('Engine'))))
  stores.storeThemes.setTranslationsThemes(translation.section('Common.Themes'))
}
