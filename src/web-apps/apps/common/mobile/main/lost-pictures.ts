import { forgetKeptCanvases } from '../../../../../engine/common/base/kept-canvases'
import { platform } from '../../../../../engine/common/base/platform'
import { imageLoader } from '../../../../../engine/common/images/image-loader'

/**
 * Calls `redraw` when something that was lost can be drawn again. Returns a function that ends this.
 * - Web views empty the canvases in `area` while the app is in the background. The pages would stay black.
 * - Pictures from the web can't be loaded without a connection. They are requested again when it is back.
 */
export function followLostPictures(area: HTMLElement, redraw: () => void): () => void {
  let frame: number | undefined
  const canvasRestored = (): void => {
    // Each canvas has an event of its own.
    frame ??= platform.requestFrame(() => {
      frame = undefined
      forgetKeptCanvases()
      redraw()
    })
  }
  const connected = async (): Promise<void> => {
    if (await imageLoader.retry()) redraw()
  }
  // The event doesn't bubble.
  area.addEventListener('contextrestored', canvasRestored, { capture: true })
  addEventListener('online', connected)
  return () => {
    area.removeEventListener('contextrestored', canvasRestored, { capture: true })
    removeEventListener('online', connected)
  }
}
