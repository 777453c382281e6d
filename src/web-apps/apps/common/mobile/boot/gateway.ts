import type { EditorEventData, ReceivedCommand, RequestedFile } from '../../../api/documents/frame-messages'
import type { Gateway } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import { isRecord } from '../utils/read-member'
import { comesFrom, parseMessage } from './window-messages'

interface HostAddress {
  readonly parentOrigin: string
  /** Id by which the host knows this frame. */
  readonly frameEditorId: string
}

/**
 * Exchanges messages with the window that contains the frame, and with no other. If there is none, nothing is sent or
 * received.
 */
export class HostGateway implements Gateway {
  private readonly commands = new NotificationEmitter()
  private readonly frame: Window
  private readonly address: HostAddress

  constructor(frame: Window, address: HostAddress) {
    this.frame = frame
    this.address = address
    frame.addEventListener('message', event => this.receive(event))
  }

  on(command: ReceivedCommand, handler: (data: unknown) => void): void {
    this.commands.on(command.toLowerCase(), handler)
  }

  appReady(): void {
    this.post('onAppReady')
  }

  documentReady(): void {
    this.post('onDocumentReady')
  }

  setDocumentModified(isModified: boolean): void {
    this.post('onDocumentStateChange', isModified)
  }

  reportError(errorCode: number, errorDescription: string): void {
    this.post('onError', { errorCode, errorDescription })
  }

  downloadAs(url: string, fileType: string): void {
    this.post('onDownloadAs', { url, fileType })
  }

  fireDownloadAs(): void {
    this.commands.trigger('downloadas')
  }

  /**
   * Sends the bytes of the document. This is the only event that is sent as an object, so that the bytes needn't be
   * converted to text.
   */
  saveDocument(bytes: Uint8Array): void {
    this.send({ event: 'onSaveDocument', data: bytes, frameEditorId: this.address.frameEditorId })
  }

  requestClose(): void {
    this.post('onRequestClose')
  }

  requestRefreshFile(): void {
    this.post('onRequestRefreshFile')
  }

  requestEditRights(): void {
    this.post('onRequestEditRights')
  }

  requestRename(name: string): void {
    this.post('onRequestRename', name)
  }

  requestSharingSettings(): void {
    this.post('onRequestSharingSettings')
  }

  requestHistory(): void {
    this.post('onRequestHistory')
  }

  requestHistoryData(revision: number): void {
    this.post('onRequestHistoryData', revision)
  }

  requestRestore(revision: number, url: string | undefined, fileType: string): void {
    this.post('onRequestRestore', { revision, url, fileType })
  }

  requestReferenceData(file: RequestedFile): void {
    this.post('onRequestReferenceData', file)
  }

  updateVersion(): void {
    this.post('onOutdatedVersion')
  }

  internalMessage(type: string, data: unknown): void {
    this.post('onInternalMessage', { type, data })
  }

  sendPluginMessage(message: unknown): void {
    this.send(JSON.stringify({ type: 'onExternalPluginMessageCallback', data: message }))
  }

  private post(event: keyof EditorEventData, data?: unknown): void {
    this.send(JSON.stringify({ event, data, frameEditorId: this.address.frameEditorId }))
  }

  private send(message: unknown): void {
    const { parent } = this.frame
    if (parent !== this.frame && this.address.parentOrigin) parent.postMessage(message, this.address.parentOrigin)
  }

  private receive(event: MessageEvent<unknown>): void {
    const { parent } = this.frame
    if (event.source !== parent || !comesFrom(event, this.address.parentOrigin, parent)) return
    const { data } = event
    // The command with the bytes of a document is sent as an object instead of text.
    const message = isRecord(data) ? data : parseMessage(data)
    // Messages that the host sends as a plugin have a type instead of a command.
    const name = message?.type === 'onExternalPluginMessage' ? message.type : message?.command
    if (typeof name === 'string') this.commands.trigger(name.toLowerCase(), message?.data)
  }
}
