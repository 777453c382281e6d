/**
 * Repeats failed requests for parts of a document. The library fetches large documents in parts, and would wait forever
 * for one that the network didn't deliver.
 */

import { showWhile } from './page-dialogs'
import { textOf } from './page-texts'

const RETRY_MS = 2000

/** Repeats failed requests from now on, and shows a message while there is no connection. */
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

  /** Returns a response when it has been received completely. */
  async function fetchWhole(...request: Parameters<typeof fetch>): Promise<Response> {
    const answer = await fetchOnce(...request)
    const whole = new Response(await answer.arrayBuffer(), answer)
    // The library compares the addresses from which the parts come.
    return Object.defineProperty(whole, 'url', { value: answer.url })
  }

  window.fetch = (...request) =>
    new Headers(request[1]?.headers).has('Range') ? fetchPart(...request) : fetchOnce(...request)
}
