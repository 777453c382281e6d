import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { ShapeTab } from '../../../../common/mobile/view/drawings/insert-tabs'
import { presentationOf } from '../../controller/presentation'

/** Time in ms until the closing panel no longer blocks the keyboard. */
const keyboardDelay = 100

/** Opens the keyboard if the inserted shape is a text box, so that the user can type at once. */
export function showKeyboardFor(services: ApplicationServices, preset: string): void {
  if (preset === 'textRect') setTimeout(() => presentationOf(services)?.page?.textInput.showKeyboard(), keyboardDelay)
}

export function SlideShapeTab() {
  const services = useServices()
  return <ShapeTab onInserted={preset => showKeyboardFor(services, preset)} />
}
