/**
 * How pages call the native part of the app: named operations that are answered at once. On Android the native part
 * puts an object with one method an operation into the page; on iOS it intercepts the web view's text prompt.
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

/** Android: throws when the native part does not offer the operation. */
export function callBridgeObject(operation: string, args: readonly BridgeArgument[]): unknown {
  const method = window[BRIDGE_NAME]?.[operation]
  if (!method) throw new Error(`The app offers no operation "${operation}"`)
  // An injected method refuses to run without its object.
  return Reflect.apply(method, window[BRIDGE_NAME], args)
}

/** iOS: the answer is a text, or null when nothing was answered. Arguments that are not given travel as null. */
export function callThroughPrompt(operation: string, args: readonly BridgeArgument[]): string | null {
  return window.prompt(JSON.stringify([operation, ...args]))
}

/** What the page address says about the app around it. */
interface BridgeEnvironment {
  /** "android", "ios", or anything else when there is no native part. */
  readonly env: string
  readonly debug: boolean
}

export interface NativeBridge {
  /** The native part's answer; false where there is none. Test it for truth: on iOS an empty text means false. */
  MirvaleNativeInvoke(operation: string, ...args: BridgeArgument[]): unknown
  /** Writes to the console in debug mode only. */
  editorLog(...values: unknown[]): void
}

/** An argument as logs show it: without secrets, and without the document that the address of a saved file may hold. */
export function shortForm(argument: BridgeArgument): string {
  const text = String(argument)
  const isFile = text.startsWith('data:') && text.length > 80
  return isFile ? `${text.slice(0, 40)}… (${text.length} characters)` : withoutSecrets(text)
}

/** Those of a call as logs show them; of what the user copies, only its kind and length. */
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
    // An argument may be a whole document: what nobody reads isn't written.
    if (debug) editorLog('MirvaleNativeInvoke: ', operation, '(', shownArguments(operation, args).join(', '), ')')
    if (env === 'android') return callBridgeObject(operation, args)
    if (env === 'ios') return callThroughPrompt(operation, args)
    return false
  }

  return { MirvaleNativeInvoke, editorLog }
}
