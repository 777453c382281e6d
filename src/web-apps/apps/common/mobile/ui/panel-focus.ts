import { isTextInputArea } from '../../../../../engine/common/input/text-input/text-input-area'

/**
 * Moves the focus into a panel, and keeps it there when Tab is pressed. The returned function gives it back, unless
 * something else has taken it meanwhile.
 * @param hasKeyboard Whether the phone's keyboard is visible. If not, it stays closed.
 */
export function takeFocus(panel: HTMLElement, { hasKeyboard }: { readonly hasKeyboard: boolean }): () => void {
  const before = document.activeElement
  const listening = new AbortController()
  panel.addEventListener('keydown', event => stayInside(panel, event), { signal: listening.signal })
  if (!panel.contains(before)) panel.focus({ preventScroll: true })
  return () => {
    listening.abort()
    const { activeElement, body } = document
    if ((activeElement !== body && !panel.contains(activeElement)) || !(before instanceof HTMLElement)) return
    if (!hasKeyboard && isTextInputArea(before)) before.inputMode = 'none'
    before.focus({ preventScroll: true })
  }
}

const tabStops = 'a[href], button, input, select, textarea, iframe, [tabindex]'

/** Continues at the other end of the panel if Tab would leave it. */
function stayInside(panel: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== 'Tab') return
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
