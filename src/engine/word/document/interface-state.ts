import { updateInterfaceState as tellScreens, updateRulersState as tellRulers } from '../blocks/property-queries'
import type { Document } from './document'
import { currentText } from './position-types'

/** Tells the screens how the text at the cursor looks, or the selected one. */
export function updateInterfaceState(document: Document): void {
  tellScreens(currentText(document))
}

export function updateRulersState(document: Document): void {
  tellRulers(currentText(document))
}
