import { reaction } from 'mobx'
import type { TextInputArea } from '../../../../../engine/common/input/text-input/text-input-area'
import type { PanelName } from './main-panels'
import type { ApplicationServices } from '../services/application-services'

/** A press on these would take the focus, and the keyboard with it, from whoever types and only wants to undo or to paste. */
const buttonsBesideText = '.main-bar, .pop-menu'

/** Like dialogs, they need the keyboard's room. */
const panels: readonly PanelName[] = ['add', 'edit', 'settings', 'coauth', 'navigation', 'comments', 'plugin']

/** Whoever types goes on typing after he has used a button, a menu or a panel. */
export function keepKeyboard(
  { mainPanels, dialogs, stores, extension }: ApplicationServices,
  textInput: TextInputArea,
): void {
  document.addEventListener('mousedown', event => {
    if (event.target instanceof Element && event.target.closest(buttonsBesideText)) event.preventDefault()
  })
  let goOn: (() => void) | undefined
  reaction(
    () =>
      stores.storeAppOptions.isDrawMode ||
      stores.storeComments.isWriting ||
      dialogs.isOpen ||
      panels.some(name => mainPanels.isOpen(name)),
    isCovered => {
      extension.holdCellInput(isCovered)
      textInput.isKeyboardHeld = isCovered
      if (!isCovered) return goOn?.()
      // That of the document, or one in which a cell is edited. Some phones leave the focus there without a keyboard.
      const field = document.activeElement instanceof HTMLTextAreaElement ? document.activeElement : undefined
      const hasKeyboard = extension.isKeyboardVisible || !extension.hasNativePart || textInput.isTypedByKeys
      // A cell that is only selected takes keys alone, of a keyboard beside the phone.
      if (field?.inputMode === 'none') goOn = () => textInput.focusAsNeeded()
      else goOn = field && hasKeyboard ? () => textInput.showKeyboard() : undefined
      field?.blur()
    },
  )
}
