/*
 * Maps each panel to a function that imports its code when called, so that code isn't needed at
 * the start. Collaboration and navigation come from the common code.
 */
import type { MainPageContent } from '../../../common/mobile/main/main-page'

export const panels: MainPageContent['panels'] = {
  add: async () => (await import('./add-view')).AddPanel,
  edit: async () => (await import('./edit-view')).EditPanel,
  coauth: async () => (await import('../../../common/mobile/collaboration/collaboration-panel')).CollaborationPanel,
  settings: async () => (await import('./settings-view')).SettingsPanel,
  navigation: async () => (await import('../../../common/mobile/view/navigation')).NavigationPanel,
}
