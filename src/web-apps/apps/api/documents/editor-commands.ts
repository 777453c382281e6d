/** Commands that a host page can send to its editor frame. */

import type { HostCommandData } from './frame-messages'

/** Sends a command to the frame. The buffer `transfer` is moved to the frame, so the sender can no longer use it. */
export type PostCommand = <Name extends keyof HostCommandData>(
  command: Name,
  data: HostCommandData[Name],
  transfer?: ArrayBuffer,
) => void

/** Delay that lets the previous command finish first, because it can also move the focus. */
const FOCUS_DELAY_MS = 10

const asGiven = (data?: unknown): unknown => data
const dataAndMessage = (data: unknown, message?: string) => ({ data, message })
const enabledAndMessage = (enabled: boolean, message?: string) => ({ enabled, message })

export class EditorCommands {
  readonly #post: PostCommand

  constructor(post: PostCommand) {
    this.#post = post
  }

  /**
   * Creates a method that sends `command`. `dataOf` converts the arguments of the method to the data of the command.
   */
  #command<Name extends keyof HostCommandData, Arguments extends unknown[]>(
    command: Name,
    dataOf: (...commandArguments: Arguments) => HostCommandData[Name],
  ) {
    return (...commandArguments: Arguments): void => this.#post(command, dataOf(...commandArguments))
  }

  readonly showMessage = this.#command('showMessage', (title: string, msg?: string) => ({ msg: msg || title }))
  readonly processRightsChange = this.#command('processRightsChange', enabledAndMessage)
  readonly denyEditingRights = this.#command('processRightsChange', (message?: string) =>
    enabledAndMessage(false, message),
  )
  readonly refreshHistory = this.#command('refreshHistory', dataAndMessage)
  readonly setHistoryData = this.#command('setHistoryData', dataAndMessage)
  readonly setEmailAddresses = this.#command('setEmailAddresses', (data: unknown) => ({ data }))
  readonly setActionLink = this.#command('setActionLink', (url: string) => ({ url }))
  readonly processMailMerge = this.#command('processMailMerge', enabledAndMessage)
  /** Requests the document as a file. The argument is the file format. */
  readonly downloadAs = this.#command('downloadAs', asGiven)
  readonly serviceCommand = this.#command('internalCommand', (command: string, data?: unknown) => ({ command, data }))
  readonly setUsers = this.#command('setUsers', asGiven)
  readonly showSharingSettings = this.#command('showSharingSettings', asGiven)
  readonly setSharingSettings = this.#command('setSharingSettings', asGiven)
  readonly insertImage = this.#command('insertImage', asGiven)
  readonly setMailMergeRecipients = this.#command('setMailMergeRecipients', asGiven)
  readonly setRevisedFile = this.#command('setRevisedFile', asGiven)
  readonly setRequestedDocument = this.#command('setRequestedDocument', asGiven)
  readonly setRequestedSpreadsheet = this.#command('setRequestedSpreadsheet', asGiven)
  readonly setReferenceSource = this.#command('setReferenceSource', asGiven)
  readonly setFavorite = this.#command('setFavorite', asGiven)
  readonly requestClose = this.#command('requestClose', asGiven)
  readonly startFilling = this.#command('startFilling', asGiven)
  readonly requestRoles = this.#command('requestRoles', asGiven)
  readonly blurFocus = this.#command('blurFocus', asGiven)
  readonly setReferenceData = this.#command('setReferenceData', asGiven)
  readonly refreshFile = this.#command('refreshFile', asGiven)

  grabFocus(data?: unknown): void {
    setTimeout(() => this.#post('grabFocus', data), FOCUS_DELAY_MS)
  }

  /** Sends the bytes of a document to the frame. The caller can't use the buffer afterwards. */
  openDocument(doc?: { readonly buffer: ArrayBuffer }): void {
    if (doc) this.#post('openDocumentFromBinary', doc.buffer, doc.buffer)
  }
}
