/**
 * Connects the PDF page to the app. The address of the page doesn't say which kind of connection there is, so the page
 * looks for one. A normal browser has none, and every call then returns the default answer of its caller.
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
    /** Handlers that the web view on iOS provides for its pages. */
    readonly webkit?: { readonly messageHandlers?: Record<string, unknown> }
  }
}

/** First of the five codes with which errors of the page are reported. */
export const SCRIPT_ERROR = 8880

/** What the app can do with the saved file if the user asks for it. */
export type MenuCommand = 'share' | 'shareasimg' | 'print'

type ActionMessage = { action: 'init' | 'docloaded' | 'quit' } | { action: 'menuclick'; type: MenuCommand }

export class PdfBridge {
  readonly #debug: boolean

  constructor(options: { debug: boolean }) {
    this.#debug = options.debug
  }

  /**
   * Calls an operation of the app and returns its answer, or `defaultAnswer` if there is no app. Throws an error if an
   * Android app doesn't have the operation.
   */
  call(operation: string, args: readonly BridgeArgument[] = [], defaultAnswer?: unknown): unknown {
    if (this.#debug) console.log('PdfBridge.call', operation, ...args.map(shortForm))
    if (hasBridgeObject()) return callBridgeObject(operation, args)
    const handlers = window.webkit?.messageHandlers
    // Calls with arguments need the app's own handler. For other calls, any handler is enough to show that this is iOS.
    const isOffered = args.length === 0 ? handlers : handlers?.[BRIDGE_NAME]
    return isOffered ? callThroughPrompt(operation, args) : defaultAnswer
  }

  /**
   * Returns the app store from which the app was installed, or an empty text if the app doesn't tell. Without an app,
   * returns "velmar".
   */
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
