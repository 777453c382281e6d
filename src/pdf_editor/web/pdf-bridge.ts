/**
 * How the PDF page talks to the app. Its address does not tell which bridge there is, so the page looks for one; in a
 * plain browser there is none, and every call answers what its caller gave for that case.
 */

import {
  type BridgeArgument,
  BRIDGE_NAME,
  callBridgeObject,
  callThroughPrompt,
  hasBridgeObject,
  shortForm,
} from '../../editor91/native-bridge'
import { withoutSecrets } from '../../editor91/shareable-text'

declare global {
  interface Window {
    /** iOS: the handlers that the web view offers to its pages. */
    readonly webkit?: { readonly messageHandlers?: Record<string, unknown> }
  }
}

/** The first of the five codes under which the page's errors are reported. */
export const SCRIPT_ERROR = 8880

/** What the user can have the app do with the saved file. */
export type MenuCommand = 'share' | 'shareasimg' | 'print'

type ActionMessage = { action: 'init' | 'docloaded' | 'quit' } | { action: 'menuclick'; type: MenuCommand }

export class PdfBridge {
  readonly #debug: boolean

  constructor(options: { debug: boolean }) {
    this.#debug = options.debug
  }

  /** The app's answer, or `defaultAnswer` where there is no app. Throws when an Android app lacks the operation. */
  call(operation: string, args: readonly BridgeArgument[] = [], defaultAnswer?: unknown): unknown {
    if (this.#debug) console.log('PdfBridge.call', operation, ...args.map(shortForm))
    if (hasBridgeObject()) return callBridgeObject(operation, args)
    const handlers = window.webkit?.messageHandlers
    // Calls with arguments need the app's own handler; any handler tells of iOS.
    const isOffered = args.length === 0 ? handlers : handlers?.[BRIDGE_NAME]
    return isOffered ? callThroughPrompt(operation, args) : defaultAnswer
  }

  /** The store that the app came from; empty when it does not say. */
  readAppChannel(): string {
    try {
      return String(this.call('appChannel', [], 'velmar') ?? '')
    } catch {
      return ''
    }
  }

  sendMenuCommand(type: MenuCommand): void {
    this.#postMessage({ action: 'menuclick', type })
  }

  reportReady(): void {
    this.#postMessage({ action: 'init' })
    this.#postMessage({ action: 'docloaded' })
  }

  reportChanged(): void {
    this.call('docChanged')
  }

  reportClosed(): void {
    this.#postMessage({ action: 'quit' })
  }

  reportError(code: number, text: string): void {
    this.call('appErr', [code, withoutSecrets(text)])
  }

  #postMessage(message: ActionMessage): void {
    this.call('postMessage', [JSON.stringify(message)])
  }
}
