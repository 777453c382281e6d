/*
 * Carries the messages of a show between two windows as JSON text, in both directions.
 */
import { type MainMessage, ReceivedMessage, type ReporterMessage } from './reporter-messages'

/** Connection to the other window of a show. Messages from all other windows are ignored. */
export class WindowLink {
  private readonly other: Window
  private readonly listen: (event: MessageEvent<unknown>) => void

  constructor(other: Window, receive: (message: ReceivedMessage) => void) {
    this.other = other
    this.listen = ({ source, origin, data }) => {
      // The sender must be the linked window and still show a page of this origin. Text that can't
      // be read as an object is dropped.
      const message = source === other && origin === location.origin ? ReceivedMessage.read(data) : undefined
      if (message) receive(message)
    }
    window.addEventListener('message', this.listen)
  }

  get isOpen(): boolean {
    return !this.other.closed
  }

  send(message: ReporterMessage | MainMessage): void {
    if (this.isOpen) this.other.postMessage(JSON.stringify(message), location.origin)
  }

  /**
   * Only ends receiving. The other window stays open.
   */
  close(): void {
    window.removeEventListener('message', this.listen)
  }
}
