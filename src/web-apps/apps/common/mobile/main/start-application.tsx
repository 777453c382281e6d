/** Brings an application up: texts, device and storage, the page, the engine, and then the host's commands. */

import Framework7 from 'framework7/lite'
import Actions from 'framework7/components/actions'
import ColorPicker from 'framework7/components/color-picker'
import Dialog from 'framework7/components/dialog'
import Popover from 'framework7/components/popover'
import Popup from 'framework7/components/popup'
import Toggle from 'framework7/components/toggle'
import Framework7React from 'framework7-react'
import { createRoot } from 'react-dom/client'
import { platform } from '../../../../../engine/common/base/platform'
import { setTranslations } from '../../../../../engine/common/base/translate'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { Frame } from '../boot/start-frame'
import { Translation } from '../lang/translation'
import { type ApplicationServices, createStores } from '../services/application-services'
import { markDevice, readDeviceInfo } from '../services/device-info'
import { GatewayBackedStorage } from '../services/mobile-local-storage'
import { ThemeController } from '../services/theme-controller'
import { KitDialogs } from '../ui/dialogs'
import { OpenPanels } from '../ui/open-panels'
import type { MainController } from './main-controller'
import { MainPage, type MainPageContent } from './main-page'
import { MainPanels } from './main-panels'
import './application.css'

/** What makes the shell one of the three applications. */
export interface Application {
  /** "de", "sse" or "pe": screens and stored values that all have in common tell the applications apart by it. */
  readonly editorType: 'de' | 'sse' | 'pe'
  readonly content: MainPageContent
  /** Loads the engine, which is large, while the page already stands. */
  createEditor(area: HTMLElement, frame: Frame): Promise<DocumentEditor>
  createController(editor: DocumentEditor, services: ApplicationServices): MainController
}

declare global {
  var editorType: Application['editorType']
}

export async function startApplication(frame: Frame, application: Application): Promise<void> {
  Framework7.use([Framework7React, Actions, ColorPicker, Dialog, Popover, Popup, Toggle])
  const services = createServices(frame)
  const { translation, device, theme, extension } = services
  globalThis.editorType = application.editorType
  markDevice(document.documentElement, device)
  extension.setTranslation(translation.t)
  extension.setStores(services.stores)
  const textsAreThere = loadTexts(frame, services)
  theme.start()

  const area = await new Promise<HTMLElement>(resolve => {
    createRoot(frame.place).render(<MainPage services={services} content={application.content} onReady={resolve} />)
  })
  document.querySelector('.skl-container')?.remove()
  await textsAreThere
  const editor = await application.createEditor(area, frame)
  frame.editorIsCreated(editor)
  application.createController(editor, services)
}

function createServices({ gateway, notifications, editorApi, extension }: Frame): ApplicationServices {
  const storage = new GatewayBackedStorage(gateway, window)
  const stores = createStores(storage)
  const panels = new OpenPanels(extension)
  return {
    gateway,
    notifications,
    editorApi,
    extension,
    storage,
    stores,
    panels,
    device: readDeviceInfo({ isTablet: extension.isTablet, userAgent: navigator.userAgent }),
    translation: new Translation(),
    dialogs: new KitDialogs(panels),
    mainPanels: new MainPanels(),
    theme: new ThemeController({ notifications, editorApi, storage, stores }),
  }
}

/** The engine has texts of its own, which come in the same file. */
async function loadTexts({ locale, extension }: Frame, { translation, stores }: ApplicationServices): Promise<void> {
  const folder = `${extension.AppInfo.i18nHost}/${extension.documentType}/locale`
  await translation.load({
    language: locale.currentLang,
    fallback: locale.defaultLang,
    fetchLocale: async language => JSON.parse(await platform.fetchText(`${folder}/${language}.json`)),
  })
  setTranslations(new Map(Object.entries(translation.section('Engine'))))
  stores.storeThemes.setTranslationsThemes(translation.section('Common.Themes'))
}
