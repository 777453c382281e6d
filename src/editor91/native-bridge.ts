/**
 * Synchronous calls from pages to the native part of the app, by the names of operations. On Android the native part
 * adds an object with one method for each operation to the page. On iOS it intercepts the web view's text prompt.
 */

import { withoutSecrets } from './shareable-text'

/** Name of the bridge object on Android and of the script message handler on iOS. */
export const BRIDGE_NAME = 'MirvaleNative'

export type BridgeArgument = string | number | boolean | null | undefined

export type BridgeObject = Record<string, (...args: BridgeArgument[]) => unknown>

declare global {
  interface Window {
    MirvaleNative?: BridgeObject
  }
}

export function hasBridgeObject(): boolean {
  return window[BRIDGE_NAME] !== undefined
}

/** Calls an operation on Android. Throws an error if the native part doesn't have it. */
export function callBridgeObject(operation: string, args: readonly BridgeArgument[]): unknown {
  const method = window[BRIDGE_NAME]?.[operation]
  if (!method) throw new Error(`The app offers no operation "${operation}"`)
  // An injected method fails without its object.
  return Reflect.apply(method, window[BRIDGE_NAME], args)
}

/**
 * Calls an operation on iOS. Returns its result as text, or null if there is none. Missing arguments are sent as null.
 */
export function callThroughPrompt(operation: string, args: readonly BridgeArgument[]): string | null {
  return window.prompt(JSON.stringify([operation, ...args]))
}

/** Information about the app from the page address. */
interface BridgeEnvironment {
  /** "android", "ios", or anything else if there is no native part. */
  readonly env: string
  readonly debug: boolean
}

export interface NativeBridge {
  /**
   * Calls an operation of the native part and returns its result, or false if there is no native part. A yes-or-no
   * result should only be tested for truth, because an empty text means false on iOS.
   */
  MirvaleNativeInvoke(operation: string, ...args: BridgeArgument[]): unknown
  /** Writes to the console in debug mode. */
  editorLog(...values: unknown[]): void
}

/** Returns an argument as logs show it: without secrets, and without a document that is part of a data address. */
export function shortForm(argument: BridgeArgument): string {
  const text = String(argument)
  const isFile = text.startsWith('data:') && text.length > 80
  return isFile ? `${text.slice(0, 40)}… (${text.length} characters)` : withoutSecrets(text)
}

/** Returns the arguments of a call as logs show them. Content that the user copies is replaced by its length. */
export function shownArguments(operation: string, args: readonly BridgeArgument[]): readonly string[] {
  return args.map((argument, i) =>
    operation === 'setClipboardData' && i > 0 ? `${String(argument).length} characters` : shortForm(argument),
  )
}

export function createNativeBridge({ env, debug }: BridgeEnvironment): NativeBridge {
  function editorLog(...values: unknown[]): void {
    if (debug) console.log(...values)
  }

  function MirvaleNativeInvoke(operation: string, ...args: BridgeArgument[]): unknown {
    // An argument can be a whole document, so it is converted to text only if it is logged.
    if (debug) editorLog('MirvaleNativeInvoke: ', operation, '(', shownArguments(operation, args).join(', '), ')')
    if (env === 'android') return callBridgeObject(operation, args)
    if (env === 'ios') return callThroughPrompt(operation, args)
    return false
  }

  return { MirvaleNativeInvoke, editorLog }
}
