import { observer } from 'mobx-react-lite'
import { useServices } from '../services/services-context'
import { Row } from '../ui/rows'

/** In the settings of all applications: leads to the older versions of the document, where the host keeps some. */
export const HistoryRow = observer(function HistoryRow() {
  const { stores, translation, mainPanels, editorApi } = useServices()
  const { storeAppOptions, storeVersionHistory } = stores
  if (!storeAppOptions.canUseHistory) return null
  const open = () => {
    mainPanels.closeOptions('settings')
    // What can't be taken over would be lost.
    if (editorApi.get()?.finishInput()) storeVersionHistory.changeVersionHistoryMode(true)
  }
  return <Row title={translation.t('Common.VersionHistory.textVersionHistory')} icon="history" onClick={open} />
})
