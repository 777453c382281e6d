import { useServices } from '../services/services-context'
import { Row } from '../ui/rows'

/** Row in the insert panel that starts drawing by hand. */
export function DrawRow({ isDisabled = false }: { readonly isDisabled?: boolean }) {
  const { translation, mainPanels, notifications } = useServices()
  const draw = () => {
    mainPanels.closeOptions('add')
    notifications.trigger('draw:start')
  }
  return <Row title={translation.t('Add.textDrawByHand')} icon="draw-pen" isDisabled={isDisabled} onClick={draw} />
}
