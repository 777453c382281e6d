export interface KeyPress {
  readonly keyCode: number
  /** The standard name of the key, where the receiver may want it. */
  readonly key?: string
  readonly shiftKey?: boolean
  readonly altKey?: boolean
  readonly metaKey?: boolean
  readonly ctrlKey?: boolean
}

/** A "keydown" event that handlers cannot tell from a pressed key. */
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
  // Not every web view takes the old numbers from the constructor.
  const number = { get: () => keyCode }
  return Object.defineProperties(event, { keyCode: number, which: number })
}

/** Presses a key without modifiers on the element. Answers whether a handler cancelled the event. */
export function dispatchSyntheticKeyDown(keyCode: number, element: Element): boolean {
  return !element.dispatchEvent(createKeyDown({ keyCode }, element.ownerDocument.defaultView))
}
