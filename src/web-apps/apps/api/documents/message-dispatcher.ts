/** Receives the messages that an editor frame sends to its host page. */

import { isExpectedOrigin } from '../../common/mobile/boot/message-origin'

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
    const isFromFrame = event.source === this.#frame
    if (!isExpectedOrigin(event.origin, this.#origin)) return
    // Many pages have the origin "null": only the frame itself may go by it.
    if (event.origin === 'null' && !isFromFrame) return
    const message = readMessage(event.data)
    if (message) this.#deliver(message, isFromFrame)
  }
}

function readMessage(data: unknown): FrameMessage | undefined {
  // The document's bytes do not go through text.
  if (isMessage(data) && data.event === 'onSaveDocument') return data
  if (typeof data !== 'string') return undefined
  try {
    const message: unknown = JSON.parse(data)
    return isMessage(message) ? message : undefined
  } catch {
    return undefined
  }
}

function isMessage(value: unknown): value is FrameMessage {
  return typeof value === 'object' && value !== null
}
