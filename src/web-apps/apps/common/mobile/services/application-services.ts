/*
 * Declares the set of shared objects that is handed to controllers and screens, and creates the
 * stores among them. Code elsewhere usually asks for a part of the set with `Pick`, as the review
 * functions do, which lets tests pass only that part. The storage has to exist before the stores,
 * since `createStores` hands it to the application settings.
 */
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { FrameExtension } from '../host-extension/mirvale-ext'
import type { Translation } from '../lang/translation'
import { AppOptionsStore } from '../stores/app-options-store'
import { ApplicationSettingsStore } from '../stores/application-settings-store'
import { CommentsStore } from '../stores/comments-store'
import { DocumentInfoStore } from '../stores/document-info-store'
import { ReviewStore } from '../stores/review-store'
import { TextSettingsStore } from '../stores/text-settings-store'
import { ThemesStore } from '../stores/themes-store'
import { ToolbarSettingsStore } from '../stores/toolbar-store'
import { UsersStore } from '../stores/users-store'
import { VersionHistoryStore } from '../stores/version-history-store'
import type { MainPanels } from '../main/main-panels'
import type { Dialogs } from '../ui/dialogs'
import type { OpenPanels } from '../ui/open-panels'
import type { ThemeController } from './theme-controller'
import type { DeviceInfo, EditorApi, Gateway, MobileLocalStorage, Notifications } from './contracts'

/** Objects that the controllers and screens of an application use. Each exists once, and as long as the page. */
export interface ApplicationServices {
  readonly gateway: Gateway
  readonly notifications: Notifications
  /**
   * Its `get` returns undefined until "engineCreated". Code that needs commands of one kind of
   * editor must narrow the result first, as `reviewEditorOf` does.
   */
  readonly editorApi: EditorApi<DocumentEditor>
  readonly extension: FrameExtension
  readonly device: DeviceInfo
  readonly storage: MobileLocalStorage
  readonly translation: Translation
  readonly dialogs: Dialogs
  readonly openPanels: OpenPanels
  readonly mainPanels: MainPanels
  readonly theme: ThemeController
  readonly stores: Stores
}

/**
 * Derived from the returned object, so a store that is added to `createStores` becomes part of
 * this type without a second declaration.
 */
export type Stores = ReturnType<typeof createStores>

/** Creates all stores. The screens and the extension object use them by these names. */
export function createStores(storage: MobileLocalStorage) {
  // Each call builds a new, independent set. A second call within one page would give stores that
  // the existing screens don't observe, while tests use this to start afresh.
  return {
    storeAppOptions: new AppOptionsStore(),
    users: new UsersStore(),
    storeDocumentInfo: new DocumentInfoStore(),
    storeComments: new CommentsStore(),
    storeReview: new ReviewStore(),
    storeToolbarSettings: new ToolbarSettingsStore(),
    storeTextSettings: new TextSettingsStore(),
    storeThemes: new ThemesStore(),
    storeVersionHistory: new VersionHistoryStore(),
    storeApplicationSettings: new ApplicationSettingsStore(storage),
  }
}
