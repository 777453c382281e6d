import { observer } from 'mobx-react-lite'
import { useServices } from '../services/services-context'
import { Row } from '../ui/rows'

/** Row in the settings of all applications that opens the older versions of the document, if the host keeps some. */
export const HistoryRow = observer(function HistoryRow() {
  const { stores, translation, mainPanels, editorApi } = useServices()
  const { storeAppOptions, storeVersionHistory } = stores
  if (!storeAppOptions.canUseHistory) return null
  const open = () => {
    mainPanels.closeOptions('settings')
    // Typed text that can't be added to the document would be lost.
    if (editorApi.get()?.finishInput()) storeVersionHistory.changeVersionHistoryMode(true)
  }
  return <Row title={translation.t('Common.VersionHistory.textVersionHistory')} icon="history" onClick={open} />
})
