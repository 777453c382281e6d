/*
 * Shows the common shape tab and, after a text box was inserted, brings up the keyboard so that
 * the user can type at once.
 */
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { ShapeTab } from '../../../../common/mobile/view/drawings/insert-tabs'
import { showKeyboard } from '../../controller/presentation'

/** Opens the keyboard if the inserted shape is a text box. */
export function showKeyboardFor(services: ApplicationServices, preset: string): void {
  // "textRect" is the preset of text boxes; after other shapes the keyboard stays as it is.
  if (preset === 'textRect') showKeyboard(services)
}

export function SlideShapeTab() {
  const services = useServices()
  return <ShapeTab onInserted={preset => showKeyboardFor(services, preset)} />
}
