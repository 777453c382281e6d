import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { Kind } from '../../base/records/records'

/** Dates of a document: milliseconds since 1970 (UTC) in memory, ISO 8601 wherever they are stored. */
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

/** In UTC, such as "2024-05-01T12:30:00Z"; empty for a moment that has no date. */
export function dateText(time: number): string {
  const moment = new Date(time)
  return Number.isNaN(moment.getTime()) ? '' : moment.toISOString().replace('.000Z', 'Z')
}

/** Files have no parts of a second. */
export function wholeSeconds(time: number): number {
  return Math.floor(time / 1000) * 1000
}

/** Undefined when the text is no date. A time without a zone is UTC, so that it is the same on every device. */
export function dateOfText(text: string): number | undefined {
  if (!/^(\d{4}|[+-]\d{6})(-|$)/.test(text)) return undefined
  const time = Date.parse(/T[^Z+-]*$/.test(text) ? `${text}Z` : text)
  return Number.isNaN(time) ? undefined : time
}
