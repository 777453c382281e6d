/*
 * Builds the settings pages of the spreadsheet editor: a first page whose rows depend on what the
 * user may do, and a page with the formats for saving. The switches for the sheet hold no state of
 * their own. They read the editor in each render, write to it when tapped, and are rendered again
 * when the editor reports the end of an action. A tapped format goes to `onSaveFormat`, which
 * closes the settings itself.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { CommentSwitches } from '../../../../common/mobile/comments/comment-switches'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, Pages, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { HistoryRow } from '../../../../common/mobile/version-history/history-row'
import { FindRow, PrintAndShareRows } from '../../../../common/mobile/view/settings/settings-rows'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { downloadName, onSaveFormat } from './download'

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
  const text = (name: string) => translation.t(`View.Settings.${name}`)
  return (
    <Page title={text('textSettings')}>
      <Rows>
        <FindRow canReplace={canEditText} />
        {canDownload && <Row title={text('textDownload')} opensPage onClick={() => pages.open(<DownloadPage />)} />}
        <PrintAndShareRows />
        <HistoryRow />
      </Rows>
      {canEditText && <SheetSettings />}
      <CommentSwitches />
    </Page>
  )
})

/** Settings for the display of the active sheet. */
function SheetSettings() {
  const services = useServices()
  // The count is never read. Raising it only forces a new render, in which the switches ask the
  // editor for their values again.
  const [, redraw] = useState(0)
  const editor = spreadsheetOf(services)
  useEffect(() => {
    // Kept in a constant because the cleanup has to unregister the same function that was
    // registered.
    const changed = () => redraw(count => count + 1)
    editor?.zyl_registerCallback('zyl_onUserActionEnd', changed)
    return () => editor?.zyl_unregisterCallback('zyl_onUserActionEnd', changed)
  }, [editor])
  // Stays below the hooks, which must run in each render, with or without an editor.
  if (!editor) return null
  const text = (name: string) => services.translation.t(`View.Settings.${name}`)
  return (
    <Rows title={text('textSheet')}>
      <SwitchRow
        title={text('textGridlines')}
        isOn={editor.zyl_getSheetViewSetting('showGridLines')}
        onChange={isOn => editor.zyl_setSheetViewSetting('showGridLines', isOn)}
      />
      <SwitchRow
        title={text('textHeadings')}
        isOn={editor.zyl_getSheetViewSetting('showRowColHeaders')}
        onChange={isOn => editor.zyl_setSheetViewSetting('showRowColHeaders', isOn)}
      />
      <SwitchRow
        title={text('textFreezePanes')}
        isOn={editor.zyl_isPaneFrozen()}
        onChange={() => editor.zyl_freezePane()}
      />
    </Rows>
  )
}

function DownloadPage() {
  const services = useServices()
  // Without an editor the list is empty, so the page opens with no rows.
  const types = spreadsheetOf(services)?.zyl_getDownloadTypes() ?? []
  return (
    <Page title={services.translation.t('View.Settings.textDownloadAs')}>
      <Rows>
        {types.map(type => (
          <Row key={type} title={downloadName(type)} onClick={() => void onSaveFormat(services, type)} />
        ))}
      </Rows>
    </Page>
  )
}
