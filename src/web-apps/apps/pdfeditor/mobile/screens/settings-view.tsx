/*
 * Shows the settings panel of the PDF app, with rows for searching, contents, printing and
 * sharing, and information about the app. Contents leaves the settings for the navigation panel,
 * while the about page opens inside this panel.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../common/mobile/services/services-context'
import { Page, Pages, usePages } from '../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../common/mobile/ui/rows'
import { AboutPage } from '../../../common/mobile/view/about-page'
import { FindRow, PrintAndShareRows, useLeavingSettings } from '../../../common/mobile/view/settings/settings-rows'

/**
 * SettingsView is a component of its own so that it renders inside Pages, below which it calls
 * usePages.
 */
export function SettingsPanel() {
  return (
    <Pages section="View.Settings">
      <SettingsView />
    </Pages>
  )
}

const SettingsView = observer(function SettingsView() {
  const { translation, mainPanels } = useServices()
  const pages = usePages()
  const text = (name: string) => translation.t(`View.Settings.${name}`)
  // Takes the action to run and returns the click handler for the row.
  const leaveFor = useLeavingSettings()
  return (
    <Page title={text('textSettings')}>
      <Rows>
        <FindRow canReplace={false} />
        <Row title={text('textContents')} onClick={leaveFor(() => mainPanels.openOptions('navigation'))} />
      </Rows>
      <Rows>
        <PrintAndShareRows />
      </Rows>
      <Rows>
        <Row title={translation.t('About.textAbout')} opensPage onClick={() => pages.open(<AboutPage />)} />
      </Rows>
    </Page>
  )
})
