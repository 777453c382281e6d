/** Receives the messages that an editor frame sends to its host page. */

import { comesFrom, parseMessage } from '../../common/mobile/boot/window-messages'
import { isRecord } from '../../common/mobile/utils/read-member'

/** An event of the frame, or a message that is passed on between plugins. */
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

  /** Listens from now on to messages from pages of the frame's origin. */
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
    // The event that brings a document's bytes travels as an object.
    const message = isRecord(data) && data.event === 'onSaveDocument' ? data : parseMessage(data)
    if (message) this.#deliver(message, event.source === this.#frame)
  }
}
