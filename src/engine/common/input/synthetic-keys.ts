export interface KeyPress {
  readonly keyCode: number
  /** Standard name of the key, such as "Enter". Needed only if the receiver reads it. */
  readonly key?: string
  readonly shiftKey?: boolean
  readonly altKey?: boolean
  readonly metaKey?: boolean
  readonly ctrlKey?: boolean
}

/** Creates a "keydown" event with the same fields as a real key press. */
export function createKeyDown(press: KeyPress, view: Window | null): KeyboardEvent {
  const { keyCode, key = '', shiftKey = false, altKey = false, metaKey = false, ctrlKey = false } = press
  const modifiers = { shiftKey, altKey, metaKey, ctrlKey }
  const event = new KeyboardEvent('keydown', {
    ...modifiers,
    bubbles: true,
    cancelable: true,
    view,
    key,
    keyCode,
    charCode: keyCode,
  })
  // Some web views ignore `keyCode` in the constructor.
  const number = { get: () => keyCode }
  return Object.defineProperties(event, { keyCode: number, which: number })
}

/** Presses a key without modifiers on the element. Returns whether a handler cancelled the event. */
export function dispatchSyntheticKeyDown(keyCode: number, element: Element): boolean {
  return !element.dispatchEvent(createKeyDown({ keyCode }, element.ownerDocument.defaultView))
}
