import { observer } from 'mobx-react-lite'
import { useServices } from '../../services/services-context'
import { Row } from '../../ui/rows'
import { searchState } from '../search-state'

/** Returns a function that turns an action into a handler, which closes the settings first. */
export function useLeavingSettings(): (action: () => void) => () => void {
  const { mainPanels } = useServices()
  return action => () => {
    mainPanels.closeOptions('settings')
    action()
  }
}

/** Row that opens the search, with a field for the replacement if `canReplace` is true. */
export function FindRow({ canReplace }: { readonly canReplace: boolean }) {
  const { translation, mainPanels } = useServices()
  const leaveFor = useLeavingSettings()
  const open = () => {
    if (canReplace && searchState.mode === 'search') searchState.changeMode('replace')
    mainPanels.openOptions('search')
  }
  return (
    <Row
      title={translation.t(canReplace ? 'Settings.textFindAndReplace' : 'Settings.textFind')}
      onClick={leaveFor(open)}
    />
  )
}

/** Rows that print and share the document, if that is possible. */
export const PrintAndShareRows = observer(function PrintAndShareRows() {
  const { translation, stores, extension } = useServices()
  const leaveFor = useLeavingSettings()
  return (
    <>
      {stores.storeAppOptions.canPrint && (
        <Row title={translation.t('Settings.textPrint')} onClick={leaveFor(() => extension.printFile())} />
      )}
      {extension.hasNativePart && (
        <Row title={translation.t('Settings.textShare')} onClick={leaveFor(() => extension.shareFile())} />
      )}
    </>
  )
})
