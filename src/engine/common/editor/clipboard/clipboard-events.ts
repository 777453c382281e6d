import { isTextInputArea } from '../../input/text-input/text-input-area'
import type { ClipboardBase } from './clipboard-base'

/**
 * The page's own copy, cut and paste, which keys and the menus of the browser bring. They count only while the editor is typed into:
 * the fields of panels keep theirs. Answers how to stop it.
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
  return () => listening.abort()
}
