import { reaction } from 'mobx'
import type { TextInputArea } from '../../../../../engine/common/input/text-input/text-input-area'
import type { PanelName } from './main-panels'
import type { ApplicationServices } from '../services/application-services'

/**
 * Buttons that must not take the focus when they are pressed. Otherwise the keyboard would close when the user only
 * wants to undo or paste.
 */
const buttonsBesideText = '.main-bar, .pop-menu'

/** Panels that need the space of the keyboard, like dialogs. */
const panels: readonly PanelName[] = ['add', 'edit', 'settings', 'coauth', 'navigation', 'comments', 'plugin']

/** Time in ms until a closing panel no longer keeps the keyboard closed. */
const keyboardDelay = 100

/** Returns the text input of an editor, which can be missing before a document is open. */
export type FindTextInput = () => Pick<TextInputArea, 'showKeyboard'> | undefined

/**
 * Opens the keyboard after something with text was inserted from a panel, so that the user can type at once. Must be
 * called when the panel closes. `insertion` is awaited if it is given.
 */
export async function showKeyboardAfterPanel(
  findTextInput: FindTextInput,
  insertion?: Promise<unknown>,
): Promise<void> {
  await Promise.all([insertion, new Promise(done => setTimeout(done, keyboardDelay))])
  findTextInput()?.showKeyboard()
}

/** Lets the user continue typing after using a button, a menu or a panel. */
export function keepKeyboard(
  { mainPanels, dialogs, stores, extension }: ApplicationServices,
  textInput: TextInputArea,
): void {
  document.addEventListener('mousedown', event => {
    if (event.target instanceof Element && event.target.closest(buttonsBesideText)) event.preventDefault()
  })
  const isPanelOpen = () => panels.some(name => mainPanels.isOpen(name))
  let goOn: (() => void) | undefined
  reaction(
    () => stores.storeAppOptions.isDrawMode || stores.storeComments.isWriting || dialogs.isOpen || isPanelOpen(),
    isCovered => {
      extension.holdCellInput(isCovered)
      textInput.isKeyboardHeld = isCovered
      if (!isCovered) return goOn?.()
      // The text field of the document, or one in which a cell is edited. Some phones leave the focus there although
      // the keyboard is closed.
      const field = document.activeElement instanceof HTMLTextAreaElement ? document.activeElement : undefined
      const isShown = field?.inputMode !== 'none' && (extension.isKeyboardVisible || !extension.hasNativePart)
      const hasKeyboard = isShown || textInput.isTypedByKeys
      // A cell that is only selected accepts keys from a hardware keyboard, but doesn't open the one on the screen.
      if (!textInput.needsKeyboard) goOn = field && (() => textInput.focusAsNeeded())
      else if (hasKeyboard) goOn = field && (() => textInput.showKeyboard())
      else goOn = field && (() => textInput.focusForKeys())
      field?.blur()
      // Beside a panel, users of a hardware keyboard can go on typing.
      if (field && isPanelOpen()) textInput.focusForKeys()
    },
  )
  reaction(
    () => mainPanels.isOpen('search'),
    isOpen => {
      if (!isOpen) textInput.focusForKeys()
    },
  )
  reaction(
    () => stores.storeVersionHistory.isVersionHistoryMode,
    isOpen => {
      // The document can't be edited yet, so it doesn't ask for keys.
      if (!isOpen) textInput.focusInput()
    },
  )
}
