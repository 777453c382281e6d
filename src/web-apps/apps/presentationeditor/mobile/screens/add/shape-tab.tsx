import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { ShapeTab } from '../../../../common/mobile/view/drawings/insert-tabs'
import { presentationOf } from '../../controller/presentation'

/** In ms. By then the panel has given the keyboard free. */
const keyboardDelay = 100

/** Whoever inserts a text box wants to write. */
export function showKeyboardFor(services: ApplicationServices, preset: string): void {
  if (preset === 'textRect') setTimeout(() => presentationOf(services)?.page?.textInput.showKeyboard(), keyboardDelay)
}

export function SlideShapeTab() {
  const services = useServices()
  return <ShapeTab onInserted={preset => showKeyboardFor(services, preset)} />
}
