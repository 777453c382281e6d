import { isTextInputArea } from '../../input/text-input/text-input-area'
import type { ClipboardBase } from './clipboard-base'

/**
 * Handles the copy, cut and paste events of the page, which keys and browser menus trigger. They are ignored unless the
 * editor receives the text input, so that the fields of panels work as usual. Returns a function that stops listening.
 */
export function listenToClipboardEvents(page: Document, clipboard: ClipboardBase): () => void {
  const listening = new AbortController()
  const listen = (name: 'copy' | 'cut' | 'paste', handle: (data: DataTransfer) => boolean): void =>
    page.addEventListener(
      name,
      event => {
        const { clipboardData } = event
        if (clipboardData && isTextInputArea(page.activeElement) && handle(clipboardData)) event.preventDefault()
      },
      { signal: listening.signal },
    )
  listen('copy', data => clipboard.copyIntoEvent(data, false))
  listen('cut', data => clipboard.copyIntoEvent(data, true))
  listen('paste', data => {
    void clipboard.pasteFromEvent(data)
    return true
  })
  const leave = (): void => {
    // The page also loses the focus to frames inside it, such as those of plugins.
    if (page.hidden || !page.hasFocus()) clipboard.pageLeft()
  }
  page.defaultView?.addEventListener('blur', leave, { signal: listening.signal })
  page.addEventListener('visibilitychange', leave, { signal: listening.signal })
  return () => listening.abort()
}
