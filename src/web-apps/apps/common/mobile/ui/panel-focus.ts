import { findTextInputArea, isTextInputArea } from '../../../../../engine/common/input/text-input/text-input-area'

/** What the app says about the phone. */
export interface PhoneKeyboard {
  /** Whether there is an app. In a browser, the phone's keyboard can't be observed. */
  readonly hasNativePart: boolean
  readonly isKeyboardVisible: boolean
}

/** Panels and dialogs that keep the focus, in the order of opening. */
const focusHolders: HTMLElement[] = []

/** Whether text can be typed into this. */
export function isTextField(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches('textarea, input:not([type=checkbox], [type=radio], [type=range])')
}

/**
 * Moves the focus into a panel or a dialog, and keeps it there when Tab is pressed. The returned function gives it
 * back, unless something else has taken it meanwhile. The phone's keyboard only returns if it is visible now. If nothing
 * has had the focus since the document was opened, the document gets it, so that keys work there.
 */
export function takeFocus(panel: HTMLElement, phone: PhoneKeyboard): () => void {
  const { activeElement: focused, body } = document
  const before = focused === body ? findTextInputArea(document) : focused
  const hasKeyboard = focused !== body && (!phone.hasNativePart || phone.isKeyboardVisible)
  const listening = new AbortController()
  focusHolders.push(panel)
  const onKey = (event: KeyboardEvent) => {
    if (event.key === 'Tab' && focusHolders.at(-1) === panel) stayInside(panel, event)
  }
  document.addEventListener('keydown', onKey, { signal: listening.signal, capture: true })
  if (!panel.contains(focused)) panel.focus({ preventScroll: true })
  return () => {
    listening.abort()
    focusHolders.splice(focusHolders.lastIndexOf(panel), 1)
    const { activeElement } = document
    if ((activeElement !== body && !panel.contains(activeElement)) || !(before instanceof HTMLElement)) return
    if (!hasKeyboard && isTextInputArea(before)) before.inputMode = 'none'
    else if (!hasKeyboard && isTextField(before)) return
    before.focus({ preventScroll: true })
  }
}

const tabStops = 'a[href], button, input, select, textarea, iframe, [tabindex]'

/** Makes Tab continue at the other end of the panel if it would leave the panel. */
function stayInside(panel: HTMLElement, event: KeyboardEvent): void {
  if (!panel.contains(document.activeElement)) {
    // The end of the touch that opened the panel can take the focus away again.
    panel.focus({ preventScroll: true })
    event.stopPropagation()
  }
  const stops = Array.from(panel.querySelectorAll<HTMLElement>(tabStops)).filter(
    stop => stop.tabIndex >= 0 && !stop.matches(':disabled, [inert] *') && stop.getClientRects().length > 0,
  )
  const [end, start] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
  const { activeElement } = document
  const isLeaving = isSameStop(activeElement, end) || (event.shiftKey && activeElement === panel)
  if (!isLeaving && end) return
  event.preventDefault()
  start?.focus()
}

/** Whether Tab treats the two elements as one, as it does with radio buttons of the same group. */
function isSameStop(one: Element | null, other: Element | undefined): boolean {
  if (one === other) return true
  const inputs = one instanceof HTMLInputElement && other instanceof HTMLInputElement
  return inputs && one.type === 'radio' && other.type === 'radio' && one.name === other.name
}

/**
 * Moves the focus into a dialog of the UI kit, and lets keys press its buttons, which the kit creates as plain text.
 * The returned function gives the focus back.
 */
export function takeFocusOfDialog(dialog: HTMLElement, phone: PhoneKeyboard): () => void {
  const buttons = dialog.querySelectorAll<HTMLElement>('.dialog-button, .actions-button')
  for (const button of buttons) {
    button.role = 'button'
    button.tabIndex = 0
    button.addEventListener('keydown', event => {
      // A key that is still held down has opened the dialog.
      if (event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return
      event.preventDefault()
      button.click()
    })
  }
  dialog.role ??= 'dialog'
  dialog.ariaModal = 'true'
  dialog.tabIndex = -1
  const giveBack = takeFocus(dialog, phone)
  // Enter closes a message. A long one is read from its beginning.
  if (buttons.length === 1) buttons[0]?.focus({ preventScroll: true })
  return giveBack
}
