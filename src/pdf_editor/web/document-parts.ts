/**
 * The library fetches large documents in parts, and waits forever for one that the network did not bring. So parts are
 * asked for again until they come.
 */

import { showWhile } from './page-dialogs'
import { textOf } from './page-texts'

const RETRY_MS = 2000

/** From now on; the page says so while it waits for the network. */
export function keepFetchingParts(): void {
  const fetchOnce = window.fetch
  let endWaiting: (() => void) | undefined

  async function fetchPart(...request: Parameters<typeof fetch>): Promise<Response> {
    for (;;) {
      try {
        const part = await fetchWhole(...request)
        endWaiting?.()
        endWaiting = undefined
        return part
      } catch (error) {
        if (request[1]?.signal?.aborted) throw error
        if (!endWaiting) void showWhile(textOf('noConnection'), new Promise<void>(resolve => (endWaiting = resolve)))
        await new Promise(resolve => setTimeout(resolve, RETRY_MS))
      }
    }
  }

  /** Settles when all of the answer is there. */
  async function fetchWhole(...request: Parameters<typeof fetch>): Promise<Response> {
    const answer = await fetchOnce(...request)
    const whole = new Response(await answer.arrayBuffer(), answer)
    // The library compares where the parts come from.
    return Object.defineProperty(whole, 'url', { value: answer.url })
  }

  window.fetch = (...request) =>
    new Headers(request[1]?.headers).has('Range') ? fetchPart(...request) : fetchOnce(...request)
}
