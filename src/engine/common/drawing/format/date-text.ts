import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { Kind } from '../../base/records/records'

/** A date as ms since 1970 (UTC). It is stored as ISO 8601 text. */
class DateKind extends Kind<number> {
  write(stream: MemoryStream, value: number): void {
    stream.writeString(dateText(value))
  }

  read(stream: BinaryStreamReader): number | undefined {
    return dateOfText(stream.readString())
  }

  override toPlain(value: number): string {
    return dateText(value)
  }

  override fromPlain(plain: unknown): number | undefined {
    return typeof plain === 'string' ? dateOfText(plain) : undefined
  }
}

export const date = new DateKind()

/** Returns a time as ISO 8601 text in UTC, such as "2024-05-01T12:30:00Z", or "" if it is invalid. */
export function dateText(time: number): string {
  const moment = new Date(time)
  return Number.isNaN(moment.getTime()) ? '' : moment.toISOString().replace('.000Z', 'Z')
}

/** Rounds a time down to whole seconds, because files don't store fractions. */
export function wholeSeconds(time: number): number {
  return Math.floor(time / 1000) * 1000
}

/**
 * Parses an ISO 8601 date. Returns undefined if it is invalid. A time without a time zone is read as UTC, so that the
 * result is the same on every device.
 */
export function dateOfText(text: string): number | undefined {
  if (!/^(\d{4}|[+-]\d{6})(-|$)/.test(text)) return undefined
  const time = Date.parse(/T[^Z+-]*$/.test(text) ? `${text}Z` : text)
  return Number.isNaN(time) ? undefined : time
}
