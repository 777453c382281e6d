import { observer } from 'mobx-react-lite'
import { useServices } from '../../../common/mobile/services/services-context'
import { Page, Pages, usePages } from '../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../common/mobile/ui/rows'
import { AboutPage } from '../../../common/mobile/view/about-page'

export function SettingsPanel() {
  return (
    <Pages section="View.Settings">
      <SettingsView />
    </Pages>
  )
}

const SettingsView = observer(function SettingsView() {
  const { translation, stores, mainPanels, extension } = useServices()
  const pages = usePages()
  const text = (name: string) => translation.t(`View.Settings.${name}`)
  const leaveFor = (action: () => void) => () => {
    mainPanels.closeOptions('settings')
    action()
  }
  return (
    <Page title={text('textSettings')}>
      <Rows>
        <Row title={text('textFind')} icon="search" onClick={leaveFor(() => mainPanels.openOptions('search'))} />
        <Row title={text('textContents')} onClick={leaveFor(() => mainPanels.openOptions('navigation'))} />
      </Rows>
      <Rows>
        {stores.storeAppOptions.canPrint && (
          <Row title={text('textPrint')} onClick={leaveFor(() => extension.printFile())} />
        )}
        {extension.hasNativePart && <Row title={text('textShare')} onClick={leaveFor(() => extension.shareFile())} />}
      </Rows>
      <Rows>
        <Row title={translation.t('About.textAbout')} opensPage onClick={() => pages.open(<AboutPage />)} />
      </Rows>
    </Page>
  )
})
