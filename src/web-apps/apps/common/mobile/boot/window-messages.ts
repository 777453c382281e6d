/** What both ends check of the messages between windows. */

import { isRecord } from '../utils/read-member'

/**
 * True when a message that says it comes from `origin` may come from a page at `expected`. Pages opened from disk are
 * addressed as "file://" but send as "null"; so the caller checks the sending window too.
 */
export function isExpectedOrigin(origin: string, expected: string): boolean {
  return origin === expected || (origin === 'null' && expected === 'file://')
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
