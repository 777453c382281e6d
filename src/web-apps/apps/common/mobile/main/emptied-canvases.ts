import { forgetKeptCanvases } from '../../../../../engine/common/base/kept-canvases'
import { platform } from '../../../../../engine/common/base/platform'

/**
 * Calls `redraw` after the web view has emptied the canvases in `area`. Phones do this to apps in the background. Without
 * it, the pages would stay black. Returns a function that ends this.
 */
export function followEmptiedCanvases(area: HTMLElement, redraw: () => void): () => void {
  let frame: number | undefined
  const restored = (): void => {
    // Each canvas has an event of its own.
    frame ??= platform.requestFrame(() => {
      frame = undefined
      forgetKeptCanvases()
      redraw()
    })
  }
  // The event doesn't bubble.
  area.addEventListener('contextrestored', restored, { capture: true })
  return () => area.removeEventListener('contextrestored', restored, { capture: true })
}
