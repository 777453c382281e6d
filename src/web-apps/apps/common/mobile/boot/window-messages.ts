/** Checks for messages between windows, which the host page and the frame both use. */

import { isRecord } from '../utils/read-member'

/**
 * Whether a message comes from a page with the origin `expected`. Pages opened from disk have the address "file://",
 * but their messages have the origin "null", like those of many other pages. So these are only accepted from the window
 * `sender`.
 */
export function comesFrom(
  { origin, source }: MessageEvent<unknown>,
  expected: string,
  sender: MessageEventSource | null,
): boolean {
  return origin === expected || (origin === 'null' && expected === 'file://' && source === sender)
}

/** Returns the object in a message of JSON text, or undefined for any other message. */
export function parseMessage(data: unknown): Readonly<Record<string, unknown>> | undefined {
  if (typeof data !== 'string') return undefined
  try {
    const message: unknown = JSON.parse(data)
    return isRecord(message) ? message : undefined
  } catch {
    return undefined
  }
}
