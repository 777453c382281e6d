import { reaction } from 'mobx'
import type { TextInputArea } from '../../../../../engine/common/input/text-input/text-input-area'
import type { PanelName } from './main-panels'
import type { ApplicationServices } from '../services/application-services'

/** A press on these would take the focus, and the keyboard with it, from whoever types and only wants to undo or to paste. */
const buttonsBesideText = '.main-bar, .pop-menu'

/** Like dialogs, they need the keyboard's room. */
const panels: readonly PanelName[] = ['add', 'edit', 'settings', 'coauth', 'navigation']

/** Whoever types goes on typing after he has used a button, a menu or a panel. */
export function keepKeyboard(
  { mainPanels, dialogs, stores, extension }: ApplicationServices,
  textInput: TextInputArea,
): void {
  /** A sheet's cells are also edited in a field of the page. */
  const typedInto = (): HTMLTextAreaElement | undefined =>
    document.activeElement instanceof HTMLTextAreaElement ? document.activeElement : undefined
  document.addEventListener('mousedown', event => {
    const isButton = event.target instanceof Element && event.target.closest(buttonsBesideText) !== null
    if (isButton && typedInto()) event.preventDefault()
  })
  let wasTyping = false
  reaction(
    () => stores.storeAppOptions.isDrawMode || dialogs.isOpen || panels.some(name => mainPanels.isOpen(name)),
    isCovered => {
      if (isCovered) {
        // Some phones leave the focus where it is when the user puts the keyboard away.
        const field = typedInto()
        wasTyping = field !== undefined && (extension.isKeyboardVisible || !extension.hasNativePart)
        field?.blur()
      } else if (wasTyping) {
        textInput.focusAsNeeded()
      }
    },
  )
}
