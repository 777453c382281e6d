/*
 * Builds the settings panel of the document editor as a stack of pages, the first of which lists
 * what can be done with the document. Most rows open a further page on the stack, while the one
 * for headings leaves the settings for another panel. Which rows appear depends on the shared
 * application options and, for the file password, on the commands the editor has. The download
 * page takes its formats from the engine and saves in the one that is tapped.
 */
import { observer } from 'mobx-react-lite'
import { extensionOfFileType, type FileType } from '../../../../../../engine/common/editor/document-io/file-types'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, Pages, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { HistoryRow } from '../../../../common/mobile/version-history/history-row'
import { AboutPage } from '../../../../common/mobile/view/about-page'
import { wordEditorOf } from '../../controller/word-document'
import { ApplicationSettingsPage } from '../../../../common/mobile/view/settings/application-settings'
import { FindRow, PrintAndShareRows, useLeavingSettings } from '../../../../common/mobile/view/settings/settings-rows'
import { saveAs } from './download'
import { canEncrypt, EncryptionPage } from './encryption-pages'
import { InformationPage } from './information-page'
import { PageSetupPage } from './page-setup-pages'
import { ProtectionPage } from './protection-pages'

/**
 * `SettingsView` is a component of its own so that its call of `usePages` happens inside `Pages`,
 * whose stack it adds to.
 */
export function SettingsPanel() {
  return (
    <Pages section="Settings">
      <SettingsView />
    </Pages>
  )
}

const SettingsView = observer(function SettingsView() {
  const services = useServices()
  const pages = usePages()
  const { translation, stores, mainPanels } = services
  // These flags are observed, so rows come and go while the panel is open: once `hasEditingEnded`
  // is true, the row for protection disappears. That row depends on `isEdit`, not on
  // `canEditText`, which governs page setup, replacing and the file password.
  const { canDownload, isEdit, canEditText, hasEditingEnded, isReviewOnly } = stores.storeAppOptions
  const text = (name: string) => translation.t(`Settings.${name}`)
  // Wraps the action of a row that leaves the settings for another panel. Rows that stay within
  // the settings call `pages.open` directly.
  const leaveFor = useLeavingSettings()
  return (
    <Page title={text('textSettings')}>
      <Rows>
        <FindRow canReplace={canEditText} />
        <Row title={text('textHeadings')} onClick={leaveFor(() => mainPanels.openOptions('navigation'))} />
        {canEditText && <Row title={text('textPageSetup')} opensPage onClick={() => pages.open(<PageSetupPage />)} />}
        <Row title={text('textInformation')} opensPage onClick={() => pages.open(<InformationPage />)} />
        <Row title={text('textApplication')} opensPage onClick={() => pages.open(<ApplicationSettingsPage />)} />
      </Rows>
      <Rows>
        {canDownload && <Row title={text('textDownload')} opensPage onClick={() => pages.open(<DownloadPage />)} />}
        <PrintAndShareRows />
        <HistoryRow />
      </Rows>
      <Rows>
        {isEdit && !isReviewOnly && !hasEditingEnded && (
          <Row title={text('textProtection')} opensPage onClick={() => pages.open(<ProtectionPage />)} />
        )}
        {canEditText && canEncrypt(services.editorApi.get()) && (
          <Row title={text('textFilePassword')} opensPage onClick={() => pages.open(<EncryptionPage />)} />
        )}
        <Row title={translation.t('About.textAbout')} opensPage onClick={() => pages.open(<AboutPage />)} />
      </Rows>
    </Page>
  )
})

function DownloadPage() {
  const services = useServices()
  // Without an editor, the list is empty and the page shows only its title. Otherwise the rows
  // follow the order in which the engine reports the types.
  const types: readonly FileType[] = wordEditorOf(services)?.zyl_getDownloadTypes() ?? []
  return (
    <Page title={services.translation.t('Settings.textDownloadAs')}>
      <Rows>
        {types.map(type => (
          <Row key={type} title={extensionOfFileType(type).toUpperCase()} onClick={() => saveAs(services, type)} />
        ))}
      </Rows>
    </Page>
  )
}
