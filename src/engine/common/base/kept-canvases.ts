/**
 * Web views empty all canvases when the phone has taken back the memory of its graphics chip, usually while the app was
 * in the background.
 */
import { onResetEngine } from './reset-engine'

const caches: (() => void)[] = []

/**
 * Registers a function that removes all canvases of a cache. It is called when they have been emptied, and by
 * `resetEngine`.
 */
export function onCanvasesEmptied(clear: () => void): void {
  caches.push(clear)
  onResetEngine(clear)
}

/** Clears all caches that keep canvases, so that nothing is drawn from an emptied one. */
export function forgetKeptCanvases(): void {
  for (const clear of caches) clear()
}
