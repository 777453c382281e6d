/** Access to the browser's asynchronous clipboard, as far as the browser allows it. */
import type { CopiedData } from '../../clipboard/clipboard-kinds'

interface PastedTexts {
  readonly html?: string
  readonly text?: string
}

function browserClipboard(): Clipboard | undefined {
  return typeof navigator === 'undefined' ? undefined : navigator.clipboard
}

/**
 * Writes to the clipboard. Returns false if there is nothing to write, or if the browser doesn't support or allow it.
 * Must be called while the user's tap or key press is handled.
 */
export async function writeToBrowser({
  text,
  html,
  image,
}: Pick<CopiedData, 'text' | 'html' | 'image'>): Promise<boolean> {
  const clipboard = browserClipboard()
  if (!clipboard?.write || typeof ClipboardItem === 'undefined') return false
  const parts: Record<string, Blob> = {}
  if (text !== undefined) parts['text/plain'] = new Blob([text], { type: 'text/plain' })
  if (html !== undefined) parts['text/html'] = new Blob([html], { type: 'text/html' })
  if (image !== undefined) parts['image/png'] = new Blob([...image], { type: 'image/png' })
  if (Object.keys(parts).length === 0) return false
  try {
    await clipboard.write([new ClipboardItem(parts)])
    return true
  } catch {
    return false
  }
}

/** Reads the clipboard. Returns "refused" if the browser doesn't allow it, and undefined if it doesn't support it. */
export async function readFromBrowser(): Promise<PastedTexts | 'refused' | undefined> {
  const clipboard = browserClipboard()
  if (!clipboard?.read) return undefined
  try {
    const found: { html?: string; text?: string } = {}
    for (const item of await clipboard.read()) {
      if (item.types.includes('text/html')) found.html ??= await (await item.getType('text/html')).text()
      if (item.types.includes('text/plain')) found.text ??= await (await item.getType('text/plain')).text()
    }
    return found
  } catch {
    return 'refused'
  }
}
