import { reaction } from 'mobx'
import type { TextInputArea } from '../../../../../engine/common/input/text-input/text-input-area'
import type { PanelName } from '../../../common/mobile/main/main-panels'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

/** A press on these would take the focus, and the keyboard with it, from whoever types and only wants to undo or to paste. */
const buttonsBesideText = '.main-bar, .pop-menu'

/** Like dialogs, they need the keyboard's room. */
const panels: readonly PanelName[] = ['add', 'edit', 'settings', 'coauth', 'navigation']

/** Whoever types goes on typing after he has used a button, a menu or a panel. */
export function keepKeyboard(
  { mainPanels, dialogs, stores, extension }: ApplicationServices,
  textInput: TextInputArea,
): void {
  document.addEventListener('mousedown', event => {
    const isButton = event.target instanceof Element && event.target.closest(buttonsBesideText) !== null
    if (isButton && textInput.hasFocus) event.preventDefault()
  })
  let wasTyping = false
  reaction(
    () => stores.storeAppOptions.isDrawMode || dialogs.isOpen || panels.some(name => mainPanels.isOpen(name)),
    isCovered => {
      if (isCovered) {
        // Some phones leave the focus where it is when the user puts the keyboard away.
        wasTyping = textInput.hasFocus && (extension.isKeyboardVisible || !extension.hasNativePart)
        textInput.leave()
      } else if (wasTyping) {
        textInput.focusAsNeeded()
      }
    },
  )
}
