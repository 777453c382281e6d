import { onResetEngine } from '../../../common/base/reset-engine'
import type { CParagraph } from './paragraph'

type TextListener = (paragraph: CParagraph) => void

const listeners = new Set<TextListener>()

onResetEngine(() => listeners.clear())

/**
 * Calls the listener after every change of a paragraph's text or formatting, for example to check the spelling. Returns
 * a function that removes the listener.
 */
export function onTextChanged(listener: TextListener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function tellTextListeners(paragraph: CParagraph): void {
  for (const listener of listeners) listener(paragraph)
}
