/** Exchanges messages with the page of the document store, which contains this page. */

import { parseMessage } from '../../common/mobile/boot/window-messages'
import { isRecord } from '../../common/mobile/utils/read-member'

interface Session {
  /** Origin of the store's page. If it is empty, no messages are sent or received. */
  readonly origin: string
  readonly language: string
  readonly userSessionId: string | undefined
}

/** Handlers by message id. `values` is undefined if a message has none. */
type MessageHandlers = Readonly<Record<string, (values: object | undefined) => void>>

export class StoreMessages {
  readonly #origin: string
  readonly #commonValues: object

  constructor({ origin, language, userSessionId }: Session) {
    this.#origin = origin.replace(/\/$/, '')
    this.#commonValues = { 'ui-language': language, wdUserSession: userSessionId }
  }

  send(id: string, values: object = {}): void {
    if (!this.#origin) return
    const message = { MessageId: id, SendTime: Date.now(), Values: { ...values, ...this.#commonValues } }
    window.parent.postMessage(JSON.stringify(message), this.#origin)
  }

  /** Receives messages from the store's page. Messages from other pages are ignored. */
  listen(handlers: MessageHandlers): void {
    const handlerOf = new Map(Object.entries(handlers))
    window.addEventListener('message', ({ source, origin, data }) => {
      if (source !== window.parent || origin !== this.#origin) return
      const { MessageId: id, Values: values } = parseMessage(data) ?? {}
      handlerOf.get(String(id))?.(isRecord(values) ? values : undefined)
    })
  }
}

const NOTIFICATION_INTERVAL_MS = 30_000

/**
 * Tells the store about changes. The first one is reported immediately, later ones together, at most every 30 seconds.
 */
export class EditNotification {
  #isPending = false
  #timer: ReturnType<typeof setInterval> | undefined

  readonly #notify: () => void

  constructor(notify: () => void) {
    this.#notify = notify
  }

  documentChanged(): void {
    this.#isPending = true
    if (this.#timer !== undefined) return
    this.#timer = setInterval(() => this.#sendPending(), NOTIFICATION_INTERVAL_MS)
    this.#sendPending()
  }

  #sendPending(): void {
    if (!this.#isPending) return
    this.#isPending = false
    this.#notify()
  }
}
