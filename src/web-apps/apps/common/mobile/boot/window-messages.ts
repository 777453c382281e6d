/** What both ends check of the messages between windows. */

import { isRecord } from '../utils/read-member'

/**
 * True when the message comes from a page at `expected`. Pages opened from disk are addressed as "file://" but send as
 * "null", as many other pages do: of these only `sender` is heard.
 */
export function comesFrom(
  { origin, source }: MessageEvent<unknown>,
  expected: string,
  sender: MessageEventSource | null,
): boolean {
  return origin === expected || (origin === 'null' && expected === 'file://' && source === sender)
}

/** The object that a message of JSON text brings; undefined for every other message. */
export function parseMessage(data: unknown): Readonly<Record<string, unknown>> | undefined {
  if (typeof data !== 'string') return undefined
  try {
    const message: unknown = JSON.parse(data)
    return isRecord(message) ? message : undefined
  } catch {
    return undefined
  }
}
