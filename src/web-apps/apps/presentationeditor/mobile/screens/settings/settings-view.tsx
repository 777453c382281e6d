/*
 * Builds the settings panel, whose first page lists rows that open further pages or start an
 * action. What the user may do decides which rows appear: the presentation page needs the right to
 * edit text, and the download page needs permission as well as a file type to offer. A type chosen
 * there goes to `onSaveFormat`, which also closes the panel.
 */
import { observer } from 'mobx-react-lite'
import { extensionOfFileType } from '../../../../../../engine/common/editor/document-io/file-types'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, Pages, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { HistoryRow } from '../../../../common/mobile/version-history/history-row'
import { AboutPage } from '../../../../common/mobile/view/about-page'
import { ApplicationSettingsPage } from '../../../../common/mobile/view/settings/application-settings'
import { FindRow, PrintAndShareRows, useLeavingSettings } from '../../../../common/mobile/view/settings/settings-rows'
import { presentationOf } from '../../controller/presentation'
import { onSaveFormat } from './download'
import { PresentationPage } from './presentation-page'

/**
 * Puts the first page inside `Pages`, so that `usePages` is called below it in the tree.
 */
export function SettingsPanel() {
  return (
    <Pages section="View.Settings">
      <SettingsView />
    </Pages>
  )
}

const SettingsView = observer(function SettingsView() {
  const services = useServices()
  const pages = usePages()
  const { translation, stores } = services
  const { canDownload, canEditText } = stores.storeAppOptions
  // Without an editor the list counts as empty, so the download row is left out instead of opening
  // an empty page.
  const offersTypes = (presentationOf(services)?.zyl_getDownloadTypes() ?? []).length > 0
  const text = (name: string) => translation.t(`View.Settings.${name}`)
  // Takes an action during rendering and gives back the row's click handler, so the show starts on
  // a tap and not while drawing.
  const leaveFor = useLeavingSettings()
  return (
    <Page title={text('textSettings')}>
      <Rows>
        <FindRow canReplace={canEditText} />
        {canEditText && (
          <Row title={text('textPresentation')} opensPage onClick={() => pages.open(<PresentationPage />)} />
        )}
        <Row title={text('textApplication')} opensPage onClick={() => pages.open(<ApplicationSettingsPage />)} />
      </Rows>
      <Rows>
        {canDownload && offersTypes && (
          <Row title={text('textDownload')} opensPage onClick={() => pages.open(<DownloadPage />)} />
        )}
        <PrintAndShareRows />
        <HistoryRow />
        <Row title={text('textStartShow')} onClick={leaveFor(() => void presentationOf(services)?.zyl_startShow())} />
      </Rows>
      <Rows>
        <Row title={translation.t('About.textAbout')} opensPage onClick={() => pages.open(<AboutPage />)} />
      </Rows>
    </Page>
  )
})

/**
 * Asks the editor for the types itself instead of receiving them from the first page. Each type is
 * its row's key, and its extension in capitals is the title.
 */
function DownloadPage() {
  const services = useServices()
  const types = presentationOf(services)?.zyl_getDownloadTypes() ?? []
  return (
    <Page title={services.translation.t('View.Settings.textDownloadAs')}>
      <Rows>
        {types.map(type => (
          <Row
            key={type}
            title={extensionOfFileType(type).toUpperCase()}
            onClick={() => onSaveFormat(services, type)}
          />
        ))}
      </Rows>
    </Page>
  )
}
