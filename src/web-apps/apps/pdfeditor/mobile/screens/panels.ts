import type { MainPageContent } from '../../../common/mobile/main/main-page'

export const panels: MainPageContent['panels'] = {
  settings: async () => (await import('./settings-view')).SettingsPanel,
  navigation: async () => (await import('../../../common/mobile/view/navigation')).NavigationPanel,
}
