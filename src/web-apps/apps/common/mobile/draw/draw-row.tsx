import { useServices } from '../services/services-context'
import { Row } from '../ui/rows'

/** In the panel for inserting: puts a pen into the user's hand. */
export function DrawRow({ isDisabled = false }: { readonly isDisabled?: boolean }) {
  const { translation, mainPanels, notifications } = useServices()
  const draw = () => {
    mainPanels.closeOptions('add')
    notifications.trigger('draw:start')
  }
  return <Row title={translation.t('Add.textDrawByHand')} icon="draw-pen" isDisabled={isDisabled} onClick={draw} />
}
