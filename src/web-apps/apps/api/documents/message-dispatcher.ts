/** Receives the messages that an editor frame sends to its host page. */

import { comesFrom, parseMessage } from '../../common/mobile/boot/window-messages'
import { isRecord } from '../../common/mobile/utils/read-member'

/** An event from the frame, or a message between plugins that is passed on. */
export interface FrameMessage {
  readonly event?: unknown
  readonly data?: unknown
  readonly frameEditorId?: unknown
  readonly type?: unknown
}

export class MessageDispatcher {
  readonly #frame: Window | null
  readonly #origin: string
  readonly #deliver: (message: FrameMessage, isFromFrame: boolean) => void

  /** Starts to receive messages from pages with the origin of the frame. */
  constructor(frame: Window | null, origin: string, deliver: (message: FrameMessage, isFromFrame: boolean) => void) {
    this.#frame = frame
    this.#origin = origin
    this.#deliver = deliver
    window.addEventListener('message', this.#onMessage)
  }

  stop(): void {
    window.removeEventListener('message', this.#onMessage)
  }

  readonly #onMessage = (event: MessageEvent<unknown>): void => {
    if (!comesFrom(event, this.#origin, this.#frame)) return
    const { data } = event
    // The event with the bytes of a document is sent as an object instead of text.
    const message = isRecord(data) && data.event === 'onSaveDocument' ? data : parseMessage(data)
    if (message) this.#deliver(message, event.source === this.#frame)
  }
}
